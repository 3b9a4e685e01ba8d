// The world on the sample's village green: a step with a crowd that walks, a change of camera, and what many changes of
// area leave behind.
#include <malloc.h>

#include <filesystem>
#include <stdexcept>

#include "benchmarks/layer.h"
#include "benchmarks/ratio.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "platform/testing.h"
#include "tests/support/sample_world.h"

namespace {

using namespace sample;

constexpr double kFrame = 1.0 / 60;

// Of the sample's quest 0.
constexpr int32_t kVillagerModel = 2;
constexpr int32_t kBoxesOnTheGreen[] = {1, 10, 11, 12, 13, 15, 16, 17, 18};

constexpr int32_t kFirstWalker = 5000;
constexpr int32_t kMostWalkers = 100;

void Require(bool isSo) {
    if (!isSo) {
        throw std::runtime_error("The sample's village is not as this benchmark knows it.");
    }
}

// The sample's objects, with a crowd added to their database.
void LayObjects(const plat::test::Sandbox& sandbox) {
    std::filesystem::copy(INSTALLATION "/Objets", sandbox.Folder() + "/Objets",
                          std::filesystem::copy_options::recursive);
    std::string database = sandbox.Read("Objets/Entite.cfg") + "\nSECTION PERSO\n";
    for (int32_t id = kFirstWalker; id < kFirstWalker + kMostWalkers; ++id) {
        database += FormatText("[%d, \"walker\"]\nModele %d\n", id, kVillagerModel);
    }
    sandbox.Write("Objets/Entite.cfg", database + "SECTION END\n");
}

WorldSetup Setup() {
    WorldSetup setup = SampleWorldSetup(INSTALLATION);
    setup.objectsFolder = "Objets/";
    return setup;
}

class Village {
public:
    explicit Village(int32_t walkers) : walkers(walkers), world(Setup()) {
        Require(world.Init3D() && world.GotoArea(0, true) && Objects().PlaceCharacter(kWennet, 1, kVillage));
        Objects().SetEntityColEnt(kWennet, false);  // or the crowd might push her through an exit
        for (int32_t walker = 0; walker < walkers; ++walker) {
            Require(Objects().PlaceCharacter(kFirstWalker + walker, Box(walker), kVillage));
        }
        // Until they have spread out.
        for (int frame = 0; frame < kPatience; ++frame) {
            Step();
        }
    }

    // Who has arrived, or has been stuck for long, is sent somewhere else.
    void Step() {
        ++frames;
        const EntityVector& people = Objects().Entities(EntityList::kCharacters);
        for (int32_t walker = 0; walker < walkers; ++walker) {
            if (!people[walker + 1]->walk.IsUnderWay() || (frames + 6 * walker) % kPatience == 0) {
                Objects().GotoBox(kFirstWalker + walker, Box(++errands), 0, false);
            }
        }
        world.ObjMan().RestartClock();  // the worlds share the clock
        plat::test::Advance(kFrame);
        world.Step();
    }

    // No panorama is kept. The first view of the new one belongs to the change.
    void ChangeCamera(CImageBase& target) {
        Require(world.ForceCamera(world.IsCameraActive(1) ? 2 : 1, -1, true));
        world.DrawView(target, nullptr);
    }

    void VisitHall(int times) {
        for (int visit = 0; visit < times; ++visit) {
            Objects().RequestExitToZI(kHall, -1, false);
            Require(world.Step() == WorldStep::kAreaChanged);
            Objects().RequestExitToLand(kVillage, -1);
            Require(world.Step() == WorldStep::kAreaChanged);
        }
    }

private:
    static constexpr int kPatience = 600;  // frames

    static int32_t Box(int32_t number) { return kBoxesOnTheGreen[number % std::ssize(kBoxesOnTheGreen)]; }
    CObjMan& Objects() { return world.ObjMan(); }

    int32_t walkers;
    CEng world;
    int32_t frames = 0;
    int32_t errands = 0;
};

// With the freed blocks that the allocator holds ready for this thread: a few KiB more or less.
size_t HeapInUse() {
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

void CountMemory() {
    Village village(0);
    village.VisitHall(5);
    const size_t afterTen = HeapInUse();
    village.VisitHall(95);
    CRatioBench::PrintBytes("heap after 200 changes of area", 1.001, HeapInUse(), "after 10", afterTen);
}

}  // namespace

int main() {
    setenv("PLAT_HEADLESS", "1", 1);
    const plat::test::Sandbox sandbox;
    LayObjects(sandbox);
    Require(ListDisplayDrivers() &&
            OpenDisplay("display", Layer::kWidth, Layer::kHeight, false, "Brennock", kDisplaySoftware));
    plat::test::UseManualClock();
    CountMemory();

    Village empty(0), few(10), crowd(kMostWalkers);
    Layer layer;
    CImage target;
    target.Create(Layer::kWidth, Layer::kHeight, g_ScreenPixelFormat);

    CRatioBench bench;
    bench.Add(
        "world step, 10 walkers", 1, [&] { few.Step(); }, "one layer", [&] { layer.Draw(); });
    bench.Add(
        "world step, 100 walkers", 20, [&] { crowd.Step(); }, "10 walkers", [&] { few.Step(); });
    bench.Add(
        "change of camera, with its first view", 2, [&] { empty.ChangeCamera(target); }, "a frame, 60 Hz", kFrame);
    return bench.Run();
}
