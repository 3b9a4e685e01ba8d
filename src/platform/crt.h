// Where the C runtime of this machine differs from what the engine was written for: paths, text, random numbers and
// the processor's own instructions.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "platform/types.h"

constexpr UINT CP_ACP = 0;

// Converts through the ANSI code page. `length` -1 means up to and with the terminator. The number of characters
// written, or needed when `size` is 0; 0 when they do not fit.
int MultiByteToWideChar(UINT codePage, DWORD flags, const char* text, int length, char16_t* out, int size);

namespace plat {

// The ANSI code page of the player's language: 1250, 1251, 1252 or 1255. It is 1252 at first.
void SetCodePage(int number);

// The place of a Windows path on this machine. "X:" selects a drive, `\` and `/` both separate, and each component
// finds the existing name that differs only in case, or spells its accents in another way. Everything that opens a file
// goes through it:
//     std::ifstream file(plat::HostPath(path), std::ios::binary);
// A path that leaves the game's folder and the disc by ".." has no place: it may come from the game's data.
std::string HostPath(const char* path);
// Until it is called, the current folder is the game's.
void SetGameFolder(const char* path);
// The same to be shown to the player: from the root on, and without links.
std::string ShownPath(const char* path);

// printf in UTF-16: %s takes a UTF-16 text, %hs an 8-bit one; %c %d %i %u %x %X %f %% with width, 0 and -. Always
// terminates `out`; the length the whole text has, which is `size` or more when it was cut.
int FormatW(char16_t* out, size_t size, const char16_t* format, va_list arguments);

bool IsSpaceW(char16_t c);

// A text as it is shown: valid UTF-8 (the literals of our sources) as it stands, anything else from the code page.
std::u16string ShownText(std::string_view text);
// Some editors begin a text file with it, unasked.
constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
std::string Utf8(std::u16string_view text);

// 0 to 32767, the same row for the same seed.
int Rand();
void Srand(unsigned seed);

// The processor, or the one that a test describes. The real one's time-stamp counter is hidden, so that the engine's
// clock takes the performance counter.
bool HasCpuid();
void Cpuid(uint32_t leaf, uint32_t registers[4]);  // eax, ebx, ecx, edx
uint64_t ReadTsc();
// Runs one SSE instruction; false when it is not supported.
bool SseProbe();

}  // namespace plat
