// Fatal errors end the program through the outermost run loop; warnings and boxes return to the caller.
#pragma once

#include <stdexcept>

#include "base/str.h"
#include "platform/types.h"

// The boxes stand over the running display. Whoever opens it says here how to make way and which window owns them.
struct MessageBoxHost {
    void (*prepare)() = nullptr;
    HWND (*owner)() = nullptr;
};
extern MessageBoxHost g_MessageBoxHost;

// The last message that was raised.
extern CStr g_ErrorText;

// Throws std::domain_error with the message. The level is 1 everywhere and has no effect.
[[noreturn]] void RaiseError(int level, const char* format, ...) PRINTF_FORMAT(2, 3);
void RaiseWarning(const char* format, ...) PRINTF_FORMAT(1, 2);
// For the player to see before the program ends: the warning, then the error with the same message.
[[noreturn]] void WarnAndRaise(const char* format, ...) PRINTF_FORMAT(1, 2);

// For a file that is there, but says nothing that the program knows: its owner need not look for it.
std::string UnknownFormMessage(const char* path);

// The error whose cause lies in a saved game, and not in a file of the installation.
struct CDamagedSave : std::domain_error {
    using std::domain_error::domain_error;
};
[[noreturn]] void RaiseDamagedSave(const char* format, ...) PRINTF_FORMAT(1, 2);

// Each returns the number of the button pressed: OK 1, Cancel 2. WarningBoxW has both, the others only OK.
int ErrorBox(const char* format, ...) PRINTF_FORMAT(1, 2);
int WarningBox(const char* format, ...) PRINTF_FORMAT(1, 2);
int ErrorBoxW(const char16_t* format, ...);
int WarningBoxW(const char16_t* format, ...);
