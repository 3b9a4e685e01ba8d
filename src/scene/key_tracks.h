// The animation of one node: keys for its rotation, position and scale, and texts tied to times.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/quaternion.h"
#include "base/vector.h"

class CFrame;
struct CNodeAnimDef;

template <class T>
struct TrackKey {
    float time;
    T value;
};

// Times are frames of the animation. Each list is in order of time, as the scene file stores it.
struct CKeyTracks {
    std::string Name;
    uint32_t FrameCount = 0;
    std::vector<TrackKey<CVector3>> Positions;
    std::vector<TrackKey<CQuaternion>> Rotations;
    std::vector<TrackKey<float>> Scales;
    std::map<float, std::string> Notes;
};

// What to sample; none of them means all.
enum TrackFlag : uint32_t {
    kTrackRotation = 1,
    kTrackPosition = 2,
    kTrackScale = 4,
};

void BuildKeyTracks(const CNodeAnimDef& animation, CKeyTracks& tracks);

// Sets the frame's local transform to that of the tracks at `time`. What has no keys stays as it is.
void SampleKeyTracks(const CKeyTracks& tracks, float time, CFrame& frame, uint32_t flags);
