// A whole small game: the hero picks up a loaf, talks to the miller, gives it to him, fights him and is thanked.
#include <cctype>
#include <stdexcept>

#include "base/errors.h"
#include "script/scripted_game.h"

namespace {

constexpr char kGameHeader[] = R"(SCRIPT_GHEAD
SECTION DECLARE
_NBR      1
_FIRST    0
_HERO     1
_OBJECTS  0
_CLUES    1
_PLACES   2
_NONE     143165576
$PUB4     1
$score
SECTION END
SECTION INIT
SET $score, 0
SECTION END
)";

constexpr char kQuestHeader[] = R"(SCRIPT_QHEAD
SECTION DECLARE
_NBR      2
_FIRST    1
_AREA     2
_MILLER   2
$bread
SECTION END
SECTION INIT
#OBJ.LOAD(_HERO, 1, _AREA, 1, 1, 1)
#INV.ADD(_HERO, _OBJECTS)
#INV.ADD(_HERO, _CLUES)
#INV.ADD(_HERO, _PLACES)
#INT.CONTROL(_HERO)
#CAM.TRACK(_HERO)
SECTION END
)";

constexpr char kFirstChapter[] = R"(SCRIPT_CHAPTER
SECTION DECLARE
_LOAF     10
_COIN     21
_STAFF    20
_TALK     10
_CHOICE   11
_DUEL     12
_THANKS   13
$won
SECTION END
SECTION INIT
#OBJ.LOAD(_MILLER, 9, _AREA, 1, 1, 0)
#OBJ.LOAD(_LOAF, 5, _AREA, 1, 1, 0)
#INV.PUTPLQ(_STAFF, _OBJECTS)
SECTION END
SECTION LOOP
ONEVENT 1
{
  #BDC.ENABLE(1)
  ADD $score, 1
}
ONDIALOG _TALK GIVE _LOAF
{
  SET $bread, 1
  ADD $score, 10
}
ONFIGHT _DUEL
{
  #EVT.DISABLE(_TALK)
  RUN _THANKS
  SET $won, 1
  ADD $score, 100
}
IF $bread = 1 & $won = 1
{
  ENDC
}
SECTION END
SECTION EXIT
IF @INV.OWNPL(_COIN, _OBJECTS) = 1
{
  ADD $score, 1000
}
#INV.REMPL(_COIN, _OBJECTS)
SECTION END
SECTION EVENTS
PICK
{
  ID       1
  AREA     _AREA
  ENTITE   _LOAF
  ACTION   1
  HEIGHT   "H1"
  COMMENT  10
  ITEM     (_LOAF, _OBJECTS)
  PRIMTRIG
  {
    DIST     150
    ENTITE   _LOAF
    ORIENT   "TO"
  }
}
DIALOG
{
  ID       _TALK
  AREA     _AREA
  ENTITE   _MILLER
  PRIMTRIG
  {
    DIST     400
    ENTITE   _MILLER
  }
  SECTRIG
  {
    DIST     200
  }
  STAND
  {
    ID       1
    TALK     (100, 101) (102, 103)
  }
  FIN
  {
    ID       1
    TALK     (104, 105)
  }
  GIVE
  {
    ID       _LOAF
    TALK     (106, 107, _COIN, _OBJECTS)
    ATTACK   _CHOICE
  }
}
FIGHT
{
  ID       _CHOICE
  AREA     _AREA
  LIST     (_STAFF, _STAFF, _DUEL)
}
SECTION END
SECTION COMBATS
FIGHT
{
  ID       _DUEL
  AREA     _AREA
  CAMERA   3
  TARGET   _MILLER
  OPPONENT
  {
    ENTITE   _HERO
    ANIM     "fight" "combat 29"
    BOX      3
  }
  OPPONENT
  {
    ENTITE   _MILLER
    ANIM     "fight" "combat 29"
    BOX      4
  }
}
SECTION END
SECTION CTR
CTR
{
  ID       _THANKS
  PROG
  {
    #OBJ.ORIENTE(_MILLER, _HERO)
    SYNCORIENT _MILLER
    #NAR.COMMENT(11)
    SYNCCOMM
  }
  PROG
  {
    #OBJ.GOTOBOX(_HERO, 2, 1)
    SYNCGOTO _HERO
  }
}
SECTION END
)";

constexpr char kLastChapter[] = R"(SCRIPT_CHAPTER
SECTION INIT
#TIM.ADD(1)
#TIM.START(1)
SECTION END
SECTION LOOP
IF @TIM.VALUE(1) > 1000
{
  OVER 3
}
SECTION END
)";

class Story : public ScriptedGame {
protected:
    void SetUp() override {
        frameSeconds = 0.1;
        WriteChapter(0, 1, "");
        WriteChapter(0, 2, "");
        WriteScript("GH_C.snr", kGameHeader);
        WriteScript("Q00H_C.snr", kQuestHeader);
        WriteScript("Q00C01_C.snr", kFirstChapter);
        WriteScript("Q00C02_C.snr", kLastChapter);
        NewInterp();
        ASSERT_TRUE(interp->LoadScripts());
    }

