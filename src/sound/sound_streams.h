// Long sounds that are never in memory whole: a ring of about one second, refilled block by block as it plays.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/kernel.h"
#include "sound/sound_buffers.h"

class SoundManager;

// A place in a buffer, and what to call once it has been played.
struct SmNotifyPoint {
    static constexpr uint32_t kPercent = 1;
    static constexpr uint32_t kBytes = 2;

    uint32_t flags = kBytes;
    uint32_t position = 0;
    // Runs on the buffer's own thread, under the library's buffer lock.
    void (*callback)(SoundManager& manager, SmBuffer& buffer, uint32_t offset, void* user) = nullptr;
    void* user = nullptr;
};

// The thread that waits for the points of one buffer, in their order.
struct SmNotifier {
    struct Point {
        SmNotifyPoint request;
        uint32_t offset;
        HANDLE event;
    };

    ~SmNotifier();

    InterfacePtr<IDirectSoundNotify> notify;
    std::vector<Point> points;
    size_t next = 0;  // guarded by the buffer lock
    HANDLE thread = nullptr;
};

// Made by SoundManager::StreamFile and LoadSoundUser; its user gives it back to FreeStream, also after its end.
struct SmStream {
    static constexpr uint32_t kSize = 84;
    static constexpr uint32_t kLoops = 0x8;
    static constexpr uint32_t kOwnBlocks = 0x20;  // sizes from SetStreamBlockParams

    uint32_t size = kSize;
    std::shared_ptr<SmBuffer> ring;  // none for a short sound
    std::unique_ptr<SmSound> sound;  // a short one, loaded whole
    SmSource source;
    uint32_t flags = 0;

    uint32_t dataBytes = 0;
    int32_t dataStart = 0;  // where the source begins again
    uint32_t blockCount = 0;
    uint32_t blockBytes = 0;
    std::vector<uint8_t> block;
    uint8_t silence = 0;
    int32_t passesLeft = 0;           // of the ring, before the end point ends the sound
    std::atomic<uint64_t> filled{0};  // bytes written into the ring since the start, silence included

    uint32_t ringMilliseconds = 0;
    std::atomic<uint32_t> lastNotified{0};  // milliseconds

    uint32_t RingBytes() const { return blockCount * blockBytes; }
};
