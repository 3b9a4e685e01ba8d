// What the player does with the mouse: the bars, the menus, the home screen.
#pragma once

#include <cstdint>

class CSeat;
class CWidgetInterface;

class CPointer {
public:
    explicit CPointer(CSeat& seat) : seat(seat) {}

    // Waits until the widget can be clicked: in the screen that is in charge, else in the bars.
    void Click(int32_t widget);

    // --- In play

    void ClickItem(int32_t item);
    // The fight button, then the object.
    void Fight(int32_t weapon);
    void OpenDiary();
    void OpenLore();
    void CloseDatabase();
    void Save(int32_t slot);
    void LeaveGame();

    // --- From the home screen

    // Past the choice of the player, when it shows.
    void AwaitHome();
    void NewGame();
    void Continue();
    void Load(int32_t slot);

private:
    void OpenBar();
    void OpenMenu();
    void ChooseSlot(int32_t slot);
    void AwaitGame();

    CSeat& seat;
};
