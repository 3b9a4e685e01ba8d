#include "decor/module/module_scene.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>

#include "base/data_file.h"
#include "base/errors.h"
#include "base/matrix3.h"
#include "decor/waypoints.h"
#include "platform/ascii.h"
#include "scene/scene_database.h"

namespace {

constexpr CVector3 kUp(0.0f, -1.0f, 0.0f);
constexpr size_t kCameraNameLength = 3;
constexpr size_t kOwnWaypointLength = 6;       // "PP_012"
constexpr size_t kForeignWaypointLength = 11;  // "PP_012_M002"

// Whether a name begins like the pattern, in which '#' is any digit and small letters stand for their capitals too.
bool BeginsLike(std::string_view name, std::string_view pattern) {
    return name.size() >= pattern.size() &&
           std::equal(pattern.begin(), pattern.end(), name.begin(),
                      [](char p, char c) { return p == '#' ? c >= '0' && c <= '9' : p == plat::LowerAscii(c); });
}

size_t FindWaypointName(std::string_view text, size_t from) {
    return std::min(text.find("PP_", from), text.find("pp_", from));
}

ShadowLight MakeShadowLight(const CLightDef& definition) {
    constexpr float kNoSlant = 1e-4f;
    ShadowLight shadow;
    shadow.light = {definition.orientation, definition.position};
    const CVector3 direction = shadow.light.orientation.Rotate({0.0f, 0.0f, 1.0f});
    const float slant = std::hypot(direction.x, direction.z);
    if (slant > kNoSlant) {
        shadow.projection = CQuaternion(MakeLookAtMatrix(direction, kUp));
        shadow.factor = std::min(1.0f, 2.0f * slant);
    }
    return shadow;
}

class CSceneSorter {
public:
    CSceneSorter(const CSceneDatabase& database, const std::string& moduleName, int32_t module, ModuleScene& scene)
        : database(database), moduleName(moduleName), module(module), scene(scene) {}

    void TakeCameras() {
        for (const auto& [name, camera] : database.cameras) {
            if (name.size() == kCameraNameLength && BeginsLike(name, "c##")) {
                scene.cameras.cameras.push_back(
                    std::make_unique<CGCamera>(name.c_str(), camera.position, camera.orientation, module));
            }
        }
    }

    void TakeLights(const std::string& path) {
        scene.lamps.push_back(std::make_unique<CLampe>());
        for (const auto& [name, light] : database.lights) {
            const bool castsShadows = name == "ombre" || name == "Ombre" || name == "OMBRE";
            if (BeginsLike(name, "l##")) {
                scene.lamps.push_back(std::make_unique<CLampe>(name.c_str(), light));
            } else if (castsShadows && scene.shadowLight) {
                RaiseWarning("%s:\nplusieurs lights d'ombre portée...", path.c_str());
            } else if (castsShadows) {
                scene.shadowLight = MakeShadowLight(light);
            }
        }
    }

    void TakeObjects(CWaypointGraph& graph) {
        for (const auto& [name, object] : database.objects) {
            if (BeginsLike(name, "z##")) {
                TakeZone(name, object);
            } else if (BeginsLike(name, "p###")) {
                scene.boxes.push_back(MakeBox(name, object));
            } else if (BeginsLike(name, "t##")) {
                scene.triggers.push_back(MakeTrigger(name, object));
            } else if (BeginsLike(name, "pp_##") && FindWaypointName(name, 0) == 0) {
                graph.Insert(GraphName(name), MakeWaypoint(name, object));
            }
        }
    }

private:
    const CMeshDef* MeshOf(const CSceneObjectDef& object) const {
        const auto found = database.meshes.find(object.meshName);
        return found == database.meshes.end() ? nullptr : &found->second;
    }

    // Objects are authored with z up; the quarter turn makes a box's frame upright.
    std::unique_ptr<CDecorBox> MakeBox(const std::string& name, const CSceneObjectDef& object) const {
        const CQuaternion quarterTurn({1.0f, 0.0f, 0.0f}, -std::numbers::pi_v<float> / 2);
        const CFrame frame(g_RootFrame, object.position, object.orientation.Multiply(quarterTurn), object.scale);
        return std::make_unique<CDecorBox>(name.c_str(), NumberInName(name.c_str()), frame, module);
    }

