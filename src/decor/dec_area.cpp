#include "decor/dec_area.h"

#include <algorithm>

#include "base/save_archive.h"

bool CDecArea::LoadModules(const ModuleFolders& folders) {
    for (const CDecorEntry& entry : section.modules) {
        const CValues* file = entry.FirstLine("FILE");
        if (!file) {
            return false;
        }
        modules.push_back(std::make_unique<CModule>(file->Text(0), entry, folders));
        modules.back()->Setup(!IsLandscape(), waypoints, objects);
    }
    if (IsLandscape()) {
        AddVirtualExits();
    }
    return !modules.empty();
}

void CDecArea::AddVirtualExits() {
    for (const CValues& line : section.Definition().Lines("TOLAND")) {
        const CTrigger everywhere("VirtTrig", line.Int(0), CFrame(), 0);
        const ExitDestination destination{.area = line.Int(1), .entryBox = line.Int(2)};
        virtualExits.push_back(std::make_unique<CExitTrigger>(everywhere, destination, line.Bool(3)));
    }
}

std::optional<int32_t> CDecArea::GetParentLand() const {
    const CValues* parent = section.Definition().FirstLine("PARENT");
    return parent && !IsLandscape() ? std::optional(parent->Int(0)) : std::nullopt;
}

CModule* CDecArea::FindModule(int32_t module) const {
    return module < 0 ? &CurrentModule() : FindById(modules, module);
}

void CDecArea::SetCurrentModule(int32_t module) {
    const auto found = std::ranges::find(modules, module, &CModule::id);
    if (found == modules.end()) {
        return;
    }
    if (found != modules.begin()) {
        CurrentModule().SetActive(false);
        std::rotate(modules.begin(), found, found + 1);
    }
    CurrentModule().SetActive(true);
}

CDecorBox* CDecArea::FindEntryBox(int32_t boxId, int32_t module) const {
    return Search(module, [boxId](const CModule& m) { return FindById(m.entryBoxes, boxId); });
}

bool CDecArea::IsModuleVisibleFrom(int32_t module, int32_t viewer) const {
    const CModule* from = FindModule(viewer);
    if (!from) {
        return false;
    }
    return from->id == module || std::ranges::any_of(from->Exits(ExitFamily::kModule), [&](const auto& exit) {
               const CDecorBox* behind = FindEntryBox(exit->destination.entryBox, kAnyModule);
               return exit->destination.openPassage && behind && behind->module == module;
           });
}

bool CDecArea::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "DecArea");
    CSaveArchive::WriteInt("ID   ", id);
    CSaveArchive::WriteBool("New  ", !CurrentModule().IsActive());
    CSaveArchive::WriteInt("Mod  ", CurrentModule().id);
    return CSaveArchive::EndBlock();
}

bool CDecArea::Restore() {
    // A restored area is entered, whatever it was when it was saved.
    if (bool wasNew = false; !CSaveArchive::ReadBool("New", wasNew)) {
        return false;
    }
    if (int32_t module = 0; CSaveArchive::ReadInt("Mod", module)) {
        SetCurrentModule(module);
    }
    return true;
}
