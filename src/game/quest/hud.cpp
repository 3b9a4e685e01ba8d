#include "game/quest/hud.h"

#include <algorithm>
#include <utility>

#include "adventure/aengine.h"
#include "base/errors.h"
#include "decor/dec_man.h"
#include "framework/display.h"
#include "game/quest/quest_sounds.h"
#include "shell/mouse_task.h"
#include "shell/settings.h"
#include "world/eng.h"

namespace {

CStr TemplateName(bool paladin) {
    if (g_ScreenWidth != 640 && g_ScreenWidth != 800) {
        RaiseError(1, "Résolution inconnue !");
    }
    return CIntJeu::SideTemplateName("jeu", paladin);
}

}  // namespace

CHud::CHud(CAEngine& engine, CQuestSounds& sounds, bool paladin)
    : bars(TemplateName(paladin).text, &engine.input, paladin), engine(engine), sounds(sounds), paladin(paladin) {}

bool CHud::Init() {
    if (!icons.Load(paladin)) {
        return false;
    }
    bars.Show();
    bars.SetActive(false);
    const CStr installed = MakeDataPath(kFolderInterface, true);
    const CStr data = MakeDataPath(kFolderInterface, false);
    const CStr& portraits = engine.World().ObjMan().interfaceFolder;
    bars.SetPicturePaths((installed + portraits).text, (data + portraits).text);
    bars.SetIconPaths((installed + "Icons\\").text, (data + "Icons\\").text);
    ShowPlace(engine.GetCurrentArea());
    SetMouseVisible(false);
    return true;
}

void CHud::ShowPlace(int32_t area) {
    CStr name, icon;
    if (engine.World().DecMan().GetModuleTexts(area, name, icon)) {
        bars.SetCaption(name.text, icon.text);
    }
}

void CHud::PassClicks() {
    if (bars.TakeFightRequest()) {
        engine.input.fightButton = true;
    }
    if (const std::optional<ItemClick> click = bars.TakeItemClick()) {
        engine.input.selection = {.object = click->id, .inventory = click->page};
    }
}

void CHud::ApplyInterfaceRequests() {
    const bool playerMoves = !engine.World().ObjMan().TestEntityState(kPlayerEntity);
    if (playerMoves && bars.GetMode() == BarMode::kExploration && bars.IsBarAtRest()) {
        Withdraw();
    }
    for (const int32_t inventory : std::exchange(engine.notifications.shownInventories, {})) {
        bars.SelectPage(inventory, false);
    }
    UpdateItems();
    FollowFight();  // first: an offer that is withdrawn leaves the portrait, which the dialogue's end takes away
    FollowDialogue();
    // The event of a dialogue is in progress for as long as the partner attends; only its exchanges hold the player.
    if (!inDialogue) {
        busy = engine.IsBusy();
    }
}

// The bar shows the bags of whoever is played now.
void CHud::UpdateItems() {
    Notifications& news = engine.notifications;
    if (const int32_t player = engine.GetPlayerId(); std::exchange(shownPlayer, player) != player) {
        bars.ClearPage(kAllPages);
        items.clear();
        engine.RefreshDestinations();
    }
    const std::vector<InventoryItem> newItems = std::exchange(news.newItems, {});
    std::vector<InventoryItem> gone = std::exchange(items, engine.PlayerItems());
    std::vector<InventoryItem> added;
    for (const InventoryItem item : items) {
        if (const auto known = std::ranges::find(gone, item); known != gone.end()) {
            gone.erase(known);
        } else {
            added.push_back(item);
        }
    }
    for (const InventoryItem item : gone) {
        bars.RemoveItem(item.inventory, item.object);
    }
    for (const InventoryItem item : added) {
        AddItem(item, std::ranges::find(newItems, item) != newItems.end());
    }
    if (!newItems.empty()) {
        sounds.Play(CQuestSounds::kNewItem);
    }
    for (const auto& [item, state] : std::exchange(news.itemStates, {})) {
        if (std::ranges::find(items, item) != items.end()) {
            bars.SetItemState(item.inventory, item.object, state);
        }
    }
}

void CHud::AddItem(InventoryItem item, bool announced) {
    const auto add = announced ? &CIntJeu::AddNewItem : &CIntJeu::AddItem;
    (bars.*add)(item.inventory, icons.SpriteName(item).c_str(), item.object, ItemState::kDisabled,
                icons.Caption(item).text);
}

// The bars begin and end the choice of a weapon at the player's click. The engine may refuse either.
void CHud::FollowFight() {
    bars.SetFightMode(engine.IsFightOffered());
    const bool showsChoice = bars.GetMode() == BarMode::kFightChoice;
    if (engine.IsFightChoiceOpen() && !showsChoice) {
        bars.ShowBar(BarMode::kFightChoice);
        SetMouseVisible(true);
    } else if (!engine.IsFightChoiceOpen() && showsChoice) {
        const BarMode withoutOffer = inDialogue ? BarMode::kCharacter : BarMode::kExploration;
        bars.SetMode(engine.IsFightOffered() ? BarMode::kFight : withoutOffer);
    }
}

void CHud::FollowDialogue() {
    const Notifications::Frame& news = engine.notifications.frame;
    if (news.dialogueClosed) {
        CloseDialogue();
    }
    if (news.dialogueOpened) {
        OpenDialogue(news.dialoguePartner);
    }
    if (news.exchangeEnded) {
        bars.SelectSpaceAction();
        busy = false;
    }
    if (news.exchangeBegun) {
        bars.SelectEnterAction();
        busy = true;
    }
}

void CHud::OpenDialogue(int32_t partner) {
    CStr name, type;
    engine.World().ObjMan().GetEntityNameAndType(partner, name, type);
    bars.SetPortrait(type.text);
    bars.SelectPage(kIndicationsPage, true);
    bars.ShowBar(BarMode::kCharacter);
    SetMouseVisible(true);
    inDialogue = true;
    busy = false;
}

void CHud::CloseDialogue() {
    bars.SelectPage(kObjectsPage, false);
    if (bars.IsBarAtRest()) {
        bars.SetMode(BarMode::kExploration);
    } else {
        bars.SlideBars(BarMode::kExploration);
    }
    SetMouseVisible(false);
    inDialogue = false;
    busy = false;
}

void CHud::EnableButtons(bool on) {
    if (std::exchange(buttonsEnabled, on) != on) {
        bars.EnableButton1(on);
        bars.EnableButton2(on);
    }
}

void CHud::Withdraw(BarMode mode) {
    SetMouseVisible(false);
    bars.SlideBars(mode);
}

void CHud::Toggle() {
    if (!inDialogue && !engine.IsFightChoiceOpen()) {
        SetMouseVisible(!bars.IsUp());
        bars.ToggleBars();
    } else if (bars.IsBarAtRest()) {
        bars.HideGameBar();
    } else {
        bars.ShowGameBar();
        SetMouseVisible(true);  // a script may have sent it away with the bars
    }
}
