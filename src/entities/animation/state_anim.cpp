#include "entities/animation/state_anim.h"

#include <algorithm>

#include "scene/scene_tree.h"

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
}

void CStateAnim::Sample(double time, CNodeTree& target) const {
    constexpr double kFirstKeyTime = 1.0;
    const std::span<ModelNode> nodes = target.Nodes();
    for (size_t i = 0; i < std::min(bindings.size(), nodes.size()); ++i) {
        if (bindings[i]) {
            SampleKeyTracks(*bindings[i], static_cast<float>(time + kFirstKeyTime), nodes[i].frame,
                            kTrackRotation | kTrackPosition | kTrackScale);
        }
    }
}
