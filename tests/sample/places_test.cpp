// The places of the sample adventure, as the game reads them: whoever is put on a box or walks about stays on the floor
// and in sight, and finds his way.
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <numbers>
#include <set>

#include "adventure/fights/fight_zone.h"
#include "base/errors.h"
#include "decor/dec_man.h"
#include "decor/decor_camera.h"
#include "decor/decor_script.h"
#include "decor/waypoints.h"
#include "platform/testing.h"
#include "support/footing.h"
#include "support/sample_folder.h"

namespace {

constexpr float kNearestEye = 2.0f;    // the near plane is 1.5 m away
constexpr float kFarthestEye = 13.5f;  // a walker is then a tenth of the picture high

float Distance(const CVector3& a, const CVector3& b) {
    return std::sqrt((a - b).LengthSquared());
}

struct AreaOfQuest {
    int32_t quest;
    int32_t area;
};

class SamplePlaces : public testing::TestWithParam<AreaOfQuest> {
protected:
    // Where somebody can stand.
    struct Stand {
        std::string name;
        int32_t module;
        CVector3 foot;
        CVector3 ahead;
    };

    void SetUp() override {
        ASSERT_TRUE(script.Parse());
        section = FindArea(GetParam().area);
        ASSERT_NE(section, nullptr);
        ASSERT_TRUE(decor.LoadArea(GetParam().quest, true));
        ASSERT_TRUE(decor.GotoArea(GetParam().area));
        cameras = decor.NewCameraRecords();
    }

    const DecorSection* FindArea(int32_t id) const {
        const DecorSection* interior = script.FindSection(DecorSectionKind::kInterior, id);
        return interior != nullptr ? interior : script.FindSection(DecorSectionKind::kLandscape, id);
    }

    // Those of the lines with that keyword, "IN" or "PBOX"; a last value of 1 marks the place of a thing.
    std::vector<Stand> Stands(const std::string& keyword) const {
        std::vector<Stand> stands;
        for (const CDecorEntry& module : section->modules) {
            for (const CValues& line : module.Lines(keyword)) {
                const int32_t id = line.Int(0);
                const CDecorBox* box = keyword == "IN" ? decor.FindEntryBox(id) : decor.FindPositionBox(id);
                EXPECT_EQ(box->module, module.Number()) << keyword << ' ' << id << " is given twice";
                const Placement& place = box->GetFrame().World();
                if (line.Int(2) == 0) {
                    stands.push_back({keyword + ' ' + std::to_string(id), box->module, place.position,
                                      place.orientation.Rotate({0, 0, -1})});
                }
            }
        }
        return stands;
    }

    std::vector<Stand> AllStands() const {
        std::vector<Stand> stands = Stands("IN");
        std::ranges::copy(Stands("PBOX"), std::back_inserter(stands));
        return stands;
    }

    // In a straight line; a module's floor need only reach as far as its exits.
    bool CanWalk(int32_t module, CVector3 foot, const CVector3& to) const {
        const float steps = std::ceil(Distance(foot, to) / 0.2f);
        const CVector3 way = CVector3(to.x - foot.x, 0, to.z - foot.z) / steps;
        for (float step = 0; step < steps && !IsInExit(decor, module, foot); ++step) {
            const std::optional<CVector3> next = TryStep(decor, module, foot, way);
            if (!next) {
                return false;
            }
            foot = *next;
        }
        return true;
    }

    // By each camera in whose zone he stands, and there is one.
    testing::AssertionResult IsWellSeen(int32_t module, const CVector3& foot) const {
        CFrame pelvis;
        pelvis.SetPosition(g_RootFrame, Above(foot, 0.9f));
        const CameraRecord& record = *std::ranges::find(cameras, module, &CameraRecord::module);
        bool isSeen = false;
        for (const auto& zone : record.zones) {
            if (zone->Contains(pelvis)) {
                const float distance =
                    Distance(record.FindCamera(zone->id)->view.Frame.World().position, Above(foot, 1.5f));
                if (distance < kNearestEye || distance > kFarthestEye) {
                    return testing::AssertionFailure() << distance << " m from camera " << zone->id;
                }
                isSeen = true;
            }
        }
        return isSeen ? testing::AssertionSuccess() : testing::AssertionFailure() << "in no camera's zone";
    }

    std::vector<CVector3> EntriesOf(int32_t module) const {
        std::vector<CVector3> feet;
        for (const Stand& entry : Stands("IN")) {
            if (entry.module == module) {
                feet.push_back(entry.foot);
            }
        }
        return feet;
    }

    // As the story will have it at some time.
    void OpenAllWays() {
        decor.DisableAllCollisionObjects();
        for (const CDecorEntry& module : section->modules) {
            for (const CValues& teleport : module.Lines("TELEP")) {
                decor.EnableTriggerD(teleport.Int(0), true);
            }
        }
    }

