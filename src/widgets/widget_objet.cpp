#include "widgets/widget_objet.h"

#include <algorithm>
#include <cstring>
#include <utility>

CWidgetObjet* g_HoverWidget = nullptr;
CWidgetObjet* g_FocusWidget = nullptr;

namespace {

bool isFocusLocked = false;
bool ticksTooltips = true;
bool ticksHover = true;

int32_t NextWidgetId() {
    static int32_t counter = 0;
    return counter++;
}

CRect United(const CRect& a, const CRect& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

}  // namespace

CWidgetObjet::CWidgetObjet(CSndBank* soundBank)
    : CNode(NextWidgetId(), 0),
      soundBank(soundBank),
      sprites(std::make_unique<CSpriteManager>(g_ResolutionFolder.text, g_ScreenPixelFormat)) {}

CWidgetObjet::~CWidgetObjet() {
    if (g_HoverWidget == this) {
        g_HoverWidget = nullptr;
    }
    if (g_FocusWidget == this) {
        g_FocusWidget = nullptr;
        isFocusLocked = false;
    }
}

// ---- The tree ----

void CWidgetObjet::Create(const char* newName, int32_t newId, int32_t x, int32_t y, int32_t width, int32_t height) {
    delete[] std::exchange(name, NewText(newName));
    id = newId;
    const POINT corner = ToAbsolute({x, y}, parent);
    rect = CRect(corner.x, corner.y, corner.x + width - 1, corner.y + height - 1);
}

void CWidgetObjet::AddChild(CWidgetObjet* widget) {
    if (widget->parent) {
        widget->parent->RemoveChild(widget);
    }
    widget->parent = this;
    widget->SetTarget(this);
    children.Insert(widget);
    widget->UpdateBounds();
    // Whatever was waiting to be drawn elsewhere is drawn here.
    widget->dirty[kTextPass] = widget->dirty[kImagePass] = false;
    widget->Invalidate();
}

void CWidgetObjet::RemoveChild(CWidgetObjet* widget) {
    children.Remove(widget);
    widget->parent = nullptr;
    widget->SetTarget(nullptr);
    UpdateBounds();
}

void CWidgetObjet::DeleteChild(CWidgetObjet* widget) {
    if (widget == g_HoverWidget) {
        widget->OnMouseLeave();
    }
    RemoveChild(widget);
    delete widget;
    GetRoot()->InvalidateAll();
}

void CWidgetObjet::DeleteLater() {
    if (this == g_HoverWidget) {
        OnMouseLeave();
    }
    if (parent) {
        Hide();
        MarkForDeletion();
    }
}

void CWidgetObjet::MarkForDeletion() {
    deletionPending = true;
}

bool CWidgetObjet::DeleteIfMarked(CWidgetObjet* child) {
    if (!child->deletionPending) {
        return false;
    }
    RemoveChild(child);
    delete child;
    return true;
}

CWidgetObjet* CWidgetObjet::GetRoot() {
    CWidgetObjet* widget = this;
    while (widget->parent) {
        widget = widget->parent;
    }
    return widget;
}

bool CWidgetObjet::IsAbove(const CWidgetObjet* widget) const {
    while (widget && widget != this) {
        widget = widget->parent;
    }
    return widget != nullptr;
}

CWidgetObjet* CWidgetObjet::FindById(int32_t wanted) {
    if (id == wanted) {
        return this;
    }
    for (CWidgetObjet& child : Children()) {
        if (CWidgetObjet* found = child.FindById(wanted)) {
            return found;
        }
    }
    return nullptr;
}

CWidgetObjet* CWidgetObjet::FindByName(const char* wanted) {
    if (name && std::strcmp(name, wanted) == 0) {
        return this;
    }
    for (CWidgetObjet& child : Children()) {
        if (CWidgetObjet* found = child.FindByName(wanted)) {
            return found;
        }
    }
    return nullptr;
}

// ---- Place and size ----

void CWidgetObjet::SetPosition(POINT position) {
    rect = rect.Moved(position.x - rect.left, position.y - rect.top);
}

CRect CWidgetObjet::GetAdjustedRect(int32_t left, int32_t top, int32_t right, int32_t bottom) const {
    return {rect.left + left, rect.top + top, rect.right + right, rect.bottom + bottom};
}

bool CWidgetObjet::Contains(POINT point) const {
    return point.x >= rect.left && point.x <= rect.right && point.y >= rect.top && point.y <= rect.bottom;
}

void CWidgetObjet::UpdateBounds() {
    for (CWidgetObjet* widget = this; widget; widget = widget->countsInParentBounds ? widget->parent : nullptr) {
        const int32_t frame = std::max(widget->GetBorderRings() - 1, 0);
        widget->bounds = widget->GetAdjustedRect(-frame, -frame, frame, frame);
        for (const CWidgetObjet& child : widget->Children()) {
            if (child.countsInParentBounds) {
                widget->bounds = United(widget->bounds, child.bounds);
            }
        }
    }
}

void CWidgetObjet::UpdatePosition() {
    UpdateBounds();
    Invalidate();
}

void CWidgetObjet::MoveBy(int32_t dx, int32_t dy) {
    if (IsRoot()) {
        InvalidateAll();
    }
    rect = rect.Moved(dx, dy);
    MoveSprites(dx, dy);
    MoveText(dx, dy);
}

void CWidgetObjet::MoveTreeBy(int32_t dx, int32_t dy) {
    MoveBy(dx, dy);
    for (CWidgetObjet& child : Children()) {
        child.MoveTreeBy(dx, dy);
    }
    UpdatePosition();
}

void CWidgetObjet::MoveTo(POINT point, bool centred) {
    if (centred) {
        point = {point.x - GetWidth() / 2, point.y - GetHeight() / 2};
    }
    if (point.x != rect.left || point.y != rect.top) {
        MoveTreeBy(point.x - rect.left, point.y - rect.top);
    }
}

void CWidgetObjet::MoveToRootRelative(POINT point, bool centred) {
    MoveTo(ToAbsolute(point, GetRoot()), centred);
}

void CWidgetObjet::PlaceAtRightEdge(CWidgetObjet* widget) const {
    widget->MoveTo({rect.right + widget->GetWidth() / 2, GetCenter().y}, true);
}

POINT CWidgetObjet::ToLocal(POINT point, const CWidgetObjet* widget) {
    return widget ? POINT{point.x - widget->rect.left, point.y - widget->rect.top} : point;
}

POINT CWidgetObjet::ToAbsolute(POINT point, const CWidgetObjet* widget) {
    return widget ? POINT{point.x + widget->rect.left, point.y + widget->rect.top} : point;
}

void CWidgetObjet::Layout() {
    if (GetWidth() <= 0) {
        SetWidth(textSize.cx);
    }
    if (GetHeight() <= 0) {
        SetHeight(textSize.cy);
    }
    PlaceText();
    for (CWidgetObjet& child : Children()) {
        child.Layout();
    }
    UpdateBounds();
}

// ---- States ----

void CWidgetObjet::SetEnabled(bool on) {
    enabled = on;
    for (CWidgetObjet& child : Children()) {
        child.SetEnabled(on);
    }
    Invalidate();
}

void CWidgetObjet::SetVisible(bool on) {
    if (visible == on) {
        return;
    }
    for (CWidgetObjet& child : Children()) {
        child.SetVisible(on);
    }
    if (!on && this == g_HoverWidget) {
        OnMouseLeave();
    }
    visible = true;  // so that its area is drawn again either way
    Invalidate();
    visible = on;
}

void CWidgetObjet::SetFocus() {
    if (isFocusLocked) {
        return;
    }
    if (g_FocusWidget) {
        g_FocusWidget->KillFocus();
    }
    g_FocusWidget = this;
}

void CWidgetObjet::KillFocus() {
    if (!isFocusLocked) {
        g_FocusWidget = nullptr;
    }
}

bool CWidgetObjet::HasFocus() const {
    return this == g_FocusWidget;
}

void CWidgetObjet::ForceFocus() {
    isFocusLocked = false;
    SetFocus();
    isFocusLocked = true;
}

void CWidgetObjet::ReleaseFocus() {
    if (isFocusLocked) {
        isFocusLocked = false;
        KillFocus();
    }
}

// ---- Input ----

template <class Event, class... Values>
bool CWidgetObjet::PassOn(Event event, Values... values) {
    if (!TakesInput()) {
        return false;
    }
    for (CWidgetObjet& child : Children()) {
        if (child.TakesInput() && (child.*event)(values...)) {
            return true;
        }
    }
    return false;
}

bool CWidgetObjet::OnKeyUp(uint32_t key, char character, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnKeyUp, key, character, modifiers);
}

