// Music and long speech: two channels, each with one compressed file that plays from the disc.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/str.h"
#include "base/vector.h"
#include "base/win_file.h"
#include "sound/apc.h"
#include "sound/sound_3d.h"
#include "sound/sound_streams.h"

// One file, read and unpacked while it plays.
class CSndStream {
public:
    static constexpr uint32_t kIs3D = 1;  // in `flags`

    enum State : int32_t { kCreated = 0, kPrepared = 1, kPlaying = 2, kPaused = 3 };
    enum Pending : int32_t { kNothing = 0, kPause = 1, kStop = 2, kFadeIn = 4 };

    int32_t volume;  // 0 to 100, which it plays at and fades in to
    int32_t loops;   // 1 plays it once, anything else until it is stopped
    uint32_t flags;
    CStr path;
    State state = kCreated;
    Pending pending = kNothing;  // done when the running fade ends

    CSndStream(const char* path, int32_t loops, int32_t volume, uint32_t flags);
    virtual ~CSndStream();
    CSndStream(const CSndStream&) = delete;
    CSndStream& operator=(const CSndStream&) = delete;

    // False for a missing file.
    virtual bool Prepare();
    // `dt` in seconds.
    virtual bool Update(float dt);
    virtual bool Play(bool fadeIn);
    // These three are for sources in space.
    virtual bool SetPosition(const CVector3& position, bool apply);
    virtual bool SetDistances(float min, float max, bool apply);
    virtual bool Apply3D();

    // With `fade` the sound falls to silence first; Update does it.
    bool Pause(bool fade);
    bool Stop(bool fade);

protected:
    // Has the library open the file and play it.
    virtual bool Start(uint32_t playFlags);
    SmSource Source();

    SmStream* stream = nullptr;  // while it plays or pauses

private:
    void Free();

    float fadeStart = 0.0f;
    float fadeTarget = 0.0f;
    float level = 0.0f;  // the volume right now

    // Called by the library, for a long file on the stream's own thread. Nobody else touches what follows meanwhile.
    bool OnOpen(const char* name, SmFormat& format);
    bool OnRead(void* destination, uint32_t byteCount);
    int32_t OnSeek(int32_t offset, int origin);
    void OnClose();

    CWinFile file;
    std::vector<uint8_t> packed;
    uint8_t header[kApcHeaderSize] = {};
    ApcStreamDatas decoder = {};
    bool isAtStart = false;  // the decoder begins with the next read
};

// The same from a place in space.
class CSndStream3D : public CSndStream {
public:
    // A distance of -1 is the default one.
    CSndStream3D(const char* path, int32_t loops, int32_t volume, uint32_t flags, const CVector3& position,
                 float minDistance, float maxDistance);

    bool Update(float dt) override;
    bool SetPosition(const CVector3& position, bool apply) override;
    bool SetDistances(float min, float max, bool apply) override;
    bool Apply3D() override;

protected:
    bool Start(uint32_t playFlags) override;

private:
    bool HasPlace() const { return params.size != 0; }

    Sm3DParams params;  // filled with 3D sound only
};

constexpr int32_t kSndStreamCount = 2;

extern std::unique_ptr<CSndStream> g_SndStreams[kSndStreamCount];  // null when free; channel 0 speaks
extern bool g_SndStreamsEnabled;  // from InitSndStreams, with a sound device, to CloseSndStreams

bool InitSndStreams();
void CloseSndStreams();
// False for a missing file. The channel must be free; Play starts the stream. The position is for streams with
// CSndStream::kIs3D.
bool OpenSndStream(int32_t channel, const char* path, int32_t loops, int32_t volume, uint32_t flags,
                   const CVector3& position = {});
// Once a frame: fades, and what has ended.
bool UpdateSndStreams();
