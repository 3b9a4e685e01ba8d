// How the rest of the game hears that the player enters or leaves a place.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "framework/callback.h"

constexpr int32_t kNoArea = -1;

template <class... Args>
struct DecorCallback {
    CallbackSlot<Args...> call;
    bool keep = true;        // clear: it runs once
    int32_t area = kNoArea;  // it runs only while this area is the current one; without one, everywhere
    int32_t priority = 0;    // higher ones run first, equal ones in order of arrival
};

using EntryCallback = DecorCallback<int32_t /* area */, int32_t /* entry box */>;
using AreaEntryCallback = DecorCallback<int32_t /* entry box */>;
using ZoneExitCallback = DecorCallback<int32_t /* destination */, bool /* it is a landscape */>;
using TeleportCallback = DecorCallback<int32_t /* destination's entry box */>;

template <class Callback>
class CDecorCallbackList {
public:
    void Add(Callback callback) {
        const auto isLower = [&](const Callback& other) { return other.priority < callback.priority; };
        callbacks.insert(std::find_if(callbacks.begin(), callbacks.end(), isLower), std::move(callback));
    }

    // A call may add to the list; what it adds waits for the next firing.
    template <class... Args>
    void Fire(int32_t currentArea, Args... args) {
        const auto isDue = [=](const Callback& c) { return c.area == kNoArea || c.area == currentArea; };
        const std::vector<Callback> before = callbacks;
        std::erase_if(callbacks, [&](const Callback& c) { return isDue(c) && !c.keep; });
        for (const Callback& callback : before) {
            if (isDue(callback)) {
                callback.call.Call(args...);
            }
        }
    }

private:
    std::vector<Callback> callbacks;
};
