#include "walkthrough/player.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <ranges>
#include <sstream>

#include "adventure/events/event_server.h"
#include "base/errors.h"
#include "framework/display.h"
#include "game/quest/databases.h"
#include "game/quest/scenes/opening.h"
#include "platform/testing.h"
#include "walkthrough/sight.h"

using namespace sight;

namespace {

constexpr int32_t kAutomaticSlot = 0;
constexpr int32_t kReloadSlot = 5;
constexpr int32_t kShrinkBeforeRelief = 10;
constexpr double kSceneSeconds = 120;
constexpr float kFacingDegrees = 30;

// Ends the reading, in whatever verb.
struct Relieved {};

std::vector<std::string> Split(const std::string& line) {
    std::istringstream stream(line.substr(0, line.find("//")));
    return {std::istream_iterator<std::string>(stream), {}};
}

void Expect(bool holds) {
    if (!holds) {
        throw Stuck("it is not so");
    }
}

bool HasItem(int32_t item) {
    CAEngine& engine = Quest().Engine();
    const auto holds = [&](int32_t page) { return engine.InventoryHasObject(engine.GetPlayerId(), {item, page}); };
    return holds(0) || holds(1) || holds(2);
}

bool IsInChapter(StoryPosition position) {
    return IQuest::Find() && Quest().Engine().Position() == position;
}

int32_t ShownFiche() {
    const CDatabases& databases = *Quest().Databases();
    return (IsIn(QuestPhase::kDiary) ? databases.diary.GetShownPage() : databases.documents.GetShownPage()).fiche;
}

// No page of this side's diary has dots in place of an entry.
void ExpectWholeDiary() {
    constexpr int32_t kQuestFiches = 20;  // both sides'
    for (int32_t id = 0; id < kQuestFiches; ++id) {
        const CBDFiche* fiche = Quest().Databases()->diary.FindFiche(id);
        for (const CBDPage& page : fiche ? fiche->pages : std::span<const CBDPage>()) {
            for (const CBDBlocTexte& entry : page.texts | std::views::drop(1)) {  // the title
                if (!entry.state.active) {
                    throw Stuck(FormatText("the diary lacks entry %d", entry.id));
                }
            }
        }
    }
}

}  // namespace

