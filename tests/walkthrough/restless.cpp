#include "walkthrough/restless.h"

#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <vector>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "game/quest/databases.h"
#include "game/quest/hud.h"
#include "platform/testing.h"
#include "screens/play/int_jeu2.h"
#include "screens/player.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "shell/task_lists.h"
#include "support/footing.h"
#include "walkthrough/sight.h"

using namespace sight;

namespace {

constexpr int32_t kWhimsBetweenRests = 60;
constexpr int32_t kLongestWhim = 12;  // seconds
constexpr double kRestSeconds = 180;  // the longest scene, and a new game behind it
constexpr int32_t kLastScanCode = 221;
constexpr int32_t kLastPlaceId = 70;  // of boxes and triggers
constexpr int32_t kNewGameButton = 100101, kContinueButton = 100102;
constexpr Scan kHeldKeys[] = {Scan::kUp, Scan::kUp, Scan::kDown, Scan::kLeft, Scan::kRight, Scan::kShift, Scan::kSpace};

// Ends a whim, wherever it has got to.
struct Bored {};

// Nothing is shown while the window is in the background, so the player gets no turn: this one brings it back.
class CWindowKeeper : public CGameTask {
public:
    CWindowKeeper() : CGameTask("WindowKeeper", -1, 0, 0) {}

    bool Init() override { return true; }
    int32_t Run() override { return kTaskContinue; }
    bool Draw() override { return true; }
    bool Activate(bool) override {
        plat::test::Activate(true);
        return false;
    }
};

void CollectClickable(const CWidgetObjet& parent, std::vector<CRect>& places) {
    for (const CWidgetObjet& widget : parent.Children()) {
        if (widget.IsVisible() && widget.IsEnabled() && widget.GetWidth() > 0 && widget.GetHeight() > 0) {
            places.push_back(widget.GetRect());
        }
        CollectClickable(widget, places);
    }
}

bool IsInScreen() {
    return IsModalTaskRunning() || IsIn(QuestPhase::kDiary);
}

// The widgets of the screen that is in charge, else of the bars that are up.
std::vector<CRect> ClickablePlaces() {
    std::vector<CRect> places;
    if (const auto* screen = dynamic_cast<CWidgetInterface*>(GetTaskLists().CurrentModal())) {
        CollectClickable(*screen->GetRoot(), places);
    } else if (IsIn(QuestPhase::kDiary)) {
        CollectClickable(*Quest().Databases()->diary.GetRoot(), places);
    } else {
        CIntJeu& bars = Quest().Hud().bars;
        for (const CSlidingBar* bar : std::initializer_list<CSlidingBar*>{&bars, &bars.GetGameBar()}) {
            if (bar->IsUp()) {
                CollectClickable(*bar->GetRoot(), places);
            }
        }
    }
    return places;
}

// Only the fight zone may keep it back for good.
bool IsBarAtHand() {
    return !Quest().Hud().IsBusy() || Area() == CFightZone::kArea;
}

}  // namespace

const CRestlessPlayer::Whim CRestlessPlayer::kWhims[] = {
    {"game key", 20, &CRestlessPlayer::TapGameKey},
    {"any key", 5, &CRestlessPlayer::TapAnyKey},
    {"hold", 14, &CRestlessPlayer::HoldKey},
    {"mash", 5, &CRestlessPlayer::Mash},
    {"pause", 2, &CRestlessPlayer::Pause},
    {"switch windows", 2, &CRestlessPlayer::SwitchWindows},
    {"dawdle", 3, &CRestlessPlayer::Dawdle},
    {"click", 4, &CRestlessPlayer::ClickAnywhere},
    {"right click", 8, &CRestlessPlayer::RightClick},
    {"drag", 2, &CRestlessPlayer::Drag},
    {"widget", 20, &CRestlessPlayer::ClickWidget},
    {"item", 6, &CRestlessPlayer::UseItem},
    {"somebody", 4, &CRestlessPlayer::VisitSomebody},
    {"place", 4, &CRestlessPlayer::VisitPlace},
    {"frame rate", 2, &CRestlessPlayer::ChangeFrameRate},
    {"save and load", 1, &CRestlessPlayer::SaveAndLoad},
};

CRestlessPlayer::CRestlessPlayer(CSeat& seat, uint32_t seed) : seat(seat), formerWatch(seat.watch), random(seed) {
    seat.watch = [this] { Watch(); };
    AddGameTask(std::make_unique<CWindowKeeper>(), UnderModal::kKeepsRunning);
}

CRestlessPlayer::~CRestlessPlayer() {
    seat.watch = formerWatch;
}

