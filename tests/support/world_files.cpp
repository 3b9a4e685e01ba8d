#include "support/world_files.h"

#include "panorama/warp_view.h"
#include "platform/testing.h"
#include "sample/writers/byte_writer.h"
#include "support/decor_files.h"
#include "world/eng.h"

namespace {

constexpr float kWest = 90, kSouth = 180, kEast = -90;

constexpr const char* kVillageHead = R"(SCRIPT_DECOR
SECTION IN
ID 0
[def, 1]
AREA 0 2
SECTION END
SECTION LAND
ID 2
[def, 1]
NAME "Village"
REGION "The village"
ICON "villag"
TOLAND 1 3 1 1
TOLAND 2 3 1 0
[mod, 1]
FILE "YARD"
IN 1 1 0
IN 2 12 0
IN 5 15 0
TRIG 1 1 1
TRIG 2 2 1
TOZI 1 3 5 1 1
TODEC 1 4 3 1 1
TELEP 1 5 4 1
COLLI 1 1 1
DOOR 1 "door" 16 2 0 0 0
OBJ 1 "crate" 17 1
OBJF 2 "crate" 18 1
)";

constexpr const char* kVillageTail = R"([mod, 2]
FILE "LANE"
IN 3 13 0
IN 4 14 0
PBOX 21 21 0
PBOX 22 22 0
TODEC 2 1 5 1 1
TODEC 3 2 1 0 1
SECTION END
)";

constexpr const char* kFightZoneEntries = R"(SECTION PERSO
[108, "first"]
Modele 1
[109, "second"]
Modele 1
[540, "third"]
Modele 1
[600, "fourth"]
Modele 1
SECTION END
)";

std::string BoxLines(std::initializer_list<int> boxes) {
    std::string lines;
    for (const int box : boxes) {
        lines += FormatText("PBOX %d %d 0\n", box, box);
    }
    return lines;
}

std::string RoomSection(const char* kind, int32_t area, const char* name, const char* definition, const char* lines) {
    return FormatText("SECTION %s\nID %d\n[def, 1]\nNAME \"%s\"\nREGION \"The %s\"\nICON \"%s\"\n%s", kind, area, name,
                      name, name, definition) +
           "[mod, 1]\nFILE \"ROOM\"\nTRIG 1 1 1\n" + BoxLines({1, 2, 3, 4}) + lines + "SECTION END\n";
}

std::string DecorScript(const WorldExtras& extras) {
    return kVillageHead + BoxLines({1, 2, 3, 4, 5, 6, 7, 8, 9, 16, 17, 18}) + extras.yardLines + kVillageTail +
           RoomSection("LAND", place::kMoor, "moor", "", "IN 1 1 0\n") +
           RoomSection("ZINTER", place::kHall, "hall", "PARENT 2\n", "IN 1 1 0\nBACK 1 2 2 1\n") +
           RoomSection("ZINTER", place::kFightZone, "arena", "", "IN 3 1 0\n") + extras.decorSections;
}

CModuleScene Yard(bool withWaypoints) {
    CModuleScene yard;
    yard.Floor({-12, -12}, {12, 12}).Wall({-12, -6.1f}, {-0.55f, -5.9f}).Wall({0.55f, -6.1f}, {12, -5.9f});
    yard.Wall({5.5f, 7.5f}, {6.5f, 8.5f}, 1);
    yard.Camera(1, {-8, -3, 8}).Zone(1, {-12, -1}, {12, 12});
    yard.Camera(2, {8, -3, -4}).Zone(2, {-12, -12}, {12, 1});
    yard.Camera(3, {0, -6, 9}, {1, 0, 0});
    yard.Box(1, {0, 5}).Box(2, {0, 2}, kSouth).Box(3, {3, 5}).Box(4, {-3, 5}).Box(5, {0, 4.2f});
    yard.Box(6, {-5, 5}, kWest).Box(7, {8, 0}, kEast).Box(8, {0, -5}).Box(9, {0, 0});
    yard.Box(12, {-3, -4}, kSouth).Box(15, {7, 0}, kWest);
    yard.Box(16, {0.5f, -6}, kSouth).Box(17, {-6, 0}).Box(18, {6, -3});
    yard.Trigger(1, {-1, -1}, {1, 1}).Trigger(2, {-1, -7.5f}, {1, -4.5f}).Trigger(3, {-2, -11}, {2, -8.5f});
    yard.Trigger(4, {10, -5}, {11.5f, 10}).Trigger(5, {-9, 4}, {-7, 6});
    if (withWaypoints) {
        yard.Waypoint("PP_001", {0, 3}, "PP_002").Waypoint("PP_002", {5, 5}, "PP_001 PP_003_LANE");
        yard.Waypoint("PP_003_LANE", {13, 2}, "PP_002");
    }
    return yard;
}

