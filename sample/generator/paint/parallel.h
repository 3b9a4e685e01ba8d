// Spreads work over the processor's cores.
#pragma once

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

// Calls part(i) once for each i below `count`, in any order and from several threads. What a part spreads itself runs
// in its own thread.
template <class Part>
void InParallel(int count, const Part& part) {
    static thread_local bool isPart = false;
    std::atomic<int> next = 0;
    const auto work = [&] {
        const bool wasPart = isPart;
        isPart = true;
        for (int i = next++; i < count; i = next++) {
            part(i);
        }
        isPart = wasPart;
    };
    std::vector<std::jthread> helpers;
    const int cores = static_cast<int>(std::thread::hardware_concurrency());
    for (int i = 1; !isPart && i < std::min(cores, count); ++i) {
        helpers.emplace_back(work);
    }
    work();
}

// row(y) for each row of a picture. Small pictures are done before a thread has begun.
template <class Row>
void ForEachRow(int count, const Row& row) {
    constexpr int kRowsAtOnce = 8;
    const auto rows = [&](int block) {
        for (int y = block * kRowsAtOnce; y < std::min((block + 1) * kRowsAtOnce, count); ++y) {
            row(y);
        }
    };
    const int blocks = (count + kRowsAtOnce - 1) / kRowsAtOnce;
    if (count >= 200) {
        InParallel(blocks, rows);
        return;
    }
    for (int block = 0; block < blocks; ++block) {
        rows(block);
    }
}
