// The places of the sample adventure with Wennet in them. LOOK=folder keeps a picture of her on every box, and of each
// talk in which somebody is hidden.
#include <cmath>
#include <numbers>
#include <numeric>

#include "decor/dec_man.h"
#include "decor/decor_script.h"
#include "framework/display.h"
#include "imaging/image.h"
#include "platform/png.h"
#include "support/footing.h"
#include "support/sample_folder.h"
#include "support/sample_world.h"
#include "support/test_world.h"
#include "world/tracker.h"

namespace {

using namespace sample;

using Pixels = std::vector<uint32_t>;

int CountDifferences(const Pixels& a, const Pixels& b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0, std::plus(), std::not_equal_to());
}

class SampleWorld : public WorldTest {
protected:
    void Enter(int32_t area, int32_t box) {
        const auto folder = [](const char* name) { return CStr((SampleFolder() + '/' + name).c_str()); };
        world = std::make_unique<CEng>(WorldSetup{folder("Decor/"),
                                                  folder("Decor/Modules/"),
                                                  folder("Decor/Modules/"),
                                                  folder("Objets/"),
                                                  folder("Warps/"),
                                                  folder("Warps/"),
                                                  "Events.cfg",
                                                  {},
                                                  ShadowMode::kGroundShade,
                                                  true,
                                                  true});
        ASSERT_TRUE(world->Init3D() && world->GotoArea(0, false) && world->GotoAreaEntry(area));
        ASSERT_TRUE(Objects().PlaceCharacter(kWennet, box, area) && world->SetPlayer(kWennet));
        Frame();
    }

    // Of the world's viewport.
    Pixels Picture() const {
        int32_t x = 0, y = 0, width = 0, height = 0;
        world->GetViewport(x, y, width, height);
        CImage picture;
        picture.Create(width, height, g_ScreenPixelFormat);
        world->DrawView(picture, nullptr);
        Pixels pixels;
        for (y = 0; y < height; ++y) {
            for (const uint32_t pixel : std::span(picture.RowAs<uint16_t>(y), width)) {
                pixels.push_back((pixel & 0xF800) << 8 | (pixel & 0x7E0) << 5 | (pixel & 0x1F) << 3);
            }
        }
        return pixels;
    }

    void KeepPicture(const std::string& name, const Pixels& pixels) const {
        if (const char* look = getenv("LOOK")) {
            plat::WritePng(FormatText("%s/%s.png", look, name.c_str()), g_ScreenWidth, g_ScreenHeight, pixels);
        }
    }
};

class SampleCameras : public SampleWorld, public testing::WithParamInterface<int32_t> {};