CModuleScene Lane(bool withWaypoints) {
    CModuleScene lane;
    lane.Floor({8, -6}, {32, 12}).Camera(1, {20, -3, 9}).Zone(1, {8, -6}, {32, 12});
    lane.Box(13, {13, 0}, kEast).Box(14, {25, 5}).Box(21, {20, 0}, kWest).Box(22, {26, 0}, kEast);
    lane.Trigger(1, {8.2f, -5}, {9.7f, 10}).Trigger(2, {28, -2}, {30, 2});
    if (withWaypoints) {
        lane.Waypoint("PP_003", {13, 2}, "PP_004").Waypoint("PP_004", {17, 0}, "PP_003");
    }
    return lane;
}

CModuleScene Room() {
    CModuleScene room;
    room.Floor({-8, -8}, {8, 8}).Camera(1, {-5, -2, 5}).Zone(1, {-8, -8}, {8, 8});
    room.Box(1, {0, 2}).Box(2, {0, -1}, kSouth).Box(3, {3, 0}).Box(4, {0, 2.5f}, kSouth);
    room.Trigger(1, {-1, -2}, {1, 0}).Trigger(2, {-2, 4}, {2, 6});
    return room;
}

// A packed panorama without pictures. Only the third group, the front's, tells where it was taken.
std::string EmptyPanorama(const CVector3& origin) {
    constexpr uint32_t kEmptyGroup = 4;
    constexpr uint32_t kChunk = 8 + 4 + sizeof(ZbfHeader);
    const ZbfHeader header{.origin = origin};
    CByteWriter file;
    file.PutText("VXM6" + std::string(60, '\0'));
    for (const uint32_t size : {kEmptyGroup, kEmptyGroup, kEmptyGroup + kChunk, kChunk}) {
        file.Put(size);
    }
    file.PutText(std::string("ZB\0\0\0", 5) + std::string(reinterpret_cast<const char*>(&header), sizeof header) +
                 std::string(3, '\0'));
    return file.Bytes();
}

void WriteModule(const plat::test::Sandbox& sandbox, const std::string& name, const CModuleScene& module) {
    sandbox.Write("Decor/Modules/" + name + ".db", module.File());
    for (const auto& [cameraName, camera] : module.scene.cameras) {
        sandbox.Write("Warps/" + name + cameraName.substr(1) + ".vxm", EmptyPanorama(camera.position));
    }
}

}  // namespace

WorldSetup WriteWorldFiles(const plat::test::Sandbox& sandbox, const WorldExtras& extras) {
    WriteFigureFiles(sandbox, "Objets/", kFightZoneEntries + extras.entitySections);
    for (const int32_t quest : extras.quests) {
        sandbox.Write(FormatText("Decor/Q%03d.sdc", quest), DecorScript(extras));
    }
    WriteModule(sandbox, "YARD", Yard(extras.waypoints));
    WriteModule(sandbox, "LANE", Lane(extras.waypoints));
    WriteModule(sandbox, "ROOM", Room());
    return {.decorScriptFolder = "Decor\\",
            .moduleFolder = "Decor\\Modules\\",
            .dataModuleFolder = "Decor\\Modules\\",
            .objectsFolder = "Objets\\",
            .panoramaFolder = "Warps\\",
            .dataPanoramaFolder = "Warps\\",
            .eventFile = "Events.cfg",
            .soundFolder = "Sound\\"};
}
