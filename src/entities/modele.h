// A model is loaded once and shared: its entities copy its frames and look at its meshes, so it must outlive them.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "entities/node_tree.h"
#include "scene/material.h"

class CAnimFamily;
class CAutomate;
class CSceneDatabase;
class CStateAnim;
class CTexture;
struct AutomateSource;

// Degrees a second, for the states of the two kinds of turn. What is not above 0 is not given.
struct TurnSpeeds {
    int32_t first = 0;
    int32_t second = 0;
};

enum ModelFlag : int32_t {
    kModelYDown = 1,  // its pivot has the axes of the world, not z up
    kModelWalks = 2,  // moves against the decor and is a cylinder to others; else it stands, and is a box
};

struct LevelsOfDetail {
    int32_t count = 1;  // level k is the k-th part
    int32_t scale = 0;  // divided by the height on the screen, in pixels, it gives the level
};

struct ModelDef {
    std::string name = {};
    std::string animFolder = {};  // for as long as it shares no family
    int32_t height = 0;           // thousandths; the radius of entities that have none
    int32_t flags = -1;           // ModelFlag bits; -1: as its class has it
    int32_t shadow = -1;          // 1, 0, or -1: as its class has it
    bool hasSprites = false;      // its nodes "x_spr..." face the camera
    TurnSpeeds turnSpeeds = {};   // of characters only
    std::optional<LevelsOfDetail> levels = {};
};

// What an effect may change of a part's materials. A new one is neutral.
struct PartMaterial {
    uint32_t flags = kMaterialNeutral;
    CVector4 colour = CMaterial().Colour;
    float extra = 0.0f;
};

class CModeleBase {
public:
    virtual ~CModeleBase();

    // Reads `file` + ".db", once. False after a warning when it is missing. Folders end with their separator.
    bool Load(const std::string& meshFolder, const std::string& textureFolder, const std::string& file);
    // In place of one of its own, before any animation is loaded. The family must outlive the model.
    void ShareFamily(CAnimFamily& shared) { family = &shared; }

    const ModelDef& Def() const { return def; }
    CAnimFamily& Family() const { return *family; }
    const CNodeTree& Bones() const { return bones; }
    const CNodeTree& Nodes() const { return nodes; }
    bool HasSkeleton() const { return !bones.IsEmpty(); }
    // What its animations move.
    NodeKind AnimatedKind() const { return HasSkeleton() ? NodeKind::kBone : NodeKind::kPlain; }
    // One for each part, which is a node with a mesh, in the order of the nodes.
    std::vector<PartMaterial> PartMaterials() const;

    float Height() const;
    bool HasFlag(ModelFlag flag) const;
    bool CastsShadow() const { return def.shadow < 0 ? IsCharacter() : def.shadow == 1; }

    virtual bool IsCharacter() const = 0;
    // For entities without an automaton or an animation of their own. Null when there is none.
    virtual const CAutomate* GetAutomaton() const { return nullptr; }
    virtual const CStateAnim* GetPauseAnimation() const { return nullptr; }
    virtual TurnSpeeds GetTurnSpeeds() const { return {90, 30}; }

protected:
    explicit CModeleBase(ModelDef def);

private:
    const CMeshInstance* BuildMesh(const CSceneDatabase& scene, const SceneNode& node,
                                   const std::string& textureFolder);
    CMaterial* LoadMaterial(const CSceneDatabase& scene, const std::string& name, const std::string& textureFolder);

    struct TexturedMaterial {
        std::unique_ptr<CTexture> texture;
        CMaterial material;
    };

    ModelDef def;
    std::unique_ptr<CAnimFamily> ownFamily;
    CAnimFamily* family;
    std::map<std::string, TexturedMaterial> materials;  // by the name of the texture
    std::vector<std::unique_ptr<CMeshInstance>> meshes;
    CNodeTree bones;
    CNodeTree nodes;
};

// The model of characters.
class CModele : public CModeleBase {
public:
    explicit CModele(ModelDef def);
    ~CModele() override;

    // One of its own in place of the family's; after Load and ShareFamily. False after a warning.
    bool SetAutomaton(const AutomateSource& source);

    bool IsCharacter() const override { return true; }
    const CAutomate* GetAutomaton() const override;
    TurnSpeeds GetTurnSpeeds() const override;

private:
    std::unique_ptr<CAutomate> automaton;
};

// The model of objects, door leaves and effects.
class CModeleObjet : public CModeleBase {
public:
    explicit CModeleObjet(ModelDef def) : CModeleBase(std::move(def)) {}

    // Loads the mesh file of the model's name, and the animation of that name if there is one: its entities play it.
    bool LoadAnimated(const std::string& meshFolder, const std::string& textureFolder);

    bool IsCharacter() const override { return false; }
    const CStateAnim* GetPauseAnimation() const override { return pause; }

private:
    const CStateAnim* pause = nullptr;
};

// Each of the wanted speeds that is given, else that of `fallback`.
constexpr TurnSpeeds WithFallback(TurnSpeeds wanted, TurnSpeeds fallback) {
    return {wanted.first > 0 ? wanted.first : fallback.first, wanted.second > 0 ? wanted.second : fallback.second};
}
