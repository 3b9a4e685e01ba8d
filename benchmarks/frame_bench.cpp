// A whole frame of the 3D view at 800x600: the sample's hall with six people and its fire.
#include <functional>
#include <numeric>
#include <stdexcept>

#include "benchmarks/layer.h"
#include "benchmarks/ratio.h"
#include "benchmarks/recording_device.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "framework/input.h"
#include "platform/testing.h"
#include "render/renderer_3d.h"
#include "tests/support/sample_world.h"

namespace {

using namespace sample;

constexpr int32_t kBeforeTheHearth = 19;  // a box; the camera follows Wennet, who stays on it
constexpr struct {
    int32_t id;
    CVector3 place;
} kPeople[] = {{kWennet, {-2.25f, 0, -0.2f}}, {kOsk, {-3.3f, 0, -0.2f}}, {kEbbrit, {-2.4f, 0, 2.2f}},
               {kCorm, {-1.1f, 0, 1.6f}},     {kMarrel, {0, 0, 2.9f}},   {kTavi, {0.3f, 0, 0.2f}}};
constexpr int kPixelsOfAPerson = 1500;  // at the least

void OpenScreen(DisplayMode mode) {
    CloseDisplayFlag();
    if (!OpenDisplay("display", Layer::kWidth, Layer::kHeight, false, "Frame", mode)) {
        throw std::runtime_error("There is no display.");
    }
    DXDispatch();
}

void Require(bool fact) {
    if (!fact) {
        throw std::runtime_error("The sample's hall is not as this benchmark knows it.");
    }
}

class Hall {
public:
    explicit Hall(ShadowMode shadows) : world(Setup(shadows)) {
        bool isWhole = world.Init3D() && world.GotoArea(0, false) && world.GotoAreaEntry(kHall);
        CObjMan& objects = world.ObjMan();
        for (const auto& person : kPeople) {
            isWhole = isWhole && objects.PlaceCharacter(person.id, kBeforeTheHearth, kHall);
            if (isWhole) {
                Move(person.id, person.place);
            }
        }
        Require(isWhole && objects.LoadFXOnBox(kFire, kHearthBox, kHall) && objects.StartFX(kFire));
        for (int frame = 0; frame < 30; ++frame) {  // the camera turns to them, and their shadows fade in
            plat::test::Advance(0.1);
            world.Step();
        }
        for (const auto& person : kPeople) {
            Require(PixelsOf(person.id) >= kPixelsOfAPerson);
        }
    }

    // Still in the camera's view, but behind the hearth's wall.
    void HideEverybody() {
        CVector3 place(-8, 0, 1);
        for (const auto& person : kPeople) {
            place.z += 0.7f;
            Move(person.id, place);
            Require(PixelsOf(person.id) == 0);
        }
    }

    void ShowNobody() {
        for (const auto& person : kPeople) {
            world.ObjMan().SetEntityVisible(person.id, false);
        }
    }

    // Locking the picture waits for the device.
    void Draw() {
        world.DrawView(g_BackBuffer, g_Software3D ? nullptr : &g_ZBuffer);
        const CImageLock finished(g_BackBuffer, kImageRead);
    }

private:
    static WorldSetup Setup(ShadowMode shadows) {
        WorldSetup setup = SampleWorldSetup(INSTALLATION);
        setup.shadowMode = shadows;
        return setup;
    }

    void Move(int32_t id, const CVector3& place) {
        CEntite& person = *world.ObjMan().FindEntity(id);
        person.SetPlacement({person.GetPlacement().orientation, place}, false);
    }

    // How many change when he comes into the picture.
    int PixelsOf(int32_t id) {
        CImage pictures[2];
        for (const bool visible : {false, true}) {
            world.ObjMan().SetEntityVisible(id, visible);
            Draw();
            pictures[visible].Create(Layer::kWidth, Layer::kHeight, g_ScreenPixelFormat);
            CopyImage(pictures[visible], g_BackBuffer);
        }
        const uint16_t* without = pictures[0].RowAs<uint16_t>(0);
        return std::transform_reduce(without, without + Layer::kWidth * Layer::kHeight, pictures[1].RowAs<uint16_t>(0),
                                     0, std::plus(), std::not_equal_to());
    }

    CEng world;
};

int MeasureSoftware() {
    OpenScreen(kDisplaySoftware);
    Layer layer;
    Hall shades(ShadowMode::kGroundShade), maps(ShadowMode::kShadowMaps);
    Hall hidden(ShadowMode::kShadowMaps), empty(ShadowMode::kShadowMaps);
    hidden.HideEverybody();
    empty.ShowNobody();
    CRatioBench bench;
    bench.Add(
        "frame by software, ground shades", 8, [&] { shades.Draw(); }, "one layer", [&] { layer.Draw(); });
    bench.Add(
        "frame by software, shadow maps", 12, [&] { maps.Draw(); }, "one layer", [&] { layer.Draw(); });
    bench.Add(
        "frame with everybody behind a wall", 1.1, [&] { hidden.Draw(); }, "nobody", [&] { empty.Draw(); });
    return bench.Run();
}

// The peer gets the triangles ready made; our time also holds the meshes' transformation and the panorama's depths.
int MeasureDevice() {
    OpenScreen(kDisplayDirect3D);
    Hall hall(ShadowMode::kGroundShade);
    hall.Draw();
    CGlPeer peer(Layer::kWidth, Layer::kHeight);
    std::vector<CRecordingDevice::Draw> draws;
    {
        const CRecordingDevice recorder(peer, draws);
        hall.Draw();
    }
    const auto drawPeer = [&] {
        peer.Clear();
        for (const CRecordingDevice::Draw& draw : draws) {
            peer.Draw(draw.texture, draw.triangles, draw.depthTest, draw.shaded);
        }
        peer.Finish();
    };
    CRatioBench bench;
    bench.Add(
        "frame through the device", 1, [&] { hall.Draw(); }, "OpenGL, all", drawPeer);
    return bench.Run();
}

}  // namespace

int main() {
    plat::test::UseManualClock();
    return ListDisplayDrivers() ? MeasureSoftware() + MeasureDevice() : 1;
}
