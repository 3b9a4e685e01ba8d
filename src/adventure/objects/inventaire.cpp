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
        CSaveArchive::WriteUInt("Scope", static_cast<uint32_t>(giver));
        for (const int32_t object : objects) {
            WriteBlock("Node", [&] { CSaveArchive::WriteUInt("ID   ", object); });
        }
    });
}

bool CInventaire::Restore() {
    std::vector<int32_t> saved;
    const bool isRead = ForEachRecord("Node", [&](int32_t object) {
        saved.push_back(object);
        return true;
    });
    std::erase_if(saved, [this](int32_t object) { return Has(object); });
    objects.insert(objects.end(), saved.begin(), saved.end());
    return isRead;
}
