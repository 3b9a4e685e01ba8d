#include "platform/system/worker_pool.h"

#include <immintrin.h>

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <thread>

namespace {

constexpr int kMaxWorkers = 15;
// Work comes in quick succession within a frame: that long a worker looks for more before it sleeps.
constexpr int kSpins = 2000;

class Pool {
public:
    Pool() : workers(std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 1, 0, kMaxWorkers)) {
        for (int i = 0; i < workers; ++i) {
            std::thread([this] { Work(); }).detach();
        }
    }

    void Run(int count, const std::function<void(int)>& shared) {
        if (workers == 0 || count < 2) {
            for (int i = 0; i < count; ++i) {
                shared(i);
            }
            return;
        }
        job = &shared;
        finished = 0;
        const uint64_t run = (tickets.load() >> 32) + 1;
        tickets = run << 32 | static_cast<uint32_t>(count);
        tickets.notify_all();
        while (DoOne()) {
        }
        for (int spins = 0; finished.load() < count; ++spins) {
            spins < kSpins ? _mm_pause() : std::this_thread::yield();
        }
    }

private:
    // Takes an item if there is one left. `job` stands still as long as an item that was taken is not finished.
    bool DoOne() {
        uint64_t ticket = tickets.load();
        while (static_cast<uint32_t>(ticket) > 0) {
            if (tickets.compare_exchange_weak(ticket, ticket - 1)) {
                (*job)(static_cast<int>(static_cast<uint32_t>(ticket)) - 1);
                ++finished;
                return true;
            }
        }
        return false;
    }

    void Work() {
        for (int spins = 0;; ++spins) {
            if (DoOne()) {
                spins = 0;
            } else if (spins < kSpins) {
                _mm_pause();
            } else {
                const uint64_t idle = tickets.load();
                if (static_cast<uint32_t>(idle) == 0) {
                    tickets.wait(idle);
                }
                spins = 0;
            }
        }
    }

    const int workers;
    // The run's number in the high half and its items left in the low: a worker that comes late to one run can never
    // take an item of the next by mistake.
    std::atomic<uint64_t> tickets{0};
    std::atomic<int> finished{0};
    const std::function<void(int)>* job = nullptr;
};

}  // namespace

void plat::ForEachOnAllCores(int count, const std::function<void(int)>& job) {
    // Lives as long as the process: its threads may still wait when static objects go.
    static Pool& pool = *new Pool;
    pool.Run(count, job);
}
