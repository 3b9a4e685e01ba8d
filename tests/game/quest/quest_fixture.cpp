#include "quest_fixture.h"

#include <utility>

#include "framework/input.h"
#include "game/game_main.h"
#include "game/quest/hud.h"
#include "game/start_game.h"
#include "screens/play/int_jeu2.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "shell/task_lists.h"

namespace {

constexpr const char* kGameHeader = R"(SCRIPT_GHEAD
SECTION DECLARE
_NBR 2
_FIRST 0
$PUB0 425
$PUB1
$PUB2 434
$PUB3 1
$PUB4
$cue
$score
SECTION END
)";

std::string QuestHeader(int disc) {
    return "SCRIPT_QHEAD\nSECTION DECLARE\n_VOL " + std::to_string(disc) + R"(
_NBR 1
_FIRST 1
_AREA 3
SECTION END
SECTION INIT
#OBJ.LOAD(425, 19, 3, 1, 1, 1)
#INV.ADD(425, 0)
#INV.ADD(425, 1)
#INT.CONTROL(425)
#CAM.TRACK(425)
SECTION END
)";
}

constexpr const char* kChapter = R"(SCRIPT_CHAPTER
SECTION DECLARE
$told
SECTION END
SECTION INIT
#OBJ.LOAD(424, 16, 3, 1, 1, 1)
#OBJ.LOAD(429, 5, 3, 1, 1, 0)
#OBJ.LOAD(434, 1002, 1, 0, 1, 0)
SECTION END
SECTION LOOP
SET $told, $cue
SET $cue, 0
IF $told = 1
{
  OVER 4
}
IF $told = 2
{
  OVER 6
}
IF $told = 3
{
  ENDC
}
IF $told = 4
{
  #INT.GOLAND(1, 2)
}
IF $told = 5
{
  #NAR.COMMENT(5)
}
IF $told = 6
{
  #EVT.ENABLE(14)
}
IF $told = 7
{
  #INV.PUTPL(144, 0)
}
IF $told = 8
{
  #INT.GOLAND(2, 1)
}
SECTION END
SECTION EVENTS
DIALOG
{
  ID 10
  AREA 3
  ENTITE 424
  STATUS 0
  PRIMTRIG
  {
    DIST 200
    ENTITE 424
  }
  SECTRIG
  {
    DIST 200
  }
  STAND
  {
    ID 1
    TALK (1, 2)
  }
  FIN
  {
    ID 1
    TALK (3, 4)
  }
}
FIGHT
{
  ID 11
  AREA 3
  LIST (144, 143165576, 12)
}
SAVE
{
  ID 14
  AREA 3
  STATUS 0
  PRIMTRIG
  {
    DIST 900
    ENTITE 424
  }
}
SECTION END
SECTION COMBATS
FIGHT
{
  ID 12
  AREA 3
  CAMERA 143165576
  TARGET 429
  OPPONENT
  {
    ENTITE 425
    ANIM "fight" "combat 29"
    BOX 23
  }
  OPPONENT
  {
    ENTITE 429
    ANIM "fight" "combat 29"
    BOX 5
  }
}
SECTION END
SECTION CTR
CTR
{
  ID 13
  PROG
  {
    #NAR.COMMENT(5)
    SYNCCOMM
  }
}
SECTION END
)";

constexpr const char* kCatalog = "VASK_CATALOG\n1 \"One\"\n2 \"Two\"\n3 \"Three\"\n4 \"Four\"\n5 \"Five\"\n";
constexpr const char* kDialogueInfos = "VASK_DIAL_INFOS\n1 0 \"\" 1\n2 0 \"\" 1\n3 0 \"\" 1\n4 0 \"\" 1\n";

void PointAt(const CWidgetInterface& screen, int32_t id) {
    CWidgetObjet* widget = screen.FindWidget(id);
    ASSERT_TRUE(widget) << "There is no widget " << id << ".";
    g_MouseX = widget->GetCenter().x;
    g_MouseY = widget->GetCenter().y;
    plat::test::Mouse(0, 0, 1);  // the wheel, so that the place is reported
}

void Tap(int button) {
    plat::test::Button(button, true);
    plat::test::Button(button, false);
}

}  // namespace

