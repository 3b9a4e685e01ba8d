#include <gtest/gtest.h>

#include <atomic>

#include "platform/kernel.h"

namespace {

// A thread that counts its passes between two short sleeps.
struct Worker {
    std::atomic<int> passes{0};
    std::atomic<bool> isDone{false};

    static unsigned WINAPI Run(void* self) {
        auto* worker = static_cast<Worker*>(self);
        while (!worker->isDone) {
            ++worker->passes;
            Sleep(1);
        }
        return 0;
    }
};

HANDLE Start(unsigned(WINAPI* function)(void*), void* argument) {
    return reinterpret_cast<HANDLE>(_beginthreadex(nullptr, 0, function, argument, 0, nullptr));
}

}  // namespace

TEST(Events, AreTakenByTheWaitUnlessTheyAreManual) {
    const HANDLE automatic = CreateEventA(nullptr, FALSE, FALSE, nullptr);
    const HANDLE manual = CreateEventA(nullptr, TRUE, TRUE, nullptr);
    const HANDLE both[] = {automatic, manual};
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, 0), WAIT_OBJECT_0 + 1);
    EXPECT_EQ(WaitForMultipleObjects(2, both, TRUE, 1), WAIT_TIMEOUT);
    SetEvent(automatic);
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, 0), WAIT_OBJECT_0);
    EXPECT_EQ(WaitForSingleObject(automatic, 0), WAIT_TIMEOUT);
    SetEvent(automatic);
    EXPECT_EQ(WaitForMultipleObjects(2, both, TRUE, INFINITE), WAIT_OBJECT_0);
    ResetEvent(manual);
    EXPECT_EQ(WaitForMultipleObjects(2, both, FALSE, 0), WAIT_TIMEOUT);
    CloseHandle(automatic);
    CloseHandle(manual);
    EXPECT_EQ(WaitForSingleObject(manual, 0), WAIT_FAILED);
    EXPECT_FALSE(SetEvent(manual));
}

TEST(Threads, HandOverTheirWorkWithAnEvent) {
    struct Work {
        HANDLE ready = CreateEventA(nullptr, FALSE, FALSE, nullptr);
        int result = 0;
    } work;
    const HANDLE thread = Start(
        [](void* argument) -> unsigned {
            auto* work = static_cast<Work*>(argument);
            work->result = 42;
            SetEvent(work->ready);
            return 0;
        },
        &work);
    EXPECT_EQ(WaitForSingleObject(work.ready, 5000), WAIT_OBJECT_0);
    EXPECT_EQ(work.result, 42);
    EXPECT_EQ(WaitForSingleObject(thread, 5000), WAIT_OBJECT_0);
    CloseHandle(thread);
    CloseHandle(work.ready);
}

TEST(Threads, StandStillWhileSuspended) {
    Worker worker;
    const HANDLE thread = Start(Worker::Run, &worker);
    while (worker.passes < 2) {
        Sleep(1);
    }
    EXPECT_EQ(SuspendThread(thread), 0u);
    Sleep(20);
    const int passes = worker.passes;
    Sleep(20);
    EXPECT_EQ(worker.passes, passes);
    EXPECT_EQ(ResumeThread(thread), 1u);
    worker.isDone = true;
    EXPECT_EQ(WaitForSingleObject(thread, 5000), WAIT_OBJECT_0);
    CloseHandle(thread);
}
