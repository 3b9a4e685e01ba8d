#include "widgets/toolkit.h"

#include <utility>

#include "framework/display.h"
#include "widgets/ending_sounds.h"

CStr g_InterfaceRoot;
CStr g_TemplateExtension;
CStr g_ResolutionFolder;
CCatalog g_TextCatalog;
CStr g_TooltipFont;
int32_t g_TooltipFontSize = 12;

void InitWidgetToolkit(const char* interfaceRoot, const char* templateExtension, const char* resourceRoot,
                       const char* catalogPath, const char* tooltipFont, int32_t tooltipFontSize) {
    g_InterfaceRoot = interfaceRoot;
    g_TemplateExtension = templateExtension;
    g_ResourceRoot = resourceRoot;
    g_TextCatalog.Load(catalogPath);
    g_TooltipFont = tooltipFont;
    g_TooltipFontSize = tooltipFontSize;
    SetInterfaceResolution(-1);
}

void ShutdownWidgetToolkit() {
    EraseBulle();
    CutEndingSounds();
}

void SetInterfaceResolution(int32_t width) {
    const struct {
        int32_t width, height;
        const char* folder;
    } resolutions[] = {{640, 480, "640X480\\"}, {800, 600, "800X600\\"}, {1024, 768, "1024X768\\"}};
    for (const auto& resolution : resolutions) {
        if (resolution.width == (width == -1 ? g_ScreenWidth : width)) {
            g_InterfaceWidth = resolution.width;
            g_InterfaceHeight = resolution.height;
            g_ResolutionFolder = g_ResourceRoot + resolution.folder;
        }
    }
}

void DrawBulle(int32_t textId, const CWStr& text, const BulleStyle& style, POINT textPoint) {
    EraseBulle();
    CWStr shown = text;
    if (textId != -1) {
        g_TextCatalog.GetString(textId, shown);
    }
    auto draw =
        std::make_unique<CTextDraw>(MakeTextParams(shown, textPoint, g_TooltipFont, g_TooltipFontSize, style.flags));
    draw->textColor = style.textColour;
    draw->shadow = style.flags.shadow;
    draw->outline = style.flags.outline && !style.flags.shadow;
    g_Tooltip.text = std::move(draw);
    if (!style.defaultColours) {
        g_Tooltip.backgroundColour = style.backgroundColour;
        if (style.framed) {
            g_Tooltip.frameColour = style.frameColour;
        }
    }
    g_Tooltip.framed = style.framed;
    g_Tooltip.defaultColours = style.defaultColours;
    g_Tooltip.shown = true;
    MoveBulle(textPoint);
}

void MoveBulle(POINT textPoint) {
    if (!g_Tooltip.shown) {
        return;
    }
    SIZE size;
    g_Tooltip.text->Measure(size);
    g_Tooltip.text->x = textPoint.x;
    g_Tooltip.text->y = textPoint.y;
    g_Tooltip.box = CRect(textPoint.x - 4, textPoint.y - 2, textPoint.x + size.cx + 3, textPoint.y + size.cy + 2);
}

void EraseBulle() {
    g_Tooltip.shown = false;
    g_Tooltip.text.reset();
}
