// A job is one costly work of the generator, and a program of its own: each file of jobs/ and places/ is one.
#pragma once

#include "sample/generator/install/installation.h"

// Writes the job's files. They may depend on nothing but the generator's sources: the build keeps them, and runs the
// job again only when those have changed (cmake/sample_job.cmake).
void RunJob(const CInstallation& installation);
