#include "scene/key_tracks.h"

#include <algorithm>
#include <functional>

#include "scene/frame.h"
#include "scene/scene_database.h"

namespace {

template <class Stored, class T, class Convert = std::identity>
void AppendKeys(const std::vector<Stored>& stored, std::vector<TrackKey<T>>& keys, Convert convert = {}) {
    keys.reserve(keys.size() + stored.size());
    for (const Stored& key : stored) {
        keys.push_back({static_cast<float>(key.time), convert(key.value)});
    }
}

float ScaleOf(const CVector3& stored) {
    return NonZeroScale(stored.x);
}

CVector3 Between(const CVector3& a, const CVector3& b, float weight) {
    return a + (b - a) * weight;
}
CQuaternion Between(const CQuaternion& a, const CQuaternion& b, float weight) {
    return CQuaternion::Slerp(a, b, weight);
}
float Between(float a, float b, float weight) {
    return NonZeroScale(a + (b - a) * weight);
}

// The track's value at t; before the first key and after the last, that key's value.
template <class T>
T Sample(const std::vector<TrackKey<T>>& keys, float t) {
    const auto next = std::lower_bound(keys.begin(), keys.end(), t,
                                       [](const TrackKey<T>& key, float time) { return key.time < time; });
    if (next == keys.end()) {
        return keys.back().value;
    }
    if (next == keys.begin() || next->time == t) {
        return next->value;
    }
    const TrackKey<T>& from = *std::prev(next);
    return Between(from.value, next->value, (t - from.time) / (next->time - from.time));
}

}  // namespace

void BuildKeyTracks(const CNodeAnimDef& animation, CKeyTracks& tracks) {
    tracks.Name = animation.name;
    tracks.FrameCount = animation.frameCount;
    // The two kinds of keys are never mixed.
    if (!animation.tcbRotations.empty() || !animation.tcbScales.empty() || !animation.tcbPositions.empty()) {
        AppendKeys(animation.tcbRotations, tracks.Rotations);
        AppendKeys(animation.tcbPositions, tracks.Positions);
        AppendKeys(animation.tcbScales, tracks.Scales, ScaleOf);
    } else {
        AppendKeys(animation.rotations, tracks.Rotations);
        AppendKeys(animation.positions, tracks.Positions);
        AppendKeys(animation.scales, tracks.Scales, ScaleOf);
    }
    for (const NoteKey& note : animation.notes) {
        tracks.Notes.emplace(static_cast<float>(note.time), note.text);
    }
}

void SampleKeyTracks(const CKeyTracks& tracks, float time, CFrame& frame, uint32_t flags) {
    constexpr uint32_t kAll = kTrackRotation | kTrackPosition | kTrackScale;
    if ((flags & kAll) == 0) {
        flags = kAll;
    }
    if ((flags & kTrackRotation) != 0 && !tracks.Rotations.empty()) {
        frame.SetOrientation(frame.Parent(), Sample(tracks.Rotations, time));
    }
    if ((flags & kTrackPosition) != 0 && !tracks.Positions.empty()) {
        frame.SetPosition(frame.Parent(), Sample(tracks.Positions, time));
    }
    if ((flags & kTrackScale) != 0 && !tracks.Scales.empty()) {
        frame.SetScale(frame.Parent(), Sample(tracks.Scales, time));
    }
}
