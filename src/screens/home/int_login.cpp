#include "screens/home/int_login.h"

#include "base/errors.h"
#include "screens/player.h"
#include "widgets/widget_statique.h"

namespace {

constexpr int32_t kFirstPlayerButton = 100101;
constexpr int32_t kFirstPlayerMark = 100106;
constexpr int32_t kQuitButton = 100111;

enum TextId : int32_t { kTextNoSave = 600, kTextHasSaves, kTextLastPlayer };

void CheckPlayer(int32_t number) {
    if (number < 1 || number > kPlayerCount) {
        WarnAndRaise("CIntLogin ::GetPlayerBouton [%d] : bouton inexistant !", number);
    }
}

}  // namespace

CWidgetObjet* CIntLogin::GetPlayerBouton(int32_t number) const {
    CheckPlayer(number);
    return FindWidget(kFirstPlayerButton + number - 1);
}

CWidgetStatique* CIntLogin::GetPlayerInfo(int32_t number) const {
    CheckPlayer(number);
    return Find<CWidgetStatique>(kFirstPlayerMark + number - 1);
}

bool CIntLogin::HasNoSave(int32_t player) {
    return !HasAutomaticSave(player) && !HasManualSave(player);
}

void CIntLogin::OnInit() {
    UseHand({"IDBOUTONQUITTER"});
    for (int32_t number = 1; number <= kPlayerCount; ++number) {
        UseHand({kFirstPlayerButton + number - 1});
        ShowPlayer(number);
    }
}

void CIntLogin::ShowPlayer(int32_t number) const {
    const bool hasSaves = !HasNoSave(number);
    const bool isLast = number == player;
    if (CWidgetObjet* button = GetPlayerBouton(number)) {
        const CWStr saves = GetCatalogText(hasSaves ? kTextHasSaves : kTextNoSave);
        button->SetBulleText(-1, (GetCatalogText(button->GetBulleTextId()) + u" : " + saves).text);
    }
    CWidgetStatique* mark = GetPlayerInfo(number);
    if (!mark) {
        return;
    }
    mark->SetVisible(hasSaves);
    if (hasSaves) {
        mark->SetBitmap(isLast ? "Mo111" : "Mo001");
        mark->SetRollover(isLast);
    }
    if (hasSaves && isLast) {
        mark->SetAnimSpeed(25);
        mark->SetBulle(-1, GetCatalogText(kTextLastPlayer).text, {});
    }
}

bool CIntLogin::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type != kEventCommand) {
        return CScreenInterface::OnEvent(source, type, param, extra);
    }
    const int32_t number = source->GetId() - kFirstPlayerButton + 1;
    if (source->GetId() == kQuitButton) {
        Finish(kQuit);
    } else if (number >= 1 && number <= kPlayerCount) {
        player = number;
        Finish(kPlayerChosen);
    }
    return true;
}
