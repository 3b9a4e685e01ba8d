#include "stage.h"

#include <cmath>

#include "imaging/pixel_format.h"
#include "objects/event_names.h"
#include "support/decor_files.h"

namespace {

constexpr const char* kDecorScript = R"(SCRIPT_DECOR
SECTION IN
ID 0
[def, 1]
AREA 0 1
SECTION END
SECTION LAND
ID 1
[def, 1]
NAME "Yard"
[mod, 1]
FILE "YARD"
IN 1 1 0
PBOX 1 1 0
PBOX 2 2 0
[mod, 2]
FILE "PORCH"
AENV 2
IN 3 3 0
PBOX 3 3 0
SECTION END
)";

void WriteDecor(const plat::test::Sandbox& files) {
    CModuleScene yard;
    yard.Floor({-40, -40}, {40, 40}).Wall({-30, -20.2f}, {2, -20}).Box(1, {0, 0}).Box(2, {-3, -24});
    yard.Waypoint("PP_001", {0, -15}, "PP_002").Waypoint("PP_002", {4, -18}, "PP_001 PP_003");
    yard.Waypoint("PP_003", {4, -22}, "PP_002 PP_004").Waypoint("PP_004", {0, -23}, "PP_003");
    yard.ShadowLight({0, -5, 0}, {1, 1, 0});
    files.Write("YARD.db", yard.File());
    files.Write("PORCH.db", CModuleScene().Floor({40, -5}, {50, 5}).Box(3, {45, 0}, 90).File());
    files.Write("Q000.sdc", kDecorScript);
}

}  // namespace

CStage::CStage(const plat::test::Sandbox& files) {
    g_ScreenPixelFormat.SetFromCode(kFormatR5G6B5);
    WriteDecor(files);
    WriteFigureFiles(files, "");
    EXPECT_TRUE(decMan.LoadArea(0, true));
    ReadEventNames("Events.cfg", eventNames);
}

CStage::~CStage() = default;

const CModele& CStage::WalkerModel() {
    if (!walkerModel) {
        walkerModel = std::make_unique<CModele>(ModelDef{.animFolder = "Anim\\", .turnSpeeds = {180, 120}});
        EXPECT_TRUE(walkerModel->Load("Mesh\\", "Texture\\", "walker"));
    }
    return *walkerModel;
}

std::unique_ptr<CEntite> CStage::Make(const CModeleBase& model, const EntitySetup& setup, EntityDef def) {
    def.name = "somebody";
    def.id = ++lastId;
    def.area = def.module = 1;
    auto entity = std::make_unique<CEntite>(decMan, model, bank, def);
    return entity->Setup(setup) ? std::move(entity) : nullptr;
}

std::unique_ptr<CEntite> CStage::Object(const char* mesh, const EntitySetup& setup) {
    std::unique_ptr<CModeleObjet>& model = objectModels[mesh];
    if (!model) {
        model = std::make_unique<CModeleObjet>(ModelDef{.name = mesh, .animFolder = "Anim\\"});
        EXPECT_TRUE(model->LoadAnimated("Mesh\\", "Texture\\"));
    }
    return Make(*model, setup);
}

void CStage::Play(std::initializer_list<CEntite*> entities, double seconds, int32_t held, int rate) {
    const double frameSeconds = 1.0 / rate;
    for (long frame = 0; frame < std::lround(seconds * rate); ++frame) {
        decMan.ClearColliders();
        (*entities.begin())->PostEvent(held);
        for (CEntite* entity : entities) {
            entity->Update(frameSeconds);
        }
        for (CEntite* entity : entities) {
            if (entity->MovesAgainstDecor()) {
                entity->MoveWithCollisions();
            }
            entity->CatchUpSounds(frameSeconds);
        }
    }
}

std::u16string TakeWarnings() {
    std::u16string texts;
    for (const plat::test::Box& box : std::exchange(plat::test::Boxes(), {})) {
        texts += box.text;
    }
    return texts;
}