void QuestTest::SetUp() {
    for (const std::string side : {"C", "P"}) {
        Put("Scenario/GH_" + side + ".snr", kGameHeader);
        for (const int quest : {0, 1}) {
            const std::string name = "Q0" + std::to_string(quest);
            const std::string chapter = name + "C01_" + (side == "C" ? "c" : "p");
            Put("Scenario/" + name + "H_" + side + ".snr", QuestHeader(quest + 1));
            Put("Scenario/" + name + "C01_" + side + ".snr", kChapter);
            Put("Scenario/" + chapter + ".din", kDialogueInfos);
            Put("Locale/english/Catalogs/" + chapter + ".cat", kCatalog);
        }
    }
    Remove("Locale/english/Movies");
    Replace("System/BRENNOCK.INI", "Width=800", "Width=640");
    Replace("System/BRENNOCK.INI", "Height=600", "Height=480");
    // Without sound, lines last as long as the test's clock says.
    WriteSetting("Options", "sound drv", "_none_", true);
    plat::test::UseManualClock();
    plat::test::AdvancePerFrame(kFrameSeconds);
}

void QuestTest::TearDown() {
    plat::test::OnFrame(nullptr);
    EXPECT_EQ(TakeBoxes(), std::vector<std::string>());
    if (isRunning) {
        GameShutdown();
    }
}

// ---- Games

void QuestTest::StartProgram() {
    if (!std::exchange(isRunning, true)) {
        CApplication app;
        EXPECT_TRUE(GameMain(app));
        g_StartGame = nullptr;
        g_User = 1;
        DXDispatch();
    }
}

bool QuestTest::Begin(const std::function<std::unique_ptr<IQuest>()>& make) {
    StartProgram();
    EndGame();
    return AddGameTask(make()) != nullptr;
}

bool QuestTest::BeginOpening() {
    return Begin([] { return std::make_unique<IQuest>(NewGame{{.chapter = 1}}, WorldOptions()); });
}

bool QuestTest::BeginStory(bool paladin) {
    const NewGame game = {.position = {paladin, 0, 1}, .withOpening = false};
    if (!Begin([&] { return std::make_unique<IQuest>(game, WorldOptions()); })) {
        return false;
    }
    Frame();
    plat::test::Advance(2);
    Frame(2);
    return !Quest().IsInTransition();
}

bool QuestTest::Load(int32_t slot) {
    return Begin([slot] { return std::make_unique<IQuest>(SaveSlot{slot}, WorldOptions()); });
}

void QuestTest::VisitHome(std::vector<Answer> answers) {
    StartProgram();
    AnswerScreens(std::move(answers));
    StartGame();
}

// ---- Time

void QuestTest::Frame(int count) {
    for (int i = 0; i < count; ++i) {
        DXDispatch();
        GameFrameTick(g_FrameTask);
    }
}

bool QuestTest::RunUntil(const std::function<bool()>& done, double seconds) {
    for (double time = 0; time < seconds && !done(); time += kFrameSeconds) {
        Frame();
    }
    return done();
}

std::vector<int32_t> QuestTest::HearUntil(const std::function<bool()>& done, double seconds) {
    std::vector<int32_t> lines;
    const auto listen = [&] {
        const int32_t line = IQuest::Find() ? Quest().Engine().CurrentLine() : kNone;
        if (line != kNone && (lines.empty() || lines.back() != line)) {
            lines.push_back(line);
            plat::test::Advance(CSpokenLine::kSilentSeconds);
        }
        return done();
    };
    EXPECT_TRUE(RunUntil(listen, seconds)) << "after the lines " << testing::PrintToString(lines);
    return lines;
}

// ---- The player

void QuestTest::Type(int key) {
    plat::test::Key(key, true);
    plat::test::Key(key, false);
}

void QuestTest::Press(int key) {
    Type(key);
    Frame();
}

void QuestTest::Click(int button) {
    Tap(button);
    Frame(2);  // one reads the press, one the release
}

std::vector<int32_t> QuestTest::Talk() {
    const auto hasBegun = [] { return Quest().Engine().CurrentLine() != kNone; };
    EXPECT_TRUE(RunUntil([] { return Quest().Hud().bars.GetMode() == BarMode::kCharacter; }));
    // The partner may still be turning round.
    for (int tries = 0; tries < 20 && !RunUntil(hasBegun, 0.3); ++tries) {
        Press(kSpace);
    }
    int idleFrames = 0;  // one option may follow another
    return HearUntil([&] {
        idleFrames = Quest().Hud().IsBusy() ? 0 : idleFrames + 1;
        if (idleFrames == 0) {
            Type(kReturn);
        }
        return idleFrames > 3;
    });
}

