// The decor manager's changes of area, its callbacks and its save. The questions are in dec_man_queries.cpp.
#include "decor/dec_man.h"

#include <algorithm>

#include "base/clock.h"
#include "base/errors.h"
#include "base/save_archive.h"
#include "decor/dec_area.h"

namespace {

// An interior zone goes before a landscape of the same id.
constexpr DecorSectionKind kAreaKinds[] = {DecorSectionKind::kInterior, DecorSectionKind::kLandscape};

bool FindAreaText(const CDecorScript& script, int32_t areaId, const char* keyword, CStr& text) {
    for (const DecorSectionKind kind : kAreaKinds) {
        const DecorSection* section = script.FindSection(kind, areaId);
        const CValues* line = section ? section->Definition().FirstLine(keyword) : nullptr;
        if (line && line->Text(0)[0] != '\0') {
            text = line->Text(0);
            return true;
        }
    }
    return false;
}

bool HasEntryBox(const DecorSection& section, int32_t boxId) {
    return std::ranges::any_of(section.modules, [boxId](const CDecorEntry& module) {
        return std::ranges::any_of(module.Lines("IN"), [boxId](const CValues& line) { return line.Int(0) == boxId; });
    });
}

}  // namespace

CDecMan::CDecMan(const char* scriptFolder, const char* firstModuleFolder, const char* secondModuleFolder)
    : scriptFolder(scriptFolder), moduleFolders{firstModuleFolder, secondModuleFolder} {}

CDecMan::~CDecMan() = default;

bool CDecMan::LoadArea(int32_t quest, bool enterStartArea) {
    if (!script || quest != loadedQuest) {
        area.reset();
        cache.clear();
        const std::string path = FormatText("%sQ%03u.sdc", scriptFolder.c_str(), quest);
        script = std::make_unique<CDecorScript>(path);
        if (!script->Parse()) {
            if (script->IsOfUnknownKind()) {
                RaiseWarning("%s", UnknownFormMessage(path.c_str()).c_str());
            }
            script.reset();
            return false;
        }
        loadedQuest = quest;
    }
    clockStart.reset();
    if (!enterStartArea) {
        return true;
    }
    const DecorSection* start = script->FindSection(DecorSectionKind::kStart, 0);
    const CValues* line = start ? start->Definition().FirstLine("AREA") : nullptr;
    return line && GotoArea(line->Int(1));
}

bool CDecMan::GotoArea(int32_t areaId, AreaKeeping keeping) {
    if (!area || area->id != areaId) {
        std::unique_ptr<CDecArea> next = TakeById(cache, areaId);
        for (const DecorSectionKind kind : kAreaKinds) {
            if (!next && (next = BuildArea(kind, areaId))) {
                next->keepWhenLeft = keeping.keepNew;
            }
        }
        if (!next) {
            return false;
        }
        LeaveArea(keeping.keepPrevious);
        area = std::move(next);
        parentLand = area->GetParentLand().value_or(parentLand);
    }
    return EnterAt(kFirstEntryBox);
}

int32_t CDecMan::ExitToZI(int32_t zoneId, int32_t entryBox) {
    FireZoneExitCallbacks(zoneId, false);
    if (IsInLandscape()) {
        parentLand = area->id;
    }
    LeaveArea(false);
    // What comes from the cache may be a landscape: so the player returns from a fight.
    area = TakeById(cache, zoneId);
    if (!area && !(area = BuildArea(DecorSectionKind::kInterior, zoneId))) {
        RaiseError(1, "CDecMan::ExitToZI():\nZI destination (#%d) inexistante...", zoneId);
    }
    if (!EnterAt(entryBox)) {
        RaiseError(1, "Sortie vers ZI #%u:\nentrée #%u dans ZI dest inexistante...", zoneId, entryBox);
    }
    return lastEntryBox;
}

int32_t CDecMan::ExitToZIByTrigger(const CExitTrigger& exit) {
    return ExitToZI(exit.destination.area, exit.destination.entryBox);
}

int32_t CDecMan::ExitToLand(int32_t landscapeId, int32_t entryBox) {
    if (!EnterLandscape(landscapeId, entryBox)) {
        RaiseError(1, "Boite entrée #%u dans landscape #%u inexistante...", entryBox, landscapeId);
    }
    return lastEntryBox;
}

int32_t CDecMan::ReturnToLand(const CExitTrigger& exit) {
    const int32_t exitId = exit.id;
    const int32_t entryBox = exit.destination.entryBox;
    if (!EnterLandscape(parentLand, entryBox)) {
        RaiseError(1, "Retour landscape #%u:\nentrée #%u dans dest inexistante...", exitId, entryBox);
    }
    return lastEntryBox;
}

// Always a fresh one, even when the cache has it.
bool CDecMan::EnterLandscape(int32_t landscapeId, int32_t entryBox) {
    FireZoneExitCallbacks(landscapeId, true);
    LeaveArea(false);
    area = BuildArea(DecorSectionKind::kLandscape, landscapeId);
    return EnterAt(entryBox);
}