// A line that ends in "run" is walked with Shift held. Verbs that need the heroine wait until she is free.
std::vector<CPlayer::Verb> CPlayer::MakeVerbs() {
    const auto until = [this](const std::function<bool()>& done) { seat.Await("that", done, kSceneSeconds); };
    return {
        {"let * #", [this] { names[arguments[0]] = Number(1); }},
        // Names the part of the story for failures. With WALK_PICTURES set to a folder, it and `picture` leave one
        // there.
        {"beat *", [this] { Beat(arguments[0]); }},
        {"picture *", [this] { TakePicture(arguments[0]); }},

        {"walk box #", [this] { legs.WalkToBox(Number(0), pace); }},
        {"walk entity #", [this] { legs.WalkToEntity(Number(0), pace); }},
        {"walk trigger #", [this] { legs.WalkIntoTrigger(Number(0), pace); }},
        {"walk point * *",  // x and z
         [this] {
             legs.WalkTo({std::stof(arguments[0]), HeroinePlace().y, std::stof(arguments[1])}, pace);
         }},
        {"leave by #", [this] { legs.LeaveBy(Number(0), pace); }},
        {"bump #", [this] { legs.Bump(Number(0)); }},
        {"face #", [this] { legs.Face(EntityPlace(Number(0))); }},

        // Space, until that event has begun; then waits for its end.
        {"act #", [this] { Act(Number(0)); }},
        {"open door #",
         [this] {
             seat.Await("her to be free", IsFree);
             seat.Tap(Scan::kSpace);
             seat.Await("the door", [this] { return Objects().GetDoorFlag(Number(0)); });
         }},
        // Space, then Return to the last line, or to an offer to fight.
        {"talk #", [this] { Talk(Number(0)); }},
        // Right click, its page, a click on it; then Return through a talk that follows.
        {"item #",
         [this] {
             pointer.ClickItem(Number(0));
             seat.NextFrame();
             HearOut();
         }},
        {"fight #", [this] { pointer.Fight(Number(0)); }},
        {"click #", [this] { pointer.Click(Number(0)); }},
        {"click", [this] { seat.Click(MouseButton::kLeft); }},
        {"key space", [this] { seat.Tap(Scan::kSpace); }},
        {"key space after the line",  // in the very next frame
         [=, this] {
             seat.Hold(Scan::kSpace, true);
             until([] { return Quest().Engine().CurrentLine() == kNone; });
             seat.Hold(Scan::kSpace, false);
             seat.NextFrame();
         }},
        {"key space and step",  // Space counts when it is let go: the step begins in that frame
         [this] {
             seat.Hold(Scan::kSpace, true);
             seat.NextFrame();
             seat.Hold(Scan::kSpace, false);
             seat.Tap(Scan::kUp);
         }},
        {"key up #",  // held for so many seconds
         [this] {
             seat.Hold(Scan::kUp, true);
             seat.Wait(Number(0));
             seat.Hold(Scan::kUp, false);
         }},
        {"key return", [this] { seat.Tap(Scan::kReturn); }},
        {"skip film", [this] { SkipFilm(); }},

        {"open diary", [this] { pointer.OpenDiary(); }},
        {"open lore", [this] { pointer.OpenLore(); }},
        {"close", [this] { pointer.CloseDatabase(); }},
        {"new game", [this] { pointer.NewGame(); }},
        {"save #", [this] { pointer.Save(Number(0)); }},
        {"load auto", [this] { Load(kAutomaticSlot); }},
        {"load #", [this] { Load(Number(0)); }},

        {"wait #", [this] { seat.Wait(Number(0)); }},  // seconds
        {"until free", [=] { until(IsFree); }},
        {"until area #",
         [=, this] {
             const auto isFreeThere = [this] { return Area() == Number(0) && IsFree(); };
             until(isFreeThere);
             seat.Wait(0.5);  // a scene may await her
             until(isFreeThere);
         }},
        {"until chapter # #", [=, this] { until([this] {
                                              return IsInChapter({Number(0), Number(1)});
                                          }); }},
        {"until heard #", [=, this] { until([this] { return heard.contains(Number(0)); }); }},
        {"until finale", [=] { until([] { return IsIn(QuestPhase::kFinale); }); }},
        {"until duel", [=] { until([] { return IsIn(QuestPhase::kDuel); }); }},
        {"until home", [this] { pointer.AwaitHome(); }},

        {"expect item #", [this] { Expect(HasItem(Number(0))); }},
        {"expect no item #", [this] { Expect(!HasItem(Number(0))); }},
        {"expect heard #", [this] { Expect(heard.contains(Number(0))); }},  // in this beat and chapter
        {"expect not heard #", [this] { Expect(!heard.contains(Number(0))); }},
        {"expect whole diary", ExpectWholeDiary},
        {"expect facing #", [this] { Expect(std::abs(Bearing(EntityPlace(Number(0)))) < kFacingDegrees); }},
        {"expect page #", [this] { Expect(ShownFiche() == Number(0)); }},
    };
}

CPlayer::CPlayer(Walkthrough toPlay) : walkthrough(std::move(toPlay)) {
    seat.watch = [this] {
        Watch();
        WatchForRelief();
    };
    seat.Take([this] { Play(); });
}

// ---- Reading ----

void CPlayer::Play() {
    try {
        try {
            PlayFile();
        } catch (const Relieved&) {
            seat.watch = [this] { Watch(); };
            walkthrough.relief->play(seat);
        }
        std::fprintf(stderr, "%s It took %.0f seconds of the game's time.\n", kDone, seat.Seconds());
    } catch (const std::exception& failure) {
        const std::string picture = walkthrough.picture + ".png";
        plat::test::SavePng(picture.c_str());
        std::fprintf(stderr, "%s:%d: %s\n  %s\n  in beat %s, %s\n  see %s\n", walkthrough.file.c_str(), lineNumber,
                     lineText.c_str(), failure.what(), beat.c_str(), Whereabouts().c_str(), picture.c_str());
        std::_Exit(1);
    }
}

void CPlayer::PlayFile() {
    std::ifstream file(walkthrough.file);
    Expect(file.is_open());
    while (++lineNumber, std::getline(file, lineText)) {
        PlayLine(lineText);
    }
    if (walkthrough.relief) {
        throw Stuck("the walkthrough has ended before its relief");
    }
}

void CPlayer::PlayLine(const std::string& line) {
    std::vector<std::string> words = Split(line);
    if (words.empty()) {
        return;
    }
    pace = words.back() == "run" ? Pace::kRun : Pace::kWalk;
    words.resize(words.size() - (pace == Pace::kRun));
    const auto verb = std::ranges::find_if(verbs, [&](const Verb& each) { return Matches(each.pattern, words); });
    if (verb == verbs.end()) {
        throw Stuck("no such verb");
    }
    verb->play();
}

