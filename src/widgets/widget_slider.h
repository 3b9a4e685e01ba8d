// A slider or scroll bar: a thumb on a track, over a range of whole numbers, with a button at either end if wanted.
#pragma once

#include "widgets/widget_objet.h"

class CWidgetSlider : public CWidgetObjet {
public:
    explicit CWidgetSlider(CSndBank* soundBank) : CWidgetObjet(soundBank) {}

    int32_t GetValue() const;
    void SetValue(int32_t value);
    int32_t GetMax() const { return max; }
    void SetPos(int32_t wanted);  // from 0; kept inside the range
    void StepForward(int32_t positions) { SetPos(position + positions); }
    void StepBack(int32_t positions) { SetPos(position - positions); }
    void SetRange(int32_t newCount, int32_t newPageStep, int32_t value);  // values from 1; always reports
    void SetMax(int32_t newMax);                                          // goes back to the first position
    void SetUpButtonEnabled(bool on) { SetButtonEnabled(up, on); }
    void SetDownButtonEnabled(bool on) { SetButtonEnabled(down, on); }

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    void UpdatePosition() override;
    bool OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Tick() override;
    void Layout() override;

private:
    // In a vertical slider the up button stands below and the down button above.
    struct StepButton {
        CWidgetObjet* widget = nullptr;
        int32_t step = 1;
    };

    static void SetButtonEnabled(const StepButton& button, bool on);
    void ParseButton(StepButton& button, CTemplateLine& line);
    void PlaceButton(const StepButton& button, int side) const;
    void ComputeGeometry();
    bool IsOnThumb(POINT point) const;
    int32_t Along(POINT point) const { return horizontal ? point.x : point.y; }
    void DragTo(POINT point);
    void PageToward(POINT point);
    void StopTracking();

    bool pressed = false;
    bool dragging = false;
    bool paging = false;     // goes on page by page while the button is held
    double repeatStart = 0;  // seconds, of the last press on the track

    int32_t min = 1;
    int32_t max = 3;
    int32_t initialValue = 3;
    int32_t count = 3;
    int32_t position = 2;
    int32_t pageStep = 1;
    bool horizontal = true;
    bool descending = false;

    CStr trackName;
    CStr thumbName;
    CSprite* track = nullptr;
    CSprite* thumb = nullptr;
    float pixelsPerStep = 0;  // 0 when there is only one position
    int32_t origin = 0;       // the thumb's centre at position 0, along the track
    POINT thumbCentre{0, 0};
    SIZE thumbHalf{0, 0};
    SIZE zoneHalf{10, 10};  // around the slider's centre; a drag ends outside
    StepButton up;
    StepButton down;
};