bool CWidgetObjet::OnKeyDown(uint32_t key, char character, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnKeyDown, key, character, modifiers);
}

bool CWidgetObjet::OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnLButtonDown, x, y, modifiers);
}

bool CWidgetObjet::OnMButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnMButtonDown, x, y, modifiers);
}

bool CWidgetObjet::OnRButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnRButtonDown, x, y, modifiers);
}

// The keyboard follows the mouse: the innermost widget under the pointer ends up with the focus.
bool CWidgetObjet::OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    if (TakesInput() && mouseInside) {
        SetFocus();
    }
    return PassOn(&CWidgetObjet::OnLButtonUp, x, y, modifiers);
}

bool CWidgetObjet::OnMButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnMButtonUp, x, y, modifiers);
}

bool CWidgetObjet::OnRButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    return PassOn(&CWidgetObjet::OnRButtonUp, x, y, modifiers);
}

bool CWidgetObjet::OnMouseMove(int32_t x, int32_t y, uint32_t modifiers) {
    mousePosition = {x, y};
    mouseInside = Contains(mousePosition);
    bulle.OnMouseMove();
    for (CWidgetObjet& child : Children()) {
        if (child.OnMouseMove(x, y, modifiers)) {
            return true;
        }
    }
    return false;
}

