// The start of each job's program.
//
//     make_JOB INSTALLATION [PICTURES]
//
// With a second folder it also writes every picture there as PNG, to be looked at.
#include <cstdio>
#include <exception>

#include "sample/generator/install/job.h"

int main(int argc, char** argv) try {
    if (argc < 2) {
        std::fprintf(stderr, "usage: %s INSTALLATION [PICTURES]\n", argv[0]);
        return 2;
    }
    RunJob(CInstallation(argv[1], argc > 2 ? argv[2] : ""));
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
