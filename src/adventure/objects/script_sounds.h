// The samples that the scripts play. They are not saved.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "adventure/linker.h"
#include "adventure/objects/adv_snd.h"
#include "adventure/sound_folders.h"

class CEng;

class CScriptSounds {
public:
    // `position` is the engine's, and moves on with the story.
    CScriptSounds(CEng& world, const StoryPosition& position, const SoundFolders& folders);
    ~CScriptSounds();

    // False when the sample does not load.
    bool Load2D(Scope scope, const char* file, int32_t id);
    // It is loaded whenever its area is current. False when the scope has that id there already.
    bool Load3D(Scope scope, const char* file, int32_t id, CAdvSnd::Place place);
    // Those with a place are searched first.
    CAdvSnd* Find(int32_t id) const;
    bool Unload(int32_t id);

    void ChangeArea(int32_t from, int32_t to);
    void Close(Scope scope);
    // Loops go on.
    void StopPassing();

private:
    // Null without a sound device.
    CSndBank* Bank(Scope scope);

    CEng& world;
    const StoryPosition& position;
    SoundFolders folders;
    PerScope<std::unique_ptr<CSndBank>> banks;  // before the sounds, which go first
    PerScope<std::vector<std::unique_ptr<CAdvSnd>>> flat;
    CLinkerList<CAdvSnd> placed;
};
