#include "entities/modele.h"

#include <algorithm>

#include "base/data_file.h"
#include "base/debug_trace.h"
#include "base/errors.h"
#include "entities/animation/anim_family.h"
#include "entities/animation/automate.h"
#include "entities/texture.h"
#include "scene/scene_tree.h"

namespace {

constexpr size_t kTextureMap = 2;
constexpr float kDefaultHeight = 20.0f;

// A mesh names each of its materials by the texture, or by the material's own name. Empty when it has no texture.
std::string TextureOf(const CSceneDatabase& scene, const std::string& material) {
    const auto hasTexture = [&](const auto& entry) { return entry.second.maps[kTextureMap] == material; };
    if (std::ranges::any_of(scene.materials, hasTexture)) {
        return material;
    }
    const auto found = scene.materials.find(material);
    return found == scene.materials.end() ? std::string() : found->second.maps[kTextureMap];
}

}  // namespace

// ---- CModeleBase ----

CModeleBase::CModeleBase(ModelDef def)
    : def(std::move(def)), ownFamily(std::make_unique<CAnimFamily>(this->def.animFolder)), family(ownFamily.get()) {}

CModeleBase::~CModeleBase() = default;

bool CModeleBase::Load(const std::string& meshFolder, const std::string& textureFolder, const std::string& file) {
    const std::string path = meshFolder + file + ".db";
    std::ifstream stream = OpenDataInput(path.c_str());
    if (!stream) {
        RaiseWarning("Modèle \"%s\":\nfichier %s introuvable...", def.name.c_str(), path.c_str());
        return false;
    }
    CSceneDatabase scene;
    scene.Load(stream);
    const CSceneTree tree(scene, g_RootFrame);
    bones.Build(tree, NodeKind::kBone);
    nodes.Build(tree, NodeKind::kPlain);
    for (ModelNode& node : nodes.Nodes()) {
        node.mesh = BuildMesh(scene, *tree.Find(node.name), textureFolder);
    }
    return true;
}

const CMeshInstance* CModeleBase::BuildMesh(const CSceneDatabase& scene, const SceneNode& node,
                                            const std::string& textureFolder) {
    const auto found = scene.meshes.find(node.MeshName);
    if (node.MeshName.empty() || found == scene.meshes.end()) {
        return nullptr;
    }
    const CMeshDef& definition = found->second;
    if (!std::ranges::is_sorted(definition.faceMaterials)) {
        DebugTrace << "Model " << def.name << ": the faces of " << node.MeshName << " are not in order of material\n";
    }
    CMeshInstance& mesh = *meshes.emplace_back(std::make_unique<CMeshInstance>());
    BuildMeshInstance(definition, mesh, kMeshDrawing);
    BindMeshToSkeleton(mesh, node.Frame, bones.AsSkeleton());
    mesh.MeshMaterials.assign(mesh.MaterialGroupCount, nullptr);
    for (size_t group = 0; group < std::min(mesh.MeshMaterials.size(), definition.materials.size()); ++group) {
        mesh.MeshMaterials[group] = LoadMaterial(scene, definition.materials[group], textureFolder);
    }
    return &mesh;
}

// Null without a texture: such faces are not drawn.
CMaterial* CModeleBase::LoadMaterial(const CSceneDatabase& scene, const std::string& name,
                                     const std::string& textureFolder) {
    const std::string texture = TextureOf(scene, name);
    if (texture.empty()) {
        return nullptr;
    }
    TexturedMaterial& entry = materials[texture];
    if (!entry.texture) {
        entry.texture = LoadTexture(textureFolder.c_str(), texture.c_str());
        entry.material.Texture = entry.texture.get();
        if (entry.texture->Keyed) {
            entry.material.Flags |= kMaterialKey;
        }
    }
    return &entry.material;
}

std::vector<PartMaterial> CModeleBase::PartMaterials() const {
    std::vector<PartMaterial> parts;
    for (const std::unique_ptr<CMeshInstance>& mesh : meshes) {
        const CMaterial* first = mesh->MeshMaterials.empty() ? nullptr : mesh->MeshMaterials.front();
        parts.push_back(first ? PartMaterial{first->Flags, first->Colour, first->Extra} : PartMaterial());
    }
    return parts;
}

float CModeleBase::Height() const {
    return def.height > 0 ? static_cast<float>(def.height) * 0.001f : kDefaultHeight;
}

bool CModeleBase::HasFlag(ModelFlag flag) const {
    const int32_t ofClass = IsCharacter() ? kModelWalks : 0;
    return ((def.flags == -1 ? ofClass : def.flags) & flag) != 0;
}

// ---- CModele ----

CModele::CModele(ModelDef def) : CModeleBase(std::move(def)) {}

CModele::~CModele() = default;

bool CModele::SetAutomaton(const AutomateSource& source) {
    automaton = CAutomate::Load(source, Family(), AnimatedKind());
    return automaton != nullptr;
}

const CAutomate* CModele::GetAutomaton() const {
    return automaton ? automaton.get() : Family().Automaton();
}

TurnSpeeds CModele::GetTurnSpeeds() const {
    return WithFallback(Def().turnSpeeds, CModeleBase::GetTurnSpeeds());
}

// ---- CModeleObjet ----

bool CModeleObjet::LoadAnimated(const std::string& meshFolder, const std::string& textureFolder) {
    if (!Load(meshFolder, textureFolder, Def().name)) {
        return false;
    }
    pause = Family().LoadStateAnim(Def().name, AnimatedKind());
    return true;
}
