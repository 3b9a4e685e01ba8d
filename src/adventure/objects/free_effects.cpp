#include "adventure/objects/free_effects.h"

#include <algorithm>
#include <utility>

#include "adventure/current_area.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"

bool CFreeEffects::LoadOnBox(Scope scope, int32_t effect, int32_t box, int32_t area, bool active) {
    CAdvFX* added = onBoxes.Add(std::make_unique<CAdvFX>(scope, effect, area, box, active, world), position);
    return added && (!IsCurrentArea(world, area) || added->Load());
}

bool CFreeEffects::UnloadFromBox(int32_t effect) {
    const CAdvFX* found = onBoxes.Find(effect);
    if (found) {
        onBoxes.Unload(*found);
    }
    return found != nullptr;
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

void CFreeEffects::ChangeArea(int32_t from, int32_t to) {
    std::vector<CAdvFX*> carried;
    for (CAdvFX& effect : onBoxes.In(from)) {
        if (int32_t area = 0; world.ObjMan().GetFXModule(effect.id, area) && area == to) {
            carried.push_back(&effect);
        } else {
            effect.Unload();
        }
    }
    for (CAdvFX& effect : onBoxes.In(to)) {
        effect.Load();
    }
    for (CAdvFX* effect : carried) {
        onBoxes.Move(*effect, to, position);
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
    std::set<int32_t> unloaded;
    const bool isRead = ReadRecords(
        "FXLinker", "AdvFX", [this](int32_t effect) { return RestoreOnBox(effect); }, &onBoxes, &unloaded);
    std::ranges::for_each(unloaded, [this](int32_t effect) { UnloadFromBox(effect); });
    return isRead;
}

// Older saves do not say where it stood: then only one that the scripts have loaded again comes back.
bool CFreeEffects::RestoreOnBox(int32_t effect) {
    CAdvFX* found = onBoxes.Find(effect);
    int32_t area = 0;
    int32_t box = 0;
    int32_t level = 0;
    if (CSaveArchive::ReadUInt("Area", area) && CSaveArchive::ReadUInt("Box", box) &&
        CSaveArchive::ReadInt("Scope", level) && IsScope(level) && !(found && found->IsOn(area, box))) {
        if (found) {
            onBoxes.Delete(*found);
        }
        LoadOnBox(static_cast<Scope>(level), effect, box, area, true);
        found = onBoxes.Find(effect);
    }
    if (found) {
        found->Restore();
    }
    return true;
}
