#include "screens/home/int_accueil.h"

#include <algorithm>
#include <memory>

#include "base/errors.h"
#include "screens/home/int_credits.h"
#include "screens/player.h"
#include "widgets/widget_statique.h"

namespace {

enum WidgetId : int32_t {
    kNewGameButton = 100101,
    kContinueButton,
    kLoadButton,
    kOptionsButton,
    kQuitButton,
    kBlason,
    kPlayerButton,
    kCreditsButton,
};

constexpr struct {
    int32_t button;
    CIntAccueil::Choice choice;
} kChoices[] = {{kNewGameButton, CIntAccueil::kNewGame},
                {kContinueButton, CIntAccueil::kContinue},
                {kLoadButton, CIntAccueil::kLoad},
                {kOptionsButton, CIntAccueil::kOptions},
                {kPlayerButton, CIntAccueil::kChangePlayer}};

constexpr int32_t kQuitQuestion = 500;

}  // namespace

void CIntAccueil::OnInit() {
    if (auto* blason = Find<CWidgetStatique>(kBlason)) {
        blason->SetBitmap(GetBlasonSprite(player).text);
    }
    UseHand({kContinueButton, kLoadButton, kNewGameButton, kOptionsButton, kQuitButton, kPlayerButton, kCreditsButton});
    EnableButton(kContinueButton, HasAutomaticSave(player));
    EnableButton(kLoadButton, HasManualSave(player));
}

void CIntAccueil::EnableButton(int32_t id, bool on) const {
    if (CWidgetObjet* button = FindWidget(id)) {
        button->SetEnabled(on);
        button->SetTextColor(on ? kTextColour : kDisabledTextColour);
    }
}

bool CIntAccueil::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type != kEventCommand) {
        return CScreenInterface::OnEvent(source, type, param, extra);
    }
    const int32_t id = source->GetId();
    if (id == kQuitButton) {
        Finish(Ask(kQuitQuestion) ? kQuit : kStay);
    } else if (id == kCreditsButton) {
        std::make_unique<CIntCredits>()->DoModal();
        Finish(kStay);
    }
    const auto* chosen = std::find_if(std::begin(kChoices), std::end(kChoices),
                                      [id](const auto& candidate) { return candidate.button == id; });
    if (chosen != std::end(kChoices)) {
        choice = chosen->choice;
        Finish(kStay);
    }
    return true;
}

CStr CIntAccueil::GetBlasonSprite(int32_t player) {
    const char* sprite = FindBlason(player);
    if (!sprite) {
        WarnAndRaise("CIntAccueil::GetBlasonSprite - joueur inconnu : %d", player);
    }
    return sprite;
}
