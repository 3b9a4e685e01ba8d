#include "shell/bulle_task.h"

#include "base/rect.h"
#include "framework/display.h"
#include "imaging/pixels16.h"
#include "shell/interface_state.h"

namespace {

constexpr int32_t kTooltipLayer = 30190;
constexpr uint32_t kBevelGrey = 0x969696;
constexpr uint32_t kBlack = 0x000000;

// What lies between the frame's lines, as far as the image reaches.
bool GetInside(const CImageBase& image, const CRect& box, CRect& inside) {
    return inside.Intersect(CRect(box.left + 1, box.top + 1, box.right - 2, box.bottom - 1), image.Bounds());
}

void DrawSeeThrough(CImageBase& image, const CRect& box, bool framed) {
    CRect inside;
    if (GetInside(image, box, inside)) {
        BlendRect16(image.RowAs<uint16_t>(inside.top) + inside.left, image.pitch, inside.right - inside.left + 1,
                    inside.bottom - inside.top + 1, HalfMask16());
    }
    if (!framed) {
        return;
    }
    BlendHLine16(image, kBevelGrey, box.left + 1, box.right - 2, box.top);
    BlendVLine16(image, kBevelGrey, box.top + 1, box.bottom - 2, box.left);
    BlendPixel16(image, kBevelGrey, box.left + 1, box.top + 1);
    BlendPixel16(image, kBevelGrey, box.right - 1, box.top + 1);
    DrawHLine16(image, kBlack, box.left + 1, box.right - 2, box.bottom);
    DrawVLine16(image, kBlack, box.top + 2, box.bottom - 1, box.right - 1);
    PutPixel16(image, kBlack, box.right - 2, box.bottom - 1);
    PutPixel16(image, kBlack, box.left, box.bottom - 1);
}

void DrawOpaque(CImageBase& image, const CRect& box, uint32_t fill, bool framed, uint32_t frame) {
    CRect inside;
    if (GetInside(image, box, inside)) {
        FillRect16(image.RowAs<uint16_t>(inside.top) + inside.left, image.pitch, inside.right - inside.left + 1,
                   inside.bottom - inside.top + 1, static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(fill)));
    }
    if (!framed) {
        return;
    }
    DrawHLine16(image, frame, box.left + 1, box.right - 2, box.top);
    DrawHLine16(image, frame, box.left + 1, box.right - 2, box.bottom);
    DrawVLine16(image, frame, box.top + 1, box.bottom - 1, box.left);
    DrawVLine16(image, frame, box.top + 1, box.bottom - 1, box.right - 1);
    // Rounded corners.
    PutPixel16(image, frame, box.left + 1, box.top + 1);
    PutPixel16(image, frame, box.right - 2, box.bottom - 1);
    PutPixel16(image, frame, box.left + 1, box.bottom - 1);
    PutPixel16(image, frame, box.right - 2, box.top + 1);
}

}  // namespace

CBulleTask::CBulleTask() : CGameTask("Bulle", -1, 100, kTooltipLayer) {}

bool CBulleTask::Draw() {
    const TooltipState& tooltip = g_Tooltip;
    if (!tooltip.shown) {
        return true;
    }
    {
        CImageLock lock(g_BackBuffer, kImageWrite);
        if (tooltip.defaultColours) {
            DrawSeeThrough(g_BackBuffer, tooltip.box, tooltip.framed);
        } else {
            DrawOpaque(g_BackBuffer, tooltip.box, tooltip.backgroundColour, tooltip.framed, tooltip.frameColour);
        }
    }
    HDC dc = SurfaceGetDC();
    tooltip.text->Draw(dc);
    SurfaceReleaseDC(dc);
    return true;
}
