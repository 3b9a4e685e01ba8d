// How the threads of a film hand their data on: a ring of slots between one that fills them and one that empties them.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "platform/kernel.h"

struct HandleCloser {
    void operator()(HANDLE handle) const { CloseHandle(handle); }
};
using HandlePtr = std::unique_ptr<void, HandleCloser>;

// False when `stop` is set before the object.
bool WaitUnlessStopped(HANDLE object, HANDLE stop);

struct MovieSlot {
    std::vector<uint8_t> bytes;
    uint32_t length = 0;
    bool isEnd = false;  // nothing follows

    // Room for that many bytes. It never shrinks, so that a running film allocates nothing.
    uint8_t* Grow(size_t size);
};

class CMovieRing {
public:
    // A MovieResult.
    int32_t Create(int32_t slotCount, uint32_t slotSize);

    // For the thread that fills. Null when `stop` is set.
    MovieSlot* WaitFree(HANDLE stop);
    bool IsFull() const;
    void Commit(uint32_t length);
    void CommitEnd();

    // For the thread that empties. Null when `stop` is set.
    MovieSlot* WaitFilled(HANDLE stop);
    void Release();
    // Copies what follows, from as many slots as it takes; less than `length` at the end, and when `stop` is set. With
    // null as `to` it is skipped.
    uint32_t Read(void* to, uint32_t length, HANDLE stop);

private:
    // Manual-reset events. Each slot has one of them set: it belongs to the one thread or to the other.
    struct Entry : MovieSlot {
        HandlePtr free, filled;
    };

    void PassOn(Entry& slot);

    std::vector<Entry> slots;
    size_t fillIndex = 0;
    size_t emptyIndex = 0;
    uint32_t taken = 0;  // by Read, of the slot that is being emptied
};
