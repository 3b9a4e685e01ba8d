#include "adventure/objects/free_effects.h"

#include <algorithm>
#include <utility>

#include "adventure/current_area.h"
#include "adventure/objects/perso_effects.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"

bool CFreeEffects::LoadOnBox(Scope scope, int32_t effect, int32_t box, int32_t area, bool active) {
    if (onBoxes.FindInArea(effect, area)) {
        return false;
    }
    CAdvFX* added = onBoxes.Add(std::make_unique<CAdvFX>(scope, effect, area, box, active, world), position);
    return added && (!IsCurrentArea(world, area) || added->Load());
}

CAdvFX* CFreeEffects::FindOnBox(int32_t effect) const {
    CAdvFX* here = onBoxes.FindInArea(effect, world.DecMan().CurrentAreaId());
    return here ? here : onBoxes.Find(effect);
}

bool CFreeEffects::UnloadFromBox(int32_t effect) {
    const CAdvFX* found = FindOnBox(effect);
    if (found) {
        onBoxes.Unload(*found);
    }
    return found != nullptr;
}

void CFreeEffects::HandOver(FXLink& next, int32_t area) {
    if (const CAdvFX* onBox = onBoxes.FindInArea(next.effect, area)) {
        next.started = onBox->IsRunning();
        next.paused = onBox->IsPaused();
        onBoxes.Unload(*onBox);
    }
}

bool CFreeEffects::LoadFloating(Scope scope, int32_t effect) {
    if (!world.ObjMan().LoadFXFloat(effect)) {
        return false;
    }
    AddFloating(scope, effect);
    return true;
}

bool CFreeEffects::IsFloating(Scope scope, int32_t effect) const {
    return std::ranges::find(floating[scope], effect) != floating[scope].end();
}

std::optional<Scope> CFreeEffects::FindFloating(int32_t effect) const {
    for (const Scope scope : kScopes) {
        if (IsFloating(scope, effect)) {
            return scope;
        }
    }
    return std::nullopt;
}

bool CFreeEffects::TakeFloating(Scope scope, int32_t effect) {
    return std::erase(floating[scope], effect) > 0;
}

void CFreeEffects::LeaveArea(int32_t area) {
    for (CAdvFX& effect : onBoxes.In(area)) {
        effect.Unload();
    }
}

void CFreeEffects::EnterArea(int32_t area) {
    for (CAdvFX& effect : onBoxes.In(area)) {
        effect.Load();
    }
}

void CFreeEffects::Close(Scope scope) {
    onBoxes.Close(scope, position);
    CloseFloating(scope);
}

void CFreeEffects::CloseFloating(Scope scope) {
    for (const Scope closed : ScopesWithin(scope)) {
        for (const int32_t effect : std::exchange(floating[closed], {})) {
            world.ObjMan().UnloadFX(effect);
        }
    }
}

void CFreeEffects::SaveFloating() const {
    WriteBlock("FloatFX", [this] {
        for (const Scope scope : kScopes) {
            for (const int32_t effect : floating[scope]) {
                WriteBlock("FX", [&] {
                    CSaveArchive::WriteUInt("ID   ", effect);
                    CSaveArchive::WriteUInt("Scope", static_cast<uint32_t>(scope));
                });
            }
        }
    });
}

void CFreeEffects::SaveOnBoxes() const {
    WriteRecords("FXLinker", onBoxes);
}

bool CFreeEffects::RestoreFloating() {
    CloseFloating(Scope::kGame);
    return ReadRecords("FloatFX", "FX", [this](int32_t effect) {
        if (int32_t level = 0; CSaveArchive::ReadUInt("Scope", level) && IsScope(level)) {
            AddFloating(static_cast<Scope>(level), effect);
        }
        return true;
    });
}

bool CFreeEffects::RestoreOnBoxes() {
    for (const std::vector<int32_t>& effects : floating.values) {
        for (const int32_t effect : effects) {
            world.ObjMan().LoadFXFloat(effect);
        }
    }
    std::set<int32_t> saved;  // also those that had been unloaded
    std::set<const CAdvFX*> restored;
    const auto restore = [&](int32_t effect) {
        if (const CAdvFX* onBox = RestoreOnBox(effect)) {
            saved.insert(effect);
            restored.insert(onBox);
        }
        return true;
    };
    const bool isRead = ReadRecords("FXLinker", "AdvFX", restore, &onBoxes, &saved);
    for (const CAdvFX* effect : onBoxes.All()) {
        if (saved.contains(effect->id) && !restored.contains(effect)) {
            onBoxes.Unload(*effect);
        }
    }
    return isRead;
}

// Null for an older save, which does not say where it stood: then only one that the scripts have loaded again comes
// back.
const CAdvFX* CFreeEffects::RestoreOnBox(int32_t effect) {
    int32_t area = 0;
    int32_t box = 0;
    int32_t level = 0;
    const bool isPlaced = CSaveArchive::ReadUInt("Area", area) && CSaveArchive::ReadUInt("Box", box) &&
                          CSaveArchive::ReadInt("Scope", level) && IsScope(level);
    CAdvFX* found = isPlaced ? onBoxes.FindInArea(effect, area) : onBoxes.Find(effect);
    if (isPlaced && !(found && found->IsOn(box))) {
        if (found) {
            onBoxes.Delete(*found);
        }
        LoadOnBox(static_cast<Scope>(level), effect, box, area, true);
        found = onBoxes.FindInArea(effect, area);
    }
    if (found) {
        found->Restore();
    }
    return isPlaced ? found : nullptr;
}
