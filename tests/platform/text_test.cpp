#include <gtest/gtest.h>

#include <cstdarg>

#include "platform/crt.h"
#include "platform/kernel.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace {

std::u16string Format(size_t size, const char16_t* format, ...) {
    char16_t buffer[64];
    va_list arguments;
    va_start(arguments, format);
    plat::FormatW(buffer, size, format, arguments);
    va_end(arguments);
    return buffer;
}

}  // namespace

TEST(Text, ConvertsTheCodePage) {
    char16_t wide[8];
    EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "\x80\x85\xE9z", -1, wide, 8), 5);
    EXPECT_EQ(std::u16string(wide), u"\u20AC\u2026\u00E9z");
    EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "abc", -1, wide, 0), 4);
    EXPECT_EQ(MultiByteToWideChar(CP_ACP, 0, "abc", -1, wide, 3), 0);
}

TEST(Text, ShowsUtf8AsItStandsAndAnythingElseFromTheCodePage) {
    const struct {
        std::string text;
        std::u16string shown;
    } cases[] = {
        {"R\xC3\xA9solution", u"R\u00E9solution"},
        {"R\xE9solution", u"R\u00E9solution"},
        {"\xF0\x9F\x8E\xAE", u"\U0001F3AE"},
        {"\xC0\xAF", u"\u00C0\u00AF"},
        {"end \xC3", u"end \u00C3"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(plat::ShownText(c.text), c.shown) << c.text;
    }
    EXPECT_EQ(plat::Utf8(u"\u00E9\u20AC\U0001F3AE"), "\xC3\xA9\xE2\x82\xAC\xF0\x9F\x8E\xAE");
}

TEST(Text, FormatsUtf16) {
    EXPECT_EQ(Format(64, u"%s has %d of %u%%", u"\u00C9ric", -5, 7u), u"\u00C9ric has -5 of 7%");
    EXPECT_EQ(Format(64, u"%04d|%4d|%-4d|%05d", 42, 42, 42, -42), u"0042|  42|42  |-0042");
    EXPECT_EQ(Format(64, u"%x %08X %c %.2s", 0xBEEFu, 0xBEEFu, 'c', u"long"), u"beef 0000BEEF c lo");
    EXPECT_EQ(Format(64, u"%d", INT32_MIN), u"-2147483648");
    EXPECT_EQ(Format(5, u"%s", u"too long"), u"too ");
}

TEST(Text, RandomNumbersFillTheirRange) {
    int low = 0x7FFF, high = 0;
    plat::Srand(7);
    const int first = plat::Rand();
    for (int i = 0; i < 10'000; ++i) {
        const int value = plat::Rand();
        low = std::min(low, value);
        high = std::max(high, value);
    }
    EXPECT_GE(low, 0);
    EXPECT_LT(low, 100);
    EXPECT_LE(high, 0x7FFF);
    EXPECT_GT(high, 0x7FFF - 100);
    plat::Srand(7);
    EXPECT_EQ(plat::Rand(), first);
}

TEST(Time, FormatsOnlyDatesThatExist) {
    setenv("TZ", "UTC-2", 1);
    char text[64];
    const struct {
        SYSTEMTIME utc;
        const char *date, *time;
    } cases[] = {
        {{1999, 12, 5, 31, 23, 30, 5, 0}, "01/01/00", "01:30:05"},
        {{2000, 2, 2, 29, 8, 0, 0, 0}, "02/29/00", "10:00:00"},
        {{1999, 99, 0, 1, 0, 0, 0, 0}, nullptr, nullptr},
        {{1999, 2, 0, 29, 0, 0, 0, 0}, nullptr, nullptr},
        {{1999, 2, 0, 28, 25, 0, 0, 0}, nullptr, nullptr},
    };
    for (const auto& c : cases) {
        SYSTEMTIME local = {};
        ASSERT_EQ(SystemTimeToTzSpecificLocalTime(nullptr, &c.utc, &local) != FALSE, c.date != nullptr);
        if (c.date) {
            EXPECT_EQ(GetDateFormatA(LOCALE_USER_DEFAULT, DATE_SHORTDATE, &local, nullptr, text, sizeof text), 9);
            EXPECT_STREQ(text, c.date);
            EXPECT_EQ(GetTimeFormatA(LOCALE_USER_DEFAULT, 0, &local, nullptr, text, sizeof text), 9);
            EXPECT_STREQ(text, c.time);
        }
        EXPECT_EQ(GetDateFormatA(LOCALE_USER_DEFAULT, DATE_SHORTDATE, &local, nullptr, text, 5), 0);
    }
    plat::test::SetUtc(1999, 12, 31, 23, 59, 58);
    SYSTEMTIME now;
    GetSystemTime(&now);
    EXPECT_EQ(now.wYear, 1999);
    EXPECT_EQ(now.wDayOfWeek, 5);
    EXPECT_EQ(now.wSecond, 58);
}

TEST(Time, StandsStillUntilATestMovesIt) {
    plat::test::UseManualClock();
    LARGE_INTEGER before, after;
    QueryPerformanceCounter(&before);
    const DWORD milliseconds = timeGetTime();
    Sleep(2);
    plat::test::Advance(0.25);
    QueryPerformanceCounter(&after);
    EXPECT_EQ(after.QuadPart - before.QuadPart, 250'000);
    EXPECT_EQ(timeGetTime() - milliseconds, 250u);
}

TEST(MessageBox, TakesTheTestsAnswerThenTheEnvironmentsThenCancel) {
    plat::test::Answer(IDCANCEL);
    EXPECT_EQ(MessageBoxA(nullptr, "R\xE9solution", "Title", MB_OKCANCEL | MB_ICONWARNING), IDCANCEL);
    EXPECT_EQ(plat::test::Boxes().back().text, u"R\u00E9solution");
    EXPECT_EQ(plat::test::Boxes().back().style, MB_OKCANCEL | MB_ICONWARNING);
    setenv("PLAT_MSGBOX", "no", 1);
    EXPECT_EQ(MessageBoxW(nullptr, u"?", u"Title", MB_YESNO), IDNO);
    EXPECT_EQ(MessageBoxW(nullptr, u"?", u"Title", MB_OKCANCEL), IDOK);
    unsetenv("PLAT_MSGBOX");
    EXPECT_EQ(MessageBoxW(nullptr, u"?", u"Title", MB_OKCANCEL), IDCANCEL);
    EXPECT_EQ(MessageBoxW(nullptr, u"?", u"Title", MB_YESNO), IDYES);
    EXPECT_EQ(plat::test::Boxes().size(), 5u);
}
