#include "walkthrough/pointer.h"

#include "base/errors.h"
#include "game/quest/databases.h"
#include "game/quest/hud.h"
#include "screens/home/int_accueil.h"
#include "screens/home/int_load.h"
#include "screens/home/int_login.h"
#include "screens/play/int_jeu2.h"
#include "screens/play/int_save.h"
#include "shell/task_lists.h"
#include "walkthrough/seat.h"
#include "walkthrough/sight.h"
#include "widgets/message_box.h"
#include "widgets/widget_listbox.h"

using namespace sight;

namespace {

// Widgets, as the templates number them.
constexpr int32_t kFirstPlayer = 100101;
enum HomeWidget : int32_t { kNewGame = 100101, kContinue, kLoad };
enum MenuWidget : int32_t { kLore = 100102, kSave, kLeave };
enum BarWidget : int32_t { kDiary = 10001, kMenu, kFightButton = 10012 };
constexpr int32_t kConfirmSlot = 100102;
constexpr int32_t kSlotLists[] = {100112, 100116};
constexpr int32_t kCloseDatabase = 100110;
constexpr const char* kPageSwitches[kBarPageCount] = {"IDCOMMUTATEUROBJ", "IDCOMMUTATEURINDIC", "IDCOMMUTATEURDEST"};

template <class Screen = CWidgetInterface>
Screen* Modal() {
    return dynamic_cast<Screen*>(GetTaskLists().CurrentModal());
}

CIntJeu2& GameBar() {
    return Quest().Hud().bars.GetGameBar();
}

CWidgetObjet* FindOnScreen(int32_t id) {
    if (const CWidgetInterface* screen = Modal()) {
        return screen->FindWidget(id);
    }
    if (IsIn(QuestPhase::kDiary)) {
        return Quest().Databases()->diary.FindWidget(id);
    }
    for (const CSlidingBar* bar : std::initializer_list<CSlidingBar*>{&GameBar(), &Quest().Hud().bars}) {
        if (bar->GetSlide() == CSlidingBar::Slide::kShown && bar->FindWidget(id)) {
            return bar->FindWidget(id);
        }
    }
    return nullptr;
}

int32_t PageOf(int32_t item) {
    CAEngine& engine = Quest().Engine();
    for (int32_t page = 0; page < kBarPageCount; ++page) {
        if (engine.InventoryHasObject(engine.GetPlayerId(), {item, page})) {
            return page;
        }
    }
    throw Stuck(FormatText("she does not have item %d", item));
}

}  // namespace

void CPointer::Click(int32_t id) {
    seat.Await(FormatText("widget %d to take clicks", id), [id] {
        const CWidgetObjet* widget = FindOnScreen(id);
        return widget && widget->IsVisible() && widget->IsEnabled();
    });
    seat.ClickAt(FindOnScreen(id)->GetCenter());
}

// ---- In play ----

void CPointer::OpenBar() {
    seat.Await("her to be free", [] { return IsFree() && !Quest().Hud().IsBusy(); });
    seat.Repeat(
        "the bar", [] { return GameBar().GetSlide() == CSlidingBar::Slide::kShown; },
        [this] { GameBar().IsUp() ? seat.NextFrame() : seat.Click(MouseButton::kRight); });
}

void CPointer::ClickItem(int32_t item) {
    OpenBar();
    const int32_t page = PageOf(item);
    if (GameBar().GetCurrentPage() != page) {
        seat.ClickAt(GameBar().FindWidgetByName(kPageSwitches[page])->GetCenter());
    }
    Click(item);
}

void CPointer::Fight(int32_t weapon) {
    Click(kFightButton);
    Click(weapon);
}

void CPointer::OpenDiary() {
    OpenBar();
    Click(kDiary);
    seat.Await("the diary", [] { return IsIn(QuestPhase::kDiary); });
    seat.Wait(2);
}

void CPointer::OpenMenu() {
    OpenBar();
    Click(kMenu);
    seat.Await("the menu", Modal<>);
}

void CPointer::OpenLore() {
    OpenMenu();
    Click(kLore);
    seat.Await("the lore", Modal<CIntBaseDoc>);
    seat.Wait(2);
}

void CPointer::CloseDatabase() {
    Click(kCloseDatabase);
    seat.Await("the game to go on", IsFree);
}

void CPointer::Save(int32_t slot) {
    OpenMenu();
    Click(kSave);
    seat.Await("the save screen", Modal<CIntSave>);
    ChooseSlot(slot);
    if (Modal<CWidgetMessageBox>()) {
        seat.Tap(Scan::kReturn);  // yes, over the old one
    }
    seat.Await("the game to go on", IsFree);
}

void CPointer::LeaveGame() {
    OpenMenu();
    Click(kLeave);
}

void CPointer::ChooseSlot(int32_t slot) {
    for (const int32_t id : kSlotLists) {
        const auto* list = Modal()->Find<CWidgetListBox>(id);
        if (!list || !list->IsVisible()) {
            continue;
        }
        POINT place = {list->GetCenter().x, list->GetRect().top};
        while (list->Contains(place) && list->LineAt(place.x, place.y - 4) != slot - 1) {
            ++place.y;
        }
        seat.ClickAt(place);
    }
    Click(kConfirmSlot);
    seat.NextFrame();
}

// ---- From the home screen ----

void CPointer::AwaitHome() {
    seat.Repeat(
        "the home screen", Modal<CIntAccueil>,
        [this] {
            if (Modal<CIntLogin>()) {
                Click(kFirstPlayer);
            }
            seat.NextFrame();
        },
        120);
}

void CPointer::NewGame() {
    AwaitHome();
    Click(kNewGame);
    seat.Await("the opening", [] { return IsIn(QuestPhase::kOpening) && !Quest().World().IsPaused(); });
}

void CPointer::Continue() {
    AwaitHome();
    Click(kContinue);
    AwaitGame();
}

void CPointer::Load(int32_t slot) {
    AwaitHome();
    Click(kLoad);
    seat.Await("the load screen", Modal<CIntLoad>);
    ChooseSlot(slot);
    AwaitGame();
}

void CPointer::AwaitGame() {
    seat.Await("the saved game", IsFree);
    seat.Wait(0.5);
}
