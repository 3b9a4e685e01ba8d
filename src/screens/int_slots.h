// What the load and save screens share: a player's slots as lists, and the picture of the selected save.
#pragma once

#include <array>
#include <optional>

#include "screens/player.h"
#include "screens/screen_interface.h"

class CWidgetListBox;

// The saves of slots 1 to 10; nothing for an empty or damaged one.
using SlotSaves = std::array<std::optional<SaveHeader>, kSlotCount>;

class CIntSlots : public CScreenInterface {
protected:
    struct SlotFormat {
        int32_t numberWidth, captionWidth, timeWidth;  // the date is as wide as the time
        CellFormat cell;
    };
    static constexpr SlotFormat kWideSlots = {30, 240, 90, {30, 20}};
    static constexpr SlotFormat kNarrowSlots = {40, 200, 60, {20, 16}};

    CIntSlots(const char* templateName, int32_t player) : CScreenInterface(templateName), player(player) {}

    // The player's blazon, and the focus on the button that loads or saves.
    void InitSlots() const;
    SlotSaves AddSlots(CWidgetListBox& list, int32_t side, const SlotFormat& format) const;
    void ShowThumbnail(int32_t slot, int32_t side) const;

    static constexpr int32_t kConfirmButton = 100102;
    static constexpr int32_t kCancelButton = 100103;

    const int32_t player;
};
