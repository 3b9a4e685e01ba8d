// The home screen's own menu.
#pragma once

#include "screens/screen_interface.h"

class CIntAccueil : public CScreenInterface {
public:
    enum Choice : int32_t { kNone = -1, kNewGame = 1, kContinue, kLoad, kOptions, kChangePlayer };

    CIntAccueil(const char* templateName, int32_t player) : CScreenInterface(templateName), player(player) {}

    enum Result : uint8_t { kStay, kQuit };  // of DoModal; who stays may have made a choice

    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

    static CStr GetBlasonSprite(int32_t player);

    Choice choice = kNone;

private:
    void EnableButton(int32_t id, bool on) const;

    const int32_t player;
};
