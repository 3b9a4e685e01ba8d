// The sample's world without its story. Wennet walks by the arrow keys and runs with Shift; Space opens a door. She
// carries a lantern, Ebbrit walks from the green up the hill, Tavi blushes and the heron follows its program.
//
//   Tab     the next of the places below        T       travel to the other landscape
//   D       software or the 3D device           S       ground shades or shadow maps
//   Escape  the end
//
// Under a script it ends with code 1 unless it has seen every kind of exit work.

#include <set>
#include <string>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/app.h"
#include "framework/display.h"
#include "framework/input.h"
#include "framework/scheduler.h"
#include "platform/testing.h"
#include "render/renderer_3d.h"
#include "tests/support/program.h"
#include "tests/support/sample_world.h"

namespace {

using namespace sample;

constexpr struct {
    int32_t area, box;
} kPlaces[] = {{kVillage, 15},  // before the hall
               {kHall, 15},     // at its door
               {kVillage, 13},  // in the lane
               {kChapel, 3},    // at the ladder
               {kShore, 11},    // before Tavi
               {kShore, 13}};   // before the heron

constexpr int32_t kLadder = 1;
constexpr int32_t kHeron = DecorEntityId(EntityList::kLayerObjects, 1);
constexpr int32_t kStartle = 60;
constexpr int32_t kToTheVillage = 301, kToTheShore = 302;

bool IsDown(uint32_t key) {
    return g_KeyState[g_KeyCodeTable[key]] != 0;
}

class Walkabout {
public:
    Walkabout() {
        Open();
        task.onTick = [this](CTask&) { Frame(); };
        task.onStart = [](CTask&) {
            if (IsScripted()) {
                plat::test::UseManualClock();
                plat::test::AdvancePerFrame(0.1);
            }
        };
        task.Start();
    }

    void OnKey(uint32_t key) {
        if (key == Key::space) {
            world->doorCheckPending = true;
        } else if (key == Key::tab) {
            place = (place + 1) % std::size(kPlaces);
            GoToPlace();
        } else if (key == Key::t) {
            Objects().RequestExitByRecord(Area() == kShore ? kToTheVillage : kToTheShore);
        } else if (key == Key::d || key == Key::s) {
            (key == Key::d ? bySoftware : shadowMaps) ^= true;
            mustReopen = true;  // not while the keyboard is being read
        }
    }

    bool HasSeenEverything() const {
        const std::set<std::string> everything = {"door", "interior", "landscape", "module", "teleport"};
        for (const std::string& what : everything) {
            if (!seen.contains(what)) {
                std::fprintf(stderr, "Not seen: %s\n", what.c_str());
            }
        }
        return seen == everything;
    }

private:
    CObjMan& Objects() const { return world->ObjMan(); }
    int32_t Area() const { return world->DecMan().CurrentAreaId(); }

    void Open() {
        world.reset();
        CloseDisplayFlag();
        WorldSetup setup = SampleWorldSetup(INSTALLATION);
        setup.shadowMode = shadowMaps ? ShadowMode::kShadowMaps : ShadowMode::kGroundShade;
        world = std::make_unique<CEng>(setup);
        if (!OpenDisplay("display", 800, 600, false, "Walkabout", bySoftware ? kDisplaySoftware : kDisplayDirect3D) ||
            !world->Init3D() || !world->GotoArea(0, true)) {
            CApplication().AppExit(1);
        }
        Objects().PlaceCharacter(kWennet, 1, kVillage);
        Objects().PlaceObject(kHandLantern, -1);
        Objects().PutInHand(kWennet, kHandLantern, 0);
        Objects().LoadFXOnEntity(kFlame, kHandLantern);
        Objects().StartFX(kFlame);
        GoToPlace();
    }

    void GoToPlace() {
        const auto [area, box] = kPlaces[place];
        world->GotoAreaEntry(area);
        Objects().SetEntityAreaModule(kWennet, area, 1);
        Objects().PutEntityOnBox(kWennet, box, true);
        Populate();
    }

    void Populate() {
        const auto light = [this](int32_t effect, bool isLoaded) { return isLoaded && Objects().StartFX(effect); };
        switch (Area()) {
            case kVillage:
                Objects().PlaceCharacter(kEbbrit, 16, kVillage);
                Objects().GotoBox(kEbbrit, 60, 0, true);
                break;
            case kHall:
                Objects().PlaceCharacter(kOsk, 16, kHall);
                light(kFire, Objects().LoadFXOnBox(kFire, kHearthBox, kHall));
                break;
            case kChapel:
                world->DecMan().EnableTriggerD(kLadder, true);
                break;
            case kShore:
                Objects().PlaceCharacter(kTavi, 10, kShore);
                light(kBlush, Objects().LoadFXOnEntity(kBlush, kTavi));
                Objects().SendEntityEvent(kStartle, kHeron);
                break;
        }
    }

    void Frame() {
        if (std::exchange(mustReopen, false)) {
            Open();
        }
        if (!g_Screen.IsReady()) {
            return;
        }
        world->run = IsDown(Key::leftShift) || IsDown(Key::rightShift);
        const WorldStep step = world->Step();
        if (step == WorldStep::kAreaChanged) {
            Populate();
        }
        Note("module", step == WorldStep::kModuleChanged);
        Note(world->DecMan().IsInInterior() ? "interior" : "landscape", step == WorldStep::kAreaChanged);
        Note("teleport", Objects().moduleChanged);
        Note("door", Objects().GetDoorFlag(1));
        world->DrawView(g_BackBuffer, g_Software3D ? nullptr : &g_ZBuffer);
        g_Screen.Flip();
    }

    void Note(const char* what, bool hasHappened) {
        if (hasHappened) {
            seen.insert(what);
        }
    }

    CTask task;
    std::unique_ptr<CEng> world;
    size_t place = 0;
    bool bySoftware = true;
    bool shadowMaps = true;
    bool mustReopen = false;
    std::set<std::string> seen;
};

std::unique_ptr<Walkabout> g_Walkabout;

const bool g_Registered = [] {
    SetAppStartCallback([](CApplication& app) {
        if (!ListDisplayDrivers()) {
            app.AppExit(1);
        }
        g_Walkabout = std::make_unique<Walkabout>();
        g_OnKeyDown = [] {
            const uint32_t key = g_KeyIndexTable[g_LastKey];
            if (key == Key::escape) {
                CApplication().AppExit(IsScripted() && !g_Walkabout->HasSeenEverything() ? 1 : 0);
            }
            g_Walkabout->OnKey(key);
        };
    });
    SetAppExitCallback([](CApplication&) { g_Walkabout.reset(); });
    SetAppErrorCallback(PrintErrorAndEnd);
    return true;
}();

}  // namespace
