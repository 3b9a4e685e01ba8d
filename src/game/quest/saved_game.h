// A game on its way into a save and out of it again. Each engine and each database has a section of its own.
#pragma once

#include <cstdint>

#include "base/str.h"

class CDatabases;
class CStage;

// One of the current player's saves.
struct SaveSlot {
    static constexpr int32_t kAutomatic = 0;

    int32_t number = kAutomatic;
    bool paladin = false;

    CStr Path() const;  // as the player finds it on this machine
};

// With a picture of the view. When it fails, the player is told and the slot's old save stays.
void WriteSavedGame(const SaveSlot& slot, CStage& stage, const CDatabases& databases);

// A save that is open for reading, for as long as this lives. Whatever is damaged in it raises CDamagedSave.
class CSaveReader {
public:
    explicit CSaveReader(const SaveSlot& slot);
    CSaveReader(const CSaveReader&) = delete;
    CSaveReader& operator=(const CSaveReader&) = delete;
    ~CSaveReader();

    // For a stage whose interpreter was made from this save. False when its scripts do not load: they have said why,
    // unless a callback refused them.
    bool RestoreEngines(CStage& stage) const;
};
