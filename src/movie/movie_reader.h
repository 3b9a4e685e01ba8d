// Reads a film's file ahead, on a thread of its own.
#pragma once

#include <cstdint>

#include "movie/movie_ring.h"

class CMovieReader {
public:
    CMovieReader() = default;
    ~CMovieReader();
    CMovieReader(const CMovieReader&) = delete;
    CMovieReader& operator=(const CMovieReader&) = delete;

    // Both give a MovieResult.
    int32_t OpenMovieReader(const char* path, int32_t bufferCount, uint32_t bufferSize, uint32_t startOffset);
    int32_t SetReaderPriority(int32_t priority);

    // Copies what follows, or skips it when `to` is null. The result is less than `length` where the file ends, or can
    // be read no further, and when `stopWaiting` is set.
    uint32_t Read(void* to, uint32_t length, HANDLE stopWaiting);

    uint32_t Position() const { return position; }
    uint32_t BytesLeft() const { return fileSize - position; }

private:
    static unsigned WINAPI MovieReaderThread(void* reader);
    void ReadAhead();

    HandlePtr file;
    HandlePtr stop;
    HandlePtr thread;
    CMovieRing buffers;
    uint32_t bufferSize = 0;
    uint32_t fileSize = 0;
    uint32_t position = 0;
};
