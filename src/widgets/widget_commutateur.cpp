#include "widgets/widget_commutateur.h"

#include <utility>

CWidgetCommutateur::~CWidgetCommutateur() {
    ReleaseSound(1);
    ReleaseSound(2);
}

bool CWidgetCommutateur::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("TEXTE")) {
            SetTextStyle(ReadTextValues(line, TextValueList::kCaption));
            states[0].textId = style.textId;
        } else if (line.Is("TEXTE2")) {
            states[1].textId = line.Number();
        } else if (line.Is("BITMAPS") || line.Is("BITMAPS2")) {
            states[line.Is("BITMAPS2")].looks.ReadBitmaps(line);
        } else if (line.Is("ICONES") || line.Is("ICONES2")) {
            states[line.Is("ICONES2")].looks.ReadIcons(line);
        } else if (line.Is("SOUND") || line.Is("SOUND2")) {
            const int32_t which = line.Is("SOUND2") ? 2 : 1;
            const char* sound = line.Text();
            SetSound(which, sound, line.Number());
        }
    }
    return true;
}

// ---- Looks ----

void CWidgetCommutateur::LoadSprites() {
    states[0].looks.Load(*this, 1);
    states[1].looks.Load(*this, 6);
    Layout();
}

void CWidgetCommutateur::Layout() {
    CWidgetObjet::Layout();
    pressed = false;
    ShowOnly({Looks().bitmaps[WidgetLooks::kNormal], Looks().icons[0]});
}

void CWidgetCommutateur::SetEnabled(bool on) {
    CWidgetObjet::SetEnabled(on);
    Looks().ShowEnabled(*this, on);
}

void CWidgetCommutateur::SetState(int32_t wanted) {
    if (wanted == state || wanted < 1 || wanted > 2) {
        return;
    }
    state = wanted;
    SetTextId(states[state - 1].textId);
    const bool showsPressed = IsEnabled() && pressed;
    ShowOnly({Looks().bitmaps[WidgetLooks::kNormal], showsPressed ? nullptr : Looks().icons[0]});
    if (showsPressed) {
        Looks().ShowPressed(*this, true);
    } else if (!IsEnabled()) {
        Looks().ShowEnabled(*this, false);
    }
    Invalidate();
}

void CWidgetCommutateur::Press(bool on) {
    Looks().ShowPressed(*this, on);
    pressed = on;
}

// ---- Input ----

void CWidgetCommutateur::Fire() {
    PlaySound(states[state - 1].sound);
    const POINT place = GetMousePositionInParent();
    OnEvent(this, kEventSwitched, place.x, place.y);
}

bool CWidgetCommutateur::OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnLButtonDown(x, y, modifiers);
    if (!IsMouseInside()) {
        return taken;
    }
    Press(true);
    return true;
}

bool CWidgetCommutateur::OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnLButtonUp(x, y, modifiers);
    if (!IsMouseInside()) {
        return taken;
    }
    if (pressed) {
        Press(false);
        Toggle();
        Fire();
    }
    return true;
}

bool CWidgetCommutateur::OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnMouseMove(x, y, modifiers);
    if (IsEnabled() && IsVisible() && pressed && !IsMouseInside()) {
        Press(false);
    }
    return taken;
}

// ---- Sounds ----

void CWidgetCommutateur::SetSound(int32_t which, const char* sound, int32_t volume) {
    ReleaseSound(which);
    states[which - 1].sound = CreateSound(sound, volume);
}

void CWidgetCommutateur::ReleaseSound(int32_t which) {
    DeleteSound(std::exchange(states[which - 1].sound, nullptr));
}