    std::unique_ptr<CTrigger> MakeTrigger(const std::string& name, const CSceneObjectDef& object) const {
        const CFrame frame(g_RootFrame, object.position, object.orientation, object.scale);
        auto trigger = std::make_unique<CTrigger>(name.c_str(), NumberInName(name.c_str()), frame, module);
        if (const CMeshDef* mesh = MeshOf(object)) {
            trigger->volume.Build(mesh->positions);
        }
        return trigger;
    }

    void TakeZone(const std::string& name, const CSceneObjectDef& object) {
        std::unique_ptr<CTrigger> zone = MakeTrigger(name, object);
        CTrigger* first = scene.cameras.FindZone(zone->id);
        if (first && BeginsLike(name, "z##_#")) {
            first->Chain(std::move(zone));
        } else {
            scene.cameras.zones.push_back(std::move(zone));
        }
    }

    // A short name is one of this module's; a longer one names its module itself.
    std::string GraphName(std::string name) const {
        if (name.size() == kOwnWaypointLength) {
            name += "_" + moduleName;
        }
        std::ranges::transform(name, name.begin(), plat::LowerAscii);
        return name;
    }

    // The name at the start of a link text. Names need not have blanks between them.
    std::string LinkedName(std::string_view text) const {
        const std::string_view word(text.begin(), std::ranges::find_if(text, [](char c) { return IsSpace(c); }));
        if (database.objects.contains(word)) {
            return std::string(word);
        }
        const bool isForeign = text.size() > kOwnWaypointLength && text[kOwnWaypointLength] == '_';
        return std::string(text.substr(0, isForeign ? kForeignWaypointLength : kOwnWaypointLength));
    }

    Waypoint MakeWaypoint(const std::string& name, const CSceneObjectDef& object) const {
        const CMeshDef* mesh = MeshOf(object);
        Waypoint waypoint{object.position, mesh ? mesh->bounds.radius : 0.0f};
        const std::string shortName = GraphName(name).substr(0, kOwnWaypointLength);
        const std::string_view links = object.link;
        size_t start = FindWaypointName(links, 0);
        if (start == links.npos) {
            RaiseWarning("Module %s:\nPt de passage %s n'a aucun lien...\n", moduleName.c_str(), shortName.c_str());
        }
        for (; start != links.npos; start = FindWaypointName(links, start + kOwnWaypointLength)) {
            const std::string linked = LinkedName(links.substr(start));
            if (const auto other = database.objects.find(linked); other != database.objects.end()) {
                const CVector3 way = other->second.position - object.position;
                waypoint.links.emplace(GraphName(linked), std::sqrt(way.LengthSquared()));
            } else {
                RaiseWarning("Module %s:\nDans pt de passage %s,\n le pt de passage %s n'existe pas...\n",
                             moduleName.c_str(), shortName.c_str(), linked.c_str());
            }
        }
        return waypoint;
    }

    const CSceneDatabase& database;
    const std::string& moduleName;
    int32_t module;
    ModuleScene& scene;
};

// The file from the first folder that has it.
bool ReadScene(const std::string& file, const ModuleFolders& folders, CSceneDatabase& database) {
    for (const std::string& folder : {folders.first, folders.second}) {
        if (std::ifstream stream = OpenDataInput((folder + file).c_str())) {
            database.Load(stream);
            return true;
        }
    }
    return false;
}

SmcRecord ReadShadeMask(const std::string& file, const ModuleFolders& folders) {
    SmcRecord record = LoadSmc((folders.first + file).c_str());
    return record.body.empty() ? LoadSmc((folders.second + file).c_str()) : record;
}

}  // namespace

ModuleScene LoadModuleScene(const std::string& name, int32_t module, const ModuleFolders& folders,
                            CWaypointGraph& graph) {
    const std::string path = folders.first + name + ".db";
    CSceneDatabase database;
    if (!ReadScene(name + ".db", folders, database)) {
        RaiseError(1, "%s:\nfile not found...", path.c_str());
    }
    ModuleScene scene;
    scene.cameras.name = name;
    scene.cameras.module = module;
    CSceneSorter sorter(database, name, module, scene);
    sorter.TakeCameras();
    sorter.TakeLights(path);
    sorter.TakeObjects(graph);
    scene.collisions = std::make_unique<CCollisionGroup>(database);
    scene.shadeCasters = std::make_unique<CShadeGroup>(database);
    scene.shadeMask = ReadShadeMask(name + ".smc", folders);
    return scene;
}
