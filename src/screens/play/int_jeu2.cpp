#include "screens/play/int_jeu2.h"

#include <utility>

#include "base/clock.h"
#include "base/errors.h"
#include "base/system.h"
#include "platform/crt.h"
#include "shell/mouse_task.h"
#include "widgets/widget_bouton.h"
#include "widgets/widget_slider.h"
#include "widgets/widget_tab.h"

namespace {

constexpr int32_t kTab = 10009;

// By page.
constexpr struct {
    const char* switchName;
    int32_t tooltip;
    int32_t leftArrow, rightArrow, slider;
    CursorKind itemCursor;
} kPages[kBarPageCount] = {{"IDCOMMUTATEUROBJ", 1, 10100, 10101, 10102, kCursorObject2},
                           {"IDCOMMUTATEURINDIC", 2, 10200, 10201, 10202, kCursorDialogue},
                           {"IDCOMMUTATEURDEST", 3, 10300, 10301, 10302, kCursorHorse}};

constexpr int32_t kBaseTooltip = 7;
constexpr int32_t kMenuTooltip = 8;
constexpr uint32_t kItemBorder = 0xFF282826;
constexpr double kMarkDuration = 10;  // seconds

CInfoPage::Slots GetSlots(bool paladin, bool small) {
    if (small) {
        return {{paladin ? 48 : 51, 33}, 52};
    }
    return {paladin ? POINT{60, 42} : POINT{64, 41}, 65};
}

// So that no two games take the same chances.
void SeedByTheClock() {
    const DateTime now = GetSystemDateTime();
    plat::Srand(static_cast<unsigned>((now.hour * 60 + now.minute) * 60 + now.second));
}

void OfferWithTooltip(CWidgetObjet* widget, int32_t textId) {
    if (widget) {
        widget->SetCursor(true, kCursorHand);
        widget->SetBulle(textId, nullptr, {});
    }
}

}  // namespace

CIntJeu2::CIntJeu2(const char* templateName, bool paladin, std::function<void()> onWeaponChosen)
    : CSlidingBar(templateName, paladin), onWeaponChosen(std::move(onWeaponChosen)) {}

void CIntJeu2::OnInit() {
    SeedByTheClock();
    Dock();
    tab = Find<CWidgetTab>(kTab);
    menuButton = dynamic_cast<CWidgetBouton*>(FindWidgetByName("IDBOUTONMENU"));
    baseButton = dynamic_cast<CWidgetBouton*>(FindWidgetByName("IDBOUTONJEU"));
    OfferWithTooltip(menuButton, kMenuTooltip);
    OfferWithTooltip(baseButton, kBaseTooltip);
    for (CWidgetBouton* button : {menuButton, baseButton}) {
        if (button) {
            button->SetRolloverEnabled(true);
            button->spritesOptional = true;
        }
    }
    for (size_t i = 0; i < pages.size(); ++i) {
        OfferWithTooltip(FindWidgetByName(kPages[i].switchName), kPages[i].tooltip);
        UseHand({kPages[i].leftArrow, kPages[i].rightArrow});
        pages[i].Init(Find<CWidgetSlider>(kPages[i].slider), GetSlots(paladin, IsSmall()));
    }
    SwitchPage(currentPage);
}

int32_t CIntJeu2::OnFrame() {
    if (markedAt && CClock::Seconds() - *markedAt > kMarkDuration) {
        UnmarkBaseButton();
    }
    return CSlidingBar::OnFrame();
}

// ---- Slides and looks ----

void CIntJeu2::SlideIn() {
    SetActive(true);
    UpdateHover();
    if (!IsUp()) {
        StartSlide(Slide::kIn);
        HideRolloverWidget();
    }
}

void CIntJeu2::SlideOut() {
    if (IsUp()) {
        StartSlide(Slide::kOut);
        SetMouseCursor(kCursorNormal);
    }
}

void CIntJeu2::SetFightMode() {
    if (!fightLook) {
        SetLook(true);
        SelectPage(kObjectsPage);
    }
}

void CIntJeu2::SetInventoryMode() {
    if (fightLook) {
        SetLook(false);
    }
}

void CIntJeu2::SetLook(bool fight) {
    fightLook = fight;
    LoadBitmap(SideSprite(fight ? "combat" : "invent").text);
    if (tab) {
        tab->SetVisible(!fight);
    }
    pages[kObjectsPage].ShowOnlyUsable(fight);
    pages[kObjectsPage].SetCursors(ItemCursor(kObjectsPage));
    Redraw();
}

// ---- Pages and items ----

CInfoPage* CIntJeu2::FindPage(int32_t page) {
    return IsBarPage(page) ? &pages[static_cast<size_t>(page)] : nullptr;
}

int32_t CIntJeu2::ItemCursor(int32_t page) const {
    return fightLook && page == kObjectsPage ? kCursorSword2 : kPages[page].itemCursor;
}

void CIntJeu2::SelectPage(int32_t page) {
    if (!IsBarPage(page)) {
        return;
    }
    if (tab) {
        tab->SelectTab(page);  // comes back as an event
    } else {
        SwitchPage(page);
    }
}

