#include "render/mesh/face_queue.h"

#include <algorithm>
#include <cmath>

void CFaceQueue::Add(const FaceLook& look, std::span<const RenderVertex> corners, float sortKey) {
    if (corners.empty() || std::isnan(sortKey)) {
        return;
    }
    faces.push_back({look, sortKey, static_cast<uint32_t>(vertices.size()), static_cast<uint32_t>(corners.size())});
    vertices.insert(vertices.end(), corners.begin(), corners.end());
}

void CFaceQueue::Clear() {
    faces.clear();
    vertices.clear();
}

void CFaceQueue::Sort() {
    std::stable_sort(faces.begin(), faces.end(),
                     [](const QueuedFace& a, const QueuedFace& b) { return a.sortKey < b.sortKey; });
}