// ---- Every frame ----

void CWidgetObjet::SetTickFlags(bool tooltips, bool hover) {
    ticksTooltips = tooltips;
    ticksHover = hover;
}

void CWidgetObjet::Tick() {
    if (ticksTooltips) {
        UpdateBulle();
    }
    if (ticksHover) {
        UpdateHover();
    }
    if (animating) {
        Invalidate();
    }
    for (CWidgetObjet& child : Children()) {
        if (!child.deletionPending) {
            child.Tick();
        }
    }
}

// ---- Hover ----

void CWidgetObjet::UpdateHover() {
    const bool hovered = this == g_HoverWidget;
    if (!mouseInside) {
        if (hovered) {
            OnMouseLeave();
        }
        return;
    }
    if (IsRoot() || !hasHover || hovered == TakesInput()) {
        return;
    }
    hovered ? OnMouseLeave() : OnMouseEnter();
}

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

// ---- The template ----

void CWidgetObjet::ParseHeader(CTemplateLine& line) {
    const char* newName = line.Text();
    const int32_t newId = line.Number();
    const int32_t x = line.Number();
    const int32_t y = line.Number();
    const int32_t width = line.Number();
    Create(newName, newId, x, y, width, line.Number());
}

bool CWidgetObjet::NextKeyword(CTemplateLine& line) {
    while (line.NextWord()) {
        if (!ParseCommonKeyword(line)) {
            return true;
        }
    }
    return false;
}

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

bool CWidgetObjet::Parse(CTemplateLine& line) {
    const char* newName = line.Text();
    const int32_t x = line.Number();
    const int32_t y = line.Number();
    const int32_t width = line.Number();
    Create(newName, 0, x, y, width, line.Number());
    while (line.NextWord()) {
        if (line.Is("BITMAPS")) {
            bitmapName = line.Text();
        } else if (line.Is("PATTERNS")) {
            hasPatterns = true;
            for (CStr& pattern : patternNames) {
                pattern = line.Text();
            }
        }
    }
    return true;
}
