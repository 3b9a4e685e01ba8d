#include "adventure/objects/inventaire.h"

#include <algorithm>

#include "adventure/save_records.h"
#include "base/save_archive.h"

bool CInventaire::Has(int32_t object) const {
    return std::ranges::find(objects, object) != objects.end();
}

void CInventaire::Remove(int32_t object) {
    if (const auto found = std::ranges::find(objects, object); found != objects.end()) {
        objects.erase(found);
    }
}

void CInventaire::Save() const {
    WriteBlock("Inventaire", [this] {
        CSaveArchive::WriteUInt("ID", id);
        for (const int32_t object : objects) {
            WriteBlock("Node", [&] { CSaveArchive::WriteUInt("ID   ", object); });
        }
    });
}

bool CInventaire::Restore() {
    objects.clear();
    return ForEachRecord("Node", [this](int32_t object) {
        objects.push_back(object);
        return true;
    });
}
