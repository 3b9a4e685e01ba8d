// Long chapters on the sample's village green: how long they take to load, and what they cost in each frame while they
// wait for the player.
#include <cstdlib>
#include <stdexcept>

#include "adventure/events/event_server.h"
#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "platform/testing.h"
#include "script/interp.h"
#include "tests/support/sample_world.h"

namespace {

constexpr double kFrame = 1.0 / 60;

constexpr char kGameHeader[] = R"(SCRIPT_GHEAD
SECTION DECLARE
_NBR 1
_FIRST 0
_HEROINE 425
_OBJECTS 0
SECTION END
)";

constexpr char kQuestHeader[] = R"(SCRIPT_QHEAD
SECTION DECLARE
_NBR 1
_FIRST 1
_AREA 1
_PARTNER 109
SECTION END
SECTION INIT
#OBJ.LOAD(_HEROINE, 1, _AREA, 1, 1, 1)
#OBJ.LOAD(_PARTNER, 12, _AREA, 1, 1, 1)
#INV.ADD(_HEROINE, _OBJECTS)
#INT.CONTROL(_HEROINE)
SECTION END
)";

// These three make 25 lines for each event. "?" stands for its number.
constexpr char kDeclarations[] = "_EVENT? ?\n$seen?\n";
constexpr char kEvent[] = R"(EXPLORE
{
  ID      _EVENT?
  AREA    _AREA
  COMMENT ?
  ITEM    (?, _OBJECTS)
  PRIMTRIG
  {
    DIST   1
    ENTITE _PARTNER
    ORIENT "TO"
  }
}
)";
constexpr char kStatements[] = R"(ONEVENT _EVENT?
{
  SET $seen?, 1
  #BDC.ENABLE(?)
}
IF $seen? = 1 & @INV.OWNPL(?, _OBJECTS) = 1
{
  #INV.REMPL(?, _OBJECTS)
  #NAR.COMMENT(?)
}
)";

std::string Section(const char* name, std::string_view pattern, int events) {
    std::string text = FormatText("SECTION %s\n", name);
    for (int event = 1; event <= events; ++event) {
        for (const char c : pattern) {
            text += c == '?' ? std::to_string(event) : std::string(1, c);
        }
    }
    return text + "SECTION END\n";
}

void Require(bool isSo) {
    if (!isSo) {
        throw std::runtime_error("The sample's village is not as this benchmark knows it.");
    }
}

// A game in a chapter whose events all lie in the player's area, and none within her reach.
class Game {
public:
    Game(const plat::test::Sandbox& sandbox, int events)
        : folder(FormatText("Scenario%d/", events)),
          world(SampleWorldSetup(INSTALLATION)),
          engine(world, {folder.c_str(), folder.c_str(), folder.c_str(), {}}),
          interp(engine, world, folder.c_str(), {.chapter = 1}) {
        sandbox.Write(folder + "GH_C.snr", kGameHeader);
        sandbox.Write(folder + "Q00H_C.snr", kQuestHeader);
        sandbox.Write(folder + "Q00C01_c.cat", "VASK_CATALOG\n");
        sandbox.Write(folder + "Q00C01_c.din", "VASK_DIAL_INFOS\n");
        sandbox.Write(folder + "Q00C01_C.snr", "SCRIPT_CHAPTER\n" + Section("DECLARE", kDeclarations, events) +
                                                   Section("EVENTS", kEvent, events) +
                                                   Section("LOOP", kStatements, events));
        Require(world.Init3D() && interp.LoadScripts(kNone, CAEngine::FightZone::kLeaveOut));
        engine.Update();
        player = engine.FindPerso(engine.GetPlayerId());
        Require(player && engine.Events().FindEvent(events) && plat::test::Boxes().empty());
    }

    void LoadChapterAgain() {
        engine.CloseChapter();
        Require(interp.LoadChapter());
    }

    void ScanAndRun() {
        Require(engine.Events().Update({.player = player, .elapsed = static_cast<float>(kFrame)}) ==
                    EventResult::kIdle &&
                interp.Run() == RunResult::kNothing);
    }

private:
    std::string folder;
    CEng world;
    CAEngine engine;
    CInterp interp;
    CPerso* player = nullptr;
};

}  // namespace

int main() {
    setenv("PLAT_HEADLESS", "1", 1);
    const plat::test::Sandbox sandbox;
    Require(ListDisplayDrivers() && OpenDisplay("display", 800, 600, false, "Brennock", kDisplaySoftware));
    Game chapter(sandbox, 200);
    Game tenChapters(sandbox, 2000);

    CRatioBench bench;
    bench.Add(
        "load of 5,000 lines with 200 events", 1, [&] { chapter.LoadChapterAgain(); }, "frame at 60 Hz", kFrame);
    bench.Add(
        "load of 50,000 lines with 2,000 events", 15, [&] { tenChapters.LoadChapterAgain(); }, "frame at 60 Hz",
        kFrame);
    bench.Add(
        "run step and scan of 200 events", 0.01, [&] { chapter.ScanAndRun(); }, "frame at 60 Hz", kFrame);
    return bench.Run();
}