    const plat::test::Sandbox sandbox;
    const std::string folder = SampleFolder() + "/Decor/";
    const std::string modules = folder + "Modules/";
    CDecorScript script{folder + FormatText("Q%03d.sdc", GetParam().quest)};
    CDecMan decor{folder.c_str(), modules.c_str(), modules.c_str()};
    const DecorSection* section = nullptr;
    std::vector<CameraRecord> cameras;
};

TEST_P(SamplePlaces, OpenWithoutAWarningAndHaveTheirFiles) {
    EXPECT_TRUE(plat::test::Boxes().empty()) << g_ErrorText.text;
    for (const CameraRecord& record : cameras) {
        for (const auto& camera : record.cameras) {
            const std::string name = SampleFolder() + FormatText("/Warps/%s%02d", record.name.c_str(), camera->id);
            EXPECT_TRUE(std::filesystem::exists(name + "ft.tga") || std::filesystem::exists(name + ".vxm")) << name;
        }
    }
    const struct {
        const char* keyword;
        size_t file;
    } sounds[] = {{"ASND", 5}, {"BSNDD", 6}, {"BSNDD_E", 6}};
    for (const CDecorEntry& module : section->modules) {
        for (const auto& [keyword, file] : sounds) {
            for (const CValues& line : module.Lines(keyword)) {
                EXPECT_TRUE(std::filesystem::exists(modules + "Sound/" + line.Text(file) + ".wav")) << line.Text(file);
            }
        }
    }
}

TEST_P(SamplePlaces, ExitsLeadToEntries) {
    const auto expectEntry = [this](const char* keyword, int32_t area, int32_t entry) {
        ASSERT_TRUE(decor.GotoArea(area)) << keyword << " to area " << area;
        EXPECT_NE(decor.FindEntryBox(entry), nullptr) << keyword << " to entry " << entry;
    };
    for (const CValues& line : section->Definition().Lines("TOLAND")) {
        expectEntry("TOLAND", line.Int(1), line.Int(2));
    }
    for (const CDecorEntry& module : section->modules) {
        for (const char* keyword : {"TODEC", "TELEP"}) {
            for (const CValues& line : module.Lines(keyword)) {
                expectEntry(keyword, section->id, line.Int(2));
            }
        }
        for (const CValues& line : module.Lines("TOZI")) {
            expectEntry("TOZI", line.Int(2), line.Int(3));
        }
        for (const CValues& line : module.Lines("BACK")) {
            const CValues* parent = section->Definition().FirstLine("PARENT");
            ASSERT_NE(parent, nullptr);
            expectEntry("BACK", parent->Int(0), line.Int(2));
            EXPECT_NE(decor.FindPositionBox(1000 + line.Int(2)), nullptr) << "no box for the horse";
        }
    }
}

TEST_P(SamplePlaces, BoxesStandOnFreeFloorInSight) {
    OpenAllWays();
    for (const Stand& stand : AllStands()) {
        SCOPED_TRACE(stand.name);
        const std::optional<CVector3> foot = TryStep(decor, stand.module, stand.foot, {});
        ASSERT_TRUE(foot);
        EXPECT_NEAR(foot->y, stand.foot.y, 0.05f);
        EXPECT_FALSE(IsInExit(decor, stand.module, stand.foot));
        EXPECT_TRUE(IsWellSeen(stand.module, stand.foot));
        // Who arrives in mid-step goes on for a stride, and the horse trots off.
        const bool isHorse = stand.name.size() == std::size("PBOX 1000") - 1;
        const CVector3 ahead = stand.foot + stand.ahead * (stand.name.starts_with("IN") ? 0.8f : isHorse ? 4.0f : 0.0f);
        EXPECT_TRUE(CanWalk(stand.module, stand.foot, ahead));
        EXPECT_FALSE(IsInExit(decor, stand.module, ahead));
    }
}

TEST_P(SamplePlaces, WaypointsLeadFromTheEntriesToEveryBox) {
    OpenAllWays();
    const CWaypointGraph& graph = *decor.GetWaypointGraph();
    for (const Stand& to : AllStands()) {
        SCOPED_TRACE(to.name);
        int ways = 0;
        for (const Stand& from : Stands("IN")) {
            // Only a ladder joins two storeys.
            if (std::abs(from.foot.y - to.foot.y) > 4) {
                continue;
            }
            ++ways;
            const auto path = graph.FindPath(graph.FindNearestWaypoint(from.foot), graph.FindNearestWaypoint(to.foot));
            ASSERT_FALSE(path.empty()) << "from " << from.name;
            EXPECT_TRUE(CanWalk(to.module, to.foot, path.back()->position)) << "from its waypoint";
            for (size_t i = 1; from.module == to.module && i < path.size(); ++i) {
                EXPECT_TRUE(CanWalk(to.module, path[i - 1]->position, path[i]->position)) << "from " << from.name;
            }
        }
        EXPECT_GT(ways, 0);
    }
}

std::string NameOf(const testing::TestParamInfo<AreaOfQuest>& info) {
    return FormatText("Quest%dArea%d", info.param.quest, info.param.area);
}

constexpr AreaOfQuest kAreas[] = {{0, 1}, {0, 2}, {0, 3}, {0, 4}, {0, 5},   {0, 112}, {1, 1},
                                  {1, 2}, {1, 3}, {1, 4}, {1, 5}, {1, 112}, {10, 0},  {20, 0}};
INSTANTIATE_TEST_SUITE_P(All, SamplePlaces, testing::ValuesIn(kAreas), NameOf);

// The first six areas hold every module.
class SampleGrounds : public SamplePlaces {};

TEST_P(SampleGrounds, AWalkerStaysOnTheFloorAndInSightAndReachesEveryTrigger) {
    OpenAllWays();
    for (const CDecorEntry& module : section->modules) {
        std::set<int32_t> unreached;
        for (const CValues& line : module.Lines("TRIG")) {
            unreached.insert(line.Int(0));
        }
        bool foundWayOut = false;
        CEntiteBase walker("walker", 1, module.Number());
        for (const CVector3& foot : Roam(decor, module.Number(), EntriesOf(module.Number()))) {
            ASSERT_TRUE(IsWellSeen(module.Number(), foot)) << "at " << foot.x << ", " << foot.z;
            walker.placement.SetPosition(g_RootFrame, Above(foot, 0.9f));
            std::erase_if(unreached, [&](int32_t id) { return decor.IsInGameTrigger(walker, id); });
            foundWayOut = foundWayOut || IsInExit(decor, module.Number(), foot);
        }
        EXPECT_EQ(unreached, std::set<int32_t>());
        EXPECT_EQ(foundWayOut, section->id != CFightZone::kArea);  // which only a choice ends
    }
}

INSTANTIATE_TEST_SUITE_P(All, SampleGrounds, testing::ValuesIn(kAreas, kAreas + 6), NameOf);

// The landscapes, where she runs.
class SampleLandscapes : public SamplePlaces {
protected:
    // The headings under which cameras see a walker; none where their zones do not reach.
    std::vector<float> ViewsOf(const CVector3& foot) const {
        CFrame pelvis;
        pelvis.SetPosition(g_RootFrame, Above(foot, 0.9f));
        std::vector<float> headings;
        for (const CameraRecord& record : cameras) {
            for (const auto& zone : record.zones) {
                if (zone->Contains(pelvis)) {
                    const CVector3 way = foot - record.FindCamera(zone->id)->view.Frame.World().position;
                    headings.push_back(std::atan2(way.x, way.z) * 180 / std::numbers::pi_v<float>);
                }
            }
        }
        return headings;
    }
};

// Else the arrows seem to have changed sides when the picture does.
TEST_P(SampleLandscapes, CamerasThatTakeOverFromEachOtherLookFromOneSide) {
    constexpr float kWidestTurn = 60;
    const CWaypointGraph& graph = *decor.GetWaypointGraph();
    for (const Stand& from : Stands("IN")) {
        for (const Stand& to : Stands("IN")) {
            const auto path = graph.FindPath(graph.FindNearestWaypoint(from.foot), graph.FindNearestWaypoint(to.foot));
            for (size_t i = 1; i < path.size(); ++i) {
                for (float share = 0; share < 1; share += 0.05f) {
                    const CVector3 foot = path[i - 1]->position * (1 - share) + path[i]->position * share;
                    for (const float a : ViewsOf(foot)) {
                        for (const float b : ViewsOf(foot)) {
                            EXPECT_LT(std::abs(std::remainder(a - b, 360.0f)), kWidestTurn)
                                << "from " << from.name << " to " << to.name << ", at " << foot.x << ", " << foot.z;
                        }
                    }
                }
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, SampleLandscapes, testing::ValuesIn(kAreas, kAreas + 2), NameOf);

TEST(SampleShade, LiesInTheWoodshedAlone) {
    const std::string folder = SampleFolder() + "/Decor/";
    const std::string modules = folder + "Modules/";
    CDecMan decor(folder.c_str(), modules.c_str(), modules.c_str());
    ASSERT_TRUE(decor.LoadArea(0, true));
    for (const int32_t box : {1, 2, 10, 12, 16, 17}) {
        EXPECT_EQ(decor.IsInShade(decor.FindPositionBox(box)->GetFrame().World().position, 1), box == 17) << box;
    }
}

}  // namespace
