#include "game/quest/travel.h"

#include <utility>

#include "adventure/fights/fight_zone.h"
#include "decor/dec_man.h"
#include "game/quest/scenes/fixed_scene.h"
#include "game/quest/stage.h"
#include "game/quest/transitions.h"
#include "shell/screen_picture.h"

namespace {

constexpr int32_t kFirstFixedQuest = 20;  // from here on, quests are the game's own scenes
constexpr uint32_t kQuietVariable = 4;    // $PUB4: no picture of the area, and a cross-fade in place of black

// The areas that are no places on the map.
bool IsOffMap(int32_t area) {
    return area == kSceneArea || area == CFightZone::kArea;
}

}  // namespace

void CTravel::End() {
    ended = true;
    horse.Finish();
}

void CTravel::OnAreaLeft(int32_t destination) {
    horse.Finish();
    const CDecMan& decor = stage.world.DecMan();
    leftInterior = decor.IsInInterior();
    const bool quiet = stage.interp && stage.interp->PublicValue(kQuietVariable) != 0;
    if (decor.GetCurrentArea(lastArea) && !IsOffMap(lastArea) && !IsOffMap(destination) && !quiet) {
        const CStagePause pause(stage, PauseCause::kInterlude);
        ShowScreenPicture(FormatText("Area%03u", static_cast<uint32_t>(destination)).c_str(), true);
    }
}

void CTravel::OnAreaEntered(int32_t area, bool screenIsBlack) {
    const int32_t from = std::exchange(lastArea, -1);  // a new quest enters an area without having left one
    if (ended || stage.engine.Position().quest >= kFirstFixedQuest) {
        return;
    }
    if (IsOffMap(from) || IsOffMap(area)) {
        transitions.RequestCrossFade();
        return;
    }
    if (IsQuiet()) {
        transitions.RequestCrossFade();
    } else if (!screenIsBlack) {
        const CStagePause pause(stage, PauseCause::kInterlude);
        FadeScreenOut();
    }
    if (std::exchange(irisRequested, false)) {
        transitions.OpenIris();
    }
}

// The player has come out of a house into a landscape.
void CTravel::OnMountPoint(int32_t entryBox) {
    if (std::exchange(leftInterior, false) && !ended && stage.interp && !transitions.IsIrisOpening()) {
        horse.Start(entryBox);
    }
}

bool CTravel::IsQuiet() const {
    return stage.interp && stage.interp->PublicValue(kQuietVariable) == 1;
}
