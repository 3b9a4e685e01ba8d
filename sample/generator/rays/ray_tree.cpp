#include "sample/generator/rays/ray_tree.h"

#include <algorithm>
#include <cmath>

namespace scenery {
namespace {

constexpr float kHuge = 1e30f;

float Along(const CVector3& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

struct Bounds {
    CVector3 low{kHuge, kHuge, kHuge};
    CVector3 high{-kHuge, -kHuge, -kHuge};

    void Add(const Bounds& other) {
        low = {std::min(low.x, other.low.x), std::min(low.y, other.low.y), std::min(low.z, other.low.z)};
        high = {std::max(high.x, other.high.x), std::max(high.y, other.high.y), std::max(high.z, other.high.z)};
    }
    CVector3 Middle() const { return (low + high) * 0.5f; }
    float Area() const {
        const CVector3 size = high - low;
        return size.x * size.y + size.y * size.z + size.z * size.x;
    }
};

// Sorts the items into two heaps whose boxes few rays will meet, and returns the size of the first.
template <class Item>
size_t Split(std::span<Item> items) {
    constexpr int kBins = 12;
    Bounds middles;
    for (const Item& item : items) {
        middles.Add({item.bounds.Middle(), item.bounds.Middle()});
    }
    const auto binOf = [&](const Item& item, int axis) {
        const float width = Along(middles.high - middles.low, axis) * 1.001f + 1e-6f;
        return static_cast<int>(Along(item.bounds.Middle() - middles.low, axis) / width * kBins);
    };
    struct Heap {
        Bounds bounds;
        float count = 0;

        void Add(const Heap& other) {
            bounds.Add(other.bounds);
            count += other.count;
        }
    };
    float leastCost = kHuge;
    int bestAxis = -1;
    int bestBin = 0;
    for (int axis = 0; axis < 3; ++axis) {
        Heap bins[kBins];
        for (const Item& item : items) {
            bins[binOf(item, axis)].Add({item.bounds, 1});
        }
        Heap above[kBins + 1];
        for (int bin = kBins - 1; bin > 0; --bin) {
            above[bin] = above[bin + 1];
            above[bin].Add(bins[bin]);
        }
        Heap below;
        for (int bin = 1; bin < kBins; ++bin) {
            below.Add(bins[bin - 1]);
            const float cost = below.bounds.Area() * below.count + above[bin].bounds.Area() * above[bin].count;
            if (below.count > 0 && above[bin].count > 0 && cost < leastCost) {
                leastCost = cost;
                bestAxis = axis;
                bestBin = bin;
            }
        }
    }
    if (bestAxis < 0) {
        return items.size() / 2;
    }
    const auto isBelow = [&](const Item& item) { return binOf(item, bestAxis) < bestBin; };
    return static_cast<size_t>(std::partition(items.begin(), items.end(), isBelow) - items.begin());
}

}  // namespace

struct CRayTree::Item {
    Bounds bounds;
    int triangle;
};

CRayTree::CRayTree(std::span<const Corners> triangles) {
    std::vector<Item> items(triangles.size());
    for (size_t i = 0; i < triangles.size(); ++i) {
        items[i].triangle = static_cast<int>(i);
        for (const CVector3& corner : triangles[i]) {
            constexpr CVector3 kSkin{1e-4f, 1e-4f, 1e-4f};
            items[i].bounds.Add({corner - kSkin, corner + kSkin});
        }
    }
    AddNode(items, triangles);
}

int CRayTree::AddNode(std::span<Item> items, std::span<const Corners> triangles) {
    std::span<Item> heaps[kLanes] = {items};
    for (int count = 1; count < kLanes; ++count) {
        std::span<Item>& largest =
            *std::max_element(heaps, heaps + count, [](auto a, auto b) { return a.size() < b.size(); });
        if (largest.size() > kLanes) {
            const size_t first = Split(largest);
            heaps[count] = largest.subspan(first);
            largest = largest.first(first);
        }
    }
    const size_t number = nodes.size();
    nodes.emplace_back();
    Node node{};
    for (int lane = 0; lane < kLanes; ++lane) {
        Bounds bounds;  // no ray meets those of an empty heap
        for (const Item& item : heaps[lane]) {
            bounds.Add(item.bounds);
        }
        for (int axis = 0; axis < 3; ++axis) {
            node.sides[0][axis][lane] = Along(bounds.low, axis);
            node.sides[1][axis][lane] = Along(bounds.high, axis);
        }
        if (!heaps[lane].empty()) {
            node.children[lane] =
                heaps[lane].size() > kLanes ? AddNode(heaps[lane], triangles) : ~AddLeaf(heaps[lane], triangles);
        }
    }
    nodes[number] = node;
    return static_cast<int>(number);
}

int CRayTree::AddLeaf(std::span<const Item> items, std::span<const Corners> triangles) {
    Leaf& leaf = leaves.emplace_back();
    for (size_t lane = 0; lane < items.size(); ++lane) {
        const Corners& corners = triangles[static_cast<size_t>(items[lane].triangle)];
        leaf.triangles[lane] = items[lane].triangle;
        for (int axis = 0; axis < 3; ++axis) {
            leaf.corner[axis][lane] = Along(corners[0], axis);
            leaf.toSecond[axis][lane] = Along(corners[1] - corners[0], axis);
            leaf.toThird[axis][lane] = Along(corners[2] - corners[0], axis);
        }
    }
    return static_cast<int>(leaves.size()) - 1;
}

// An unused lane has no area: its results are no numbers, and fail every comparison.
inline void CRayTree::Leaf::Meet(const Ray& ray, Hit& hit) const {
    constexpr float kOverlap = 1e-5f;  // leaves no crack between neighbours
    const CVector3& d = ray.direction;
    const Floats *a = toSecond, *b = toThird;
    const Floats p[] = {d.y * b[2] - d.z * b[1], d.z * b[0] - d.x * b[2], d.x * b[1] - d.y * b[0]};
    const Floats s[] = {ray.from.x - corner[0], ray.from.y - corner[1], ray.from.z - corner[2]};
    const Floats q[] = {s[1] * a[2] - s[2] * a[1], s[2] * a[0] - s[0] * a[2], s[0] * a[1] - s[1] * a[0]};
    const Floats scale = 1.0f / (a[0] * p[0] + a[1] * p[1] + a[2] * p[2]);
    const Floats second = (s[0] * p[0] + s[1] * p[1] + s[2] * p[2]) * scale;
    const Floats third = (d.x * q[0] + d.y * q[1] + d.z * q[2]) * scale;
    const Floats way = (b[0] * q[0] + b[1] * q[1] + b[2] * q[2]) * scale;
    const auto met = (second >= -kOverlap) & (third >= -kOverlap) & (second + third <= 1 + kOverlap) & (way > 0.0f);
    for (int lane = 0; lane < kLanes; ++lane) {
        if (met[lane] != 0 && way[lane] < hit.way) {
            hit = {way[lane], triangles[lane], second[lane], third[lane]};
        }
    }
}

template <bool kAnyWillDo>
Hit CRayTree::Cast(const Ray& ray, float limit) const {
    const auto inverse = [](float slope) { return 1 / (std::fabs(slope) < 1e-7f ? 1e-7f : slope); };
    const CVector3 scale{inverse(ray.direction.x), inverse(ray.direction.y), inverse(ray.direction.z)};
    const bool backX = scale.x < 0, backY = scale.y < 0, backZ = scale.z < 0;
    const auto larger = [](Floats a, Floats b) { return a > b ? a : b; };
    const auto smaller = [](Floats a, Floats b) { return a < b ? a : b; };

    struct Waiting {
        int child;
        float way;
    } waiting[256];
    int count = 0;
    waiting[count++] = {0, 0};
    Hit hit{limit};
    while (count > 0 && !(kAnyWillDo && hit)) {
        const Waiting next = waiting[--count];
        if (next.way >= hit.way) {
            continue;
        }
        if (next.child < 0) {
            leaves[static_cast<size_t>(~next.child)].Meet(ray, hit);
            continue;
        }
        const Node& node = nodes[static_cast<size_t>(next.child)];
        const Floats in =
            larger(larger((node.sides[backX][0] - ray.from.x) * scale.x, (node.sides[backY][1] - ray.from.y) * scale.y),
                   larger((node.sides[backZ][2] - ray.from.z) * scale.z, Floats{}));
        const Floats out = smaller(
            smaller((node.sides[!backX][0] - ray.from.x) * scale.x, (node.sides[!backY][1] - ray.from.y) * scale.y),
            smaller((node.sides[!backZ][2] - ray.from.z) * scale.z, Floats{} + hit.way));
        const int first = count;
        for (int lane = 0; lane < kLanes; ++lane) {
            waiting[count] = {node.children[lane], in[lane]};
            count += in[lane] <= out[lane];
        }
        // The nearest on top.
        for (int i = first; !kAnyWillDo && i < count - 1; ++i) {
            if (waiting[i].way < waiting[count - 1].way) {
                std::swap(waiting[i], waiting[count - 1]);
            }
        }
    }
    return hit;
}

template Hit CRayTree::Cast<false>(const Ray&, float) const;
template Hit CRayTree::Cast<true>(const Ray&, float) const;

}  // namespace scenery
