// The interface of a game in progress: the main bar with the portrait and the two fight buttons. It owns the game bar
// with the inventories, and the notices.
//
// Show it before anything else is asked of it. Clicks leave requests behind, which the quest task takes once a frame;
// only the portrait and the fight action press the player's keys themselves.
#pragma once

#include <memory>
#include <optional>

#include "adventure/engine_request.h"
#include "screens/play/bar_item.h"
#include "screens/play/sliding_bar.h"

class CInfoBar;
class CIntJeu2;
struct PlayerInput;

enum class BarMode {
    kKeep,           // as an argument: the mode stays
    kExploration,    // the icon of the place
    kCharacter,      // the portrait of the partner, which takes clicks
    kCharacterKept,  // the same with the picture that is there
    kFight,          // the two fight buttons
    kFightChoice,    // the player chooses a weapon in the game bar
};

class CIntJeu : public CSlidingBar {
public:
    // The template is SideTemplateName("jeu", paladin). `keys` is the engine's input; null: clicks press nothing.
    CIntJeu(const char* templateName, PlayerInput* keys, bool paladin);
    ~CIntJeu() override;

    // Where portraits and the icons of places lie: in the resolution's folder of the first root, else of the second.
    void SetPicturePaths(const char* root, const char* fallbackRoot);
    void SetIconPaths(const char* root, const char* fallbackRoot);
    void EnableButton1(bool on);  // the menu's
    void EnableButton2(bool on);  // the game base's

    // ---- The two bars ----

    void ShowBar(BarMode newMode);    // the main bar
    void HideBar(BarMode newMode);    // the mode shows once the bar is out of sight
    void SlideBars(BarMode newMode);  // both go out
    void ToggleBars();                // only while exploring
    void ShowGameBar();
    void HideGameBar();
    bool IsBarAtRest() const;   // the game bar is shown or sliding in
    bool IsBarSliding() const;  // the game bar, either way; a paused one stands still, out of sight
    void Pause();
    void Resume();

    // ---- What the main bar shows ----

    void SetMode(BarMode newMode, bool force = false);  // `force`: also when it is the current one
    BarMode GetMode() const { return mode; }
    void SetPortrait(const char* typeName);                    // shows with the next mode that has a portrait
    void SetCaption(const char* placeName, const char* icon);  // the same name again changes nothing
    void SelectEnterAction();                                  // which key a click on the portrait presses
    void SelectSpaceAction();
    void SetFightMode(bool on);

    // ---- The game bar ----

    void SelectPage(int32_t page, bool show);  // `show` slides the game bar in
    // The pictures are `sprite` with "n" and, for a grey one, "g" behind it. The tooltip may be null.
    void AddItem(int32_t page, const char* sprite, int32_t itemId, ItemState state, const char16_t* tooltip);
    void AddNewItem(int32_t page, const char* sprite, int32_t itemId, ItemState state, const char16_t* tooltip);
    void NotifyItem(int32_t page, const char* sprite);  // the notice alone, which AddNewItem adds
    void RemoveItem(int32_t page, int32_t itemId);
    void SetItemState(int32_t page, int32_t itemId, ItemState state);
    void ClearPage(int32_t page);  // or kAllPages
    void MarkBaseButton();         // it blinks for a while
    CIntJeu2& GetGameBar() const { return *gameBar; }

    // ---- What the player has clicked; each tells it once ----

    bool TakeFightRequest();
    bool TakeMenuRequest();
    bool TakeBaseRequest();
    std::optional<ItemClick> TakeItemClick();

    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

private:
    struct Folders {
        CStr first;
        CStr fallback;
    };

    static Folders InResolution(const char* root, const char* fallbackRoot);
    void OnSlideEnd() override;
    void ShowExploration();
    void ShowCharacter();
    void ShowFight();
    void ShowFightChoice();
    void ShowPortraitAction();
    void DisableFightButtons();
    void ShowCaption();
    void SetPortraitSprites(const CStr& sprite, const Folders& folders);
    void OnCommand(const CWidgetObjet* button);
    void RaiseFightRequest();

    PlayerInput* const keys;
    std::unique_ptr<CIntJeu2> gameBar;
    std::unique_ptr<CInfoBar> infoBar;
    CWidgetBouton* portrait = nullptr;  // each is null when the template lacks it
    CWidgetBouton* fightAction = nullptr;
    CWidgetBouton* fightButton = nullptr;

    Folders pictureFolders;
    Folders iconFolders;
    CStr characterType;
    CStr captionName;
    CStr captionIcon;

    BarMode mode = BarMode::kExploration;
    bool enterAction = false;
    bool fightOffered = false;
    bool fightRequested = false;
};
