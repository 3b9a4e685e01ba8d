// Who is playing? Five players, each with a mark when there are saved games.
#pragma once

#include "screens/screen_interface.h"

class CIntLogin : public CScreenInterface {
public:
    CIntLogin(const char* templateName, int32_t entryPlayer) : CScreenInterface(templateName), player(entryPlayer) {}

    enum Result : uint8_t { kPlayerChosen, kQuit };  // of DoModal

    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

    // Of a player from 1 to 5. Null when the template lacks the widget.
    CWidgetObjet* GetPlayerBouton(int32_t number) const;
    CWidgetStatique* GetPlayerInfo(int32_t number) const;

    static bool HasNoSave(int32_t player);

    int32_t player;  // who came last, then who was chosen

private:
    void ShowPlayer(int32_t number) const;
};
