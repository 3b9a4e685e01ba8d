#include "screens/play/int_jeu.h"

#include <utility>

#include "adventure/aengine.h"
#include "screens/play/info_bar.h"
#include "screens/play/int_jeu2.h"
#include "shell/mouse_task.h"
#include "shell/task_list.h"
#include "widgets/widget_bouton.h"

namespace {

enum WidgetId : int32_t { kPortrait = 10010, kFightAction, kFightButton };
enum TextId : int32_t { kNoText = -1, kTextSpaceAction = 4, kTextEnterAction, kTextFight };

// Each passes over a button that the template lacks.
void SetTooltip(CWidgetObjet* button, TextId textId, const char16_t* text = nullptr) {
    if (button) {
        button->SetBulleText(textId, text);
    }
}

void SetHoverCursor(CWidgetObjet* button, CursorKind cursor) {
    if (button) {
        button->SetCursor(cursor != kCursorNone, cursor);
    }
}

void SetShown(CWidgetObjet* button, bool on) {
    if (button) {
        button->SetVisible(on);
    }
}

}  // namespace

CIntJeu::CIntJeu(const char* templateName, PlayerInput* keys, bool paladin)
    : CSlidingBar(templateName, paladin), keys(keys) {}

CIntJeu::~CIntJeu() = default;

void CIntJeu::OnInit() {
    portrait = Find<CWidgetBouton>(kPortrait);
    fightAction = Find<CWidgetBouton>(kFightAction);
    fightButton = Find<CWidgetBouton>(kFightButton);
    Dock();
    for (CWidgetBouton* button : {portrait, fightAction, fightButton}) {
        if (button) {
            button->SetEnabled(false);
            button->SetCursor(false, kCursorNone);
            button->SetBulle(kNoText, nullptr, {});
        }
    }
    if (portrait) {
        portrait->tooltipWhenDisabled = true;
        portrait->spritesOptional = true;
    }

    gameBar = std::make_unique<CIntJeu2>(SideTemplateName("je2", paladin).text, paladin,
                                         [this] { SlideBars(BarMode::kExploration); });
    gameBar->Show();
    gameBar->SetActive(false);
    infoBar = std::make_unique<CInfoBar>();
    LendGameTask(*infoBar, UnderModal::kKeepsRunning);
}

CIntJeu::Folders CIntJeu::InResolution(const char* root, const char* fallbackRoot) {
    const char* resolution = IsSmall() ? "640X480\\" : "800X600\\";
    return {CStr(root) + resolution, CStr(fallbackRoot) + resolution};
}

void CIntJeu::SetPicturePaths(const char* root, const char* fallbackRoot) {
    pictureFolders = InResolution(root, fallbackRoot);
}

void CIntJeu::SetIconPaths(const char* root, const char* fallbackRoot) {
    iconFolders = InResolution(root, fallbackRoot);
}

// ---- The two bars ----

void CIntJeu::ShowBar(BarMode newMode) {
    if (IsUp()) {
        SetMode(newMode);
        return;
    }
    const bool modeWaits = GetSlide() == Slide::kOut;  // for the end of a slide that will not come now
    StartSlide(Slide::kIn);
    SetActive(true);
    SetMode(newMode == BarMode::kKeep ? mode : newMode, modeWaits);
    HideRolloverWidget();
}

void CIntJeu::HideBar(BarMode newMode) {
    if (!IsUp()) {
        SetMode(newMode);
        return;
    }
    StartSlide(Slide::kOut);
    if (newMode != BarMode::kKeep) {
        mode = newMode;
    }
    HideRolloverWidget();
}

void CIntJeu::OnSlideEnd() {
    if (GetSlide() == Slide::kHidden) {
        SetMode(mode, true);
    }
}

void CIntJeu::SlideBars(BarMode newMode) {
    HideBar(newMode);
    HideGameBar();
}

