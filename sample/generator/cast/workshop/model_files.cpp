#include "sample/generator/cast/workshop/model_files.h"

#include <algorithm>
#include <map>

#include "sample/generator/cast/workshop/atlas.h"
#include "sample/generator/upright.h"
#include "sample/writers/byte_writer.h"
#include "sample/writers/db_writer.h"
#include "sample/writers/mesh_shapes.h"

namespace {

constexpr const char* kSkinNode = "corps";
constexpr const char* kUnseen = "unseen";  // a material without a texture is not drawn

// A joint in the space of its parent. The root's parent is the world, where y points down.
Placement InParent(const Rig& rig, size_t joint, const Placement& change) {
    const int parent = rig[joint].parent;
    if (parent < 0) {
        return {kUpright, kUpright.Rotate(change.position)};
    }
    return {change.orientation, rig[joint].pivot - rig[parent].pivot + change.position};
}

// Gives corners that lie at one place on one joint the same position.
class CMeshBuilder {
public:
    void Add(const Knot& knot, const CVector3& origin, const TexCoord& texture) {
        const auto round = [](float metres) { return static_cast<int>(std::lround(metres * 1e5f)); };
        const auto [known, isNew] = positions.try_emplace(
            {knot.joint, round(knot.at.x), round(knot.at.y), round(knot.at.z)}, mesh.positions.size());
        if (isNew) {
            mesh.positions.push_back(knot.at - origin);
            mesh.positionBones.push_back(static_cast<uint8_t>(knot.joint));
        }
        mesh.cornerPositions.push_back(known->second);
        mesh.cornerNormals.push_back(knot.normal);
        mesh.texCoords[0].push_back(texture);
    }

    CMeshDef mesh;

private:
    std::map<std::array<int, 4>, uint16_t> positions;
};

}  // namespace

void AddMesh(CSceneDatabase& scene, const std::string& node, CMeshDef mesh, const std::string& material) {
    mesh.name = node;
    mesh.materials = {material};
    mesh.faceMaterials.assign(mesh.cornerPositions.size() / 3, 0);
    FinishMesh(mesh);
    scene.objects[node].meshName = node;
    scene.meshes[node] = std::move(mesh);
}

CSceneDatabase RigScene(const Rig& rig, CModel::Kind kind) {
    CSceneDatabase scene;
    for (size_t joint = 0; joint < rig.size(); ++joint) {
        const Placement rest = InParent(rig, joint, {});
        CSceneObjectDef& object = scene.objects[rig[joint].name];
        object.name = rig[joint].name;
        object.parentName = rig[joint].parent < 0 ? "" : rig[rig[joint].parent].name;
        object.position = rest.position;
        object.orientation = rest.orientation;
        object.flags = kind == CModel::Kind::Skinned ? uint32_t{kObjectBone} : 0;
    }
    return scene;
}

std::string WriteModelFile(const CModel& model, const std::string& texture, int cells) {
    const bool isSkinned = model.kind == CModel::Kind::Skinned;
    std::map<std::string, CMeshBuilder> builders;
    for (const CAtlas::Triangle& triangle : CAtlas(model).Triangles()) {
        const Joint& joint = model.rig[isSkinned ? kRoot : triangle[0].knot.joint];
        for (const auto& [knot, place] : triangle) {
            builders[isSkinned ? kSkinNode : joint.name].Add(knot, joint.pivot,
                                                             {place.x / static_cast<float>(cells), place.y});
        }
    }

    CSceneDatabase scene = RigScene(model.rig, model.kind);
    for (auto& [node, builder] : builders) {
        if (isSkinned) {
            scene.objects[node].name = node;
            scene.objects[node].orientation = kUpright;
            std::ranges::transform(model.rig, std::back_inserter(builder.mesh.boneNames), &Joint::name);
        } else {
            builder.mesh.positionBones.clear();
        }
        AddMesh(scene, node, std::move(builder.mesh), texture);
        scene.materials[texture].maps[2] = texture;
    }
    if (model.obstacle) {
        CMeshDef box;
        AddBox(box, model.obstacle->low, model.obstacle->high);
        AddMesh(scene, model.rig[kRoot].name, std::move(box), kUnseen);
        scene.materials[kUnseen] = {};
    }
    return WriteSceneFile(scene);
}

std::string WriteMoveFile(const Rig& rig, CModel::Kind kind, const Move& move) {
    CSceneDatabase scene = RigScene(rig, kind);
    for (int frame = 0; frame <= move.frames; ++frame) {
        const Pose pose = move.pose(static_cast<float>(frame));
        for (size_t joint = 0; joint < rig.size(); ++joint) {
            const Placement place = InParent(rig, joint, pose[joint]);
            CNodeAnimDef& track = scene.animations[rig[joint].name];
            track.name = rig[joint].name;
            track.frameCount = static_cast<uint32_t>(move.frames + 1);
            track.rotations.push_back({frame + 1, place.orientation});
            if (rig[joint].slides) {
                track.positions.push_back({frame + 1, place.position});
            }
        }
    }
    return WriteSceneFile(scene);
}

std::string WriteTextureFile(const CCanvas& picture) {
    CByteWriter out;
    out.PutText({"\0\0\2\0\0\0\0\0\0\0\0\0", 12});  // true colour, unpacked
    out.Put(static_cast<uint16_t>(picture.width));
    out.Put(static_cast<uint16_t>(picture.height));
    out.Put(uint8_t{24});
    out.Put(uint8_t{0x20});  // the top row first
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            const CVector3& colour = picture.At(x, y).colour;
            for (const float channel : {colour.z, colour.y, colour.x}) {
                out.Put(static_cast<uint8_t>(std::lround(Clamp01(channel) * 255)));
            }
        }
    }
    return out.Bytes();
}
