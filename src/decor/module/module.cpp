#include "decor/module/module.h"

#include <utility>

#include "base/errors.h"
#include "decor/chance.h"
#include "decor/decor_script.h"

namespace {

constexpr float kFarMargin = 1.7f;  // the script gives a depth; the corner of a cube lies that much further

// Each of these lines begins with the id and the trigger's number, and ends with whether the exit is enabled.
const struct {
    const char* keyword;
    ExitFamily family;
    ExitDestination (*destination)(const CValues& line);
    const char* missingTrigger;
} kExitLines[] = {
    {"TODEC", ExitFamily::kModule,
     [](const CValues& line) { return ExitDestination{.entryBox = line.Int(2), .openPassage = line.Bool(3)}; },
     "Module %s: trigger de sortie #%u (vers module):\n polytope T%03u inexistant...\n"},
    {"TOZI", ExitFamily::kZone,
     [](const CValues& line) { return ExitDestination{.area = line.Int(2), .entryBox = line.Int(3)}; },
     "Module %s: trigger de sortie #%u (vers ZI):\n polytope T%03u inexistant...\n"},
    {"BACK", ExitFamily::kLandscape, [](const CValues& line) { return ExitDestination{.entryBox = line.Int(2)}; },
     "Module %s: trigger de sortie #%u (retour landscape):\n polytope T%03u inexistant...\n"},
    {"TELEP", ExitFamily::kTeleport, [](const CValues& line) { return ExitDestination{.entryBox = line.Int(2)}; },
     "Module %s: trigger de téléportation #%u:\npolytope T%03u inexistant...\n"},
};

// The thing whose number in the scene is the line's second value, with the first as its id. Null when there is none.
template <class T>
std::unique_ptr<T> Claim(OwnedList<T>& found, const CValues& line) {
    std::unique_ptr<T> thing = TakeById(found, line.Int(1));
    if (thing) {
        thing->key = thing->id;
        thing->id = line.Int(0);
    }
    return thing;
}

}  // namespace

CModule::CModule(std::string name, const CDecorEntry& entry, const ModuleFolders& folders)
    : name(std::move(name)), id(entry.Number()), entry(entry), sounds(entry, folders), folders(folders) {}

void CModule::Setup(bool isInterior, CWaypointGraph& graph, DecorObjects& objects) {
    ModuleScene scene = LoadModuleScene(name, id, folders, graph);
    cameras = std::move(scene.cameras);
    shadowLight = scene.shadowLight;
    collisions = std::move(scene.collisions);
    shadeCasters = std::move(scene.shadeCasters);
    packedShadeMask = std::move(scene.shadeMask);

    SetupCameras();
    SetupLamps(scene.lamps);
    SetupBoxes(scene.boxes);
    SetupExits(scene.triggers, isInterior);
    SetupGameTriggers(scene.triggers);
    SetupCollisionObjects();
    sounds.SetupSounds(name, positionBoxes);
    SetupDecorObjects(objects);
    SetupLayerObjects(objects);
    SetupDoors(objects);
}

void CModule::SetActive(bool on) {
    if (on == active) {
        return;
    }
    active = on;
    sounds.SetAudible(on);
    if (on) {
        shadeMask.emplace(packedShadeMask, collisions->MainBounds(), collisions->MainPlacement());
    } else {
        shadeMask.reset();
    }
}

const CExitTrigger* CModule::FindTriggerContaining(ExitFamily family, const CEntiteBase& entity) const {
    for (const auto& exit : Exits(family)) {
        if (exit->module == entity.module && exit->Contains(entity.GetFrame())) {
            return exit.get();
        }
    }
    return nullptr;
}

void CModule::DisableCollisionObjects() {
    for (const auto& object : collisionObjects) {
        object->SetEnabled(false);
    }
}

void CModule::ReopenWays() {
    for (const OwnedList<CExitTrigger>& family : exits) {
        for (const auto& exit : family) {
            exit->SetEnabled(exit->enabled || exit->enabledByDecor);
        }
    }
    for (const auto& object : collisionObjects) {
        object->SetEnabled(object->enabled && object->enabledByDecor);
    }
}

void CModule::SetupCameras() {
    for (const auto& zone : cameras.zones) {
        if (!cameras.FindCamera(zone->id)) {
            RaiseWarning("Module %s:\ncaméra #%u inexistante, trigger désactivé...\n", name.c_str(), zone->id);
            zone->SetEnabled(false);
        }
    }
    const CValues* depth = entry.FirstLine("ZFAR");
    for (const auto& camera : cameras.cameras) {
        if (depth && depth->UInt(0) != 0) {
            camera->view.SetFar(static_cast<float>(depth->UInt(0)) * 0.01f * kFarMargin);
        }
        camera->SetEnabled(cameras.FindZone(camera->id) != nullptr);
    }
    // Action cameras are only checked: nothing switches to them.
    for (const CValues& line : entry.Lines("CAM")) {
        if (!cameras.FindCamera(line.Int(1))) {
            RaiseWarning("Module %s: caméra d'action #%u inexistante...\n", name.c_str(), line.UInt(1));
        } else if (!cameras.FindZone(line.Int(1))) {
            RaiseWarning("Module %s: trigger caméra d'action #%u inexistant...\n", name.c_str(), line.UInt(1));
        }
    }
}