void CIntJeu::ToggleBars() {
    if (mode != BarMode::kExploration) {
        return;
    }
    if (IsBarAtRest()) {
        SlideBars(BarMode::kKeep);
    } else {
        ShowBar(BarMode::kKeep);
        ShowGameBar();
    }
}

void CIntJeu::ShowGameBar() {
    HideTooltip();
    if (!gameBar->IsUp()) {
        gameBar->SlideIn();
    }
}

void CIntJeu::HideGameBar() {
    CWidgetObjet::HideBulle();  // and one that is about to show
    gameBar->SlideOut();
}

bool CIntJeu::IsBarAtRest() const {
    return gameBar->IsUp();
}

bool CIntJeu::IsBarSliding() const {
    return !gameBar->suspended && (gameBar->GetSlide() == Slide::kIn || gameBar->GetSlide() == Slide::kOut);
}

void CIntJeu::Pause() {
    PauseIfRunning();
    gameBar->PauseIfRunning();
}

void CIntJeu::Resume() {
    ResumeIfPaused();
    gameBar->ResumeIfPaused();
}

// ---- The modes ----

void CIntJeu::SetMode(BarMode newMode, bool force) {
    if (newMode == mode && !force) {
        return;
    }
    switch (newMode) {
        case BarMode::kKeep:
            return;
        case BarMode::kExploration:
            ShowExploration();
            break;
        case BarMode::kCharacter:
            SetPortraitSprites(characterType + "bu", pictureFolders);
            [[fallthrough]];
        case BarMode::kCharacterKept:
            ShowCharacter();
            break;
        case BarMode::kFight:
            ShowFight();
            break;
        case BarMode::kFightChoice:
            ShowFightChoice();
            break;
    }
    mode = newMode;
    if (mode != BarMode::kFightChoice) {
        gameBar->SetInventoryMode();  // a choice may end without a weapon, and the fight look has no other way out
    }
    SetShown(portrait, mode != BarMode::kFight);
    LoadBitmap(SideSprite(mode == BarMode::kFight ? "fightfd" : "viewpor").text);
    Redraw();
}

void CIntJeu::ShowExploration() {
    DisableFightButtons();
    Enable(portrait, false);
    ShowCaption();
}

void CIntJeu::ShowCharacter() {
    DisableFightButtons();
    Enable(portrait, true);
    ShowPortraitAction();
}

void CIntJeu::ShowFight() {
    Enable(portrait, false);
    SetTooltip(portrait, kNoText);
    Enable(fightAction, true);
    SetTooltip(fightAction, kTextEnterAction);
    SetHoverCursor(fightAction, kCursorNext);
    Enable(fightButton, true);
    SetTooltip(fightButton, kTextFight);
    SetHoverCursor(fightButton, kCursorSword2);
}

void CIntJeu::ShowFightChoice() {
    SetPortraitSprites(characterType + "co", pictureFolders);
    for (CWidgetBouton* button : {portrait, fightAction, fightButton}) {
        Enable(button, false);
        SetTooltip(button, kNoText);
        SetHoverCursor(button, kCursorNone);
    }
    gameBar->SetFightMode();
    ShowGameBar();
}

void CIntJeu::DisableFightButtons() {
    for (CWidgetBouton* button : {fightAction, fightButton}) {
        Enable(button, false);
        SetTooltip(button, kNoText);
    }
}

void CIntJeu::SetFightMode(bool on) {
    if (on == std::exchange(fightOffered, on)) {
        return;
    }
    if (on) {
        SetMode(BarMode::kFight);
    } else if (mode != BarMode::kFightChoice) {
        SetMode(enterAction ? BarMode::kCharacterKept : BarMode::kCharacter);
    }
}

// ---- The portrait ----

void CIntJeu::SetPortrait(const char* typeName) {
    characterType = typeName;
}

void CIntJeu::SetCaption(const char* placeName, const char* icon) {
    if (captionName == placeName) {
        return;
    }
    captionName = placeName;
    captionIcon = icon;
    if (mode == BarMode::kExploration && captionIcon.length > 0) {
        ShowCaption();
    }
}

