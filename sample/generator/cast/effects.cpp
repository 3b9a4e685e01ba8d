#include "sample/generator/cast/effects.h"

#include <cmath>

#include "sample/generator/cast/things/things.h"
#include "sample/generator/cast/workshop/model_files.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"
#include "sample/generator/village/stonework.h"
#include "sample/writers/db_writer.h"

namespace {

// The light at a point of one picture of a loop: x from -1 to 1, y from 0 at the bottom to 1, time from 0 to 1.
using Light = CVector3 (*)(Point2 p, float time);

struct Design {
    const char* name;
    Light light;
    int cells;     // along each side of the texture
    int cellSide;  // pixels
    float width, low, high;
    int turn = 60;  // degrees from one pane to the next
};

CVector3 Heat(float heat) {
    return {Smooth(0, 0.45f, heat), 0.85f * Smooth(0.15f, 0.95f, heat), 0.5f * Smooth(0.65f, 1.3f, heat)};
}

CVector3 Fire(Point2 p, float time) {
    // Two layers of rising noise take turns, so that the loop has no seam.
    const auto rising = [&](float age) { return Fractal(p.x * 3.2f + 9, p.y * 2.6f - age * 2.6f + 9, 3) - 0.5f; };
    const float licks = Lerp(rising(time), rising(time - 1), time) / Length({time, 1 - time});
    const float heat = 1.05f - 1.15f * p.y - 1.25f * p.x * p.x + licks * (0.7f + 1.3f * p.y);
    return Heat(heat) * (0.6f * Smooth(0, 0.1f, p.y) * Smooth(1, 0.85f, p.y) * Smooth(1, 0.8f, std::abs(p.x)));
}

CVector3 Flame(Point2 p, float time) {
    const float sway = 0.16f * std::sin(2 * kPi * time + 4 * p.y) * (p.y - 0.3f);
    const float height = 0.26f + 0.03f * std::sin(4 * kPi * time);
    const float core = 1 - Length({(p.x - sway) / (0.42f - 0.40f * p.y), (p.y - 0.52f) / height});
    const float halo = Smooth(1, 0, Length({p.x, p.y * 2 - 1}));
    return Heat(core * 2.4f) * 0.8f + CVector3(0.22f, 0.12f, 0.03f) * (halo * halo);
}

// It lies on the standing stone's ring of spirals, and lights up its cuts.
CVector3 Glow(Point2 p, float time) {
    // The ring's middle and half the picture's side, in metres of the carving, which is smaller on the hill. Its x
    // runs against the picture's.
    constexpr float kMiddle = 3.52f, kReach = 1.585f;
    const Point2 q{p.x, p.y * 2 - 1};
    const float far = Length(q);
    const float cut = far < 0.43f ? CarvingAt(-kReach * q.x, kMiddle + kReach * q.y) : 0;
    const float ripple = 0.75f + 0.25f * std::sin(far * 17 - 2 * kPi * time);
    const float halo = Smooth(1, 0, far);
    return CVector3(0.1f, 0.55f, 0.48f) * (halo * halo * ripple) + CVector3(0.4f, 0.6f, 0.55f) * (cut * ripple);
}

CVector3 Glint(Point2 p, float time) {
    const Point2 q = Rotated({p.x, p.y * 2 - 1}, time * kPi / 2);
    const float rays = Smooth(0.035f, 0, std::abs(q.x * q.y));
    return CVector3(0.8f, 0.7f, 0.4f) * (rays * Smooth(1, 0, Length(q)));
}

CCanvas Sheet(const Design& design) {
    CCanvas sheet(design.cells * design.cellSide, design.cells * design.cellSide);
    const auto side = static_cast<float>(design.cellSide);
    const auto cells = static_cast<float>(design.cells);
    sheet.Paint([&](float x, float y, Texel& texel) {
        const float time = (std::floor(y / side) * cells + std::floor(x / side)) / (cells * cells);
        texel.Lay(design.light({Fraction(x / side) * 2 - 1, 1 - Fraction(y / side)}, time), 1);
    });
    return sheet;
}

// Upright panes through one axis, seen from both sides, each with the sheet's first picture.
std::string Panes(const Design& design) {
    CMeshDef mesh;
    for (int turn = 0; turn < 360; turn += design.turn) {
        const CQuaternion round = Turned({0, 0, static_cast<float>(turn)});
        const auto first = static_cast<uint16_t>(mesh.positions.size());
        constexpr TexCoord kCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
        for (const auto& [u, v] : kCorners) {
            mesh.positions.push_back(round.Rotate({(u - 0.5f) * design.width, 0, Lerp(design.high, design.low, v)}));
        }
        for (const int corner : {0, 1, 2, 0, 2, 3}) {
            const auto cells = static_cast<float>(design.cells);
            mesh.cornerPositions.push_back(static_cast<uint16_t>(first + corner));
            mesh.cornerNormals.push_back({0, 0, 1});
            mesh.texCoords[0].push_back({kCorners[corner].u / cells, kCorners[corner].v / cells});
        }
    }
    CSceneDatabase scene = RigScene({RootJoint(), {"light", kRoot, {}}}, CModel::Kind::Rigid);
    AddMesh(scene, "light", std::move(mesh), design.name);
    scene.materials[design.name].maps[2] = design.name;
    return WriteSceneFile(scene);
}

}  // namespace

std::vector<Effect> Effects() {
    constexpr Design kDesigns[] = {
        {"fire", Fire, 4, 64, 0.8f, 0, 0.85f},
        {"glow", Glow, 4, 128, 2.6f, -1.3f, 1.3f, 180},
        {"flame", Flame, 4, 32, 0.24f, -0.07f, 0.17f},
        {"hand_flame", Flame, 4, 32, 0.24f, kHandLanternWick - 0.07f, kHandLanternWick + 0.17f},
        {"glint", Glint, 4, 32, 0.3f, -0.15f, 0.15f}};
    std::vector<Effect> effects;
    for (const Design& design : kDesigns) {
        effects.push_back({design.name, Panes(design), Sheet(design)});
    }
    return effects;
}

CCanvas PaintGroundShade(bool isLong) {
    constexpr int kSide = 64;
    CCanvas shade(kSide, kSide);
    shade.Paint([isLong](float x, float y, Texel& texel) {
        const Point2 p{x / kSide * 2 - 1, y / kSide * 2 - 1};
        const float far = isLong ? LineDistance(p, {0, -0.1f}, {0, 0.2f}) / 0.78f : Length(p) / 0.97f;
        texel.Lay(CVector3(1, 0.88f, 0.84f) * (0.42f * Smooth(1, 0.4f, far)), 1);
    });
    return shade;
}
