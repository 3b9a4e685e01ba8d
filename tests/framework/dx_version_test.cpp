#include "framework/dx_version.h"

#include <gtest/gtest.h>

#include "platform/directx_errors.h"
#include "platform/kernel.h"
#include "platform/testing.h"

static std::pair<uint32_t, int32_t> Probe() {
    uint32_t version = 99;
    int32_t platform = 99;
    GetDirectXVersion(version, platform);
    return {version, platform};
}

TEST(DirectXVersion, EndsAtTheFirstThingThatIsMissing) {
    EXPECT_GE(g_DirectXVersion, 0x600u) << "found before main";

    const struct {
        const char* call;
        uint32_t version;
        int32_t platform;
    } failures[] = {
        {"DirectDrawCreate", 0, 0},
        {"IDirectDraw::SetCooperativeLevel", 0, 2},
        {"IDirectDraw::CreateSurface", 0, 2},
    };
    for (const auto& failure : failures) {
        plat::test::FailNext(failure.call, DDERR_GENERIC);
        EXPECT_EQ(Probe(), std::pair(failure.version, failure.platform)) << failure.call;
    }
}

TEST(DirectXVersion, OldSystemsAreNotProbedFurther) {
    const struct {
        uint32_t system, major, version;
        int32_t platform;
    } cases[] = {
        {VER_PLATFORM_WIN32_NT, 3, 0, 2},
        {VER_PLATFORM_WIN32_NT, 4, 0x300, 2},
        {VER_PLATFORM_WIN32_NT, 5, 0x600, 2},
        {VER_PLATFORM_WIN32_WINDOWS, 4, 0x600, 1},
    };
    for (const auto& c : cases) {
        plat::test::SetSystemVersion(c.system, c.major);
        EXPECT_EQ(Probe(), std::pair(c.version, c.platform)) << c.system << ' ' << c.major;
    }
}
