#include "widgets/bulle.h"

#include "base/clock.h"
#include "shell/mouse_task.h"
#include "widgets/template_line.h"
#include "widgets/widget_objet.h"

CWidgetObjet* g_BulleWidget = nullptr;

namespace {

constexpr double kDelay = 0.5;  // seconds of rest before the tooltip shows

// Of all widgets together: the pointer rests on one at a time.
double restStart = 0;
bool isArmed = false;

void Arm() {
    restStart = CClock::Seconds();
    isArmed = true;
}

// The next one stays armed, when the pointer has moved on to it.
void Leave() {
    g_BulleWidget = nullptr;
    EraseBulle();
}

// The root knows where the pointer is, also for a widget that has joined since it last moved.
bool IsUnderPointer(CWidgetObjet& widget) {
    const CMouseTask* mouse = FindMouseTask();
    return (!mouse || mouse->visible) && widget.Contains(widget.GetRoot()->GetMousePosition()) &&
           widget.tooltipAllowed && widget.IsVisible() && (widget.IsEnabled() || widget.tooltipWhenDisabled);
}

}  // namespace

CBulle::~CBulle() {
    if (g_BulleWidget == &widget) {
        Leave();
    }
}

void CBulle::Set(int32_t newTextId, const char16_t* newText, const BulleStyle& newStyle) {
    isSet = true;
    textId = newTextId;
    text = newText;
    style = newStyle;
}

void CBulle::SetText(int32_t newTextId, const char16_t* newText) {
    textId = newTextId;
    text = newText;
    isArmed = false;
    if (g_BulleWidget == &widget) {
        Hide();
    }
}

void CBulle::OnMouseMove() {
    const bool isShown = g_BulleWidget == &widget;
    if (isSet && isShown != IsUnderPointer(widget)) {
        isShown ? Leave() : Arm();
    }
}

void CBulle::Update() {
    if (isSet && isArmed && !g_BulleWidget && IsUnderPointer(widget) && CClock::Seconds() - restStart >= kDelay) {
        Show();
        isArmed = false;
    }
}

void CBulle::Show() {
    if (!isSet || (textId == -1 && text.length == 0)) {
        return;
    }
    const CMouseTask* mouse = FindMouseTask();
    const int32_t cursorHeight = mouse ? mouse->frameHeight : 0;
    const POINT pointer = widget.GetRoot()->GetMousePosition();
    POINT place = {pointer.x + 3, pointer.y + cursorHeight};
    DrawBulle(textId, text, style, place);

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
    g_BulleWidget = &widget;
}

void CBulle::Hide() {
    Leave();
    isArmed = false;
}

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

void HideShownBulle() {
    if (g_BulleWidget) {
        CBulle::Hide();
    }
}

void HideLeftBulle() {
    if (g_BulleWidget && !IsUnderPointer(*g_BulleWidget)) {
        Leave();
    }
}
