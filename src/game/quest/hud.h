// The bars of a game in progress, kept in step with the adventure engine in both directions.
#pragma once

#include <cstdint>
#include <vector>

#include "game/quest/item_icons.h"
#include "screens/play/int_jeu.h"

class CAEngine;
class CQuestSounds;

class CHud {
public:
    CHud(CAEngine& engine, CQuestSounds& sounds, bool paladin);

    CIntJeu bars;

    // Loads the icons and adds the bars to the tasks, out of sight. False after a warning.
    bool Init();
    // The name and icon of the area; nothing changes for one that has none.
    void ShowPlace(int32_t area);

    // Before the engine's update: the player's clicks become its input.
    void PassClicks();
    // After it: shows what it has to tell.
    void ApplyInterfaceRequests();

    // An event or an exchange of lines is under way.
    bool IsBusy() const { return busy; }
    // The menu's and the game database's.
    void EnableButtons(bool on);
    // Both bars go, and the cursor with them.
    void Withdraw(BarMode mode = BarMode::kKeep);
    // The right click.
    void Toggle();

private:
    void UpdateItems();
    void AddItem(InventoryItem item, bool announced);
    void FollowFight();
    void FollowDialogue();
    void OpenDialogue(int32_t partner);
    void CloseDialogue();

    CAEngine& engine;
    CQuestSounds& sounds;
    const bool paladin;
    CItemIcons icons;
    int32_t shownPlayer = -1;
    std::vector<InventoryItem> items;  // that the bar shows
    bool inDialogue = false;
    bool busy = false;
    bool buttonsEnabled = true;
};
