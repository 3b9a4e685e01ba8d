// One value read from a script line or a save.
#pragma once

#include <cstdint>

union Value {
    int32_t i;
    uint32_t u;
    char* s;  // a text, owned by whoever holds the value
};
