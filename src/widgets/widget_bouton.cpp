#include "widgets/widget_bouton.h"

#include "base/clock.h"
#include "framework/keys.h"

namespace {

constexpr double kRepeatInterval = 0.2;  // seconds between the commands of a button that is held

}  // namespace

CWidgetBouton::~CWidgetBouton() {
    ReleaseSound();
}

void CWidgetBouton::Init(const char16_t* newText, const TextValues& values, const char* normal, const char* pressedLook,
                         const char* disabled, const char* icon1, const char* icon2, bool repeats) {
    SetTextAndStyle(newText, values);
    bitmapNames[kNormal] = normal;
    bitmapNames[kPressed] = pressedLook;
    bitmapNames[kDisabled] = disabled;
    iconNames[0] = icon1;
    iconNames[1] = icon2;
    autoRepeat = repeats;
    LoadSprites();
}

bool CWidgetBouton::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("TEXTE")) {
            SetTextStyle(ReadTextValues(line, TextValueList::kCaption));
        } else if (line.Is("TEXTE2")) {
            SetTextStyle(ReadTextValues(line, TextValueList::kFull));
        } else if (line.Is("BITMAPS")) {
            for (CStr& bitmap : bitmapNames) {
                bitmap = line.Text();
            }
        } else if (line.Is("ICONES")) {
            for (CStr& icon : iconNames) {
                icon = line.Text();
            }
        } else if (line.Is("PARAMS")) {
            autoRepeat = line.Flag();
        } else if (line.Is("SOUND")) {
            const char* sound = line.Text();
            SetSound(sound, line.Number());
        } else if (line.Is("COLORAPP")) {
            SetPressedColor(line.Colour());
        }
    }
    return true;
}

// ---- Looks ----

void CWidgetBouton::LoadSprites() {
    for (int look = kNormal; look < kLooks; ++look) {
        bitmaps[look] = AddSprite(bitmapNames[look].text, 1 + look);
    }
    for (int i = 0; i < 2; ++i) {
        icons[i] = AddSprite(iconNames[i].text, 4 + i, false, true);
    }
    Layout();
}

void CWidgetBouton::SetSprites(Look look, const char* sprite, const char* folder, const char* fallbackFolder) {
    RemoveSprite(bitmaps[look]);
    bitmapNames[look] = sprite;
    bitmaps[look] = AddSprite(sprite, 1, false, false, 0, folder, fallbackFolder);
    Layout();
    Invalidate();
}

void CWidgetBouton::SetIcons(Look look, const char* sprite, const char* folder, const char* fallbackFolder) {
    if (look == kPressed) {
        return;
    }
    const int i = look == kNormal ? 0 : 1;
    RemoveSprite(icons[i]);
    iconNames[i] = sprite;
    icons[i] = AddSprite(sprite, 1, false, true, 0, folder, fallbackFolder);
    Layout();
    Invalidate();
}

void CWidgetBouton::Layout() {
    CWidgetObjet::Layout();
    pressed = false;
    ShowOnly({bitmaps[kNormal], icons[0]});
    SetEnabled(IsEnabled());
}

// A look that has no sprite leaves the one before it standing.
void CWidgetBouton::SetEnabled(bool on) {
    CWidgetObjet::SetEnabled(on);
    SwapSprites(bitmaps[on ? kNormal : kDisabled], bitmaps[on ? kDisabled : kNormal]);
    SwapSprites(icons[on ? 0 : 1], icons[on ? 1 : 0]);
}

void CWidgetBouton::Press() {
    if (pressed) {
        return;
    }
    SwapSprites(bitmaps[kPressed], bitmaps[kNormal]);
    pressed = true;
    if (hasPressedColour && hasText && !pressedColourApplied) {
        SaveTextColor();
        SetTextColor(pressedColour);
        pressedColourApplied = true;
    }
}

void CWidgetBouton::Release() {
    SwapSprites(bitmaps[kNormal], bitmaps[kPressed]);
    pressed = false;
    if (pressedColourApplied) {
        RestoreTextColor();
        pressedColourApplied = false;
    }
}

void CWidgetBouton::SetPressedColor(uint32_t colour) {
    hasPressedColour = true;
    pressedColour = colour;
}

// ---- Input ----

// Whoever hears the command may hide the button or its whole screen: nothing is done to it afterwards.
void CWidgetBouton::Fire() {
    PlaySound(clickSound);
    const POINT place = GetMousePositionInParent();
    OnEvent(this, kEventCommand, place.x, place.y);
}

bool CWidgetBouton::OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    if (!IsMouseInside()) {
        return false;
    }
    CWidgetObjet::OnLButtonDown(x, y, modifiers);
    Press();
    if (autoRepeat) {
        repeatStart = CClock::Seconds();
        Fire();
    }
    return true;
}

bool CWidgetBouton::OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    if (!IsMouseInside()) {
        return false;
    }
    CWidgetObjet::OnLButtonUp(x, y, modifiers);
    if (pressed) {
        Release();
        if (!autoRepeat) {
            Fire();
        }
    }
    return true;
}

bool CWidgetBouton::OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnMouseMove(x, y, modifiers);
    if (IsEnabled() && IsVisible() && pressed && !IsMouseInside()) {
        Release();
    }
    return taken;
}

void CWidgetBouton::Tick() {
    CWidgetObjet::Tick();
    if (!autoRepeat || !pressed) {
        return;
    }
    if (!IsVisible()) {
        Release();
        return;
    }
    const double now = CClock::Seconds();
    if (IsEnabled() && IsMouseInside() && now - repeatStart >= kRepeatInterval) {
        repeatStart = now;
        Fire();
    }
}

bool CWidgetBouton::OnKeyUp(uint32_t key, char character, uint32_t modifiers) {
    CWidgetObjet::OnKeyUp(key, character, modifiers);
    if (HasFocus()) {
        if (key == Key::escape) {
            OnEvent(this, kEventCancelKey, 0, 0);
        } else if (key == Key::enter || key == Key::numpadEnter) {
            OnEvent(this, kEventValidateKey, 0, 0);
        }
    }
    return false;
}

// ---- Sound ----

void CWidgetBouton::SetSound(const char* sound, int32_t volume) {
    ReleaseSound();
    clickSound = CreateSound(sound, volume);
}

void CWidgetBouton::ReleaseSound() {
    DeleteSound(clickSound);
    clickSound = nullptr;
}
