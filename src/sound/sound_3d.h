// A source of sound in space.
#pragma once

#include "platform/dsound.h"

// Its owner fills it through SoundManager, which also applies it to what plays.
struct Sm3DParams {
    static constexpr uint32_t kSize = 68;

    uint32_t size = 0;  // kSize once SoundManager::Init3DParams has filled it
    DS3DBUFFER source = {};
};
