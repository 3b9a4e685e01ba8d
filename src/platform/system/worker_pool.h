// Threads that share one piece of work at a time, one for each core.
#pragma once

#include <functional>

namespace plat {

// Calls job(0) to job(count - 1), in any order and on all cores at once, and returns when the last has ended. One
// caller at a time.
void ForEachOnAllCores(int count, const std::function<void(int)>& job);

}  // namespace plat