std::unique_ptr<CDecArea> CDecMan::BuildArea(DecorSectionKind kind, int32_t areaId) const {
    const DecorSection* section = script ? script->FindSection(kind, areaId) : nullptr;
    if (!section) {
        return nullptr;
    }
    auto built = std::make_unique<CDecArea>(*section);
    return built->LoadModules(moduleFolders) ? std::move(built) : nullptr;
}

void CDecMan::LeaveArea(bool keep) {
    if (area && (keep || area->keepWhenLeft)) {
        area->CurrentModule().SetActive(false);
        TakeById(cache, area->id);  // a landscape of an earlier visit
        cache.push_back(std::move(area));
    }
    area.reset();
}

bool CDecMan::EnterAt(int32_t entryBox) {
    const CDecorBox* box = entryBox == kFirstEntryBox ? GetFirstEntryBox() : FindEntryBox(entryBox);
    if (!box) {
        return false;
    }
    area->SetCurrentModule(box->module);
    lastEntryBox = box->id;
    clockStart.reset();
    return true;
}

void CDecMan::SetCurrentModule(int32_t module) {
    if (area) {
        area->SetCurrentModule(module);
    }
}

bool CDecMan::SetAreaValue(bool keep) {
    if (area) {
        area->keepWhenLeft = keep;
    }
    return area != nullptr;
}

void CDecMan::Tick() {
    const double now = CClock::Seconds();
    clockStart = clockStart.value_or(now);
    if (area) {
        area->CurrentModule().sounds.UpdateSounds(now - *clockStart);
    }
}

void CDecMan::FireEntryCallbacks() {
    if (!area || lastEntryBox == -1) {
        return;
    }
    entryCallbacks.Fire(area->id, area->id, lastEntryBox);
    if (IsInLandscape()) {
        areaEntryCallbacks.Fire(area->id, lastEntryBox);
    }
}

void CDecMan::FireZoneExitCallbacks(int32_t destination, bool isLandscape) {
    if (area) {
        zoneExitCallbacks.Fire(area->id, destination, isLandscape);
    }
}

void CDecMan::FireTeleportCallbacks(const CExitTrigger& teleport) {
    teleportCallbacks.Fire(CurrentAreaId(), teleport.destination.entryBox);
}

bool CDecMan::LacksArea(int32_t areaId) const {
    return script && std::ranges::none_of(kAreaKinds, [&](auto kind) { return script->FindSection(kind, areaId); });
}

bool CDecMan::GetModuleTexts(int32_t areaId, CStr& region, CStr& icon) const {
    return script && FindAreaText(*script, areaId, "REGION", region) && FindAreaText(*script, areaId, "ICON", icon);
}

bool CDecMan::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class    ", "DecMan");
    CSaveArchive::WriteInt("LastInBox", lastEntryBox);
    CSaveArchive::WriteString("AreaID   ", IsInLandscape() ? "LAND" : "ZI");
    CSaveArchive::WriteInt("Area     ", CurrentAreaId());
    CSaveArchive::WriteInt("Parent   ", parentLand);
    if (area) {
        area->Save();
    }
    return CSaveArchive::EndBlock();
}

bool CDecMan::Restore() {
    // The current area knows its own kind and id; a block without them is damaged all the same.
    CStr kind;
    int32_t areaId = kNoArea;
    int32_t parent = kNoArea;
    if (!CSaveArchive::ReadInt("LastInBox", lastEntryBox) || !CSaveArchive::ReadString("AreaID", kind) ||
        !CSaveArchive::ReadInt("Area", areaId) || !CSaveArchive::ReadInt("Parent", parent) ||
        !RestoreParentLand(parent)) {
        return false;
    }
    CSaveArchive::PushPosition();
    CStr className;
    uint32_t blockId = 0;
    const bool isOfThisArea = area && CSaveArchive::NextBlock(true, className, blockId) && className == "DecArea" &&
                              static_cast<int32_t>(blockId) == area->id;
    const bool restored = !isOfThisArea || area->Restore();
    CSaveArchive::PopPosition();
    return restored;
}

// A script can bring the player into a zone from anywhere, or a quest begin in it. So it tells damage only in a zone
// with a PARENT: another landscape, in which no way back comes out though one is open.
bool CDecMan::RestoreParentLand(int32_t saved) {
    if (!area || area->GetParentLand().value_or(saved) == saved) {
        parentLand = saved;
        return true;
    }
    const DecorSection* land = script->FindSection(DecorSectionKind::kLandscape, saved);
    bool isOpen = false;
    bool comesOut = false;
    for (const auto& module : area->Modules()) {
        for (const auto& exit : module->Exits(ExitFamily::kLandscape)) {
            isOpen = isOpen || exit->enabled;
            comesOut = comesOut || (land && HasEntryBox(*land, exit->destination.entryBox));
        }
    }
    if (isOpen && !comesOut && saved != kNoArea) {
        return false;
    }
    parentLand = land ? saved : parentLand;
    return true;
}
