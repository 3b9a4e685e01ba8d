// A saved game as the player could have made it earlier.
#pragma once

#include <cstdint>

#include "base/save_archive.h"
#include "imaging/save_picture.h"
#include "support/test_image.h"

struct SavedGame {
    uint32_t player;
    uint32_t slot;
    char side;  // 'C' or 'P'
    uint32_t quest = 0;
    uint32_t chapter = 1;
    bool automatic = false;
    uint32_t colour = 0x7C00;  // of its picture, in 5-5-5
};

// `folder` ends with a separator.
inline bool Lay(const SavedGame& game, const char* folder) {
    CTestImage picture(64, 48, kFormatR5G5B5, std::vector<uint32_t>(64 * 48, game.colour));
    return OpenWrite(folder, game.player, game.slot, game.side, picture, game.automatic) &&
           CSaveArchive::WriteSection("Int") && CSaveArchive::WriteUInt("Side", game.side == 'P') &&
           CSaveArchive::WriteUInt("Quest", game.quest) && CSaveArchive::WriteUInt("Chapt", game.chapter) &&
           CSaveArchive::Close();
}
