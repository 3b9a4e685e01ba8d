// A source of sound in space.
#pragma once

#include "platform/dsound.h"

// Its owner fills it through SoundManager, which also applies it to what plays.
struct Sm3DParams {
    static constexpr uint32_t kSize = 68;

    uint32_t size = 0;  // kSize once SoundManager::Init3DParams has filled it
    DS3DBUFFER source = {};
};

struct SmHeard {
    int32_t volume;  // 0 to 100
    int32_t pan;     // -100 to 100
};

// What a listener hears of a source that plays at `volume`: softer with the distance, and on its side.
SmHeard Hear(const DS3DLISTENER& listener, const DS3DBUFFER& source, int32_t volume);
