// One row for each key: what the host, DirectInput and the messages call it, and what it types on a US keyboard.
#pragma once

#include <cstdint>
#include <span>

namespace plat {

struct KeyRow {
    int hostCode;  // SDL's scan code
    uint8_t dikCode;
    uint8_t virtualKey;
    char plain, shifted;  // 0 = types nothing
};
std::span<const KeyRow> KeyRows();

// Null for keys that the table lacks.
const KeyRow* FindKeyByHostCode(int hostCode);
const KeyRow* FindKeyByDik(int dikCode);

// The state of the keys and the characters they typed; see input.h for who calls this.
void RecordKey(int dikCode, bool down, int character);
void RecordText(uint8_t character);

}  // namespace plat
