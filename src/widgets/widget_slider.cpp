#include "widgets/widget_slider.h"

#include <algorithm>
#include <cstdlib>

#include "base/clock.h"
#include "widgets/widget_bouton.h"

namespace {

constexpr double kRepeatDelay = 0.3;  // seconds that the track is held before it pages on

}  // namespace

// ---- Value and position ----

// Falling values run from max - min + 1 down to 1.
int32_t CWidgetSlider::GetValue() const {
    return descending ? max - min + 1 - position : min + position;
}

void CWidgetSlider::SetValue(int32_t value) {
    SetPos(descending ? max - min + 1 - value : value - min);
}

void CWidgetSlider::SetPos(int32_t wanted) {
    wanted = std::clamp(wanted, 0, count - 1);
    if (wanted == position) {
        return;
    }
    position = wanted;
    const int32_t along = origin + static_cast<int32_t>(static_cast<float>(position) * pixelsPerStep);
    thumbCentre = horizontal ? POINT{along, thumbCentre.y} : POINT{thumbCentre.x, along};
    PlaceSprite(thumb, thumbCentre.x, thumbCentre.y, true);
    Invalidate();
    OnEvent(this, kEventValue, GetValue(), 0);
}

void CWidgetSlider::SetRange(int32_t newCount, int32_t newPageStep, int32_t value) {
    min = 1;
    max = count = std::max(newCount, 1);
    pageStep = std::max(newPageStep, 1);
    position = std::clamp(descending ? count - value : value - min, 0, count - 1);
    ComputeGeometry();
}

void CWidgetSlider::SetMax(int32_t newMax) {
    if (newMax == max) {
        return;
    }
    max = newMax;
    count = std::max(max - min + 1, 1);
    position = 0;
    Layout();
}

// ---- Geometry ----

void CWidgetSlider::ComputeGeometry() {
    const SIZE size = GetSpriteSize(thumb);
    const CRect& bar = GetRect();
    const int32_t room = horizontal ? GetWidth() - size.cx : GetHeight() - size.cy;
    pixelsPerStep = count > 1 ? static_cast<float>(room) / static_cast<float>(count - 1) : 0;
    origin = horizontal ? bar.left + size.cx / 2 : bar.top + size.cy / 2;
    thumbCentre = {bar.left + GetWidth() / 2, bar.top + GetHeight() / 2};
    // The thumb goes to its place anew, and the value is reported.
    const int32_t kept = position;
    position = -1;
    SetPos(kept);
}

void CWidgetSlider::UpdatePosition() {
    CWidgetObjet::UpdatePosition();
    ComputeGeometry();
}

// Side -1 is left of or above the bar, 1 on the other side.
void CWidgetSlider::PlaceButton(const StepButton& button, int side) const {
    if (!button.widget) {
        return;
    }
    const CRect& bar = GetRect();
    const POINT centre = {bar.left + GetWidth() / 2, bar.top + GetHeight() / 2};
    const int32_t half = (horizontal ? button.widget->GetWidth() : button.widget->GetHeight()) / 2;
    const int32_t edge = side < 0 ? (horizontal ? bar.left : bar.top) : (horizontal ? bar.right : bar.bottom);
    const int32_t along = edge + side * half;
    button.widget->MoveTo(horizontal ? POINT{along, centre.y} : POINT{centre.x, along}, true);
}

void CWidgetSlider::Layout() {
    CWidgetObjet::Layout();
    pressed = false;
    ShowOnly({track, thumb});
    ComputeGeometry();
    PlaceButton(up, horizontal ? -1 : 1);
    PlaceButton(down, horizontal ? 1 : -1);
}

// ---- The template ----

void CWidgetSlider::ParseButton(StepButton& button, CTemplateLine& line) {
    button.widget = Adopt<CWidgetObjet>(line.Text());
    button.step = line.Number();
}

bool CWidgetSlider::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("PARAMS")) {
            min = line.Number();
            max = line.Number();
            initialValue = line.Number();
            pageStep = line.Number();
            horizontal = line.Flag();
            descending = !line.Flag();
        } else if (line.Is("BITMAPS")) {
            trackName = line.Text();
            thumbName = line.Text();
        } else if (line.Is("CURSORZONE")) {
            zoneHalf.cx = line.Number() / 2;
            zoneHalf.cy = line.Number() / 2;
        } else if (line.Is("BOUTONHAUT")) {
            ParseButton(up, line);
        } else if (line.Is("BOUTONBAS")) {
            ParseButton(down, line);
        }
    }
    return true;
}

