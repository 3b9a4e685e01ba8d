// player_home: says where the player's settings lie, or that the game runs and has them.
#include <cstdio>

#include "platform/home.h"

int main() {
    bool isRunning = false;
    plat::OpenMarker("_BRENNOCK_", isRunning);
    if (isRunning) {
        std::fprintf(stderr, "The game is already running.\n");
        return 0;
    }
    std::puts(plat::HomeFolder().c_str());
    return 0;
}
