// The villager's body: tubes of rings, each ring on one bone. See villager.h.
#include <cmath>
#include <numbers>

#include "sample/generator/upright.h"
#include "sample/generator/villager.h"
#include "sample/generator/villager_parts.h"
#include "sample/writers/db_writer.h"

namespace {

constexpr int kSides = 12;

struct Ring {
    CVector3 centre;
    float radiusX, radiusY;
    const char* bone;
    const char* leftBone = nullptr;  // of its left half, where that has one of its own
};

class Body {
public:
    CMeshDef mesh;

    Body() {
        mesh.name = "corps";
        mesh.materials = {"villager"};
        for (const VillagerBone& bone : kVillagerBones) {
            mesh.boneNames.push_back(bone.name);
        }
    }

    // A closed tube through the rings, from the top down. The texture runs round it from back to back.
    void AddTube(const std::vector<Ring>& rings, const Band& band) {
        const size_t first = mesh.positions.size();
        for (const Ring& ring : rings) {
            for (int i = 0; i < kSides; ++i) {
                const float angle = static_cast<float>(i) / kSides * 2 * std::numbers::pi_v<float>;
                const CVector3 out(std::sin(angle) * ring.radiusX, std::cos(angle) * ring.radiusY, 0);
                AddPosition(ring.centre + out, ring.leftBone != nullptr && i < kSides / 2 ? ring.leftBone : ring.bone);
            }
        }
        const float length = rings.front().centre.z - rings.back().centre.z;
        const auto v = [&](size_t ring) {
            const float down = (rings.front().centre.z - rings[ring].centre.z) / length;
            return band.top + (band.bottom - band.top) * down;
        };
        const auto corner = [&](size_t ring, int i) {
            return Corner{static_cast<uint16_t>(first + ring * kSides + static_cast<size_t>(i % kSides)),
                          {static_cast<float>(i) / kSides, v(ring)}};
        };
        for (size_t ring = 0; ring + 1 < rings.size(); ++ring) {
            for (int i = 0; i < kSides; ++i) {
                AddFace(corner(ring, i), corner(ring, i + 1), corner(ring + 1, i + 1));
                AddFace(corner(ring, i), corner(ring + 1, i + 1), corner(ring + 1, i));
            }
        }
        const size_t last = rings.size() - 1;
        const Corner top{AddPosition(rings[0].centre, rings[0].bone), {0.5f, band.top}};
        const Corner bottom{AddPosition(rings[last].centre, rings[last].bone), {0.5f, band.bottom}};
        for (int i = 0; i < kSides; ++i) {
            AddFace(top, corner(0, i + 1), corner(0, i));
            AddFace(bottom, corner(last, i), corner(last, i + 1));
        }
    }

    // An ellipsoid from `from` to `to` of its height, 0 the top and 1 the bottom.
    void AddBall(const CVector3& centre, const CVector3& radii, float from, float to, const char* bone,
                 const Band& band) {
        constexpr int kRings = 9;
        std::vector<Ring> rings;
        for (int i = 0; i < kRings; ++i) {
            const float part = from + (to - from) * (static_cast<float>(i) + 0.15f) / (kRings - 0.7f);
            const float angle = part * std::numbers::pi_v<float>;
            rings.push_back({centre + CVector3(0, 0, std::cos(angle) * radii.z), std::sin(angle) * radii.x,
                             std::sin(angle) * radii.y, bone});
        }
        AddTube(rings, band);
    }

    // Normals that run smoothly over each tube.
    void Finish() {
        std::vector<CVector3> normals(mesh.positions.size());
        for (size_t i = 0; i < mesh.cornerPositions.size(); i += 3) {
            const uint16_t* c = &mesh.cornerPositions[i];
            const CVector3 a = mesh.positions[c[0]];
            const CVector3 normal = Cross(mesh.positions[c[1]] - a, mesh.positions[c[2]] - a);
            for (int corner = 0; corner < 3; ++corner) {
                normals[c[corner]] = normals[c[corner]] + normal;
            }
        }
        for (const uint16_t position : mesh.cornerPositions) {
            mesh.cornerNormals.push_back(normals[position].Normalized());
        }
        mesh.faceMaterials.assign(mesh.cornerPositions.size() / 3, 0);
        FinishMesh(mesh);
    }

private:
    struct Corner {
        uint16_t position;
        TexCoord texture;
    };

