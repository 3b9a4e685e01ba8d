// A whole frame of the 3D view at 800x600: the sample's hall with six people and its fire.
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

constexpr std::pair<int32_t, int32_t> kPeopleAndBoxes[] = {{kWennet, 19}, {kOsk, 16},   {kEbbrit, 22},
                                                           {kCorm, 23},   {kMarrel, 5}, {kTavi, 23}};

void OpenScreen(DisplayMode mode) {
    CloseDisplayFlag();
    if (!OpenDisplay("display", Layer::kWidth, Layer::kHeight, false, "Frame", mode)) {
        throw std::runtime_error("There is no display.");
    }
    DXDispatch();
}

class Hall {
public:
    explicit Hall(ShadowMode shadows) : world(Setup(shadows)) {
        bool isWhole = world.Init3D() && world.GotoArea(0, false) && world.GotoAreaEntry(kHall);
        CObjMan& objects = world.ObjMan();
        for (const auto& [person, box] : kPeopleAndBoxes) {
            isWhole = isWhole && objects.PlaceCharacter(person, box, kHall);
        }
        if (!isWhole || !objects.LoadFXOnBox(kFire, kHearthBox, kHall) || !objects.StartFX(kFire)) {
            throw std::runtime_error("The sample's hall is not as this benchmark knows it.");
        }
        for (int frame = 0; frame < 30; ++frame) {  // the camera turns to them, and their shadows fade in
            plat::test::Advance(0.1);
            world.Step();
        }
    }

    // Still in the camera's view, but behind the hearth's wall.
    void HideEverybody() {
        for (const auto& entity : world.ObjMan().Entities(EntityList::Characters)) {
            Placement place = entity->GetPlacement();
            const CVector3 hearth = world.ObjMan().VisibleFXObjects(kAnyModule).at(0)->GetPlacement().position;
            place.position = hearth + (hearth - place.position).Normalized() * 6;
            entity->SetPlacement(place, false);
        }
    }

    void ShowNobody() {
        for (const auto& entity : world.ObjMan().Entities(EntityList::Characters)) {
            entity->visible = false;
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

    CEng world;
};

int MeasureSoftware() {
    OpenScreen(kDisplaySoftware);
    Layer layer;
    Hall shades(ShadowMode::GroundShade), maps(ShadowMode::ShadowMaps);
    Hall hidden(ShadowMode::ShadowMaps), empty(ShadowMode::ShadowMaps);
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
    Hall hall(ShadowMode::GroundShade);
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
