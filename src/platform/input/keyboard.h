// One row for each key: what the host, DirectInput and the messages call it, and what it types on a US keyboard.
#pragma once

#include <cstdint>

namespace plat {

struct KeyRow {
    int hostCode;  // SDL's scan code
    uint8_t dikCode;
    uint8_t virtualKey;
    char plain, shifted;  // 0 = types nothing
};

// Null for keys that the table lacks.
const KeyRow* FindKeyByHostCode(int hostCode);
const KeyRow* FindKeyByDik(int dikCode);

// The state of the keys and the characters they typed, which the keyboard's text calls read (see input.h).
// `character` is what the key types, as a byte of the code page (0 = nothing); kFromLayout leaves it to the US layout.
constexpr int kFromLayout = -1;
void RecordKey(int dikCode, bool down, int character);
void RecordText(uint8_t character);

}  // namespace plat