    uint16_t AddPosition(const CVector3& position, const char* bone) {
        mesh.positions.push_back(position);
        mesh.positionBones.push_back(static_cast<uint8_t>(VillagerBoneIndex(bone)));
        return static_cast<uint16_t>(mesh.positions.size() - 1);
    }

    void AddFace(const Corner& a, const Corner& b, const Corner& c) {
        for (const Corner& corner : {a, b, c}) {
            mesh.cornerPositions.push_back(corner.position);
            mesh.texCoords[0].push_back(corner.texture);
        }
    }
};

void AddTrunk(Body& body) {
    body.AddTube({{{0, 0, 1.500f}, 0.060f, 0.058f, "torse"},
                  {{0, 0, 1.465f}, 0.110f, 0.080f, "torse"},
                  {{0, 0, 1.430f}, 0.185f, 0.100f, "torse"},
                  {{0, 0, 1.350f}, 0.198f, 0.120f, "torse"},
                  {{0, 0, 1.200f}, 0.178f, 0.122f, "torse"},
                  {{0, 0, 1.060f}, 0.158f, 0.115f, "torse"},
                  {{0, 0, 0.960f}, 0.160f, 0.120f, "BASSIN"},
                  {{0, 0, 0.860f}, 0.188f, 0.150f, "BASSIN"},
                  {{0, 0, 0.780f}, 0.206f, 0.172f, "cuisseD", "cuisseG"},
                  {{0, 0, 0.690f}, 0.222f, 0.186f, "cuisseD", "cuisseG"}},
                 kTunic);
    body.AddTube({{{0, 0, 0.995f}, 0.160f, 0.118f, "BASSIN"},
                  {{0, 0, 0.990f}, 0.168f, 0.127f, "BASSIN"},
                  {{0, 0, 0.945f}, 0.171f, 0.131f, "BASSIN"},
                  {{0, 0, 0.940f}, 0.163f, 0.122f, "BASSIN"}},
                 kLeather);
    // A pouch on the belt.
    body.AddTube({{{0.13f, -0.115f, 0.945f}, 0.030f, 0.022f, "BASSIN"},
                  {{0.13f, -0.125f, 0.900f}, 0.046f, 0.032f, "BASSIN"},
                  {{0.13f, -0.125f, 0.855f}, 0.036f, 0.026f, "BASSIN"}},
                 kLeather);
}

void AddHead(Body& body) {
    body.AddTube({{{0, 0.005f, 1.560f}, 0.052f, 0.054f, "tete"}, {{0, 0, 1.470f}, 0.058f, 0.058f, "torse"}}, kSkin);
    body.AddBall({0, -0.012f, 1.635f}, {0.078f, 0.092f, 0.118f}, 0, 1, "tete", kFace);
    // Hair over the crown and down the neck, and the nose.
    body.AddBall({0, 0.012f, 1.655f}, {0.090f, 0.096f, 0.112f}, 0, 0.56f, "tete", kHair);
    body.AddBall({0, 0.035f, 1.610f}, {0.084f, 0.076f, 0.130f}, 0.25f, 1, "tete", kHair);
    body.AddTube({{{0, -0.096f, 1.655f}, 0.007f, 0.008f, "tete"},
                  {{0, -0.106f, 1.625f}, 0.013f, 0.016f, "tete"},
                  {{0, -0.100f, 1.612f}, 0.011f, 0.010f, "tete"}},
                 kSkin);
    // The beard.
    body.AddTube({{{0, -0.060f, 1.585f}, 0.060f, 0.042f, "tete"},
                  {{0, -0.072f, 1.555f}, 0.054f, 0.042f, "tete"},
                  {{0, -0.082f, 1.510f}, 0.034f, 0.030f, "tete"},
                  {{0, -0.086f, 1.480f}, 0.010f, 0.010f, "tete"}},
                 kHair);
}

// `side` is -1 for the right one, 1 for the left one.
void AddArm(Body& body, float side, const char* upper, const char* lower, const char* hand) {
    const auto at = [side](float x, float y, float z) { return CVector3(side * x, y, z); };
    body.AddTube({{at(0.165f, 0, 1.445f), 0.035f, 0.045f, upper},
                  {at(0.195f, 0, 1.415f), 0.062f, 0.066f, upper},
                  {at(0.218f, 0, 1.320f), 0.060f, 0.064f, upper},
                  {at(0.238f, 0, 1.180f), 0.053f, 0.055f, upper},
                  {at(0.250f, 0, 1.110f), 0.051f, 0.053f, lower},
                  {at(0.262f, -0.010f, 0.980f), 0.048f, 0.050f, lower},
                  {at(0.268f, -0.018f, 0.915f), 0.050f, 0.052f, lower}},
                 {kTunic.top, 0.5f * (kTunic.top + kTunic.bottom)});
    body.AddTube({{at(0.266f, -0.016f, 0.930f), 0.027f, 0.032f, lower},
                  {at(0.270f, -0.022f, 0.870f), 0.024f, 0.034f, hand},
                  {at(0.272f, -0.026f, 0.820f), 0.024f, 0.046f, hand},
                  {at(0.270f, -0.030f, 0.765f), 0.020f, 0.040f, hand},
                  {at(0.266f, -0.032f, 0.725f), 0.012f, 0.024f, hand}},
                 kSkin);
}

void AddLeg(Body& body, float side, const char* upper, const char* lower, const char* foot) {
    const auto at = [side](float y, float z) { return CVector3(side * 0.09f, y, z); };
    body.AddTube({{at(0, 0.920f), 0.080f, 0.090f, upper},
                  {at(0, 0.750f), 0.086f, 0.094f, upper},
                  {at(0, 0.560f), 0.066f, 0.072f, upper},
                  {at(0, 0.480f), 0.063f, 0.068f, lower},
                  {at(0.008f, 0.340f), 0.062f, 0.068f, lower}},
                 kTrousers);
    body.AddTube({{at(0.008f, 0.400f), 0.068f, 0.074f, lower},
                  {at(0.008f, 0.370f), 0.073f, 0.079f, lower},
                  {at(0.006f, 0.240f), 0.058f, 0.064f, lower},
                  {at(0, 0.130f), 0.047f, 0.054f, lower},
                  {at(-0.022f, 0.085f), 0.050f, 0.080f, foot},
                  {at(-0.048f, 0.045f), 0.054f, 0.118f, foot},
                  {at(-0.052f, 0.000f), 0.050f, 0.122f, foot}},
                 kLeather);
}

}  // namespace

std::string WriteVillagerModel() {
    Body body;
    AddTrunk(body);
    AddHead(body);
    AddArm(body, -1, "brasD", "avantD", "mainD");
    AddArm(body, 1, "brasG", "avantG", "mainG");
    AddLeg(body, -1, "cuisseD", "jambeD", "piedD");
    AddLeg(body, 1, "cuisseG", "jambeG", "piedG");
    body.Finish();

    CSceneDatabase scene;
    AddVillagerBones(scene);
    CSceneObjectDef& object = scene.objects["corps"];
    object.name = "corps";
    object.meshName = "corps";
    object.orientation = kUpright;
    scene.meshes["corps"] = std::move(body.mesh);
    scene.materials["villager"].maps[2] = "villager";
    return WriteSceneFile(scene);
}
