// What the widget toolkit sets and the cursor and tooltip tasks read.
#pragma once

#include <cstdint>
#include <memory>

#include "base/rect.h"
#include "base/str.h"
#include "imaging/text_draw.h"

// The resolution that interfaces are laid out for.
extern int32_t g_InterfaceWidth;
extern int32_t g_InterfaceHeight;

// The folder of the cursor's sprites, and of the folders that hold each resolution's pictures.
extern CStr g_ResourceRoot;

// The one tooltip of the screen.
struct TooltipState {
    bool shown = false;
    std::unique_ptr<CTextDraw> text;  // while shown
    CRect box;
    uint32_t backgroundColour = 0;  // 0xAARRGGBB, as the frame's
    uint32_t frameColour = 0;
    bool framed = true;
    bool defaultColours = false;  // a see-through, darkened panel in place of the two colours
};
extern TooltipState g_Tooltip;
