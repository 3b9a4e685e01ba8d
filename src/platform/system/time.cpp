#include <langinfo.h>
#include <locale.h>
#include <time.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>
#include <string_view>

#include "platform/desktop/host_hooks.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

namespace {

constexpr int64_t kTicksPerSecond = 1'000'000;
// How sums of seconds round depends on where they begin. Later than any start-up, so that time never runs backward.
constexpr int64_t kManualStart = 100 * kTicksPerSecond;

std::atomic<bool> isManual{false};
std::atomic<int64_t> manualTicks{0};
std::atomic<int64_t> ticksPerFrame{0};
std::optional<time_t> fixedUtc;

int64_t MonotonicTicks() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec * kTicksPerSecond + now.tv_nsec / 1000;
}

// Counts from the first question on. Films keep their time as a float, which the uptime of a machine would make coarse.
int64_t Ticks() {
    static const int64_t start = MonotonicTicks();
    return isManual ? manualTicks.load() : MonotonicTicks() - start;
}

int64_t TicksOf(double seconds) {
    return std::llround(seconds * static_cast<double>(kTicksPerSecond));
}

SYSTEMTIME ToSystemTime(const tm& time) {
    return {static_cast<WORD>(time.tm_year + 1900), static_cast<WORD>(time.tm_mon + 1),
            static_cast<WORD>(time.tm_wday),        static_cast<WORD>(time.tm_mday),
            static_cast<WORD>(time.tm_hour),        static_cast<WORD>(time.tm_min),
            static_cast<WORD>(time.tm_sec),         0};
}

// False for a date or time that does not exist.
bool ToTm(const SYSTEMTIME& time, tm& out) {
    out = {};
    out.tm_year = time.wYear - 1900;
    out.tm_mon = time.wMonth - 1;
    out.tm_mday = time.wDay;
    out.tm_hour = time.wHour;
    out.tm_min = time.wMinute;
    out.tm_sec = time.wSecond;
    tm normal = out;
    timegm(&normal);
    out.tm_wday = normal.tm_wday;
    return time.wYear >= 1601 && normal.tm_mon == out.tm_mon && normal.tm_mday == out.tm_mday &&
           normal.tm_hour == out.tm_hour && normal.tm_min == out.tm_min && normal.tm_sec == out.tm_sec;
}

// The user's own locale, for this text alone: setlocale would change the decimal point of every number.
locale_t UserLocale() {
    static const locale_t user = newlocale(LC_ALL_MASK, "", nullptr);
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    return user ? user : plain;
}

// Day, month and year in the user's own order. Always eight characters: lists have room for no more.
const char* ShortDateForm() {
    const std::string_view own = nl_langinfo_l(D_FMT, UserLocale());
    const size_t day = own.find_first_of("deF");
    if (own.find_first_of("yYF") <= day) {
        return "%y-%m-%d";
    }
    if (own.find_first_of("mb") < day) {
        return "%m/%d/%y";
    }
    return own.find('.') == std::string_view::npos ? "%d/%m/%y" : "%d.%m.%y";
}

int FormatTime(const char* call, const char* format, const SYSTEMTIME* time, char* buffer, int size) {
    tm parts;
    char text[256];
    if (plat::Fault(call)) {
        return 0;
    }
    if (!ToTm(*time, parts)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const int length = static_cast<int>(strftime_l(text, sizeof text, format, &parts, UserLocale())) + 1;
    if (size == 0) {
        return length;
    }
    if (length > size) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    std::copy(text, text + length, buffer);
    return length;
}

}  // namespace

BOOL QueryPerformanceFrequency(LARGE_INTEGER* frequency) {
    frequency->QuadPart = kTicksPerSecond;
    return !plat::Fault("QueryPerformanceFrequency");
}

BOOL QueryPerformanceCounter(LARGE_INTEGER* counter) {
    counter->QuadPart = Ticks();
    return TRUE;
}

DWORD timeGetTime() {
    return static_cast<DWORD>(Ticks() / 1000);
}

void GetSystemTime(SYSTEMTIME* utc) {
    const time_t now = fixedUtc ? *fixedUtc : ::time(nullptr);
    tm parts;
    gmtime_r(&now, &parts);
    *utc = ToSystemTime(parts);
}

BOOL SystemTimeToTzSpecificLocalTime(const void*, const SYSTEMTIME* utc, SYSTEMTIME* local) {
    tm parts;
    if (plat::Fault("SystemTimeToTzSpecificLocalTime")) {
        return FALSE;
    }
    if (!ToTm(*utc, parts)) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    const time_t moment = timegm(&parts);
    localtime_r(&moment, &parts);
    *local = ToSystemTime(parts);
    return TRUE;
}

int GetDateFormatA(DWORD, DWORD, const SYSTEMTIME* time, const char*, char* buffer, int size) {
    return FormatTime("GetDateFormatA", ShortDateForm(), time, buffer, size);
}

int GetTimeFormatA(DWORD, DWORD, const SYSTEMTIME* time, const char*, char* buffer, int size) {
    return FormatTime("GetTimeFormatA", "%H:%M:%S", time, buffer, size);
}

void plat::FramePassed() {
    manualTicks += ticksPerFrame;
}

void plat::test::UseManualClock() {
    manualTicks = std::max(Ticks(), kManualStart);
    isManual = true;
}

void plat::test::Advance(double seconds) {
    manualTicks += TicksOf(seconds);
}

void plat::test::AdvancePerFrame(double seconds) {
    ticksPerFrame = TicksOf(seconds);
}

void plat::test::SetUtc(int year, int month, int day, int hour, int minute, int second) {
    tm parts = {};
    parts.tm_year = year - 1900;
    parts.tm_mon = month - 1;
    parts.tm_mday = day;
    parts.tm_hour = hour;
    parts.tm_min = minute;
    parts.tm_sec = second;
    fixedUtc = timegm(&parts);
}