void CModule::SetupLamps(OwnedList<CLampe>& found) {
    const CValues* ambient = entry.FirstLine("ALIGHT");
    const int32_t ambientId = ambient ? ambient->Int(1) : CLampe::kAmbientId;
    ambientLamp = TakeById(found, ambientId);
    if (!ambientLamp) {
        RaiseWarning("Module %s: lampe #%u (ambient) inexistante...\n", name.c_str(), ambientId);
        ambientLamp = std::make_unique<CLampe>();
    }
    const auto claimAll = [&](const char* keyword, const char* what, CLampList& list) {
        for (const CValues& line : entry.Lines(keyword)) {
            if (std::unique_ptr<CLampe> lamp = Claim(found, line)) {
                list.lamps.push_back(std::move(lamp));
            } else {
                RaiseWarning("Module %s: %s #%u inexistante...\n", name.c_str(), what, line.UInt(1));
            }
        }
    };
    claimAll("LIGHT", "lampe", lamps);
    claimAll("SLIGHT", "lampe map", mapLamps);
}

void CModule::SetupBoxes(OwnedList<CDecorBox>& found) {
    if (entry.Lines("IN").empty()) {
        RaiseError(1, "Module %s:\naucune boite d'entrée définie dans le script...\n", name.c_str());
    }
    for (const CValues& line : entry.Lines("IN")) {
        std::unique_ptr<CDecorBox> box = Claim(found, line);
        if (!box) {
            RaiseError(1, "Module %s: boite d'entrée #%u:\npolytope P%03u inexistant...\n", name.c_str(), line.UInt(0),
                       line.UInt(1));
        }
        entryBoxes.push_back(std::move(box));
    }
    // One object of the scene may be an entry box and a position box at once.
    for (const CValues& line : entry.Lines("PBOX")) {
        std::unique_ptr<CDecorBox> box = Claim(found, line);
        if (!box) {
            const auto entryBox = std::ranges::find(entryBoxes, line.Int(1), &CDecorBox::key);
            if (entryBox == entryBoxes.end()) {
                RaiseError(1, "Module %s: boite de position #%u:\npolytope P%03u inexistant...\n", name.c_str(),
                           line.UInt(0), line.UInt(1));
            }
            box.reset((*entryBox)->Clone());
            box->id = line.Int(0);
        }
        positionBoxes.push_back(std::move(box));
    }
}

void CModule::SetupExits(OwnedList<CTrigger>& found, bool isInterior) {
    for (const auto& kind : kExitLines) {
        if (kind.family == ExitFamily::kLandscape && !isInterior) {
            continue;
        }
        for (const CValues& line : entry.Lines(kind.keyword)) {
            if (const std::unique_ptr<CTrigger> shape = Claim(found, line)) {
                exits[static_cast<size_t>(kind.family)].push_back(
                    std::make_unique<CExitTrigger>(*shape, kind.destination(line), line.Bool(line.Count() - 1)));
            } else {
                RaiseWarning(kind.missingTrigger, name.c_str(), line.UInt(0), line.UInt(1));
            }
        }
    }
}

void CModule::SetupGameTriggers(OwnedList<CTrigger>& found) {
    for (const CValues& line : entry.Lines("TRIG")) {
        if (std::unique_ptr<CTrigger> trigger = Claim(found, line)) {
            trigger->SetEnabled(line.Int(2) == 1);
            gameTriggers.push_back(std::move(trigger));
        } else {
            RaiseWarning("Module %s: trigger de jeu #%u: polytope T%03u inexistant...\n", name.c_str(), line.UInt(0),
                         line.UInt(1));
        }
    }
}

void CModule::SetupCollisionObjects() {
    for (const CValues& line : entry.Lines("COLLI")) {
        if (collisions->HasNode(line.Int(1))) {
            collisionObjects.push_back(
                std::make_unique<CColliObj>(line.Int(0), line.Int(1), *collisions, id, line.Int(2) == 1));
        } else {
            RaiseWarning("Module %s: objet collision #%u inexistant...\n", name.c_str(), line.UInt(1));
        }
    }
}

std::optional<DecorRecord> CModule::ReadRecord(const CValues& line, const char* what) const {
    if (!FindById(positionBoxes, line.Int(2))) {
        RaiseWarning("Module %s:\nboite pos #%u %s #%u inexistante...\n", name.c_str(), line.UInt(2), what,
                     line.UInt(0));
        return std::nullopt;
    }
    return DecorRecord{line.Int(0), line.Text(1), line.Int(2), id};
}

void CModule::SetupDecorObjects(DecorObjects& objects) const {
    const auto readAll = [this](const char* keyword, const char* what, std::vector<DecorObjectRecord>& list) {
        for (const CValues& line : entry.Lines(keyword)) {
            if (const auto record = ReadRecord(line, what)) {
                list.push_back({*record, line.Int(3) == 1});
            }
        }
    };
    readAll("OBJF", "objet décor fixe", objects.fixed);
    readAll("OBJ", "objet décor", objects.decor);
}

void CModule::SetupLayerObjects(DecorObjects& objects) const {
    for (const CValues& line : entry.Lines("ACT")) {
        const auto record = ReadRecord(line, "objet couche active");
        if (record && HappensByChance(line.Int(4))) {
            objects.layer.push_back({*record, line.Text(3)});
        }
    }
}

void CModule::SetupDoors(DecorObjects& objects) const {
    for (const CValues& line : entry.Lines("DOOR")) {
        if (const auto record = ReadRecord(line, "porte")) {
            objects.doors.push_back({*record, {.open = line.Int(4) == 1, .locked = line.Int(5) == 1}, line.Int(3)});
        }
    }
}