void CIntJeu2::SwitchPage(int32_t page) {
    currentPage = page;
    for (CInfoPage& each : pages) {
        each.SetActive(&each == FindPage(page));
    }
}

void CIntJeu2::AddItem(int32_t page, const char* sprite, int32_t itemId, ItemState state, const char16_t* tooltip) {
    CInfoPage* target = FindPage(page);
    if (!target) {
        return;
    }
    const bool isObject = page == kObjectsPage;
    const CStr normal = CStr(sprite) + "n";
    const CStr grey = isObject ? CStr() : CStr(sprite) + "g";
    auto* button = NewWidget<CWidgetBouton>(sprite, itemId, 0, 0, 0, 0);
    button->spritesOptional = true;
    button->Init(nullptr, {}, "", "", "", normal.text, grey.text);
    if (button->GetWidth() <= 0) {  // without its picture it is an empty frame: the story may need the click
        const int32_t side = GetSlots(paladin, IsSmall()).step * 3 / 4;
        button->SetSize(side, side);
    }
    button->SetSound("SItem", 100);
    button->SetBorder(true, kItemBorder, 1);
    button->SetCursor(true, ItemCursor(page));
    button->SetBulle(-1, tooltip, {});
    button->tooltipWhenDisabled = true;
    AddWidget(button);
    target->AddButton(button, isObject && state != ItemState::kEnabled ? ItemState::kCarried : state);
}

void CIntJeu2::RemoveItem(int32_t page, int32_t itemId) {
    CInfoPage* target = FindPage(page);
    if (target && !target->RemoveButton(itemId)) {
        RaiseWarning("Tentative de destruction d'un bouton inexistant (id:%d;page:%d)", itemId, page);
    }
}

void CIntJeu2::SetItemState(int32_t page, int32_t itemId, ItemState state) {
    CInfoPage* target = FindPage(page);
    if (target && (page != kObjectsPage || state == ItemState::kEnabled)) {
        target->SetItemState(itemId, state);
    }
}

void CIntJeu2::ClearPage(int32_t page) {
    for (CInfoPage& each : pages) {
        if (page == kAllPages || &each == FindPage(page)) {
            each.Clear();
        }
    }
}

// ---- The two buttons ----

void CIntJeu2::EnableMenuButton(bool on) {
    Enable(menuButton, on);
}

void CIntJeu2::EnableBaseButton(bool on) {
    Enable(baseButton, on);
}

void CIntJeu2::SetPicture(CWidgetBouton* button, const char* sprite) const {
    button->SetSprites(CWidgetBouton::kNormal, SideSprite(sprite).text);
}

void CIntJeu2::MarkBaseButton() {
    if (!baseButton) {
        return;
    }
    SetPicture(baseButton, "basejm");
    baseButton->SetRolloverEnabled(false);
    baseButton->SetRollover(true);
    markedAt = CClock::Seconds();
}

void CIntJeu2::UnmarkBaseButton() {
    baseButton->SetRolloverEnabled(true);
    baseButton->SetRollover(false);
    SetPicture(baseButton, "basejn");
    markedAt.reset();
}

// ---- What the player does ----

// A widget learns of the pointer only when that moves, and the items shift under one that rests.
bool CIntJeu2::LButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    MouseMove(x, y, 0);
    return CSlidingBar::LButtonDown(x, y, modifiers);
}

bool CIntJeu2::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    switch (type) {
        case kEventHover:
            OnHover(source, extra != 0);
            break;
        case kEventCommand:
            OnCommand(source);
            break;
        case kEventValue:
            for (CInfoPage& page : pages) {
                page.OnSliderMoved(source, param);
            }
            break;
        case kEventTabRequested:
            SwitchPage(extra);
            return false;  // the pages know best which of their widgets show
    }
    return CSlidingBar::OnEvent(source, type, param, extra);
}

void CIntJeu2::OnHover(const CWidgetObjet* source, bool entered) {
    if (source == menuButton) {
        SetPicture(menuButton, entered ? "menum" : "menun");
    } else if (source == baseButton && entered) {
        UnmarkBaseButton();
        SetPicture(baseButton, "basejl");
    } else if (source == baseButton && !markedAt) {
        SetPicture(baseButton, "basejn");
    }
}

void CIntJeu2::OnCommand(const CWidgetObjet* source) {
    menuRequested |= source == menuButton;
    baseRequested |= source == baseButton;
    const CInfoPage* page = FindPage(currentPage);
    if (!page || !page->HasItem(source)) {
        return;
    }
    itemClick = {currentPage, source->GetId()};
    if (fightLook) {
        SetInventoryMode();
        onWeaponChosen();
    }
}

std::optional<ItemClick> CIntJeu2::TakeItemClick() {
    return std::exchange(itemClick, std::nullopt);
}

bool CIntJeu2::TakeMenuRequest() {
    if (menuRequested) {
        ResetHover();
    }
    return std::exchange(menuRequested, false);
}

bool CIntJeu2::TakeBaseRequest() {
    return std::exchange(baseRequested, false);
}
