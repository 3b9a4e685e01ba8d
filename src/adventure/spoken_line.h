// The one line that is being spoken: its subtitle, and its voice on the first stream channel.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "adventure/engine_request.h"
#include "base/str.h"

class CDialInfos;

class CSpokenLine {
public:
    // How long an awaited line without a voice is shown.
    static constexpr double kSilentSeconds = 5.0;

    explicit CSpokenLine(CStr voicesFolder) : voicesFolder(std::move(voicesFolder)) {}
    CSpokenLine(const CSpokenLine&) = delete;
    CSpokenLine& operator=(const CSpokenLine&) = delete;
    ~CSpokenLine() { Stop(); }

    int32_t Line() const { return line; }  // kNone without one
    uint32_t Colour() const { return colour; }
    bool IsAwaited() const { return awaited; }
    static bool IsVoicePlaying();

    // In place of the line before, whose voice is cut. Whoever takes his own words away with a `SpeakLine{}` leaves an
    // awaited line, which has come in their place, to its own end.
    void Play(const request::SpeakLine& next, const CDialInfos& infos);
    // What a script asks for: it is awaited, and begins with the next PlayAsked.
    void Ask(int32_t next) { asked = next; }
    void PlayAsked(const CDialInfos& infos);
    void DropAsked() { asked.reset(); }
    // Subtitle and voice end, and nobody waits any longer.
    void Stop();
    // A line ends with its voice, so one that spoke on would be over when the player comes back.
    void Hold(bool hold);
    // An awaited line ends with its voice, or without one when it has been shown for long enough.
    void Advance(double seconds);

    // The awaited line, also while it is being spoken: after a load it begins anew. The words of an event are its own.
    void Save() const;
    static void Restore(RequestQueue& requests);

private:
    CStr voicesFolder;
    std::optional<int32_t> asked;  // with kNone, for silence
    int32_t line = kNone;
    uint32_t colour = kCommentColour;
    bool voiced = false;
    bool awaited = false;
    double awaitedSeconds = 0.0;
};
