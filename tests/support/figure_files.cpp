#include "support/figure_files.h"

#include <numbers>
#include <sstream>
#include <vector>

#include "base/str.h"
#include "imaging/tga.h"
#include "platform/testing.h"
#include "sample/generator/upright.h"
#include "sample/writers/db_writer.h"
#include "sample/writers/mesh_shapes.h"
#include "support/test_image.h"

namespace {

constexpr int kStateFrames = 15;
constexpr float kStride = 0.6f;

constexpr const char* kDatabase = R"(SCRIPT_ENTITE
SECTION CONFIG
[0, "Config"]
Auto "Auto\"
Mesh "Mesh\"
Anim "Anim\"
Texture "Texture\"
Program "Program\"
Effet "Effets\"
Interface "Portraits\"
SECTION END
SECTION FAMILLE
[1, "walkers"]
Auto "partner"
SECTION END
SECTION MODELE
[1, "walker"]
Famille 1
Mesh "walker"
Rotation 180 120
[2, "cup"]
Mesh "cup"
[3, "crate"]
Mesh "crate"
[4, "door"]
Mesh "door"
Auto "door"
SECTION END
SECTION PERSO
[1, "hero"]
Modele 1
Auto "player"
Type "heros"
[2, "partner"]
Modele 1
Alter 4
[3, "stranger"]
Modele 1
[4, "masked"]
Modele 1
SECTION END
SECTION OBJET
[10, "cup"]
Modele 2
[11, "crate"]
Modele 3
[12, "door"]
Modele 4
SECTION END
)";

constexpr std::pair<int, const char*> kEvents[] = {
    {1, "forward"},  {2, "back"},      {3, "left"},      {4, "right"},     {5, "run"},       {7, "open"},
    {8, "close"},    {9, "pick0"},     {10, "pick1"},    {11, "pick2"},    {12, "pick3"},    {13, "talk"},
    {14, "exclaim"}, {17, "give0"},    {18, "give1"},    {19, "give2"},    {20, "give3"},    {21, "refuse"},
    {22, "found"},   {23, "explore0"}, {24, "explore1"}, {25, "explore2"}, {26, "explore3"}, {27, "search"},
    {28, "resume"},  {29, "attend"},
};

constexpr const char* kDoorAutomaton = R"(pause door_shut break
{
  default pause
  open open
}
open door_open
{
  default opened
  close close
}
opened door_opened break direct
{
  default opened
  close close
}
close door_close
{
  default pause
  open open
}
end
)";

constexpr const char* kGaits = R"("marche gauche - marche droite" step volatile rotation=2
{
  default pause
  forward "marche droite - marche gauche"
  run course
}
"marche droite - marche gauche" step volatile rotation=2
{
  default pause
  forward "marche gauche - marche droite"
  run course
}
course run volatile rotation=2
{
  default pause
  forward "marche gauche - marche droite"
  run course
}
recule back volatile rotation=2
{
  default pause
  back recule
}
)";

constexpr const char* kOwnBusiness = R"("aauto 1" stand break
{
  default "aauto 1"
  resume "aauto 1"
  attend pause
  forward pause
  left pause
  right pause
}
)";

// States that follow each other and lead back to "pause".
struct Action {
    std::string event;  // empty: only played by name
    std::vector<std::string> states;
};

std::vector<Action> Actions() {
    std::vector<Action> actions = {
        {"talk", {"parle"}},
        {"exclaim", {"exclame"}},
        {"refuse", {"refuse"}},
        {"found", {"trouve"}},
        {"search", {"fouille cad", "fouille cad - pick", "pick cad - releve"}},
        {"", {"pause - monter", "tenir cheval", "tenir cheval - pause"}},
        {"", {"combat 29"}},
    };
    for (const std::string n : {"0", "1", "2", "3"}) {
        actions.push_back({"pick" + n, {"pause - pick " + n, "pick " + n + " - pause"}});
        actions.push_back({"give" + n, {"pause - give " + n, "give " + n + " - pause"}});
        actions.push_back({"explore" + n, {"pause - obs pick " + n, "obs pick " + n, "obs pick " + n + " - pause"}});
    }
    return actions;
}

std::string WalkerAutomaton(bool isPartner) {
    std::string pause =
        "pause stand break standby rotation=1\n{\n  default pause\n  forward \"marche gauche - marche droite\"\n"
        "  run course\n  back recule\n";
    std::string others = kGaits;
    for (const auto& [event, states] : Actions()) {
        if (!event.empty()) {
            pause += "  " + event + " \"" + states.front() + "\"\n";
        }
        for (size_t i = 0; i < states.size(); ++i) {
            others += FormatText("\"%s\" act\n{\n  default \"%s\"\n}\n", states[i].c_str(),
                                 i + 1 < states.size() ? states[i + 1].c_str() : "pause");
        }
    }
    if (isPartner) {
        pause += "  resume \"aauto 1\"\n";
        others += kOwnBusiness;
    }
    return pause + "}\n" + others + "end\n";
}

std::string EventFile() {
    std::string text = "SCRIPT_EVENTS\n";
    for (const auto& [code, name] : kEvents) {
        text += FormatText("EVENT %d \"%s\"\n", code, name);
    }
    return text;
}

// Models have z up and their face towards -y.
CSceneObjectDef& AddNode(CSceneDatabase& scene, const char* name, const std::string& parent, const CVector3& at = {}) {
    CSceneObjectDef& object = scene.objects[name];
    object.name = name;
    object.parentName = parent;
    object.position = at;
    object.orientation = parent.empty() ? kUpright : CQuaternion();
    return object;
}

