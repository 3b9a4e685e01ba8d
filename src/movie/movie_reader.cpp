#include "movie/movie_reader.h"

#include "movie/movie_player.h"

CMovieReader::~CMovieReader() {
    if (thread) {
        SetEvent(stop.get());
        WaitForSingleObject(thread.get(), INFINITE);
    }
}

int32_t CMovieReader::OpenMovieReader(const char* path, int32_t bufferCount, uint32_t newBufferSize,
                                      uint32_t startOffset) {
    const HANDLE opened = CreateFileA(path, GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING,
                                      FILE_FLAG_SEQUENTIAL_SCAN | FILE_ATTRIBUTE_READONLY, nullptr);
    if (opened == INVALID_HANDLE_VALUE) {
        return kMovieNoFile;
    }
    file.reset(opened);
    fileSize = GetFileSize(opened, nullptr);
    if (startOffset >= fileSize ||
        SetFilePointer(opened, static_cast<LONG>(startOffset), nullptr, FILE_BEGIN) == INVALID_SET_FILE_POINTER) {
        return kMovieWrongOffset;
    }
    position = startOffset;
    bufferSize = newBufferSize;
    if (const int32_t result = buffers.Create(bufferCount, bufferSize); result != kMovieOk) {
        return result;
    }
    stop.reset(CreateEventA(nullptr, TRUE, FALSE, nullptr));
    if (!stop) {
        return kMovieNoEvent;
    }
    thread.reset(reinterpret_cast<HANDLE>(_beginthreadex(nullptr, 0, MovieReaderThread, this, 0, nullptr)));
    return thread ? kMovieOk : kMovieNoThread;
}

int32_t CMovieReader::SetReaderPriority(int32_t priority) {
    const bool isSet = priority >= -2 && priority <= 2 && SetThreadPriority(thread.get(), priority);
    return isSet ? kMovieOk : kMovieWrongPriority;
}

uint32_t CMovieReader::Read(void* to, uint32_t length, HANDLE stopWaiting) {
    const uint32_t done = buffers.Read(to, length, stopWaiting);
    position += done;
    return done;
}

unsigned WINAPI CMovieReader::MovieReaderThread(void* reader) {
    static_cast<CMovieReader*>(reader)->ReadAhead();
    return 0;
}

void CMovieReader::ReadAhead() {
    while (MovieSlot* buffer = buffers.WaitFree(stop.get())) {
        DWORD count = 0;
        if (!ReadFile(file.get(), buffer->bytes.data(), bufferSize, &count, nullptr) || count == 0) {
            buffers.CommitEnd();
            return;
        }
        buffers.Commit(count);
    }
}
