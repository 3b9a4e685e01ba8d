// The sights of the village, painted from the scenery in which the game is played.
#pragma once

#include "sample/generator/building/place.h"
#include "sample/generator/rays/painter.h"

struct Sight {
    CVector3 eye, target;
    float zoom;  // the focal length, in widths of the picture
};

namespace sight {

constexpr Sight kVillage{{4.5f, 2.2f, -3.2f}, {-3, 1.6f, 1.6f}, 1.3f};
constexpr Sight kHall{{1.5f, 1.7f, -3}, {-7.2f, 2.3f, 1}, 1.2f};
constexpr Sight kStone{{-2.6f, 3.5f, -21.5f}, {-4.2f, 4.1f, -15.8f}, 1.2f};
constexpr Sight kChapel{{-3.5f, 3.8f, -21.5f}, {9.5f, 6.9f, -17.5f}, 1.25f};
constexpr Sight kCabbages{{3.4f, 3.5f, -20.4f}, {9, 3.4f, -21}, 1.1f};
constexpr Sight kPasture{{1.5f, 3.5f, -20}, {-9.5f, 3.3f, -18}, 1.1f};
constexpr Sight kCottage{{1.5f, -3.4f, 41}, {-6.5f, -3.1f, 38}, 1.15f};
constexpr Sight kShore{{1.6f, -3, 37}, {-1.2f, -4.3f, 45}, 1.2f};
constexpr Sight kReeds{{5.2f, -3.9f, 39}, {5.8f, -4.1f, 45}, 1.1f};
constexpr Sight kLoch{{0, -4.1f, 47}, {2, -4, 70}, 1.1f};
constexpr Sight kFromTheWater{{3.5f, -3.9f, 53}, {-2, -2.4f, 38}, 1.2f};

}  // namespace sight

class CViews {
public:
    CViews();

    // A master of that many dots, though only as fine as the screen: rays take long.
    CCanvas Paint(const Sight& sight, int width, int height) const;

private:
    const scenery::Place place;
    const scenery::CPainter painter;
};
