// Files of the player may be cut off or hold wrong bytes. ForEachDamage hands a test every such copy of a good file.
//
//     ForEachDamage(goodPicture, [](const std::vector<uint8_t>& bytes) { LoadPicture(bytes); });
//
// The sanitizers and the test's time limit judge the rest: no read outside a buffer, no hang. Keep the good file small;
// the check runs about four times for each of its bytes.
#pragma once

#include <gtest/gtest.h>

#include <cstddef>

// Bytes is std::string or std::vector<uint8_t>. Each copy is a block of its own size, so that a read past it shows.
template <typename Bytes, typename Check>
void ForEachDamage(const Bytes& good, Check check) {
    for (size_t length = 0; length < good.size(); ++length) {
        SCOPED_TRACE(testing::Message() << "cut off after " << length << " bytes");
        check(Bytes(good.begin(), good.begin() + static_cast<std::ptrdiff_t>(length)));
    }
    for (size_t position = 0; position < good.size(); ++position) {
        for (const int flipped : {0x01, 0x80, 0xFF}) {
            SCOPED_TRACE(testing::Message() << "byte " << position << " xor " << flipped);
            Bytes bytes(good.begin(), good.end());
            bytes[position] = static_cast<typename Bytes::value_type>(bytes[position] ^ flipped);
            check(bytes);
        }
    }
}
