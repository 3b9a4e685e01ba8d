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
    looks.bitmapNames[kNormal] = normal;
    looks.bitmapNames[kPressed] = pressedLook;
    looks.bitmapNames[kDisabled] = disabled;
    looks.iconNames[0] = icon1;
    looks.iconNames[1] = icon2;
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
            looks.ReadBitmaps(line);
        } else if (line.Is("ICONES")) {
            looks.ReadIcons(line);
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
    looks.Load(*this, 1);
    Layout();
}

void CWidgetBouton::SetSprites(Look look, const char* sprite, const char* folder, const char* fallbackFolder) {
    RemoveSprite(looks.bitmaps[look]);
    looks.bitmapNames[look] = sprite;
    looks.bitmaps[look] = AddSprite(sprite, 1, false, false, 0, folder, fallbackFolder);
    Layout();
    Invalidate();
}

void CWidgetBouton::SetIcons(Look look, const char* sprite, const char* folder, const char* fallbackFolder) {
    if (look == kPressed) {
        return;
    }
    const int i = look == kNormal ? 0 : 1;
    RemoveSprite(looks.icons[i]);
    looks.iconNames[i] = sprite;
    looks.icons[i] = AddSprite(sprite, 1, false, true, 0, folder, fallbackFolder);
    Layout();
    Invalidate();
}

void CWidgetBouton::Layout() {
    CWidgetObjet::Layout();
    Release();
    ShowOnly({looks.bitmaps[kNormal], looks.icons[0]});
    SetEnabled(IsEnabled());
}

void CWidgetBouton::SetEnabled(bool on) {
    CWidgetObjet::SetEnabled(on);
    looks.ShowEnabled(*this, on);
}

void CWidgetBouton::Press() {
    if (pressed) {
        return;
    }
    looks.ShowPressed(*this, true);
    pressed = true;
    if (hasPressedColour && hasText && !pressedColourApplied) {
        SaveTextColor();
        SetTextColor(pressedColour);
        pressedColourApplied = true;
    }
}

void CWidgetBouton::Release() {
    looks.ShowPressed(*this, false);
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