void CRestlessPlayer::Play(int32_t whimCount) {
    for (int32_t whim = 1; whim <= whimCount; ++whim) {
        ReturnToGame();
        FollowAWhim();
        if (whim % kWhimsBetweenRests == 0 || whim == whimCount) {
            Rest();
        }
    }
}

void CRestlessPlayer::FollowAWhim() {
    std::vector<const Whim*> lots;
    for (const Whim& whim : kWhims) {
        lots.insert(lots.end(), whim.weight, &whim);
    }
    const Whim& whim = *AnyOf(lots);
    if (std::getenv("WALK_TRACE")) {
        std::printf("%.1f %s: %s\n", seat.Seconds(), Whereabouts().c_str(), whim.name);
        std::fflush(stdout);
    }
    boredAt = seat.Seconds() + 1 + Below(kLongestWhim);
    try {
        (this->*whim.follow)();
    } catch (const Bored&) {
    } catch (const Stuck&) {
        // The game need not grant a whim.
    }
    boredAt.reset();
}

void CRestlessPlayer::Watch() {
    plat::test::Activate(true);  // a fade goes on in the background
    try {
        formerWatch();
    } catch (const Stuck& fault) {
        throw std::runtime_error(fault.what());  // or it would pass for a refused whim
    }
    // Whoever is put somewhere finds the floor with her next move.
    const bool isOff = IQuest::Find() && Objects().Player() && !Quest().World().IsPaused() &&
                       !IsOnTheFloor(Quest().World().DecMan(), *Objects().Player());
    framesOffTheFloor = isOff ? framesOffTheFloor + 1 : 0;
    if (framesOffTheFloor > 2) {
        throw std::runtime_error("she has left the floor");
    }
    // At the home screen he might quit the program.
    if (boredAt && (seat.Seconds() > *boredAt || !IQuest::Find())) {
        throw Bored();
    }
}

// ---- Keys ----

void CRestlessPlayer::TapGameKey() {
    seat.Tap(AnyOf(std::array{Scan::kSpace, Scan::kSpace, Scan::kReturn, Scan::kReturn, Scan::kEscape}));
}

void CRestlessPlayer::TapAnyKey() {
    const auto key = static_cast<Scan>(1 + Below(kLastScanCode));
    if (key != Scan::kDelete) {
        seat.Tap(key);
    }
}

// It stays so through the next whims.
void CRestlessPlayer::HoldKey() {
    seat.Hold(AnyOf(kHeldKeys), OneIn(2));
    seat.Wait(Below(8) * CSeat::kFrameSeconds);
}

// Several things within one frame.
void CRestlessPlayer::Mash() {
    for (int32_t left = 2 + Below(4); left > 0; --left) {
        const Scan key = AnyOf(std::array{Scan::kSpace, Scan::kReturn, Scan::kUp, Scan::kEscape});
        const int button = Below(2);
        const bool clicks = OneIn(2);
        for (const bool down : {true, false}) {
            clicks ? plat::test::Button(button, down) : seat.Hold(key, down);
        }
    }
    seat.NextFrame();
}

void CRestlessPlayer::Pause() {
    boredAt.reset();
    seat.Tap(Scan::kDelete);
    for (int32_t left = Below(4); left > 0 && IQuest::Find(); --left) {
        FollowAWhim();
    }
    seat.Tap(Scan::kDelete);
}

void CRestlessPlayer::SwitchWindows() {
    plat::test::Activate(false);
    if (OneIn(2)) {
        LetGo();
    }
    seat.NextFrame();
}

void CRestlessPlayer::Dawdle() {
    seat.Wait(1 + Below(3));
}

// For a moment the machine is very fast, or all but stands still.
void CRestlessPlayer::ChangeFrameRate() {
    boredAt.reset();
    const double seconds = AnyOf(std::array{0.002, 0.016, 0.5, 3.0});
    plat::test::AdvancePerFrame(seconds);
    for (int32_t left = seconds < CSeat::kFrameSeconds ? 20 : 2; left > 0; --left) {
        seat.NextFrame();
    }
    plat::test::AdvancePerFrame(CSeat::kFrameSeconds);
}

// ---- The mouse ----

void CRestlessPlayer::ClickAnywhere() {
    seat.ClickAt({Below(g_ScreenWidth), Below(g_ScreenHeight)});
}

void CRestlessPlayer::RightClick() {
    seat.Click(MouseButton::kRight);
}

void CRestlessPlayer::Drag() {
    const int button = Below(3);
    boredAt.reset();
    plat::test::Button(button, true);
    for (int32_t left = 1 + Below(3); left > 0; --left) {
        const POINT way = {Below(201) - 100, Below(201) - 100};
        plat::test::Mouse(way.x, way.y, Below(3) - 1);
        seat.NextFrame();
    }
    plat::test::Button(button, false);
}