bool CPlayer::Matches(const char* pattern, Words words) {
    arguments.clear();
    return std::ranges::equal(Split(pattern), words, [this](const std::string& wanted, const std::string& word) {
        if (wanted != "#" && wanted != "*") {
            return wanted == word;
        }
        arguments.push_back(word);
        return true;
    });
}

int32_t CPlayer::Number(size_t index) const {
    const std::string& word = arguments[index];
    if (names.contains(word)) {
        return names.at(word);
    }
    if (word.find_first_not_of("0123456789") != std::string::npos) {
        throw Stuck("no `let` has named " + word);
    }
    return std::stoi(word);
}

// ---- Playing ----

void CPlayer::Watch() {
    if (!plat::test::Boxes().empty()) {
        const std::u16string& text = plat::test::Boxes().front().text;
        throw Stuck("a box says: " + std::string(text.begin(), text.end()));
    }
    if (IQuest::Find() && !IsInChapter(heardIn)) {
        heardIn = Quest().Engine().Position();
        heard.clear();
    }
    CWStr subtitle;
    uint32_t colour = 0;
    if (IQuest::Find() && Quest().Engine().GetSubtitle(subtitle, colour)) {
        const int32_t line = Quest().Engine().CurrentLine();
        if (std::u16string_view(subtitle.text).starts_with(u"[ subtitle")) {
            throw Stuck(FormatText("the catalog lacks line %d", line));
        }
        heard.insert(line);
    }
}

void CPlayer::WatchForRelief() {
    if (!walkthrough.relief || !IQuest::Find()) {
        return;
    }
    const bool isDue = reliefDue && seat.Seconds() >= *reliefDue;
    const int32_t shrink = isDue ? 1 : kShrinkBeforeRelief;
    Quest().World().SetViewport(0, 0, g_ScreenWidth / shrink, g_ScreenHeight / shrink);
    if (isDue) {
        throw Relieved();
    }
}

void CPlayer::Act(int32_t event) {
    seat.Await("her to be free", IsFree);
    const StoryPosition chapter = Quest().Engine().Position();
    const uint32_t before = Event(event).Count();
    const auto isOver = [&] { return !IsInChapter(chapter) || Event(event).Count() > before; };
    seat.Repeat(
        "the event to begin", [&] { return isOver() || Event(event).IsInProgress(); },
        [this] {
            seat.Tap(Scan::kSpace);
            seat.NextFrame();
        },
        10);
    seat.Await("the event to end",
               [&] { return !IsInChapter(chapter) || (isOver() && !Event(event).IsCommentRunning()); });
}

void CPlayer::Talk(int32_t partner) {
    legs.WalkToEntity(partner, pace);
    seat.Repeat(
        "an answer", IsTalking,
        [this] {
            seat.Tap(Scan::kSpace);
            seat.NextFrame();
        },
        15);
    HearOut();
}

void CPlayer::HearOut() {
    seat.Repeat(
        "the end of the talk", [] { return !IsTalking() || Quest().Engine().IsFightOffered(); },
        [this] {
            seat.Tap(Scan::kReturn);
            seat.NextFrame();
        });
}

void CPlayer::SkipFilm() {
    const auto isPlaying = [] { return Quest().World().IsPaused() && !Quest().IsInTransition(); };
    seat.Await("the film", isPlaying, kSceneSeconds);
    seat.Wait(1);
    TakePicture("film");
    seat.Tap(Scan::kReturn);
}

void CPlayer::Load(int32_t slot) {
    if (IsIn(QuestPhase::kPlaying)) {
        pointer.LeaveGame();
    }
    slot == kAutomaticSlot ? pointer.Continue() : pointer.Load(slot);
}

void CPlayer::Beat(const std::string& name) {
    beat = name;
    if (walkthrough.relief && walkthrough.relief->beat == name) {
        reliefDue = seat.Seconds() + walkthrough.relief->secondsLater;
    }
    if (walkthrough.reloads && IsIn(QuestPhase::kPlaying)) {
        pointer.Save(kReloadSlot);
        Load(kReloadSlot);
    }
    heard.clear();
    TakePicture(name);
}

void CPlayer::TakePicture(const std::string& name) const {
    if (const char* folder = std::getenv("WALK_PICTURES")) {
        const std::string test = std::filesystem::path(walkthrough.picture).filename();
        plat::test::SavePng(
            FormatText("%s/%s-%04.0f-%s.png", folder, test.c_str(), seat.Seconds(), name.c_str()).c_str());
    }
}
