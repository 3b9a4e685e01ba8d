#include "imaging/lz.h"

#include <gtest/gtest.h>

#include "sample/writers/tgp_writer.h"
#include "support/damage.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes Unpack(const Bytes& packed, size_t size) {
    Bytes out(size);
    out.resize(UnpackLZ(packed, out));
    return out;
}

TEST(UnpackLZ, DecodesEveryToken) {
    const struct {
        const char* what;
        Bytes packed;
        Bytes bytes;
    } cases[] = {
        {"a literal", {0x00, 0x00, 0x00, 0xA0, 0x41, 0x00, 0x00, 0x00}, {0x41}},
        // Control bits 1, 0011, 01.
        {"a short match", {0x00, 0x00, 0x00, 0x9A, 0x41, 0xFF, 0x00, 0x00, 0x00}, Bytes(6, 0x41)},
        // Control bits 1, 01, 01: distance 1, then the end.
        {"a long match of 9", {0x00, 0x00, 0x00, 0xA8, 0x41, 0xFF, 0xFF, 0x00, 0x00, 0x00}, Bytes(10, 0x41)},
        {"a long match of 257", {0x00, 0x00, 0x00, 0xA8, 0x41, 0xF8, 0xFF, 0xFF, 0x00, 0x00, 0x00}, Bytes(258, 0x41)},
        {"nothing", {}, {}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Unpack(c.packed, 1000), c.bytes) << c.what;
    }
}

TEST(UnpackLZ, GivesBackWhatWasPacked) {
    Bytes bytes;
    for (int i = 0; i < 3000; ++i) {
        bytes.push_back(static_cast<uint8_t>(i % 700 < 400 ? i % 2 : i * i >> 3));
    }
    EXPECT_EQ(Unpack(PackLZ(bytes), bytes.size()), bytes);
}

TEST(UnpackLZ, StopsAtTheEndOfTheDestination) {
    const Bytes bytes(100, 7);
    EXPECT_EQ(Unpack(PackLZ(bytes), 40), Bytes(40, 7));
}

TEST(UnpackLZ, StopsWhereAMatchReachesBeforeTheBeginning) {
    // Control bits 1, 0000 with distance 2 after one byte.
    EXPECT_EQ(Unpack({0x00, 0x00, 0x00, 0x80, 0x41, 0xFE, 0x00, 0x00}, 100), Bytes{0x41});
}

TEST(UnpackLZ, StaysInsideItsBuffersWithDamagedData) {
    Bytes bytes(40, 3);
    bytes[20] = 9;
    ForEachDamage(PackLZ(bytes), [&](const Bytes& damaged) { EXPECT_LE(Unpack(damaged, 40).size(), 40u); });
}

}  // namespace
