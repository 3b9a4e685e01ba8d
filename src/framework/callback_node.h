// Waiters: list nodes that an entity or an effect calls when what they wait for has happened.
#pragma once

#include <cstdint>
#include <utility>

#include "base/node_list.h"
#include "framework/callback.h"

// The name is the awaited state, the id serves to take the waiter back, and the key orders the holder's list.
class CCallback : public CNode {
public:
    using CNode::CNode;

    // The source is the entity, or an effect, which has no name.
    virtual bool Call(int32_t sourceId, const char* sourceName) = 0;

    bool keep = false;     // clear: the holder deletes the node after its call
    bool anyName = false;  // a state also counts with which the name only begins, in any case
};

// A waiter that runs a function.
class CNotifyNode : public CCallback {
public:
    CNotifyNode(const char* name, int32_t id, CallbackSlot<> notify)
        : CCallback(name, id, 0), notify(std::move(notify)) {}

    bool Call(int32_t, const char*) override {
        notify.Call();
        return true;
    }

    CallbackSlot<> notify;
};

// Waits until an effect has run for some time, or has ended.
class CFXWaiter : public CNotifyNode {
public:
    CFXWaiter(int32_t id, int32_t effect, double delay, CallbackSlot<> notify)
        : CNotifyNode(nullptr, id, std::move(notify)), effect(effect), delay(delay) {}

    int32_t effect;
    double delay;  // seconds
    bool fired = false;
};
