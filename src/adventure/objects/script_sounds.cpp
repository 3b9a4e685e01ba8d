#include "adventure/objects/script_sounds.h"

#include <algorithm>

#include "adventure/current_area.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

CScriptSounds::CScriptSounds(CEng& world, const StoryPosition& position, const SoundFolders& folders)
    : world(world), position(position), folders(folders) {}

CScriptSounds::~CScriptSounds() = default;

bool CScriptSounds::Load2D(Scope scope, const char* file, int32_t id) {
    flat[scope].push_back(std::make_unique<CAdvSnd>(scope, id, file, CAdvSnd::kEverywhere, Bank(scope)));
    return flat[scope].back()->Load(world.ObjMan());
}

bool CScriptSounds::Load3D(Scope scope, const char* file, int32_t id, CAdvSnd::Place place) {
    CAdvSnd* sound = placed.Add(std::make_unique<CAdvSnd>(scope, id, file, place, Bank(scope)), position);
    return sound && (!IsCurrentArea(world, place.area) || sound->Load(world.ObjMan()));
}

CAdvSnd* CScriptSounds::Find(int32_t id) const {
    if (CAdvSnd* sound = placed.Find(id)) {
        return sound;
    }
    for (const Scope scope : kScopes) {
        for (const auto& sound : flat[scope]) {
            if (sound->id == id) {
                return sound.get();
            }
        }
    }
    return nullptr;
}

bool CScriptSounds::Unload(int32_t id) {
    const CAdvSnd* sound = Find(id);
    if (!sound) {
        return false;
    }
    if (std::erase_if(flat[sound->scope], [sound](const auto& other) { return other.get() == sound; }) == 0) {
        placed.Delete(*sound);
    }
    return true;
}

void CScriptSounds::ChangeArea(int32_t from, int32_t to) {
    for (CAdvSnd& sound : placed.In(from)) {
        sound.Unload();
    }
    for (CAdvSnd& sound : placed.In(to)) {
        sound.Load(world.ObjMan());
    }
}

// A bank without sounds holds no samples, so the banks themselves can stay.
void CScriptSounds::Close(Scope scope) {
    placed.Close(scope, position);
    for (const Scope closed : ScopesWithin(scope)) {
        flat[closed].clear();
    }
}

void CScriptSounds::StopPassing() {
    for (CAdvSnd* sound : placed.All()) {
        sound->StopPassing();
    }
    for (const Scope scope : kScopes) {
        std::ranges::for_each(flat[scope], [](const auto& sound) { sound->StopPassing(); });
    }
}

CSndBank* CScriptSounds::Bank(Scope scope) {
    if (g_SoundEnabled && !banks[scope]) {
        banks[scope] = std::make_unique<CSndBank>(folders.installed.text, folders.data.text);
    }
    return banks[scope].get();
}
