#include "support/test_world.h"

#include <cmath>

#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "framework/input.h"

WorldTest::WorldTest() {
    EXPECT_TRUE(ListDisplayDrivers() && OpenDisplay("display", 640, 480, false, "Brennock", kDisplaySoftware));
    DXDispatch();
    plat::test::UseManualClock();
    plat::test::Boxes().clear();
}

WorldTest::~WorldTest() {
    EXPECT_EQ(TakeWarnings(), "");
}

void WorldTest::WriteFiles() {
    setup = WriteWorldFiles(sandbox, extras);
    hasFiles = true;
}

void WorldTest::NewWorld() {
    if (!hasFiles) {
        WriteFiles();
    }
    world.reset();
    world = std::make_unique<CEng>(setup);
    EXPECT_TRUE(world->Init3D());
}

void WorldTest::StartInVillage() {
    NewWorld();
    EXPECT_TRUE(world->GotoArea(0, true));
    EXPECT_TRUE(Objects().PlaceCharacter(figure::kHero, 1, place::kVillage));
    Frame();
}

void WorldTest::Frame() {
    plat::test::Advance(frameSeconds);
    StepGame();
}

void WorldTest::Run(double seconds) {
    for (long frames = std::lround(seconds / frameSeconds); frames > 0; --frames) {
        Frame();
    }
}

bool WorldTest::RunUntil(const std::function<bool()>& isDone, double limit) {
    for (double time = 0.0; !isDone(); time += frameSeconds) {
        if (time > limit) {
            return false;
        }
        Frame();
    }
    return true;
}

void WorldTest::Hold(uint32_t key, bool down) {
    g_KeyState[g_KeyCodeTable[key]] = down;
}

CVector3 WorldTest::PlaceOf(int32_t id) const {
    const CEntite* entity = Objects().FindEntity(id);
    EXPECT_TRUE(entity) << "There is no entity " << id << ".";
    return entity ? entity->body.Pivot().World().position : CVector3();
}

CVector3 WorldTest::FacingOf(int32_t id) const {
    const CEntite* entity = Objects().FindEntity(id);
    EXPECT_TRUE(entity) << "There is no entity " << id << ".";
    return entity ? entity->GetFrame().World().orientation.Rotate({0, 0, -1}) : CVector3();
}

std::string WorldTest::StateOf(int32_t id) const {
    CStr state;
    Objects().GetEntityLabel(id, state);
    return state.text;
}

int32_t WorldTest::CurrentArea() const {
    return Decor().CurrentAreaId();
}

int32_t WorldTest::CurrentModule() const {
    int32_t module = kAnyModule;
    Decor().GetZoneEntry(module);
    return module;
}

std::string WorldTest::TakeWarnings() {
    std::string texts;
    for (const plat::test::Box& box : std::exchange(plat::test::Boxes(), {})) {
        texts.append(box.text.begin(), box.text.end()).push_back('\n');
    }
    return texts;
}

std::string WorldTest::WriteSave(const std::function<bool()>& write) const {
    const bool isWritten = CSaveArchive::OpenArchive("Saves/", 1, 1, 'C', false) && CSaveArchive::WriteSection("Int") &&
                           CSaveArchive::WriteUInt("Side", 0) && CSaveArchive::WriteUInt("Quest", 0) &&
                           CSaveArchive::WriteUInt("Chapt", 1) && write() && CSaveArchive::Close();
    CSaveArchive::CloseIfOpen();
    const std::string text = sandbox.Read(kSaveFile);
    const size_t start = text.find('[', text.find("Chapt"));
    return isWritten && start != std::string::npos ? text.substr(start) : std::string();
}

bool WorldTest::ReadSave(const std::function<bool()>& read) const {
    const bool isRead = CSaveArchive::OpenRead("Saves/", 1, 1, 'C', false) && read();
    g_SaveReader.reset();
    return isRead;
}
