#include "screens/play/info_page.h"

#include <algorithm>

#include "base/errors.h"
#include "widgets/widget_slider.h"

namespace {

constexpr int32_t kWindow = 5;

}  // namespace

void CInfoPage::Init(CWidgetSlider* newSlider, const Slots& newSlots) {
    slider = newSlider;
    slots = newSlots;
    UpdateSlider();
}

void CInfoPage::SetActive(bool on) {
    active = on;
    if (slider) {
        slider->SetVisible(on);
    }
    Layout();
}

// ---- The items ----

std::vector<CInfoPage::Item>::iterator CInfoPage::Find(int32_t id) {
    return std::ranges::find(items, id, [](const Item& item) { return item.button->GetId(); });
}

bool CInfoPage::HasItem(const CWidgetObjet* button) const {
    return std::ranges::find(items, button, &Item::button) != items.end();
}

void CInfoPage::AddButton(CWidgetObjet* button, ItemState state) {
    items.insert(items.begin(), {button, state});
    SetItemState(button->GetId(), state);
}

bool CInfoPage::RemoveButton(int32_t id) {
    const auto item = Find(id);
    if (item == items.end()) {
        return false;
    }
    item->button->DeleteLater();
    items.erase(item);
    UpdateSlider();
    return true;
}

void CInfoPage::Clear() {
    for (const Item& item : items) {
        item.button->DeleteLater();
    }
    items.clear();
    UpdateSlider();
}

void CInfoPage::SetItemState(int32_t id, ItemState state) {
    const auto item = Find(id);
    if (item == items.end()) {
        RaiseWarning("CInfoPage::SetItemState - Bouton non trouvé (id:%d;state:%d) !", id, static_cast<int>(state));
        return;
    }
    item->state = state;
    item->button->SetEnabled(state != ItemState::kDisabled);
    UpdateSlider();
}

void CInfoPage::ShowOnlyUsable(bool on) {
    onlyUsable = on;
    UpdateSlider();
}

void CInfoPage::SetCursors(int32_t cursor) {
    for (const Item& item : items) {
        item.button->SetCursor(true, cursor);
    }
}

// ---- The window ----

bool CInfoPage::IsListed(const Item& item) const {
    return onlyUsable ? item.state == ItemState::kEnabled : item.state != ItemState::kHidden;
}

int32_t CInfoPage::GetLastStart() const {
    const auto listed = std::ranges::count_if(items, [this](const Item& item) { return IsListed(item); });
    return std::max(static_cast<int32_t>(listed) - kWindow, 0);
}

void CInfoPage::OnSliderMoved(const CWidgetObjet* source, int32_t value) {
    if (source == slider) {
        start = std::clamp(value - 1, 0, GetLastStart());
        Layout();
    }
}

// A slider whose range changes goes back to the newest items, and reports it.
void CInfoPage::UpdateSlider() {
    if (slider) {
        slider->SetMax(GetLastStart() + 1);
    }
    Layout();
}

void CInfoPage::Layout() {
    int32_t slot = -start;
    for (const Item& item : items) {
        const bool inWindow = IsListed(item) && slot >= 0 && slot < kWindow;
        if (inWindow) {
            item.button->MoveToRootRelative({slots.first.x + slot * slots.step, slots.first.y}, false);
        }
        item.button->SetVisible(active && inWindow);
        slot += IsListed(item) ? 1 : 0;
    }
    if (slider) {
        slider->SetUpButtonEnabled(start > 0);
        slider->SetDownButtonEnabled(start < GetLastStart());
    }
}
