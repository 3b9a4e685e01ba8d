#include "sample/generator/building/module_scene.h"

#include <map>

#include "sample/generator/rays/painter.h"
#include "sample/writers/db_writer.h"
#include "sample/writers/mesh_shapes.h"
#include "sample/writers/smc_writer.h"
#include "scene/light.h"

namespace scenery {
namespace {

// Barriers and volumes reach this far below and above their level, so that they hold on a slope too.
constexpr float kBelow = 2.5f;
constexpr float kAbove = 3.5f;
constexpr CVector3 kWorldUp{0, -1, 0};

// Meshes have z up.
constexpr CVector3 ToModel(const CVector3& p) {
    return {p.x, p.z, p.y};
}

// The corners run counter-clockwise for those whom the face stops.
void AddFace(CMeshDef& mesh, const Corners& corners) {
    const CVector3 normal = Cross(corners[1] - corners[0], corners[2] - corners[0]).Normalized();
    for (const CVector3& corner : corners) {
        mesh.cornerPositions.push_back(static_cast<uint16_t>(mesh.positions.size()));
        mesh.positions.push_back(corner);
        mesh.cornerNormals.push_back(normal);
        mesh.texCoords[0].push_back({});
    }
    mesh.faceMaterials.push_back(0);
}

void AddBarrier(CMeshDef& mesh, const Barrier& barrier) {
    const float low = barrier.level - kBelow;
    const float high = barrier.level + kAbove;
    Point2 a = barrier.line.back();
    for (const Point2& b : barrier.line) {
        AddFace(mesh, {{{b.x, b.y, low}, {a.x, a.y, low}, {a.x, a.y, high}}});
        AddFace(mesh, {{{b.x, b.y, low}, {a.x, a.y, high}, {b.x, b.y, high}}});
        a = b;
    }
}

void AddVolume(CMeshDef& mesh, const Volume& volume) {
    const auto& [low, high] = volume.patch;
    AddBox(mesh, {low.x, low.y, volume.level - kBelow}, {high.x, high.y, volume.level + kAbove});
}

// All floors, and the barriers that are always there.
CMeshDef MainMesh(const Place& place) {
    CMeshDef mesh;
    for (const Corners& floor : place.floors) {
        if (std::ranges::any_of(floor, [&](const CVector3& p) { return place.extent.Holds({p.x, p.z}); })) {
            const Corners face{ToModel(floor[0]), ToModel(floor[1]), ToModel(floor[2])};
            const bool looksUp = Cross(face[1] - face[0], face[2] - face[0]).z > 0;
            AddFace(mesh, looksUp ? face : Corners{face[0], face[2], face[1]});
        }
    }
    for (const Barrier& barrier : place.barriers) {
        if (barrier.number == 0 && std::ranges::any_of(barrier.line, [&](Point2 p) { return place.extent.Holds(p); })) {
            AddBarrier(mesh, barrier);
        }
    }
    return mesh;
}

// The shade mask covers the main mesh's bounds, and is centred on its origin.
Patch BoundsOf(const CMeshDef& mesh) {
    const auto [west, east] = std::ranges::minmax(mesh.positions, {}, &CVector3::x);
    const auto [south, north] = std::ranges::minmax(mesh.positions, {}, &CVector3::y);
    return {{west.x, south.y}, {east.x, north.y}};
}

uint32_t PackColour(const CVector3& colour) {
    const auto channel = [](float value) { return static_cast<uint32_t>(Clamp01(value) * 255 + 0.5f); };
    return 0xFF000000 | channel(colour.x) << 16 | channel(colour.y) << 8 | channel(colour.z);
}

class CSceneMaker {
public:
    explicit CSceneMaker(const Place& place) : place(place) {
        AddCollisions();
        AddVolumes();
        AddWaypoints();
        AddLights();
        AddScreens();
        for (const Box& box : place.boxes) {
            AddObject(Numbered("P", box.number, 3), box.position, box.heading);
        }
        for (const Camera& camera : place.cameras) {
            const std::string name = Numbered("C", camera.number, 2);
            CCameraDef& record = scene.cameras[name];
            record.name = name;
            record.position = ToWorld(camera.eye);
            record.orientation = CQuaternion::LookAt(ToWorld(camera.target - camera.eye), kWorldUp);
        }
    }

    CSceneDatabase scene;

private:
    // An unturned object faces south.
    CSceneObjectDef& AddObject(const std::string& name, const CVector3& position, float heading = kSouth) {
        const CQuaternion turn({0, 1, 0}, (heading - kSouth) * kPi / 180);
        CSceneObjectDef& object = scene.objects[name];
        object.name = name;
        object.position = ToWorld(position);
        object.orientation = turn.Multiply(CQuaternion({1, 0, 0}, kPi / 2));
        return object;
    }

    CSceneObjectDef& AddMesh(const std::string& name, CMeshDef mesh, const CVector3& position = {}) {
        mesh.name = name;
        mesh.materials = {"m"};
        FinishMesh(mesh);
        scene.meshes[name] = std::move(mesh);
        CSceneObjectDef& object = AddObject(name, position);
        object.meshName = name;
        return object;
    }

