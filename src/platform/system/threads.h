// Which thread calls, and whether it may go on.
#pragma once

namespace plat {

// SDL's video half, windows and pumping the host's events belong to the thread that runs main.
bool IsMainThread();

// Holds the calling thread as long as it is suspended, unless it holds a critical section. Calls that may take long ask
// at their beginning and at their end.
void ParkIfSuspended();

}  // namespace plat
