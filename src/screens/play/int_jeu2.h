// The game bar: three pages of items, and the buttons of the menu and the game base.
//
// A click does nothing by itself: it waits until it is taken.
#pragma once

#include <array>
#include <functional>
#include <optional>

#include "screens/play/info_page.h"
#include "screens/play/sliding_bar.h"

class CWidgetTab;

class CIntJeu2 : public CSlidingBar {
public:
    // `onWeaponChosen` is called when a click on an item ends the fight look.
    CIntJeu2(const char* templateName, bool paladin, std::function<void()> onWeaponChosen);

    void SlideIn();
    void SlideOut();

    // The fight look has no tabs, and shows only the objects that are of use in a fight.
    void SetFightMode();
    void SetInventoryMode();

    // Pages that do not exist are passed over. Objects are never grey or hidden: they can only become usable.
    void SelectPage(int32_t page);
    int32_t GetCurrentPage() const { return currentPage; }
    void AddItem(int32_t page, const char* sprite, int32_t itemId, ItemState state, const char16_t* tooltip);
    void RemoveItem(int32_t page, int32_t itemId);
    void SetItemState(int32_t page, int32_t itemId, ItemState state);
    void ClearPage(int32_t page);  // or kAllPages

    void EnableMenuButton(bool on);
    void EnableBaseButton(bool on);
    void MarkBaseButton();  // it blinks for ten seconds, or until the pointer enters it

    std::optional<ItemClick> TakeItemClick();
    bool TakeMenuRequest();
    bool TakeBaseRequest();

    void OnInit() override;
    int32_t OnFrame() override;
    bool LButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

private:
    void OnSlideEnd() override { HideTooltip(); }
    CInfoPage* FindPage(int32_t page);
    int32_t ItemCursor(int32_t page) const;
    void SetLook(bool fight);
    void SwitchPage(int32_t page);
    void OnHover(const CWidgetObjet* source, bool entered);
    void OnCommand(const CWidgetObjet* source);
    void SetPicture(CWidgetBouton* button, const char* sprite) const;
    void UnmarkBaseButton();

    const std::function<void()> onWeaponChosen;
    CWidgetTab* tab = nullptr;  // each is null when the template lacks it
    CWidgetBouton* menuButton = nullptr;
    CWidgetBouton* baseButton = nullptr;

    std::array<CInfoPage, kBarPageCount> pages;
    int32_t currentPage = kObjectsPage;
    bool fightLook = false;
    std::optional<double> markedAt;  // seconds; while the base button blinks

    std::optional<ItemClick> itemClick;
    bool menuRequested = false;
    bool baseRequested = false;
};
