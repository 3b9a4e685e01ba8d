// Waiting for an entity without outliving the wait.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

class CCallback;
class CObjMan;

// The entity will not play that state any more: it is gone, switched off or dead, or has come to rest somewhere else,
// as when a script has pulled it out of its animation.
bool IsWaitInVain(const CObjMan& objects, int32_t entity, std::string_view state);

// An entity keeps a waiter until its moment comes, which may be long after whoever waited has gone. The waiters made
// here call their function only while their token lives and was not cancelled.
class CWaiterToken {
public:
    CWaiterToken() = default;
    CWaiterToken(const CWaiterToken&) = delete;
    CWaiterToken& operator=(const CWaiterToken&) = delete;

    // Calls `then` once, from the world's step, when the entity has played the state to its end. False when that can
    // never be: the entity is missing, or its automaton has no such state.
    bool Await(CObjMan& objects, int32_t entity, const char* state, std::function<void()> then);
    // The waiter itself, for the other kinds of waiting.
    std::unique_ptr<CCallback> MakeWaiter(const char* state, std::function<void()> then);
    // Silences all waiters made so far.
    void Cancel() { life.reset(); }

private:
    struct Life {};
    std::shared_ptr<Life> life;
};
