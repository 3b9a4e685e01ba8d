// How long the words of an event stay on the screen.
#pragma once

#include <cstdint>

#include "adventure/engine_request.h"

// Follows one line: it is over when its voice has fallen silent, and after five seconds when none was ever heard.
class CLineTimer {
public:
    void Restart() { *this = {}; }
    void RestartSeconds() { seconds = 0.0f; }
    // Once in every frame after the one that asked for the line.
    void Advance(float elapsed);
    bool IsOver() const;

private:
    float seconds = 0.0f;
    bool wasHeard = false;
};

// From an event's comment being shown to its being taken away.
class CCommentPhase {
public:
    explicit CCommentPhase(RequestQueue& requests) : requests(requests) {}

    bool IsRunning() const { return running; }
    // Does nothing for kNone.
    void Begin(int32_t comment);
    void Advance(float elapsed);  // at the beginning of every test of the event
    void EndWhenOver();           // at its end
    void End();
    // Goes on with the other's comment, if it has one running. A silent one has its five seconds anew.
    void TakeOver(CCommentPhase& other);

private:
    RequestQueue& requests;
    bool running = false;
    CLineTimer timer;
};