    void AddScreens() {
        CMeshDef mesh;
        for (const Screen& screen : place.screens) {
            AddBox(mesh, ToModel(screen.low), ToModel(screen.high));
        }
        if (!place.screens.empty()) {
            AddMesh("Lum_0001", std::move(mesh));
        }
    }

    void AddCollisions() {
        CMeshDef main = MainMesh(place);
        const Patch bounds = BoundsOf(main);
        const Point2 middle = Lerp(bounds.low, bounds.high, 0.5f);
        for (CVector3& position : main.positions) {
            position = position - CVector3(middle.x, middle.y, 0);
        }
        AddMesh("COL_0001", std::move(main), {middle.x, 0, middle.y});
        std::map<int, CMeshDef> switched;
        for (const Barrier& barrier : place.barriers) {
            if (barrier.number != 0) {
                AddBarrier(switched[barrier.number], barrier);
            }
        }
        for (const auto& [number, mesh] : switched) {
            AddMesh(Numbered("COL_0002_", number, 3), mesh);
        }
    }

    void AddVolumes() {
        const auto add = [this](const std::string& name, const Volume& volume) {
            CMeshDef mesh;
            AddVolume(mesh, volume);
            AddMesh(name, std::move(mesh));
        };
        std::map<int, int> earlier;
        for (const Volume& zone : place.zones) {
            const int part = earlier[zone.number]++;
            add(Numbered("Z", zone.number, 2) + (part == 0 ? "" : Numbered("_", part, 1)), zone);
        }
        for (const Volume& trigger : place.triggers) {
            add(Numbered("T", trigger.number, 2), trigger);
        }
    }

    void AddWaypoints() {
        std::map<int, CSceneObjectDef*> objects;
        for (const Waypoint& waypoint : place.waypoints) {
            CMeshDef mesh;
            AddBox(mesh, {-0.2f, -0.2f, 0}, {0.2f, 0.2f, 0.2f});
            const std::string name = Numbered("PP_", waypoint.number, 3);
            objects[waypoint.number] =
                &AddMesh(waypoint.module.empty() ? name : name + '_' + waypoint.module, mesh, waypoint.position);
        }
        const auto link = [](CSceneObjectDef* from, const CSceneObjectDef* to) {
            from->link += (from->link.empty() ? "" : " ") + to->name;
        };
        for (const Waypoint& waypoint : place.waypoints) {
            for (const int other : waypoint.links) {
                link(objects.at(waypoint.number), objects.at(other));
                link(objects.at(other), objects.at(waypoint.number));
            }
        }
    }

    CLightDef& AddLight(const std::string& name, const CVector3& position, uint32_t flags) {
        CLightDef& light = scene.lights[name];
        light.name = name;
        light.position = ToWorld(position);
        light.intensity = 1;
        light.flags = flags;
        return light;
    }

    void AddLights() {
        AddLight("L01", {}, kLightAmbient).colours[0] = PackColour(place.ambient);
        for (const auto& [number, lamp] : place.stageLamps) {
            // The game's lamps fade evenly, and their colours are those of the screen: they match about two metres
            // away.
            constexpr uint32_t kStoredRange = 0x10000000;
            const auto shown = [](float light) { return std::sqrt(light / 8); };
            CLightDef& light = AddLight(Numbered("L", number, 2), lamp.position, kStoredRange | kLightPoint);
            light.colours[1] = PackColour({shown(lamp.colour.x), shown(lamp.colour.y), shown(lamp.colour.z)});
            light.range = 0.15f * lamp.reach;
            light.attenuation[0] = 0.8f * lamp.reach;
        }
        CLightDef& shadow =
            AddLight("ombre", place.boxes.front().position - place.shadowDirection * 30, kLightDirectional);
        shadow.colours[1] = PackColour({1, 1, 1});
        shadow.orientation = CQuaternion::LookAt(ToWorld(place.shadowDirection), kWorldUp);
    }

    const Place& place;
};

}  // namespace

std::string Numbered(const std::string& name, int number, size_t digits) {
    const std::string text = std::to_string(number);
    return name + std::string(digits - std::min(digits, text.size()), '0') + text;
}

std::string WriteModuleScene(const Place& place) {
    return WriteSceneFile(CSceneMaker(place).scene);
}

std::string WriteShadeMask(const Place& place) {
    constexpr uint32_t kSide = 128;
    const Patch bounds = BoundsOf(MainMesh(place));
    return WriteSmc(kSide, kSide, [&](uint32_t column, uint32_t row) {
        const Point2 p{Lerp(bounds.low.x, bounds.high.x, (static_cast<float>(column) + 0.5f) / kSide),
                       Lerp(bounds.high.y, bounds.low.y, (static_cast<float>(row) + 0.5f) / kSide)};
        return std::ranges::any_of(place.shades, [p](const Patch& shade) { return shade.Holds(p); });
    });
}

}  // namespace scenery