TEST_P(SampleCameras, ShowWennetOnEveryBox) {
    constexpr int kFewestPixels = 450;
    CDecorScript script(SampleFolder() + "/Decor/Q000.sdc");
    ASSERT_TRUE(script.Parse());
    const int32_t area = GetParam();
    Enter(area, 1);
    const auto kind = Decor().IsInInterior() ? DecorSectionKind::kInterior : DecorSectionKind::kLandscape;
    for (const CDecorEntry& module : script.FindSection(kind, area)->modules) {
        for (const CValues& line : module.Lines("PBOX")) {
            if (line.Bool(2)) {
                continue;  // the place of a thing
            }
            Objects().PutEntityOnBox(kWennet, line.Int(0), true);
            Run(2);  // her shadow fades in
            world->RetargetCamera(false);
            Objects().SetEntityVisible(kWennet, false);
            const Pixels empty = Picture();
            Objects().SetEntityVisible(kWennet, true);
            const Pixels pixels = Picture();
            EXPECT_GT(CountDifferences(pixels, empty), kFewestPixels) << "box " << line.Int(0);
            KeepPicture(FormatText("area%d_box%d", area, line.Int(0)), pixels);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Areas, SampleCameras, testing::Values(1, 2, 3, 4, 5, 112));

struct Talk {
    const char* name;
    int32_t area;
    int32_t partner;
    int32_t box;
    float reach;  // of the talk, in metres
};

constexpr Talk kTalks[] = {{"Osk", kHall, kOsk, 16, 1.5f},
                           {"Ebbrit", kVillage, kEbbrit, 60, 2.0f},
                           {"Corm", kChapel, kCorm, 10, 1.8f},
                           {"Marrel", kCottage, kMarrel, 10, 1.35f},
                           {"TaviAtHome", kCottage, kTavi, 13, 1.2f},
                           {"TaviByTheBoat", kShore, kTavi, 18, 1.3f},
                           {"TaviAshore", kShore, kTavi, 10, 1.3f}};

void PrintTo(const Talk& talk, std::ostream* out) {
    *out << talk.name;
}

class SampleTalks : public SampleWorld, public testing::WithParamInterface<Talk> {
protected:
    // Where she can stand within the talk's reach.
    std::vector<CVector3> PlacesAbout(const CVector3& partner, int32_t module) const {
        constexpr float kStep = 0.2f;
        constexpr int kWays = 24, kNearest = 3;
        std::vector<CVector3> places;
        for (int i = 0; i < kWays; ++i) {
            const float heading = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kWays;
            const CVector3 way(kStep * std::sin(heading), 0, kStep * std::cos(heading));
            std::optional<CVector3> foot = partner;
            for (int steps = 1; kStep * static_cast<float>(steps) < GetParam().reach; ++steps) {
                foot = TryStep(Decor(), module, *foot, way);
                if (!foot) {
                    break;
                }
                if (steps % kNearest == 0) {
                    places.push_back(*foot);
                }
            }
        }
        return places;
    }

    void Place(int32_t id, const CVector3& foot, const CVector3& ahead) {
        const float heading = std::atan2(foot.x - ahead.x, foot.z - ahead.z);
        Objects().SetEntityMatrix(id, CFrame(g_RootFrame, foot, {{0, 1, 0}, heading}, 1));
    }

    // As the scripts do when a talk begins; Ebbrit's keeps all zones.
    void ChooseCamera() {
        constexpr int32_t kWholeRoom[] = {1, 4}, kCurrentModule = -1;
        for (const int32_t zone : kWholeRoom) {
            world->EnableCameraTrigger(zone, kCurrentModule);
        }
        world->Tracker()->ForgetCamera();
        Frame();
        for (const int32_t zone : kWholeRoom) {
            if (GetParam().area != kVillage) {
                world->DisableCameraTrigger(zone, kCurrentModule);
            }
        }
        Frame();
        world->RetargetCamera(false);
    }

    // Of whom the other leaves the least in sight: the share that can be seen.
    float LeastSeen(int32_t one, int32_t other) {
        const auto picture = [&](bool withOne, bool withOther) {
            Objects().SetEntityVisible(one, withOne);
            Objects().SetEntityVisible(other, withOther);
            return Picture();
        };
        const Pixels none = picture(false, false), first = picture(true, false), second = picture(false, true),
                     both = picture(true, true);
        return std::min(static_cast<float>(CountDifferences(both, second)) / CountDifferences(first, none),
                        static_cast<float>(CountDifferences(both, first)) / CountDifferences(second, none));
    }
};

TEST_P(SampleTalks, ShowBothWhereverTheyBegin) {
    constexpr float kHidden = 0.4f;
    constexpr int kShrink = 4;
    const Talk& talk = GetParam();
    Enter(talk.area, talk.box);
    const int32_t module = Decor().FindPositionBox(talk.box)->module;
    const CVector3 partner = PlaceOf(kWennet);
    Objects().SetEntityColEnt(kWennet, false);  // or she would be in her own way
    Run(0.1);
    const std::vector<CVector3> places = PlacesAbout(partner, module);
    Objects().SetEntityModule(kWennet, module);
    ASSERT_TRUE(Objects().PlaceCharacter(talk.partner, talk.box, talk.area));
    for (const CVector3& foot : places) {
        Place(kWennet, foot, partner);
        Place(talk.partner, partner, foot);
        ChooseCamera();
        world->SetViewport(0, 0, g_ScreenWidth / kShrink, g_ScreenHeight / kShrink);
        const float seen = LeastSeen(kWennet, talk.partner);
        if (seen < kHidden) {
            const std::string where = FormatText("%s %.1f %.1f", talk.name, foot.x - partner.x, foot.z - partner.z);
            ADD_FAILURE() << where << ": " << seen << " can be seen";
            world->SetViewport(0, 0, g_ScreenWidth, g_ScreenHeight);
            KeepPicture(where, Picture());
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, SampleTalks, testing::ValuesIn(kTalks), testing::PrintToStringParamName());

TEST_F(SampleWorld, TheLaneLeadsUpTheHillAndTheDoorIntoTheChapel) {
    constexpr int32_t kBeforeChapel = 65;
    constexpr int32_t kChapelDoor = 2;
    Enter(1, 2);
    ASSERT_TRUE(Objects().GotoBox(kWennet, kBeforeChapel, 0, true));
    Run(35);
    EXPECT_EQ(CurrentModule(), 2);
    Hold(Key::up);
    Run(3);
    ASSERT_EQ(CurrentArea(), 1) << "the shut door lets her through";
    Hold(Key::up, false);
    Run(1.5);
    Objects().SetDoorFlag(kChapelDoor, false);
    world->doorCheckPending = true;
    Run(4);
    Hold(Key::up);
    EXPECT_TRUE(RunUntil([this] { return CurrentArea() == 4; }, 5));
}

}  // namespace
