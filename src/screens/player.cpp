#include "screens/player.h"

#include "shell/settings.h"

namespace {

bool HasSave(int32_t player, int32_t slot) {
    const CStr folder = MakeDataPath(kFolderArchive, true);
    for (const char side : kSideLetters) {
        if (CSaveArchive::Exists(folder.text, static_cast<uint32_t>(player), static_cast<uint32_t>(slot), side,
                                 slot == 0)) {
            return true;
        }
    }
    return false;
}

}  // namespace

const char* FindBlason(int32_t player) {
    constexpr const char* kBlasons[kPlayerCount] = {"MM020", "MM023", "MM022", "MM021", "MM024"};
    return player >= 1 && player <= kPlayerCount ? kBlasons[player - 1] : nullptr;
}

bool HasAutomaticSave(int32_t player) {
    return ReadSave(player, 0, kCelte) || ReadSave(player, 0, kPaladin);
}

bool HasManualSave(int32_t player) {
    int32_t slot = 1;
    while (slot <= kSlotCount && !HasSave(player, slot)) {
        ++slot;
    }
    return slot <= kSlotCount;
}

std::optional<SaveHeader> ReadSave(int32_t player, int32_t slot, int32_t side) {
    const CStr folder = MakeDataPath(kFolderArchive, true);
    if (!CSaveArchive::OpenRead(folder.text, static_cast<uint32_t>(player), static_cast<uint32_t>(slot),
                                kSideLetters[side], slot == 0)) {
        return std::nullopt;
    }
    g_SaveReader.reset();
    return g_SaveHeader;
}
