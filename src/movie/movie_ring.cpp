#include "movie/movie_ring.h"

#include <algorithm>
#include <cstring>

#include "movie/movie_player.h"

bool WaitUnlessStopped(HANDLE object, HANDLE stop) {
    const HANDLE both[] = {stop, object};
    return WaitForMultipleObjects(2, both, FALSE, INFINITE) == WAIT_OBJECT_0 + 1;
}

uint8_t* MovieSlot::Grow(size_t size) {
    if (bytes.size() < size) {
        bytes.resize(size);
    }
    return bytes.data();
}

int32_t CMovieRing::Create(int32_t slotCount, uint32_t slotSize) {
    try {
        slots = std::vector<Entry>(static_cast<size_t>(slotCount));
        for (Entry& slot : slots) {
            slot.Grow(slotSize);
            slot.free.reset(CreateEventA(nullptr, TRUE, TRUE, nullptr));
            slot.filled.reset(CreateEventA(nullptr, TRUE, FALSE, nullptr));
            if (!slot.free || !slot.filled) {
                return kMovieNoEvent;
            }
        }
    } catch (const std::bad_alloc&) {
        return kMovieNoMemory;
    }
    return kMovieOk;
}

MovieSlot* CMovieRing::WaitFree(HANDLE stop) {
    Entry& slot = slots[fillIndex];
    return WaitUnlessStopped(slot.free.get(), stop) ? &slot : nullptr;
}

bool CMovieRing::IsFull() const {
    return WaitForSingleObject(slots[fillIndex].free.get(), 0) != WAIT_OBJECT_0;
}

void CMovieRing::PassOn(Entry& slot) {
    fillIndex = (fillIndex + 1) % slots.size();
    ResetEvent(slot.free.get());
    SetEvent(slot.filled.get());
}

void CMovieRing::Commit(uint32_t length) {
    slots[fillIndex].length = length;
    PassOn(slots[fillIndex]);
}

void CMovieRing::CommitEnd() {
    slots[fillIndex].isEnd = true;
    Commit(0);
}

MovieSlot* CMovieRing::WaitFilled(HANDLE stop) {
    Entry& slot = slots[emptyIndex];
    return WaitUnlessStopped(slot.filled.get(), stop) ? &slot : nullptr;
}

void CMovieRing::Release() {
    Entry& slot = slots[emptyIndex];
    emptyIndex = (emptyIndex + 1) % slots.size();
    taken = 0;
    ResetEvent(slot.filled.get());
    SetEvent(slot.free.get());
}

uint32_t CMovieRing::Read(void* to, uint32_t length, HANDLE stop) {
    uint32_t done = 0;
    while (done < length) {
        const MovieSlot* slot = WaitFilled(stop);
        if (!slot || slot->isEnd) {
            break;
        }
        const uint32_t count = std::min(slot->length - taken, length - done);
        if (to) {
            std::memcpy(static_cast<uint8_t*>(to) + done, slot->bytes.data() + taken, count);
        }
        taken += count;
        done += count;
        if (taken == slot->length) {
            Release();
        }
    }
    return done;
}
