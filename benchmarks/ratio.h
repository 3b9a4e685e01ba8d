// Measures our code beside a peer in the same run and prints how many times as long ours takes.
//
// Each NAME_bench.cpp of this folder is a program of its own:
//
//     int main() {
//         CRatioBench bench;
//         bench.Add("copy of equal formats", 1.5, [&] { CopyImage(to, from); },
//                   "memcpy", [&] { std::memcpy(to.pixels, from.pixels, bytes); });
//         return bench.Run();
//     }
//
// Both functions do the work once; the number is the ratio that we allow ourselves, 0 when there is none. In place of
// the peer's function, a time in seconds says how long the work may count as (the playing time of a sound, a frame).
// ./bench puts the lines of all programs into one table. A program's standard output is for these lines only.
#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <functional>
#include <map>
#include <string>
#include <utility>
#include <vector>

class CRatioBench {
public:
    using Work = std::function<void()>;

    void Add(std::string name, double wanted, Work ours, std::string peerName, Work peer) {
        Measure(name + kOurs, std::move(ours));
        Measure(name + kPeer, std::move(peer));
        lines.push_back({std::move(name), std::move(peerName), wanted, 0});
    }

    void Add(std::string name, double wanted, Work ours, std::string peerName, double peerSeconds) {
        Measure(name + kOurs, std::move(ours));
        lines.push_back({std::move(name), std::move(peerName), wanted, peerSeconds});
    }

    // A line of its own for what is no time, at once.
    static void PrintBytes(const std::string& name, double wanted, size_t ours, const std::string& peerName,
                           size_t peer) {
        const auto text = [](size_t bytes) { return std::to_string(bytes / 1024) + " KiB"; };
        Print({name, peerName, wanted, 0}, text(ours), text(peer),
              static_cast<double>(ours) / static_cast<double>(peer));
    }

    // Returns main's result: a ratio above the wanted one is marked in the table, but is no failure.
    int Run() {
        // Runs of all benchmarks take turns, so that a busy machine slows ours and the peer alike.
        char program[] = "bench";
        char interleave[] = "--benchmark_enable_random_interleaving=true";
        char* arguments[] = {program, interleave, nullptr};
        int count = 2;
        benchmark::Initialize(&count, arguments);
        CShortestTimes times;
        benchmark::RunSpecifiedBenchmarks(&times);
        benchmark::ClearRegisteredBenchmarks();
        for (const Line& line : lines) {
            const double ours = times.seconds[line.name + kOurs];
            const double peer = line.peerSeconds > 0 ? line.peerSeconds : times.seconds[line.name + kPeer];
            Print(line, TimeText(ours), TimeText(peer), ours / peer);
        }
        return 0;
    }

private:
    static constexpr const char* kOurs = "/ours";
    static constexpr const char* kPeer = "/peer";
    static constexpr int kRuns = 9;
    static constexpr double kSecondsPerRun = 0.03;

    struct Line {
        std::string name;
        std::string peerName;
        double wanted;
        double peerSeconds;
    };

    // The shortest of several runs is the one least disturbed by other programs.
    struct CShortestTimes : benchmark::BenchmarkReporter {
        std::map<std::string, double> seconds;

        bool ReportContext(const Context&) override { return true; }
        void ReportRuns(const std::vector<Run>& runs) override {
            for (const Run& run : runs) {
                if (run.run_type != Run::RT_Iteration || run.iterations == 0) {
                    continue;
                }
                const double time = run.real_accumulated_time / static_cast<double>(run.iterations);
                const auto [found, isNew] = seconds.try_emplace(run.run_name.function_name, time);
                found->second = std::min(found->second, time);
            }
        }
    };

    static void Measure(const std::string& name, Work work) {
        auto loop = [work = std::move(work)](benchmark::State& state) {
            for (auto _ : state) {
                work();
                benchmark::ClobberMemory();
            }
        };
        benchmark::RegisterBenchmark(name.c_str(), std::move(loop))
            ->Repetitions(kRuns)
            ->MinTime(kSecondsPerRun)
            ->UseRealTime();
    }

    static std::string TimeText(double seconds) {
        static constexpr std::pair<double, const char*> kUnits[] = {{1, "s"}, {1e-3, "ms"}, {1e-6, "us"}, {1e-9, "ns"}};
        const auto* unit = std::find_if(std::begin(kUnits), std::end(kUnits) - 1,
                                        [&](const auto& candidate) { return seconds >= candidate.first; });
        char text[32];
        std::snprintf(text, sizeof text, "%.1f %s", seconds / unit->first, unit->second);
        return text;
    }

    static void Print(const Line& line, const std::string& ours, const std::string& peer, double ratio) {
        char wanted[32] = "";
        if (line.wanted > 0) {
            std::snprintf(wanted, sizeof wanted, "%s %g", ratio <= line.wanted ? "within" : "ABOVE", line.wanted);
        }
        std::printf("%-46s %10s %10s  %-16s %7.2f  %s\n", line.name.c_str(), ours.c_str(), peer.c_str(),
                    line.peerName.c_str(), ratio, wanted);
    }

    std::vector<Line> lines;
};
