// One page of the game bar: its items, the newest first, and a window of five of them that a slider moves.
//
// The buttons and the slider belong to the bar's widgets; the page shows, hides and places them.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/engine_request.h"
#include "platform/types.h"
#include "screens/play/bar_item.h"

class CWidgetObjet;
class CWidgetSlider;

class CInfoPage {
public:
    struct Slots {
        POINT first;   // from the corner of the bar
        int32_t step;  // to the next one on its right
    };

    void Init(CWidgetSlider* newSlider, const Slots& newSlots);  // the slider may be null
    void SetActive(bool on);                                     // it is the page on show

    // An item has the id of its button. Hidden items are found like the others.
    void AddButton(CWidgetObjet* button, ItemState state);
    bool RemoveButton(int32_t id);  // deletes the button; false for an unknown id
    void Clear();
    void SetItemState(int32_t id, ItemState state);
    bool HasItem(const CWidgetObjet* button) const;

    void ShowOnlyUsable(bool on);
    void SetCursors(int32_t cursor);
    void OnSliderMoved(const CWidgetObjet* source, int32_t value);  // any slider: it knows its own

private:
    struct Item {
        CWidgetObjet* button;
        ItemState state;
    };

    std::vector<Item>::iterator Find(int32_t id);
    bool IsListed(const Item& item) const;
    int32_t GetLastStart() const;
    void UpdateSlider();
    void Layout();

    std::vector<Item> items;
    CWidgetSlider* slider = nullptr;
    Slots slots{};
    int32_t start = 0;  // the window's first item among the listed ones
    bool active = false;
    bool onlyUsable = false;
};
