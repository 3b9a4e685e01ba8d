// What all interfaces share: where their files lie, the texts, the resolution they are made for, and the tooltip box.
#pragma once

#include <cstdint>

#include "base/catalog.h"
#include "base/str.h"
#include "shell/interface_state.h"
#include "widgets/text_values.h"

extern CStr g_InterfaceRoot;      // the folder of the templates, with a separator behind it
extern CStr g_TemplateExtension;  // with its point
extern CStr g_ResolutionFolder;   // the pictures of widgets made from now on
extern CCatalog g_TextCatalog;
extern CStr g_TooltipFont;  // also that of the lists which screens fill
extern int32_t g_TooltipFontSize;

// Where the pictures of widgets and interfaces have this colour, what lies behind them shows.
constexpr uint32_t kSeeThrough = 0xFF00FF;

// A catalog that does not load leaves every text empty.
void InitWidgetToolkit(const char* interfaceRoot, const char* templateExtension, const char* resourceRoot,
                       const char* catalogPath, const char* tooltipFont, int32_t tooltipFontSize);
void ShutdownWidgetToolkit();

// 640, 800 or 1024; -1 is the screen's width. Any other changes nothing. Widgets keep the folder they were made with.
void SetInterfaceResolution(int32_t width);

// The look of a tooltip. Colours are 0xAARRGGBB.
struct BulleStyle {
    uint32_t textColour = 0xFFFFFFFF;
    TextFlags flags;
    bool framed = true;
    bool defaultColours = true;  // the game's own panel in place of the next two
    uint32_t backgroundColour = 0;
    uint32_t frameColour = 0;
};

// Shows the tooltip box with its text at that point. The catalog's text wins unless the id is -1.
void DrawBulle(int32_t textId, const CWStr& text, const BulleStyle& style, POINT textPoint);
void MoveBulle(POINT textPoint);
void EraseBulle();
