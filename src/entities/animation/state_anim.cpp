#include "entities/animation/state_anim.h"

#include <algorithm>

#include "entities/figure/body.h"
#include "scene/scene_tree.h"

namespace {

constexpr double kFirstKeyTime = 1.0;

CVector3 PositionAt(const CKeyTracks& tracks, double time) {
    CFrame frame;
    SampleKeyTracks(tracks, static_cast<float>(time + kFirstKeyTime), frame, kTrackPosition);
    return frame.Local().position;
}

}  // namespace

TrackBindings MatchTracks(const CSceneTree& scene, const TrackMap& tracks, NodeKind kind) {
    TrackBindings bindings;
    for (const std::unique_ptr<SceneNode>& node : scene.Nodes()) {
        if (KindOf(*node) == kind) {
            const auto found = tracks.find(node->Name);
            bindings.push_back(found == tracks.end() ? nullptr : &found->second);
        }
    }
    return bindings;
}

CStateAnim::CStateAnim(const CSceneDatabase& scene, NodeKind kind) {
    for (const auto& [name, animation] : scene.animations) {
        BuildKeyTracks(animation, tracks[name]);
    }
    bindings = MatchTracks(CSceneTree(scene, g_RootFrame), tracks, kind);
    if (!tracks.empty()) {
        lastFrame = std::max(static_cast<int32_t>(tracks.begin()->second.FrameCount), 1) - 1;
    }
    leadsAway = std::ranges::any_of(tracks, [this](const auto& track) {
        constexpr float kOnTheSpot = 0.05f;
        const CVector3 way = PositionAt(track.second, lastFrame) - PositionAt(track.second, 0);
        return IsPivotName(track.first) && way.LengthSquared() > kOnTheSpot * kOnTheSpot;
    });
}

void CStateAnim::Sample(double time, CNodeTree& target) const {
    const std::span<ModelNode> nodes = target.Nodes();
    for (size_t i = 0; i < std::min(bindings.size(), nodes.size()); ++i) {
        if (bindings[i]) {
            SampleKeyTracks(*bindings[i], static_cast<float>(time + kFirstKeyTime), nodes[i].frame,
                            kTrackRotation | kTrackPosition | kTrackScale);
        }
    }
}