void CWidgetSlider::LoadSprites() {
    count = std::max(max - min + 1, 1);
    position = std::clamp(initialValue - min, 0, count - 1);
    track = AddSprite(trackName.text, 1, false, true);
    thumb = AddSprite(thumbName.text, 2, false, true);
    const SIZE size = GetSpriteSize(thumb);
    thumbHalf = {size.cx / 2, size.cy / 2};
    Layout();
}

// ---- The mouse ----

bool CWidgetSlider::IsOnThumb(POINT point) const {
    return std::abs(point.x - thumbCentre.x) <= thumbHalf.cx && std::abs(point.y - thumbCentre.y) <= thumbHalf.cy;
}

bool CWidgetSlider::OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnLButtonDown(x, y, modifiers);
    if (!IsMouseInside()) {
        return taken;
    }
    pressed = true;
    if (IsOnThumb({x, y})) {
        dragging = true;
    } else {
        repeatStart = CClock::Seconds();
        PageToward({x, y});
    }
    return true;
}

bool CWidgetSlider::OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    const bool taken = CWidgetObjet::OnLButtonUp(x, y, modifiers);
    const bool wasPressed = pressed;
    if (pressed) {
        StopTracking();
    }
    return taken || wasPressed;
}

bool CWidgetSlider::OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) {
    CWidgetObjet::OnMouseMove(x, y, modifiers);
    if (!IsEnabled() || !IsVisible() || !pressed) {
        return false;
    }
    if (!dragging) {
        dragging = IsOnThumb({x, y});
        return false;
    }
    const CRect& bar = GetRect();
    if (std::abs(x - (bar.left + GetWidth() / 2)) <= zoneHalf.cx &&
        std::abs(y - (bar.top + GetHeight() / 2)) <= zoneHalf.cy) {
        DragTo({x, y});
    } else {
        StopTracking();
    }
    return false;
}

void CWidgetSlider::DragTo(POINT point) {
    if (pixelsPerStep > 0) {
        const float pixels = static_cast<float>(Along(point) - origin) + pixelsPerStep * 0.5f;
        SetPos(static_cast<int32_t>(pixels / pixelsPerStep));
    }
}

void CWidgetSlider::PageToward(POINT point) {
    const int32_t wanted = Along(point);
    const int32_t tolerance = thumbHalf.cy;  // for a horizontal bar, too
    if (wanted > Along(thumbCentre) + tolerance) {
        StepForward(pageStep);
        if (Along(thumbCentre) > wanted) {
            StopTracking();
        }
    } else if (wanted < Along(thumbCentre) - tolerance) {
        StepBack(pageStep);
        if (Along(thumbCentre) < wanted) {
            StopTracking();
        }
    }
}

void CWidgetSlider::StopTracking() {
    pressed = dragging = paging = false;
}

void CWidgetSlider::Tick() {
    CWidgetObjet::Tick();
    if (!IsEnabled() || !IsVisible() || !IsMouseInside() || !pressed || dragging) {
        return;
    }
    if (paging) {
        PageToward(GetMousePosition());
    } else {
        paging = CClock::Seconds() - repeatStart >= kRepeatDelay;
    }
}

// ---- The step buttons ----

// Each moves the thumb toward its own side.
bool CWidgetSlider::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventCommand && source == up.widget) {
        SetPos(horizontal ? position - up.step : position + up.step);
    } else if (type == kEventCommand && source == down.widget) {
        SetPos(horizontal ? position + down.step : position - down.step);
    }
    return CWidgetObjet::OnEvent(source, type, param, extra);
}

void CWidgetSlider::SetButtonEnabled(const StepButton& button, bool on) {
    if (!button.widget || button.widget->IsEnabled() == on) {
        return;
    }
    auto* bouton = dynamic_cast<CWidgetBouton*>(button.widget);
    if (bouton && bouton->IsPressed()) {
        bouton->Release();
    }
    button.widget->SetEnabled(on);
}