// In a menu or a book he goes on for a while.
void CRestlessPlayer::ClickWidget() {
    do {
        const std::vector<CRect> places = ClickablePlaces();
        if (places.empty()) {
            return RightClick();
        }
        const CRect place = AnyOf(places);
        seat.ClickAt(
            {place.left + Below(place.right - place.left + 1), place.top + Below(place.bottom - place.top + 1)});
    } while (IsInScreen() && !OneIn(5));
}

// ---- Errands ----

void CRestlessPlayer::UseItem() {
    CAEngine& engine = Quest().Engine();
    const int32_t page = std::max(Below(2 * kBarPageCount) - kBarPageCount, 0);  // objects above all
    const int32_t count = engine.GetInventoryCount(engine.GetPlayerId(), page);
    if (count > 0 && !IsInScreen()) {
        const int32_t item = engine.GetInventoryItem(engine.GetPlayerId(), page, Below(count) - 1);
        LetGo();
        engine.IsFightOffered() ? pointer.Fight(item) : pointer.ClickItem(item);
    }
}

void CRestlessPlayer::VisitSomebody() {
    std::vector<int32_t> others;
    for (const EntityList list : {EntityList::kCharacters, EntityList::kObjects, EntityList::kDoorLeaves}) {
        for (const auto& entity : Objects().Entities(list)) {
            if (entity->id != kPlayerEntity && entity->module != kNoModule) {
                others.push_back(entity->id);
            }
        }
    }
    if (!others.empty() && !IsInScreen()) {
        LetGo();
        legs.WalkToEntity(AnyOf(others), OneIn(3) ? Pace::kWalk : Pace::kRun);
        seat.Tap(Scan::kSpace);
    }
}

void CRestlessPlayer::VisitPlace() {
    const CDecMan& decor = Quest().World().DecMan();
    std::vector<std::function<void()>> ways;
    for (int32_t id = 0; id <= kLastPlaceId; ++id) {
        if (decor.FindPositionBox(id)) {
            ways.push_back([=, this] { legs.WalkToBox(id, Pace::kRun); });
        }
        if (decor.FindGameTrigger(id)) {
            ways.push_back([=, this] { legs.WalkIntoTrigger(id, Pace::kRun); });
        }
        if (decor.FindEntryBox(id)) {
            ways.push_back([=, this] { legs.LeaveBy(id, Pace::kRun); });
        }
    }
    if (!ways.empty() && !IsInScreen()) {
        LetGo();
        AnyOf(ways)();
    }
}

// Leaving the game saves it, and he returns to that save.
void CRestlessPlayer::SaveAndLoad() {
    if (IsIn(QuestPhase::kPlaying) && !IsInScreen()) {
        LetGo();
        pointer.LeaveGame();
    }
}

// ---- Coming to rest ----

void CRestlessPlayer::Rest() {
    LetGo();
    seat.Repeat(
        "her to obey again", [this] { return IsFree() && IsBarAtHand() && TurnsWhenTold(); },
        [this] { HelpTheGameOn(); }, kRestSeconds);
}

bool CRestlessPlayer::TurnsWhenTold() {
    const CVector3 landmark = HeroinePlace() + CVector3(100, 0, 0);
    const float before = Bearing(landmark);
    seat.Hold(Scan::kLeft, true);
    seat.Wait(0.3);
    seat.Hold(Scan::kLeft, false);
    return IQuest::Find() && Objects().Player() && std::abs(Bearing(landmark) - before) > 1;
}

void CRestlessPlayer::LetGo() {
    for (int code = 1; code <= kLastScanCode; ++code) {
        seat.Hold(static_cast<Scan>(code), false);
    }
    for (const MouseButton button : {MouseButton::kLeft, MouseButton::kRight}) {
        plat::test::Button(static_cast<int>(button), false);
    }
}

// What anybody would do who sees the screen.
void CRestlessPlayer::HelpTheGameOn() {
    ReturnToGame();
    if (IsInScreen() || Quest().Engine().IsFightChoiceOpen()) {
        const std::vector<CRect> places = ClickablePlaces();
        if (!places.empty()) {
            const CRect place = AnyOf(places);
            seat.ClickAt({(place.left + place.right) / 2, (place.top + place.bottom) / 2});
        }
    } else if (Quest().World().IsPaused() && !Quest().IsInTransition()) {
        seat.Tap(Scan::kDelete);
    } else {
        seat.Tap(Scan::kReturn);
    }
    seat.NextFrame();
}

void CRestlessPlayer::ReturnToGame() {
    if (IQuest::Find()) {
        return;
    }
    LetGo();
    pointer.AwaitHome();
    pointer.Click(HasAutomaticSave(g_User) ? kContinueButton : kNewGameButton);
    seat.Await("the game", IQuest::Find);
}
