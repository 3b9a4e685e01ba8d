#include "sample/generator/cast/workshop/studio.h"

#include <algorithm>
#include <cmath>

#include "scene/bounds.h"

namespace {

// Twice the area, positive for corners that are counter-clockwise in a picture.
float Area(Point2 a, Point2 b, Point2 c) {
    return (c.x - a.x) * (b.y - a.y) - (b.x - a.x) * (c.y - a.y);
}

}  // namespace

Sitter::Sitter(const CModel& model, int textureSide)
    : rig(model.rig), triangles(CAtlas(model).Triangles()), texture(CAtlas(model).Painted(textureSide)) {}

Shot WholeShot(const Sitter& sitter) {
    BoundingBox box;
    for (const CAtlas::Triangle& triangle : sitter.triangles) {
        for (const CAtlas::Corner& corner : triangle) {
            box.Grow(corner.knot.at);
        }
    }
    const CVector3 size = box.maximum - box.minimum;
    return {.target = Lerp(box.minimum, box.maximum, 0.5f),
            .height = 1.15f * std::max(size.z, Length({size.x, size.y}))};
}

CStudio::CStudio(int width, int height, const Shot& shot)
    : shot(shot), picture(width * shot.samples, height * shot.samples), depths(picture.width, picture.height, 1e9f) {}

void CStudio::Draw(const Sitter& sitter, Pose pose, const Placement& place) {
    pose.resize(sitter.rig.size());
    std::vector<Placement> joints;
    for (size_t joint = 0; joint < pose.size(); ++joint) {
        joints.push_back(PlaceOf(sitter.rig, pose, static_cast<int>(joint)));
    }
    const CQuaternion view = Turned({shot.tilt, 0, 0}).Multiply(Turned({0, 0, shot.turn}));
    const Point2 middle = Point2{static_cast<float>(picture.width), static_cast<float>(picture.height)} * 0.5f;
    const float metre = static_cast<float>(picture.height) / shot.height;
    const auto shown = [&](const CAtlas::Corner& corner) {
        const Knot& knot = corner.knot;
        const Placement& joint = joints[knot.joint];
        const CVector3 posed = joint.ToOuter(knot.at - sitter.rig[knot.joint].pivot);
        const CVector3 seen = view.Rotate(place.ToOuter(posed) - shot.target);
        const CVector3 normal = view.Multiply(place.orientation).Multiply(joint.orientation).Rotate(knot.normal);
        const float lit = std::max(Dot(normal, shot.toLight.Normalized()), 0.0f);
        return Corner{middle + Point2{seen.x, -seen.z} * metre, seen.y, corner.texture,
                      shot.ambient + shot.light * lit};
    };
    for (const CAtlas::Triangle& triangle : sitter.triangles) {
        Fill(shown(triangle[0]), shown(triangle[1]), shown(triangle[2]), sitter.texture);
    }
}

void CStudio::Fill(const Corner& a, const Corner& b, const Corner& c, const CCanvas& texture) {
    const float area = Area(a.place, b.place, c.place);
    if (area <= 0) {
        return;
    }
    const auto [left, right] = std::minmax({a.place.x, b.place.x, c.place.x});
    const auto [top, bottom] = std::minmax({a.place.y, b.place.y, c.place.y});
    const int lastX = std::min(static_cast<int>(right), picture.width - 1);
    const int lastY = std::min(static_cast<int>(bottom), picture.height - 1);
    for (int y = std::max(static_cast<int>(top), 0); y <= lastY; ++y) {
        for (int x = std::max(static_cast<int>(left), 0); x <= lastX; ++x) {
            const Point2 p{static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f};
            const float ofA = Area(p, b.place, c.place) / area;
            const float ofB = Area(a.place, p, c.place) / area;
            const float ofC = 1 - ofA - ofB;
            const float depth = a.depth * ofA + b.depth * ofB + c.depth * ofC;
            if (std::min({ofA, ofB, ofC}) < -1e-4f || depth >= depths.At(x, y)) {
                continue;
            }
            const Point2 at = (a.texture * ofA + b.texture * ofB + c.texture * ofC) * static_cast<float>(texture.width);
            const CVector3 colour = texture.At(static_cast<int>(at.x), static_cast<int>(at.y)).colour;
            depths.At(x, y) = depth;
            picture.At(x, y) = {Times(colour, a.light * ofA + b.light * ofB + c.light * ofC), 1};
        }
    }
}

CCanvas CStudio::Picture() const {
    return picture.Scaled(picture.width / shot.samples, picture.height / shot.samples);
}
