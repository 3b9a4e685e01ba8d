// The menu of a game in progress, and the save screen behind it.
#pragma once

#include <cstdint>

// The buttons that the player may use.
enum MenuButtons : uint32_t {
    kMenuResume = 0x02,
    kMenuDocuments = 0x04,
    kMenuSave = 0x08,
    kMenuLeave = 0x10,
    kMenuAll = kMenuResume | kMenuDocuments | kMenuSave | kMenuLeave,
};

class CMenuJeu {
public:
    enum class Screen { kMenu, kSave };
    enum class Exit { kResume, kDocuments, kSave, kLeave };

    CMenuJeu(int32_t player, bool paladin) : player(player), paladin(paladin) {}

    // Runs the screens modally until the player has decided. The caller does what was asked for.
    Exit Run(Screen first = Screen::kMenu, uint32_t buttons = kMenuAll);
    int32_t GetSaveSlot() const { return saveSlot; }  // after Exit::kSave

private:
    bool RunSaveScreen();  // true when a slot was chosen

    const int32_t player;
    const bool paladin;
    int32_t saveSlot = -1;
};
