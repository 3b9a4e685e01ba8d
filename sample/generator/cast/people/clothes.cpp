// The body below the head: what shows of it is its clothes.
#include <cmath>

#include "sample/generator/cast/people/looks.h"
#include "sample/generator/cast/workshop/stuffs.h"
#include "sample/generator/paint/shapes.h"

namespace {

constexpr int kTrunkSides = 12;

float Broader(float girth) {
    return (girth - 1) * 0.085f;
}

void AddTrunk(CModel& model, const Clothes& clothes) {
    // Stoutness goes to the belly first, and more to the front than to the sides.
    const auto ring = [&](float z, float width, float depth, float stoutness, int joint) {
        const float more = (clothes.girth - 1) * stoutness;
        return Ring{{0, -0.035f * more, z}, width + 0.125f * more, depth + 0.14f * more, joint};
    };
    model.AddStack({ring(1.355f, 0.045f, 0.045f, 0.2f, kChest), ring(1.315f, 0.135f, 0.075f, 0.5f, kChest),
                    ring(1.22f, 0.150f, 0.104f, 0.75f, kChest), ring(1.12f, 0.138f, 0.102f, 1, kChest),
                    ring(1.00f, 0.116f, 0.088f, 1.25f, kHips)},
                   clothes.top, kTrunkSides);
    model.AddStack({ring(1.022f, 0.126f, 0.098f, 1.25f, kHips), ring(0.975f, 0.132f, 0.104f, 1.25f, kHips)},
                   clothes.belt, kTrunkSides);

    const float fall = 0.86f - clothes.hem;
    Patch& skirt = model.AddStack({ring(0.99f, 0.118f, 0.090f, 1.25f, kHips), ring(0.87f, 0.168f, 0.128f, 1.05f, kHips),
                                   ring(0.86f - fall * 0.5f, 0.184f + fall * 0.06f, 0.145f + fall * 0.09f, 0.8f, kHips),
                                   ring(clothes.hem, 0.192f + fall * 0.11f, 0.152f + fall * 0.16f, 0.6f, kHips),
                                   ring(clothes.hem + fall * 0.6f, 0.10f, 0.05f, 0, kHips)},
                                  clothes.skirt, kTrunkSides);
    skirt.detail = 1.1f;
    for (int row = 3; row <= 4; ++row) {
        for (int column = 0; column <= kTrunkSides; ++column) {
            const int fromFront = std::abs(column - kTrunkSides / 2);
            skirt.knots[row * skirt.columns + column].joint =
                kSkirtSides + std::clamp(fromFront - kTrunkSides / 4, -1, 1);
        }
    }
}

void AddArm(CModel& model, const Clothes& clothes, const CVector3& skin, Side side) {
    const float thick = 1 + (clothes.girth - 1) * 0.35f;
    const auto at = [&](float x, float y, float z) { return OnSide(side, {x + Broader(clothes.girth), y, z}); };
    model.AddStack({{at(0.128f, 0, 1.322f), 0.030f * thick, 0, kShoulder + side},
                    {at(0.158f, 0, 1.270f), 0.055f * thick},
                    {at(0.195f, 0, 1.085f), 0.043f * thick},
                    {at(0.206f, 0, 1.020f), 0.042f * thick, 0, kElbow + side},
                    {at(0.234f, 0, 0.855f), 0.038f * thick}},
                   clothes.sleeves, 7);
    model.On(kWrist + side)
        .AddStack({{at(0.233f, 0, 0.865f), 0.022f, 0.025f},
                   {at(0.243f, 0, 0.800f), 0.023f, 0.040f},
                   {at(0.242f, 0, 0.755f), 0.019f, 0.037f},
                   {at(0.232f, 0, 0.722f), 0.011f, 0.020f}},
                  Plain(skin), 6);
    model.AddTube({{at(0.236f, -0.020f, 0.822f), 0.014f}, {at(0.226f, -0.056f, 0.778f), 0.010f}}, Plain(skin), 4);
}

void AddLeg(CModel& model, const Clothes& clothes, Side side) {
    const auto at = [side](float y, float z) { return OnSide(side, {0.082f, y, z}); };
    // Under a long skirt a leg begins at the knee: what is not there cannot show through.
    std::vector<Ring> leg = {{at(0, 0.42f), 0.048f, 0.051f, kKnee + side}, {at(0.004f, 0.22f), 0.043f, 0.046f}};
    if (clothes.hem > 0.4f) {
        leg.insert(leg.begin(), {{at(0, 0.80f), 0.070f, 0.074f, kThigh + side}, {at(0, 0.50f), 0.052f, 0.056f}});
    }
    for (Ring& ring : leg) {
        ring.width *= 0.75f + 0.3f * clothes.girth;
        ring.depth *= 0.75f + 0.3f * clothes.girth;
    }
    model.AddStack(leg, clothes.legs, 7).detail = 0.7f;
    model
        .AddStack({{at(0.004f, 0.250f), 0.062f, 0.066f, kKnee + side},
                   {at(0.004f, 0.205f), 0.057f, 0.061f},
                   {at(0, 0.110f), 0.040f, 0.046f},
                   {at(-0.030f, 0.066f), 0.047f, 0.080f, kAnkle + side},
                   {at((kHeel - kToe) / 2, 0.034f), 0.054f, (kHeel + kToe) / 2 + 0.008f},
                   {at((kHeel - kToe) / 2, 0), 0.050f, (kHeel + kToe) / 2}},
                  Banded(clothes.boots, -1, 0.014f, kSoot * 1.6f), 8)
        .detail = 0.8f;
}

}  // namespace

