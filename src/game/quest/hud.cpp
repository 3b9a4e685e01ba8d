#include "game/quest/hud.h"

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

void CHud::FillInventories() {
    const int32_t player = engine.GetPlayerId();
    for (int32_t page = 0; page < kBarPageCount; ++page) {
        for (int32_t i = 0; i < engine.GetInventoryCount(player, page); ++i) {
            AddItem({engine.GetInventoryItem(player, page, i - 1), page}, false);
        }
    }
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
    RunCommands();
    UpdateItems();
    FollowFight();  // first: an offer that is withdrawn leaves the portrait, which the dialogue's end takes away
    FollowDialogue();
    // The event of a dialogue is in progress for as long as the partner attends; only its exchanges hold the player.
    if (!inDialogue) {
        busy = engine.IsBusy();
    }
}

void CHud::RunCommands() {
    Notifications& news = engine.notifications;
    for (const request::InterfaceCommand& command : std::exchange(news.interfaceCommands, {})) {
        switch (command.kind) {
            case InterfaceCommandKind::kShowInventory:
                bars.SelectPage(command.inventory, false);
                break;
            case InterfaceCommandKind::kInventoryDeleted:
                bars.ClearPage(command.inventory);
                break;
            case InterfaceCommandKind::kPlayerChanged:
                bars.ClearPage(kAllPages);
                break;
        }
    }
    if (std::exchange(news.playerClosed, false)) {
        bars.ClearPage(kAllPages);
    }
}

void CHud::UpdateItems() {
    Notifications& news = engine.notifications;
    bool announced = false;
    for (const Notifications::AddedItem& added : std::exchange(news.addedItems, {})) {
        AddItem(added.item, !added.quiet);
        announced = announced || !added.quiet;
    }
    if (announced) {
        sounds.Play(CQuestSounds::kNewItem);
    }
    for (const InventoryItem item : std::exchange(news.removedItems, {})) {
        bars.RemoveItem(item.inventory, item.object);
    }
    for (const auto& [item, state] : std::exchange(news.itemStates, {})) {
        bars.SetItemState(item.inventory, item.object, state);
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
