// Long sounds that are never in memory whole: a ring of about one second, refilled block by block as it plays.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/kernel.h"
#include "sound/sound_buffers.h"

// A place in a buffer, and what to call once it has been played.
struct SmNotifyPoint {
    uint32_t offset = 0;
    // Runs on the notifier's own thread, under the lock.
    void (*callback)(SmNotifier& notifier, uint32_t offset, void* user) = nullptr;
    void* user = nullptr;
};

// A thread that waits for the points of one buffer, in their order, round after round.
class SmNotifier {
public:
    // While a callback runs it holds `lock`, which all notifiers share.
    SmNotifier(SmBuffer& buffer, std::mutex& lock) : buffer(buffer), lock(lock) {}
    // Waits for the thread's end. Not to be called under the lock.
    ~SmNotifier();
    SmNotifier(const SmNotifier&) = delete;
    SmNotifier& operator=(const SmNotifier&) = delete;

    SmError Start(std::vector<SmNotifyPoint> newPoints);

    // For callbacks: stops the buffer for good, and forgets what has been played and not been told yet.
    void Stop() { buffer.flags |= SmBuffer::kStopRequested; }
    void ForgetPlayed();

    SmBuffer& buffer;

private:
    void Run();

    std::mutex& lock;
    InterfacePtr<IDirectSoundNotify> positions;
    std::vector<SmNotifyPoint> points;
    std::vector<HANDLE> events;  // one for each point
    size_t next = 0;             // guarded by the lock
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
