// What the calls that may take long tell the thread records.
#pragma once

namespace plat {

// Holds the calling thread as long as it is suspended, unless it holds a critical section.
void ParkIfSuspended();

}  // namespace plat