CModel DressedBody(const Clothes& clothes, const CVector3& skin) {
    CModel model(CModel::Kind::Skinned, BodyRig(Broader(clothes.girth)));
    AddTrunk(model, clothes);
    model.AddStack({{{0, 0, 1.41f}, 0.040f, 0, kHead}, {{0, 0, 1.33f}, 0.044f, 0, kChest}}, Plain(skin * 0.88f), 6);
    for (const Side side : kBothSides) {
        AddArm(model, clothes, skin, side);
        AddLeg(model, clothes, side);
    }
    return model;
}

void AddMantle(CModel& model, float girth, float hem, float tail, Paint paint) {
    const float wider = Broader(girth) * 1.3f;
    const float deeper = (girth - 1) * 0.14f;
    // A raised arm comes through the mantle: unseen, when it wears the same cloth.
    for (Patch& sleeve : model.patches) {
        if (sleeve.knots.front().joint == kShoulder + kLeft || sleeve.knots.front().joint == kShoulder + kRight) {
            sleeve.paint = [own = sleeve.paint, paint, hem](const Spot& spot) {
                return spot.at.z > hem ? paint(spot) : own(spot);
            };
        }
    }
    Patch& mantle = model.On(kChest).AddStack({{{0, 0.004f, 1.385f}, 0.066f, 0.066f},
                                               {{0, 0, 1.338f}, 0.165f + wider, 0.098f + deeper * 0.6f},
                                               {{0, -deeper * 0.2f, 1.27f}, 0.232f + wider, 0.128f + deeper},
                                               {{0, -deeper * 0.25f, hem}, 0.258f + wider, 0.138f + deeper * 1.1f},
                                               {{0, 0, hem + 0.04f}, 0.10f, 0.07f}},
                                              std::move(paint), kTrunkSides);
    for (int column = 0; column <= kTrunkSides; ++column) {
        Knot& edge = mantle.knots[4 * mantle.columns + column];
        if (std::abs(edge.at.x) > 0.2f + wider) {
            edge.joint = kShoulder + (edge.at.x > 0 ? kLeft : kRight);
        }
        edge.at.z -= (edge.at.y > 0 ? tail : tail * 0.5f) * Smooth(0.26f, 0, std::abs(edge.at.x));
    }
}