void CIntJeu::ShowCaption() {
    SetPortraitSprites(captionIcon, iconFolders);
    SetTooltip(portrait, kNoText, CWStr(captionName).text);
}

void CIntJeu::SelectEnterAction() {
    enterAction = true;
    ShowPortraitAction();
}

void CIntJeu::SelectSpaceAction() {
    enterAction = false;
    ShowPortraitAction();
}

void CIntJeu::ShowPortraitAction() {
    SetHoverCursor(portrait, enterAction ? kCursorNext : kCursorDialogue);
    SetTooltip(portrait, enterAction ? kTextEnterAction : kTextSpaceAction);
}

void CIntJeu::SetPortraitSprites(const CStr& sprite, const Folders& folders) {
    if (!portrait || sprite.length == 0) {
        return;
    }
    const bool hasFolders = folders.first.length > 0;
    for (const auto look : {CWidgetBouton::kDisabled, CWidgetBouton::kNormal}) {
        portrait->SetIcons(look, sprite.text, hasFolders ? folders.first.text : nullptr,
                           hasFolders ? folders.fallback.text : nullptr);
    }
}

// ---- The game bar ----

void CIntJeu::EnableButton1(bool on) {
    gameBar->EnableMenuButton(on);
}

void CIntJeu::EnableButton2(bool on) {
    gameBar->EnableBaseButton(on);
}

void CIntJeu::SelectPage(int32_t page, bool show) {
    gameBar->SelectPage(page);
    if (show) {
        ShowGameBar();
    }
}

void CIntJeu::AddItem(int32_t page, const char* sprite, int32_t itemId, ItemState state, const char16_t* tooltip) {
    gameBar->AddItem(page, sprite, itemId, state, tooltip);
}

void CIntJeu::AddNewItem(int32_t page, const char* sprite, int32_t itemId, ItemState state, const char16_t* tooltip) {
    NotifyItem(page, sprite);
    AddItem(page, sprite, itemId, state, tooltip);
}

void CIntJeu::NotifyItem(int32_t page, const char* sprite) {
    infoBar->AddNotice(page, (CStr(sprite) + "n").text);
}

void CIntJeu::RemoveItem(int32_t page, int32_t itemId) {
    gameBar->RemoveItem(page, itemId);
}

void CIntJeu::SetItemState(int32_t page, int32_t itemId, ItemState state) {
    gameBar->SetItemState(page, itemId, state);
}

void CIntJeu::ClearPage(int32_t page) {
    gameBar->ClearPage(page);
}

void CIntJeu::MarkBaseButton() {
    gameBar->MarkBaseButton();
}

// ---- Clicks ----

bool CIntJeu::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventCommand) {
        OnCommand(source);
    }
    return CSlidingBar::OnEvent(source, type, param, extra);
}

void CIntJeu::OnCommand(const CWidgetObjet* button) {
    const bool talks = mode == BarMode::kCharacter || mode == BarMode::kCharacterKept;
    const bool fights = mode == BarMode::kFight;
    if (button == portrait && talks && keys) {
        (enterAction ? keys->returnKey : keys->actionKey) = true;
    } else if (button == fightAction && fights && keys) {
        keys->returnKey = true;
    } else if (button == fightButton && fights) {
        RaiseFightRequest();
    }
}

void CIntJeu::RaiseFightRequest() {
    if (fightOffered) {
        fightRequested = true;
        SetMode(BarMode::kFightChoice);
    }
}

bool CIntJeu::TakeFightRequest() {
    return std::exchange(fightRequested, false);
}

bool CIntJeu::TakeMenuRequest() {
    return gameBar->TakeMenuRequest();
}

bool CIntJeu::TakeBaseRequest() {
    return gameBar->TakeBaseRequest();
}

std::optional<ItemClick> CIntJeu::TakeItemClick() {
    return gameBar->TakeItemClick();
}
