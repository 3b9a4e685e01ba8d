// The thread of each stream, which hears what has been played: see sound_streams.h.
#include <algorithm>
#include <utility>

#include "sound/sound_streams.h"

SmError SmNotifier::Start(std::vector<SmNotifyPoint> newPoints) {
    points = std::move(newPoints);
    std::stable_sort(points.begin(), points.end(),
                     [](const SmNotifyPoint& a, const SmNotifyPoint& b) { return a.offset < b.offset; });
    HRESULT result;
    positions = QueryInterfaceOf<IDirectSoundNotify>(*buffer.output, IID_IDirectSoundNotify, result);
    if (!positions) {
        return {kSmNoNotify, result};
    }
    std::vector<DSBPOSITIONNOTIFY> places;
    for (const SmNotifyPoint& point : points) {
        const HANDLE event = CreateEventA(nullptr, FALSE, FALSE, nullptr);
        if (!event) {
            return {kSmFatal};
        }
        events.push_back(event);
        places.push_back({point.offset, event});
    }
    result = positions->SetNotificationPositions(static_cast<DWORD>(places.size()), places.data());
    if (FAILED(result)) {
        return {kSmNotifyFailed, result};
    }
    const auto run = [](void* self) -> unsigned {
        static_cast<SmNotifier*>(self)->Run();
        return 0;
    };
    thread = reinterpret_cast<HANDLE>(_beginthreadex(nullptr, 0, run, this, 0, nullptr));
    return thread ? SmError() : SmError{kSmNotifyFailed};
}

SmNotifier::~SmNotifier() {
    if (thread) {
        {
            const std::lock_guard guard(lock);
            Stop();
            SetEvent(events[next]);
        }
        WaitForSingleObject(thread, INFINITE);
        CloseHandle(thread);
    }
    if (positions) {
        positions->SetNotificationPositions(0, nullptr);
    }
    for (const HANDLE event : events) {
        CloseHandle(event);
    }
}

void SmNotifier::ForgetPlayed() {
    for (const HANDLE event : events) {
        ResetEvent(event);
    }
}

void SmNotifier::Run() {
    while (!buffer.Has(SmBuffer::kStopRequested)) {
        const bool isPlayed = WaitForSingleObject(events[next], INFINITE) == WAIT_OBJECT_0;
        const std::lock_guard guard(lock);
        if (isPlayed && !buffer.Has(SmBuffer::kStopRequested)) {
            points[next].callback(*this, points[next].offset, points[next].user);
            next = (next + 1) % points.size();
        }
    }
    const std::lock_guard guard(lock);
    buffer.Stop();
}
