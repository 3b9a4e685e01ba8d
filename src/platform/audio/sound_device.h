// The desktop's sound server, or else the sound card. SDL's own way there crashes at a server without an output and
// does not find one again that has restarted.
//
// Any call may take as long as the server likes, and for ever when that stands still: they belong to a thread that
// nobody has to wait for.
#pragma once

#include <alsa/asoundlib.h>
#include <pulse/simple.h>

#include <cstdint>
#include <memory>

namespace plat {

class SoundDevice {
public:
    // Also opens it anew.
    bool Open();
    // Waits until there is room for a pass: left and right samples at the mixer's rate. False once the device is gone.
    bool Play(const int16_t* samples);
    // Forgets what was not heard yet.
    void Flush();

private:
    struct Closer {
        void operator()(pa_simple* stream) const;
        void operator()(snd_pcm_t* stream) const;
    };

    std::unique_ptr<pa_simple, Closer> server;
    std::unique_ptr<snd_pcm_t, Closer> card;
    bool hasServer = false;  // even if it is gone: when it comes back, it needs its card
};

}  // namespace plat