void QuestTest::ClickIn(const CWidgetInterface& screen, int32_t widget) {
    PointAt(screen, widget);
    Frame();
    Click();
    Frame();
}

void QuestTest::ClickInBar(int32_t widget) {
    CIntJeu& bars = Quest().Hud().bars;
    if (!bars.IsBarAtRest()) {
        Click(1);
        Frame(3);
    }
    ClickIn(bars.GetGameBar(), widget);
}

void QuestTest::AnswerScreens(std::vector<Answer> answers) {
    constexpr int kFramesPerAnswer = 6;
    constexpr int kPatience = 15;  // answers' worth of frames, after the last
    modalFrames = 0;
    plat::test::OnFrame([this, answers = std::move(answers)](int) {
        if (!IsModalTaskRunning() || ++modalFrames % kFramesPerAnswer != 0) {
            return;
        }
        const auto next = static_cast<size_t>(modalFrames / kFramesPerAnswer - 1);
        if (next < answers.size()) {
            answers[next]();
        } else if (next > answers.size() + kPatience) {
            ADD_FAILURE() << "The screen is still open.";
            GetTaskLists().CurrentModal()->modalDone = true;
        }
    });
}

QuestTest::Answer QuestTest::ClickOn(int32_t widget) {
    return [widget] {
        PointAt(dynamic_cast<CWidgetInterface&>(*GetTaskLists().CurrentModal()), widget);
        Tap(0);
    };
}

// ---- The story

void QuestTest::Give(story::Cue cue) {
    SetVariable("cue", static_cast<int32_t>(cue));
    Frame(2);
}

int32_t QuestTest::Variable(const char* name) {
    return Quest().Interp()->GetVar(Quest().Interp()->FindVar(name).value());
}

void QuestTest::SetVariable(const char* name, int32_t value) {
    Quest().Interp()->SetVar(Quest().Interp()->FindVar(name).value(), value);
}

CVector3 QuestTest::HeroPlace() {
    CFrame frame;
    EXPECT_TRUE(Quest().World().ObjMan().GetEntityTransform(story::kHero, frame));
    return frame.World().position;
}

// ---- The installation

void QuestTest::Put(const std::string& file, const std::string& content) {
    Remove(file);  // it may be a link to the sample's
    box.Write("Brennock/" + file, content);
}

// Mounts it, for the game. Its label is the name of its folder, and its files are those of the installation.
void QuestTest::InsertDisc(int number) {
    const std::string disc = box.Folder() + "/Brennock" + std::to_string(number);
    if (!std::filesystem::exists(disc)) {
        std::filesystem::copy(folder, disc,
                              std::filesystem::copy_options::recursive | std::filesystem::copy_options::copy_symlinks);
    }
    box.Write("proc/self/mountinfo", "40 22 11:0 / " + disc + " ro - iso9660 /dev/sr0 ro\n");
    if (!isRunning) {
        plat::test::SetSystemRoot(box.Folder().c_str());
        Replace("System/BRENNOCK.INI", "Type=flat", "Type=cd");
    }
}

void QuestTest::RemoveDisc(int number) {
    std::filesystem::remove_all(box.Folder() + "/Brennock" + std::to_string(number));
}

std::vector<std::string> QuestTest::TakeBoxes() {
    std::vector<std::string> texts;
    for (const plat::test::Box& shown : std::exchange(plat::test::Boxes(), {})) {
        texts.emplace_back(shown.text.begin(), shown.text.end());
    }
    return texts;
}

void Look(const char* name) {
    if (const char* folder = std::getenv("LOOK")) {
        plat::test::SavePng((std::string(folder) + "/" + name + ".png").c_str());
    }
}

int Brightness(const CRect& rect) {
    const plat::test::Picture picture = plat::test::Shown();
    int64_t sum = 0, count = 0;
    for (int y = rect.top; y <= rect.bottom; ++y) {
        for (int x = rect.left; x <= rect.right; ++x, count += 3) {
            const uint32_t rgb = picture.rgb.at(static_cast<size_t>(y * picture.w + x));
            sum += (rgb >> 16) + (rgb >> 8 & 0xFF) + (rgb & 0xFF);
        }
    }
    return static_cast<int>(sum / count);
}
