// Events, threads and critical sections. One mutex and one condition variable serve all waits: few threads wait, and
// "any of several" becomes a plain test.
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <system_error>
#include <thread>
#include <vector>

#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/system/handles.h"
#include "platform/system/threads.h"

namespace {

struct Waiting {
    std::mutex mutex;
    std::condition_variable changed;
};

Waiting& Waits() {
    static Waiting& waiting = *new Waiting;
    return waiting;
}

// Whatever can be waited for. Read and written under the waits' mutex.
struct Waitable : plat::Object {
    Waitable(bool isSet, bool isTakenByWait) : isSet(isSet), isTakenByWait(isTakenByWait) {}

    bool isSet;
    const bool isTakenByWait;
};

struct Event : Waitable {
    using Waitable::Waitable;
};

struct Thread : Waitable {
    Thread() : Waitable(false, false) {}

    std::atomic<int> priority{THREAD_PRIORITY_NORMAL};
    std::atomic<int> suspended{0};
};

// Null for threads that _beginthreadex did not start: nobody can suspend them.
thread_local Thread* ownThread = nullptr;
thread_local int ownPriority = THREAD_PRIORITY_NORMAL;
thread_local int sectionsHeld = 0;

const HANDLE kCurrentThread = reinterpret_cast<HANDLE>(intptr_t{-2});

void Signal(Waitable& object, bool isSet) {
    const std::lock_guard lock(Waits().mutex);
    object.isSet = isSet;
    if (isSet) {
        Waits().changed.notify_all();
    }
}

// The lowest signalled index; the count when the wait must go on.
DWORD TakeSignalled(const std::vector<std::shared_ptr<Waitable>>& objects, bool all) {
    const auto isSet = [](const auto& object) { return object->isSet; };
    const auto first = std::find_if(objects.begin(), objects.end(), isSet);
    const auto index = static_cast<DWORD>(first - objects.begin());
    if (first == objects.end() || (all && !std::all_of(objects.begin(), objects.end(), isSet))) {
        return static_cast<DWORD>(objects.size());
    }
    for (size_t i = 0; i < objects.size(); ++i) {
        if (objects[i]->isTakenByWait && (all || i == index)) {
            objects[i]->isSet = false;
        }
    }
    return all ? 0 : index;
}

BOOL SetEventState(HANDLE handle, bool isSet) {
    const auto event = plat::Find<Event>(handle);
    if (event) {
        Signal(*event, isSet);
    }
    return event != nullptr;
}

}  // namespace

bool plat::IsMainThread() {
    static const pid_t process = getpid();
    thread_local const pid_t thread = gettid();
    return thread == process;
}

void plat::ParkIfSuspended() {
    if (!ownThread || ownThread->suspended == 0 || sectionsHeld > 0) {
        return;
    }
    std::unique_lock lock(Waits().mutex);
    Waits().changed.wait(lock, [] { return ownThread->suspended == 0; });
}

HANDLE CreateEventA(void*, BOOL manualReset, BOOL initiallySet, const char*) {
    if (plat::Fault("CreateEventA")) {
        return nullptr;
    }
    return plat::AddHandle(std::make_shared<Event>(initiallySet != FALSE, manualReset == FALSE));
}

BOOL SetEvent(HANDLE event) {
    return SetEventState(event, true);
}

BOOL ResetEvent(HANDLE event) {
    return SetEventState(event, false);
}

DWORD WaitForSingleObject(HANDLE object, DWORD milliseconds) {
    return WaitForMultipleObjects(1, &object, FALSE, milliseconds);
}

DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds) {
    std::vector<std::shared_ptr<Waitable>> objects;
    for (DWORD i = 0; i < count; ++i) {
        objects.push_back(plat::Find<Waitable>(handles[i]));
        if (!objects.back()) {
            return WAIT_FAILED;
        }
    }
    if (plat::Fault("WaitForMultipleObjects")) {
        return WAIT_FAILED;
    }
    plat::ParkIfSuspended();
    DWORD index = count;
    {
        std::unique_lock lock(Waits().mutex);
        const auto isDone = [&] { return (index = TakeSignalled(objects, all != FALSE)) < count; };
        if (milliseconds == INFINITE) {
            Waits().changed.wait(lock, isDone);
        } else {
            Waits().changed.wait_for(lock, std::chrono::milliseconds(milliseconds), isDone);
        }
    }
    plat::ParkIfSuspended();
    return index < count ? WAIT_OBJECT_0 + index : WAIT_TIMEOUT;
}

void InitializeCriticalSection(CRITICAL_SECTION*) {}

void EnterCriticalSection(CRITICAL_SECTION* section) {
    section->mutex.lock();
    ++sectionsHeld;
}

void LeaveCriticalSection(CRITICAL_SECTION* section) {
    --sectionsHeld;
    section->mutex.unlock();
}

void DeleteCriticalSection(CRITICAL_SECTION*) {}

uintptr_t _beginthreadex(void*, unsigned, unsigned(WINAPI* function)(void*), void* argument, unsigned, unsigned* id) {
    static std::atomic<unsigned> lastId{0};
    if (plat::Fault("_beginthreadex")) {
        return 0;
    }
    const auto record = std::make_shared<Thread>();
    try {
        std::thread([record, function, argument] {
            ownThread = record.get();
            function(argument);
            Signal(*record, true);
        }).detach();
    } catch (const std::system_error&) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return 0;
    }
    if (id) {
        *id = ++lastId;
    }
    return reinterpret_cast<uintptr_t>(plat::AddHandle(record));
}

HANDLE GetCurrentThread() {
    return kCurrentThread;
}

int GetThreadPriority(HANDLE handle) {
    if (plat::Fault("GetThreadPriority")) {
        return THREAD_PRIORITY_ERROR_RETURN;
    }
    if (handle == kCurrentThread) {
        return ownPriority;
    }
    const auto thread = plat::Find<Thread>(handle);
    return thread ? thread->priority.load() : THREAD_PRIORITY_ERROR_RETURN;
}

BOOL SetThreadPriority(HANDLE handle, int priority) {
    if (handle == kCurrentThread) {
        ownPriority = priority;
        return TRUE;
    }
    const auto thread = plat::Find<Thread>(handle);
    if (thread) {
        thread->priority = priority;
    }
    return thread != nullptr;
}

DWORD SuspendThread(HANDLE handle) {
    const auto thread = plat::Find<Thread>(handle);
    return thread ? static_cast<DWORD>(thread->suspended++) : 0xFFFFFFFF;
}

DWORD ResumeThread(HANDLE handle) {
    const auto thread = plat::Find<Thread>(handle);
    if (!thread) {
        return 0xFFFFFFFF;
    }
    const std::lock_guard lock(Waits().mutex);
    const int before = thread->suspended;
    if (before > 0) {
        --thread->suspended;
        Waits().changed.notify_all();
    }
    return static_cast<DWORD>(before);
}

void Sleep(DWORD milliseconds) {
    plat::ParkIfSuspended();
    if (milliseconds == 0) {
        std::this_thread::yield();
    } else {
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
    }
    plat::ParkIfSuspended();
}
