#include "base/errors.h"

#include "platform/user.h"

MessageBoxHost g_MessageBoxHost;
CStr g_ErrorText;

namespace {

const char kErrorTitle[] = "Error";
const char kWarningTitle[] = "Warning";

HWND MakeWayForBox() {
    if (g_MessageBoxHost.prepare) {
        g_MessageBoxHost.prepare();
    }
    return g_MessageBoxHost.owner ? g_MessageBoxHost.owner() : nullptr;
}

int ShowBox(const char* text, const char* title, UINT style) {
    const HWND owner = MakeWayForBox();
    return MessageBoxA(owner, text, title, style);
}

int ShowBox(const char16_t* text, const char* title, UINT style) {
    const HWND owner = MakeWayForBox();
    return MessageBoxW(owner, text, CWStr(title).text, style);
}

}  // namespace

// The values may point into g_ErrorText itself: each message is formatted before it is stored.

void RaiseError(int, const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string message = FormatTextV(format, values);
    va_end(values);
    g_ErrorText = message.c_str();
    throw std::domain_error(message);
}

void RaiseWarning(const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string message = FormatTextV(format, values);
    va_end(values);
    g_ErrorText = message.c_str();
    ShowBox(message.c_str(), kWarningTitle, MB_OK | MB_ICONWARNING);
}

void WarnAndRaise(const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string message = FormatTextV(format, values);
    va_end(values);
    RaiseWarning("%s", message.c_str());
    RaiseError(1, "%s", message.c_str());
}

std::string UnknownFormMessage(const char* path) {
    return FormatText(
        "%s:\n\nThis file is there, but damaged or in a form that the game does not read.\n"
        "README.md lists such forms under \"What it does not do\".",
        path);
}

void RaiseDamagedSave(const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string message = FormatTextV(format, values);
    va_end(values);
    g_ErrorText = message.c_str();
    throw CDamagedSave(message);
}

int ErrorBox(const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string message = FormatTextV(format, values);
    va_end(values);
    return ShowBox(message.c_str(), kErrorTitle, MB_OK | MB_ICONERROR);
}

int WarningBox(const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string message = FormatTextV(format, values);
    va_end(values);
    return ShowBox(message.c_str(), kWarningTitle, MB_OK | MB_ICONWARNING);
}

int ErrorBoxW(const char16_t* format, ...) {
    va_list values;
    va_start(values, format);
    const std::u16string message = FormatTextWV(format, values);
    va_end(values);
    return ShowBox(message.c_str(), kErrorTitle, MB_OK | MB_ICONERROR);
}

int WarningBoxW(const char16_t* format, ...) {
    va_list values;
    va_start(values, format);
    const std::u16string message = FormatTextWV(format, values);
    va_end(values);
    return ShowBox(message.c_str(), kWarningTitle, MB_OKCANCEL | MB_ICONWARNING);
}