    // What a player would do next, from what he sees: so he can go on from any saved game.
    void Act() {
        PlayerInput& input = Engine().input;
        const bool hasLoaf = Engine().InventoryHasObject(figure::kHero, {figure::kCup, 0});
        const bool atRest = !IsLocked() && StateOf(figure::kHero) == "pause";
        const bool farFromMiller = PlaceOf(figure::kHero).z > 1.5f;
        Hold(Key::up, hasLoaf && farFromMiller && !IsLocked() && Engine().CurrentLine() == kNone);
        if (Engine().CurrentLine() >= 100 && Engine().CurrentLine() != kNone) {
            input.returnKey = true;
        } else if (atRest && Objects().IsEntityActive(figure::kCup)) {
            input.actionKey = true;
        } else if (atRest && hasLoaf && !farFromMiller) {
            input.actionKey = !hasTalked;
            input.selection = hasTalked ? Selection{figure::kCup, 0} : kNoSelection;
        }
    }

    // False when the finale does not come within a minute.
    bool PlayToTheEnd(const std::function<void()>& afterEachFrame = [] {}) {
        for (int frame = 0; frame < 600; ++frame) {
            Act();
            if (Step() == RunResult::kStopped) {
                return true;
            }
            hasTalked = hasTalked || Engine().CurrentLine() == 105;
            afterEachFrame();
        }
        return false;
    }

    void ExpectTheEnd() {
        int32_t tracked = 0;
        EXPECT_EQ(interp->StopValue(), 3);
        EXPECT_EQ(Var("score"), 1111) << "each handler has run once, and the coin was given";
        EXPECT_FALSE(IsLocked() || Engine().IsBusy() || world->IsCameraLocked());
        EXPECT_TRUE(world->GetTrackerTargetId(tracked) && tracked == figure::kHero);
        EXPECT_EQ(Engine().GetInventoryCount(figure::kHero, 0), 1) << "only the staff is left";
        EXPECT_FALSE(Objects().HasInHand(figure::kHero, kRightHand));
    }

    bool hasTalked = false;
};

TEST_F(Story, IsPlayedToItsEnd) {
    std::vector<int32_t> lines;
    bool hasFought = false;
    ASSERT_TRUE(PlayToTheEnd([&] {
        const int32_t line = Engine().CurrentLine();
        if (line != kNone && (lines.empty() || lines.back() != line)) {
            lines.push_back(line);
        }
        hasFought = hasFought || (Value("@FIG.RUNNING(12)") && Objects().HasInHand(figure::kHero, kRightHand));
    }));
    EXPECT_EQ(lines, (std::vector{10, 100, 101, 102, 103, 104, 105, 106, 107, 11}));
    EXPECT_TRUE(hasFought);
    EXPECT_EQ(Told().docEntries, std::vector{1});
    ExpectTheEnd();
}

// Saves are taken whenever anything that the player could see has changed.
TEST_F(Story, ComesToTheSameEndFromASaveOfAnyStep) {
    std::vector<std::pair<std::string, std::string>> saves;
    ASSERT_TRUE(PlayToTheEnd([&] {
        const std::string moment =
            FormatText("chapter %d, score %d, line %d, locked %d, fighting %d, waiting %d, hero in '%s'",
                       interp->Position().chapter, Var("score"), Engine().CurrentLine(), IsLocked(),
                       Engine().IsCombatRunning(12), interp->IsWaiting(), StateOf(figure::kHero).c_str());
        if (saves.empty() || saves.back().first != moment) {
            saves.emplace_back(moment, Save());
        }
    }));
    EXPECT_GT(saves.size(), 20u);
    for (const auto& [moment, save] : saves) {
        SCOPED_TRACE(moment);
        hasTalked = false;
        ASSERT_TRUE(Restore(save));
        EXPECT_FALSE(IsLocked());
        EXPECT_TRUE(PlayToTheEnd());
        ExpectTheEnd();
    }
}

TEST_F(Story, ASaveThatIsCutOffIsRefused) {
    Steps(2);
    const std::string save = Save();
    for (size_t end = 0; end < save.rfind('}'); end += save.size() / 20) {
        try {
            EXPECT_FALSE(Restore(save.substr(0, end)));
        } catch (const CDamagedSave&) {  // a refusal, too
        }
    }
}

// One line at a time gets wild numbers, in a save from the middle of the talk.
TEST_F(Story, ASaveWithWildNumbersIsRefusedOrPlayed) {
    std::string save;
    ASSERT_TRUE(PlayToTheEnd([&] { save = Engine().CurrentLine() == 106 ? Save() : save; }));
    int line = 0;
    for (size_t key = save.find("\t\t", save.find("[Adv]")); key != save.npos; key = save.find("\t\t", key + 2)) {
        const size_t value = key + 2;
        if (!std::isdigit(save[value])) {
            continue;
        }
        const char* wild = ++line % 2 ? "4294967295 4294967295 4294967295" : "2147483647 14 2147483648";
        SCOPED_TRACE(save.substr(key - 8, 12) + " at " + std::to_string(key));
        try {
            const bool isRestored = Restore(save.substr(0, value) + wild + save.substr(save.find('\n', value)));
            for (int frame = 0; isRestored && frame < 5; ++frame) {
                PressAction();
            }
        } catch (const CDamagedSave&) {  // a refusal, too
        }
        TakeWarnings();
    }
}

}  // namespace
