// A real world on the files of support/world_files.h, with a display, a clock that the test winds and keys that it
// holds.
//
//     TEST_F(WorldTest, HeroWalks) {
//         StartInVillage();
//         Hold(Key::up);
//         Run(1.0);
//         EXPECT_NEAR(PlaceOf(figure::kHero).z, 5 - figure::kWalkSpeed, 0.05);
//     }
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

#include "base/vector.h"
#include "framework/keys.h"
#include "platform/testing.h"
#include "support/world_files.h"
#include "world/eng.h"

class WorldTest : public testing::Test {
protected:
    // Opens a display of 640 by 480, drawn by software.
    WorldTest();
    // A message box that the test has not taken is a failure.
    ~WorldTest() override;

    // --- Making it. Each step takes those before it that have not been taken.

    // With `extras` as they are now. Files can be added and replaced afterwards.
    void WriteFiles();
    // In place of the last one: after Init3D, with no quest open.
    void NewWorld();
    // A new world in quest 0, with the hero on box 1 of the village, after its first frame.
    void StartInVillage();

    CObjMan& Objects() const { return world->ObjMan(); }
    CDecMan& Decor() const { return world->DecMan(); }

    // --- Time

    // Winds the clock on by `frameSeconds`, and calls StepGame.
    void Frame();
    void Run(double seconds);
    // Frames until `isDone`; false when that takes longer than the limit.
    bool RunUntil(const std::function<bool()>& isDone, double limit = 30.0);
    // Steps the world. A fixture with more on top of it steps that instead.
    virtual void StepGame() { lastStep = world->Step(); }

    static void Hold(uint32_t key, bool down = true);  // one of Key

    // --- Looking

    CVector3 PlaceOf(int32_t id) const;   // of his feet
    CVector3 FacingOf(int32_t id) const;  // a direction
    std::string StateOf(int32_t id) const;
    int32_t CurrentArea() const;
    int32_t CurrentModule() const;
    // The texts of the message boxes since the last call, a line feed behind each.
    static std::string TakeWarnings();

    // --- Saves: one slot

    // `write` writes the sections behind "Int". Gives their text; empty when the save has failed.
    std::string WriteSave(const std::function<bool()>& write) const;
    bool ReadSave(const std::function<bool()>& read) const;
    static constexpr const char* kSaveFile = "Saves/USER01/G01C.SAV";

    plat::test::Sandbox sandbox;
    WorldExtras extras;
    WorldSetup setup;  // from WriteFiles on
    std::unique_ptr<CEng> world;
    double frameSeconds = 1.0 / 30;
    WorldStep lastStep = WorldStep::kStayed;

private:
    bool hasFiles = false;
};
