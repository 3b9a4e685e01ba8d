// What one state plays: the key tracks of a scene file, bound in order to a model's bones or to its other nodes.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "entities/node_tree.h"
#include "scene/key_tracks.h"

class CSceneDatabase;

using TrackMap = std::map<std::string, CKeyTracks, std::less<>>;
// One for each node, null for a node that is not animated.
using TrackBindings = std::vector<const CKeyTracks*>;

// For the scene's nodes of that kind, in the order in which CNodeTree holds them.
TrackBindings MatchTracks(const CSceneTree& scene, const TrackMap& tracks, NodeKind kind);

class CStateAnim {
public:
    CStateAnim(const CSceneDatabase& scene, NodeKind kind);
    CStateAnim(const CStateAnim&) = delete;
    CStateAnim& operator=(const CStateAnim&) = delete;

    bool IsUsable() const { return !bindings.empty() && !tracks.empty(); }
    // Times run from 0 to this, in frames. A still pose has 0.
    int32_t LastFrame() const { return lastFrame; }
    // Whether the body ends elsewhere than it begins: a step, or a leap.
    bool LeadsAway() const { return leadsAway; }

    void Sample(double time, CNodeTree& target) const;

private:
    TrackMap tracks;
    TrackBindings bindings;
    int32_t lastFrame = 0;
    bool leadsAway = false;
};
