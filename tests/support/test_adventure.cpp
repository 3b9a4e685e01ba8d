#include "support/test_adventure.h"

#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/wav_writer.h"
#include "scene/frame.h"
#include "support/near.h"
#include "support/sound_fixture.h"

namespace {

constexpr int kSoundRate = 22050;
constexpr float kArmsLength = 0.8f;

constexpr const char* kStoryEntries = R"(SECTION OBJET
[20, "staff"]
Modele 2
SECTION END
SECTION EFFET
[70, "spark"]
Flags 0
[71, "spark"]
Flags 0
SECTION END
)";

constexpr const char* kEffectFolders = R"(SCRIPT_ENTITE
SECTION CONFIG
[0, "Config"]
Mesh "..\Mesh\"
Texture "..\Texture\"
Anim "..\Anim\"
SECTION END
)";

constexpr const char* kSparkScript =
    "TRANSPARENCY : anim glow { Type = additive_variable NbKeys = 2 Degree0 = 255,0,0 Degree60 = 0,0,255 }\n"
    "main : parts cup { glow(30); }\n";

}  // namespace

AdventureTest::AdventureTest() {
    extras.entitySections = kStoryEntries;
    WriteStoryFiles();
    WriteChapterTexts(0, 1);
}

AdventureTest::~AdventureTest() {
    engine.reset();
    world.reset();
    ShutdownSound();
}

void AdventureTest::WriteStoryFiles() const {
    sandbox.Write("Objets/Effets/fxauto.cfg", kEffectFolders);
    sandbox.Write("Objets/Effets/spark.eff", "EFFET : AUTONOME\ncup one spark\n");
    sandbox.Write("Objets/Effets/spark.ses", kSparkScript);
    sandbox.Write("Sound/bell.wav", WriteWav(MakeTone(2 * kSoundRate, 50), kSoundRate, 1));
    sandbox.Write("Voices/morning.apc", WriteApc(MakeTone(kSoundRate, 50), kSoundRate, false));
}

void AdventureTest::WriteChapterTexts(int32_t quest, int32_t chapter, char side) const {
    const std::string name = FormatText("Q%02dC%02d_%c", quest, chapter, side);
    sandbox.Write("Catalogs/" + name + ".cat", "VASK_CATALOG\n10 \"Still warm.\"\n11 \"Good morning.\"\n");
    sandbox.Write("Scenario/" + name + ".din", "VASK_DIAL_INFOS\n10 0 \"\" 1\n11 1 \"morning\" 0\n");
}

void AdventureTest::TurnSoundOn() {
    plat::test::PullSound(0);
    EXPECT_TRUE(InitSound(3, 30, 1) && SelectSoundDevice(AnyWindow(), 0, true) && InitSndStreams());
}

void AdventureTest::NewGame() {
    engine.reset();
    NewWorld();
    engine = std::make_unique<CAEngine>(*world, AdventureSetup{.scenarioFolder = "Scenario\\",
                                                               .catalogFolder = "Catalogs\\",
                                                               .voicesFolder = "Voices\\",
                                                               .soundFolders = {"Sound\\", "Sound\\"}});
}

void AdventureTest::Begin(int32_t area) {
    NewGame();
    EXPECT_TRUE(engine->OpenQuest(0, false, CAEngine::FightZone::kPrepare) && engine->GotoArea(area));
    engine->LoadPerso({.scope = Scope::kQuest, .id = figure::kHero, .area = place::kVillage, .box = 1});
    for (const int32_t inventory : {0, 1, 2}) {
        engine->AddToInventory(figure::kHero, inventory);
    }
    engine->SetControlledPerso(figure::kHero);
    engine->TrackCamera(figure::kHero);
    engine->OpenChapter(1);
    engine->notifications = {};
}

void AdventureTest::PressAction() {
    engine->input.actionKey = true;
    Frame();
}

void AdventureTest::PressReturn() {
    engine->input.returnKey = true;
    Frame();
}

void AdventureTest::Select(InventoryItem item) {
    engine->input.selection = item;
    Frame();
}

void AdventureTest::Request(const CEngineRequest& request) {
    Server().requests.push_back(request);
    Frame();
}

void AdventureTest::GoTo(int32_t area) {
    if (area == place::kVillage || area == place::kMoor) {
        Objects().RequestExitToLand(area, kFirstEntryBox);
    } else {
        Objects().RequestExitToZI(area, kFirstEntryBox, false);
    }
    Frame();
    EXPECT_EQ(CurrentArea(), area);
}

void AdventureTest::StandBefore(int32_t id) const {
    CFrame place;
    Objects().GetEntityTransform(id, place);
    place.Move(g_RootFrame, FacingOf(id) * kArmsLength);
    Objects().SetEntityMatrix(kPlayerEntity, place);
    Objects().FaceEntityNow(kPlayerEntity, id, true, 1);
}

testing::AssertionResult AdventureTest::StandsOn(int32_t id, int32_t box) const {
    const CDecorBox* found = Decor().FindPositionBox(box);
    if (!found) {
        return testing::AssertionFailure() << "There is no box " << box << ".";
    }
    return IsNear(PlaceOf(id), found->GetFrame().World().position, 0.1f);
}

int AdventureTest::RunningEffects() const {
    return static_cast<int>(Objects().VisibleFXObjects(CurrentModule()).size());
}

std::string AdventureTest::Save() const {
    return WriteSave([this] { return world->Save() && engine->Save(); });
}

bool AdventureTest::Restore(const std::string& save, const std::function<void()>& rebuild) {
    const std::string old = sandbox.Read(kSaveFile);
    sandbox.Write(kSaveFile, old.substr(0, old.find('[', old.find("Chapt"))) + save);
    rebuild();
    return ReadSave([this] { return engine->Restore() && world->Restore() && engine->RebuildAfterRestore(); });
}