// The material "unseen" has no texture.
CMeshDef& AddBoxMesh(CSceneDatabase& scene, CSceneObjectDef& object, const CVector3& low, const CVector3& high,
                     const char* material = "cloth") {
    scene.materials["cloth"].maps[2] = "cloth";
    scene.materials["unseen"];
    CMeshDef& mesh = scene.meshes[object.name];
    object.meshName = mesh.name = object.name;
    mesh.materials = {material};
    AddBox(mesh, low, high);
    FinishMesh(mesh);
    return mesh;
}

CNodeAnimDef& AddTrack(CSceneDatabase& scene, const char* node, int lastFrame) {
    CNodeAnimDef& track = scene.animations[node];
    track.name = node;
    track.frameCount = static_cast<uint32_t>(lastFrame + 1);
    return track;
}

CSceneDatabase WalkerBones() {
    CSceneDatabase scene;
    AddNode(scene, "_REPERE", "");
    AddNode(scene, "BASSIN", "_REPERE", {0, 0, 0.9f});
    AddNode(scene, "torse", "BASSIN", {0, 0, 0.3f});
    AddNode(scene, "mainD", "torse", {-0.3f, 0, -0.2f});
    AddNode(scene, "mainG", "torse", {0.3f, 0, -0.2f});
    for (auto& [name, bone] : scene.objects) {
        bone.flags = kObjectBone;
    }
    return scene;
}

std::string WalkerModel() {
    CSceneDatabase scene = WalkerBones();
    CMeshDef& mesh = AddBoxMesh(scene, AddNode(scene, "corps", ""), {-0.25f, -0.15f, 0}, {0.25f, 0.15f, 1.8f});
    mesh.boneNames = {"BASSIN", "torse"};
    mesh.positionBones = {0, 0, 0, 0, 1, 1, 1, 1};
    return WriteSceneFile(scene);
}

std::string CupModel() {
    CSceneDatabase scene;
    AddBoxMesh(scene, AddNode(scene, "cup", ""), {-0.05f, -0.05f, 0}, {0.05f, 0.05f, 0.1f});
    return WriteSceneFile(scene);
}

std::string CrateModel() {
    CSceneDatabase scene;
    AddBoxMesh(scene, AddNode(scene, "_REPERE", ""), {-0.5f, -0.5f, 0}, {0.5f, 0.5f, 1}, "unseen");
    AddBoxMesh(scene, AddNode(scene, "planks", "_REPERE"), {-0.5f, -0.5f, 0}, {0.5f, 0.5f, 1});
    return WriteSceneFile(scene);
}

CSceneDatabase DoorScene() {
    constexpr CVector3 kLow(0, -0.03f, 0), kHigh(1, 0.03f, 2);
    CSceneDatabase scene;
    AddBoxMesh(scene, AddNode(scene, "_REPERE", ""), kLow, kHigh, "unseen");
    AddBoxMesh(scene, AddNode(scene, "leaf", "_REPERE"), kLow, kHigh);
    AddNode(scene, "Paction", "leaf", {0.8f, 0, 1});
    return scene;
}

// 0 is shut, 1 open.
std::string DoorAnimation(float from, float to) {
    const auto swung = [](float part) { return CQuaternion({0, 0, 1}, part * std::numbers::pi_v<float> / 2); };
    CSceneDatabase scene = DoorScene();
    AddTrack(scene, "leaf", kStateFrames).rotations = {{1, swung(from)}, {kStateFrames + 1, swung(to)}};
    return WriteSceneFile(scene);
}

std::string ClothTexture() {
    CTestImage red(8, 8, kFormatR5G5B5, std::vector<uint32_t>(8 * 8, 0x7C00));
    std::ostringstream file;
    WriteTga(file, red);
    return file.str();
}

}  // namespace

std::string WalkerAnimationFile(int lastFrame, float stride) {
    CSceneDatabase scene = WalkerBones();
    AddTrack(scene, "_REPERE", lastFrame).positions = {{1, {}}, {lastFrame + 1, {0, 0, -stride}}};
    return WriteSceneFile(scene);
}

void WriteFigureFiles(const plat::test::Sandbox& sandbox, const std::string& folder, const std::string& moreSections) {
    const std::pair<const char*, std::string> files[] = {
        {"Entite.cfg", kDatabase + moreSections},
        {"Events.cfg", EventFile()},
        {"Auto/player.aut", WalkerAutomaton(false)},
        {"Auto/partner.aut", WalkerAutomaton(true)},
        {"Auto/door.aut", kDoorAutomaton},
        {"Mesh/walker.db", WalkerModel()},
        {"Mesh/cup.db", CupModel()},
        {"Mesh/crate.db", CrateModel()},
        {"Mesh/door.db", WriteSceneFile(DoorScene())},
        {"Texture/cloth.tga", ClothTexture()},
        {"Anim/stand.db", WalkerAnimationFile(2 * kStateFrames, 0)},
        {"Anim/act.db", WalkerAnimationFile(kStateFrames, 0)},
        {"Anim/step.db", WalkerAnimationFile(kStateFrames, kStride)},
        {"Anim/run.db", WalkerAnimationFile(kStateFrames, 2 * kStride)},
        {"Anim/back.db", WalkerAnimationFile(kStateFrames, -kStride / 2)},
        {"Anim/door_shut.db", DoorAnimation(0, 0)},
        {"Anim/door_open.db", DoorAnimation(0, 1)},
        {"Anim/door_opened.db", DoorAnimation(1, 1)},
        {"Anim/door_close.db", DoorAnimation(1, 0)},
    };
    for (const auto& [name, content] : files) {
        sandbox.Write(folder + name, content);
    }
}
