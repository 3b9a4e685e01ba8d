// A push button: a click on it is a command.
#pragma once

#include "widgets/widget_looks.h"

class CWidgetBouton : public CWidgetObjet {
public:
    explicit CWidgetBouton(CSndBank* soundBank) : CWidgetObjet(soundBank) {}
    ~CWidgetBouton() override;

    using Look = WidgetLooks::Look;
    using enum WidgetLooks::Look;

    // In place of a template line. `newText` null: no text; it counts when the values name no text of the catalog.
    void Init(const char16_t* newText, const TextValues& values, const char* normal = "", const char* pressedLook = "",
              const char* disabled = "", const char* icon1 = "", const char* icon2 = "", bool repeats = false);

    void SetSprites(Look look, const char* sprite, const char* folder = nullptr, const char* fallbackFolder = nullptr);
    // The icon for the enabled state (kNormal) or the disabled one (kDisabled).
    void SetIcons(Look look, const char* sprite, const char* folder = nullptr, const char* fallbackFolder = nullptr);
    void SetSound(const char* sound, int32_t volume);
    void SetPressedColor(uint32_t colour);
    bool IsPressed() const { return pressed; }
    void Release();  // back to the normal look, without a command

    void SetEnabled(bool on) override;
    bool OnKeyUp(uint32_t key, char character, uint32_t modifiers) override;
    bool OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Tick() override;
    void Layout() override;

private:
    void Press();
    void Fire();
    void ReleaseSound();

    bool pressed = false;
    WidgetLooks looks;
    double repeatStart = 0;  // seconds, of the last press or repeat
    bool autoRepeat = false;
    bool hasPressedColour = false;
    uint32_t pressedColour = 0;
    bool pressedColourApplied = false;
    CSndInstance* clickSound = nullptr;
};
