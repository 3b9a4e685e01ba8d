// A press of the action key that comes while the player still comes to a stand. It counts once he stands, unless that
// takes longer than a second or a door answers it.
#pragma once

#include <utility>

#include "adventure/events/event_frame.h"
#include "objects/objman.h"

class CEarlyPress {
public:
    // Once a frame. It is forgotten where nobody `heeds` it.
    void Follow(const EventFrame& frame, const CObjMan& objects, bool heeds) {
        constexpr float kSeconds = 1.0f;
        if (!frame.isPlayerFree || !heeds) {
            seconds = 0.0f;
        } else if (frame.actionKey) {
            seconds = objects.FindDoorInReach(*objects.Player()) ? 0.0f : kSeconds;
        } else {
            seconds -= frame.elapsed;
        }
    }

    bool Take() { return std::exchange(seconds, 0.0f) > 0.0f; }

private:
    float seconds = 0.0f;  // that are left
};
