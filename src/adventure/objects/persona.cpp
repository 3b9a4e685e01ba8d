#include "adventure/objects/persona.h"

#include <algorithm>
#include <utility>

#include "adventure/save_records.h"
#include "base/save_archive.h"
#include "objects/objman.h"

// --- Inventories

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

CInventaire* CPersona::FindInventory(int32_t inventory) {
    const auto found = std::ranges::find(inventories, inventory, &CInventaire::id);
    return found == inventories.end() ? nullptr : &*found;
}

CInventaire& CPersona::AddInventory(Scope giver, int32_t inventory) {
    CInventaire* known = FindInventory(inventory);
    CInventaire& his = known ? *known : inventories.emplace_back(CInventaire{inventory, giver});
    his.giver = std::min(his.giver, giver);
    return his;
}

void CPersona::RemoveInventory(int32_t inventory) {
    std::erase_if(inventories, [inventory](const CInventaire& his) { return his.id == inventory; });
}

void CPersona::TakeBack(Scope giver) {
    std::erase_if(inventories, [giver](const CInventaire& his) { return his.giver == giver; });
    effects.TakeBack(giver);
}

// --- His entity

bool CPersona::Enter(int32_t box, int32_t area) {
    isHere = objects.PlaceCharacter(id, box, area);
    return isHere;
}

void CPersona::Leave() {
    if (std::exchange(isHere, false)) {
        effects.Unload();
        objects.RemoveEntity(EntityList::kCharacters, id);
    }
}

// --- Saves

void CPersona::Save() const {
    CSaveArchive::WriteUInt("Played", lastPlayed);
    std::ranges::for_each(inventories, &CInventaire::Save);
    effects.Save();
}

bool CPersona::Restore(Scope scope) {
    CSaveArchive::ReadUInt("Played", lastPlayed);
    return CSaveArchive::ForEachBlock([&](const CStr& className) { return RestoreBlock(className, scope); });
}

bool CPersona::RestoreBlock(const CStr& className, Scope scope) {
    int32_t blockId = kNone;
    if (!CSaveArchive::ReadUInt("ID", blockId)) {
        return true;
    }
    int32_t level = 0;
    const Scope giver = CSaveArchive::ReadUInt("Scope", level) && IsScope(level) ? static_cast<Scope>(level) : scope;
    if (className == "Inventaire") {
        return AddInventory(giver, blockId).Restore();
    }
    effects.RestoreLink(className, giver, blockId);
    return true;
}
