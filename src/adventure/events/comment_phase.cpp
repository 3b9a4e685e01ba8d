#include "adventure/events/comment_phase.h"

#include "adventure/spoken_line.h"

void CLineTimer::Advance(float elapsed) {
    seconds += elapsed;
    wasHeard = wasHeard || CSpokenLine::IsVoicePlaying();
}

bool CLineTimer::IsOver() const {
    return wasHeard ? !CSpokenLine::IsVoicePlaying() : seconds >= CSpokenLine::kSilentSeconds;
}

void CCommentPhase::Begin(int32_t comment) {
    if (comment == kNone) {
        return;
    }
    requests.push_back(request::SpeakLine{comment});
    running = true;
    timer.Restart();
}

void CCommentPhase::Advance(float elapsed) {
    if (running) {
        timer.Advance(elapsed);
    }
}

void CCommentPhase::EndWhenOver() {
    if (running && timer.IsOver()) {
        End();
    }
}

void CCommentPhase::End() {
    if (running) {
        requests.push_back(request::SpeakLine{});
        running = false;
    }
}

void CCommentPhase::TakeOver(CCommentPhase& other) {
    if (other.running) {
        running = true;
        timer = other.timer;
        timer.RestartSeconds();
        other.running = false;
    }
}
