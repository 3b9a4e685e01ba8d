// What a widget does under the pointer: hover events, tooltips, sounds; and the keywords that every type reads.
#include "base/clock.h"
#include "shell/mouse_task.h"
#include "widgets/widget_objet.h"

CWidgetObjet* g_BulleWidget = nullptr;

namespace {

constexpr double kBulleDelay = 0.5;  // seconds of rest before the tooltip shows

double bulleStart = 0;
bool isBulleArmed = false;

BulleStyle ReadBulleStyle(CTemplateLine& line) {
    BulleStyle style;
    const uint32_t textColour = line.Colour();
    style.flags = ReadTextFlags(line);
    style.framed = line.Flag();
    style.defaultColours = line.Flag();
    style.backgroundColour = line.Colour();
    style.frameColour = line.Colour();
    if (!style.defaultColours) {
        style.textColour = textColour;
    }
    return style;
}

}  // namespace

// ---- Hover ----

void CWidgetObjet::SetCursor(bool on, int32_t shape) {
    const bool newShape = shape > 0 && shape != hoverCursor;
    hasHover = on;
    if (newShape) {
        hoverCursor = shape;
    }
    if (this == g_HoverWidget) {
        if (!on) {
            OnMouseLeave();
        } else if (newShape) {
            OnMouseEnter();
        }
    }
}

void CWidgetObjet::OnMouseEnter() {
    g_HoverWidget = this;
    OnEvent(this, kEventHover, hoverCursor, 1);
    if (animateOnHover && !animateAlways) {
        SetAnimating(true);
    }
}

void CWidgetObjet::OnMouseLeave() {
    g_HoverWidget = nullptr;
    OnEvent(this, kEventHover, hoverCursor, 0);
    if (animateOnHover && !animateAlways) {
        SetAnimating(false);
    }
}

// ---- Tooltip ----

bool CWidgetObjet::CanShowBulle() const {
    return mouseInside && visible && (enabled || tooltipWhenDisabled);
}

void CWidgetObjet::TrackBulle() {
    if (!tooltipAllowed || !hasBulle) {
        return;
    }
    const bool can = CanShowBulle();
    if (this == g_BulleWidget) {
        if (!can) {
            HideBulle();
        }
    } else if (can) {
        bulleStart = CClock::Seconds();
        isBulleArmed = true;
    }
}

void CWidgetObjet::UpdateBulle() {
    if (isBulleArmed && !g_BulleWidget && tooltipAllowed && hasBulle && CanShowBulle() &&
        CClock::Seconds() - bulleStart >= kBulleDelay) {
        ShowBulle();
        isBulleArmed = false;
    }
}

void CWidgetObjet::SetBulle(int32_t textId, const char16_t* newText, const BulleStyle& newStyle) {
    hasBulle = true;
    bulleTextId = textId;
    bulleText = newText;
    bulleStyle = newStyle;
}

void CWidgetObjet::SetBulleText(int32_t textId, const char16_t* newText) {
    bulleTextId = textId;
    bulleText = newText;
    isBulleArmed = false;
    if (this == g_BulleWidget) {
        HideBulle();
    }
}

void CWidgetObjet::ShowBulle() {
    if (!hasBulle || (bulleTextId == -1 && bulleText.length == 0)) {
        return;
    }
    const CMouseTask* mouse = FindMouseTask();
    const int32_t cursorHeight = mouse ? mouse->frameHeight : 0;
    POINT place = {mousePosition.x + 3, mousePosition.y + cursorHeight};
    DrawBulle(bulleTextId, bulleText, bulleStyle, place);

    const CRect& box = g_Tooltip.box;
    const int32_t width = box.right - box.left + 1;
    const int32_t height = box.bottom - box.top + 1;
    if (place.y + height >= g_InterfaceHeight) {
        place.y -= height + cursorHeight + 5;  // above the pointer
        MoveBulle(place);
    }
    if (place.x + width >= g_InterfaceWidth) {
        place.x = g_InterfaceWidth - width;
        MoveBulle(place);
    }
    g_BulleWidget = this;
}

void CWidgetObjet::HideBulle() {
    g_BulleWidget = nullptr;
    isBulleArmed = false;
    EraseBulle();
}

void HideShownBulle() {
    if (g_BulleWidget) {
        CWidgetObjet::HideBulle();
    }
}

// ---- Common keywords ----

bool CWidgetObjet::ParseCommonKeyword(CTemplateLine& line) {
    if (line.Is("BORDER")) {
        const uint32_t colour = line.Colour();
        SetBorder(true, colour, line.Number());
    } else if (line.Is("BULLE")) {
        const int32_t textId = line.Number();
        SetBulle(textId, nullptr, ReadBulleStyle(line));
    } else if (line.Is("ROLLOVER")) {
        SetCursor(true, line.Number());
    } else if (line.Is("ANIMS")) {
        SetRollover(line.Flag());
        SetRolloverEnabled(line.Flag());
        SetAnimSpeed(static_cast<float>(line.Number()));
    } else {
        return false;
    }
    return true;
}
