// A switch: each click changes between its two states, which have their own text, pictures and sound.
#pragma once

#include "widgets/widget_looks.h"

class CWidgetCommutateur : public CWidgetObjet {
public:
    explicit CWidgetCommutateur(CSndBank* soundBank) : CWidgetObjet(soundBank) {}
    ~CWidgetCommutateur() override;

    void SetState(int32_t wanted);  // 1 or 2; without an event
    int32_t GetState() const { return state; }
    void Toggle() { SetState(3 - state); }
    void SetSound(int32_t which, const char* sound, int32_t volume);  // of state 1 or 2
    void ReleaseSound(int32_t which);

    void SetEnabled(bool on) override;
    bool OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Layout() override;

    int32_t groupIndex = 0;  // among the switches of its group

private:
    struct State {
        int32_t textId = -1;
        WidgetLooks looks;
        CSndInstance* sound = nullptr;
    };

    const WidgetLooks& Looks() const { return states[state - 1].looks; }
    void Press(bool on);
    void Fire();

    bool pressed = false;
    int32_t state = 1;
    State states[2];
};
