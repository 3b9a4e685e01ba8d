#include "base/settings.h"

#include <memory>
#include <string_view>

#include "platform/kernel.h"
#include "platform/registry.h"

namespace {

struct KeyCloser {
    void operator()(HKEY key) const { RegCloseKey(key); }
};
using OpenKey = std::unique_ptr<PlatKey, KeyCloser>;

constexpr DWORD kSettingsAccess = KEY_READ | KEY_SET_VALUE | KEY_CREATE_SUB_KEY;

OpenKey CreateKey(HKEY parent, const char* name) {
    HKEY key = nullptr;
    const LONG status = parent ? RegCreateKeyExA(parent, name, 0, nullptr, REG_OPTION_NON_VOLATILE, kSettingsAccess,
                                                 nullptr, &key, nullptr)
                               : ERROR_INVALID_HANDLE;
    return OpenKey(status == 0 ? key : nullptr);
}

// The value as it is stored, terminator and all.
bool QueryValue(HKEY key, const char* name, std::string& value) {
    DWORD size = 0;
    if (!key || RegQueryValueExA(key, name, nullptr, nullptr, nullptr, &size) != 0) {
        return false;
    }
    value.resize(size);
    return size == 0 ||
           RegQueryValueExA(key, name, nullptr, nullptr, reinterpret_cast<BYTE*>(value.data()), &size) == 0;
}

}  // namespace

int32_t IniReadInt(const char* file, const char* section, const char* key, int32_t defaultValue) {
    return static_cast<int32_t>(GetPrivateProfileIntA(section, key, defaultValue, file));
}

bool IniReadString(const char* file, const char* section, const char* key, char* buffer, int32_t size,
                   const char* defaultText) {
    const char* fallback = defaultText ? defaultText : "";
    const DWORD copied = GetPrivateProfileStringA(section, key, fallback, buffer, static_cast<DWORD>(size), file);
    if (static_cast<int32_t>(copied) < size - 1) {
        return true;
    }
    CopyText<char>(fallback, buffer, size);
    return false;
}

bool IniWriteInt(const char* file, const char* section, const char* key, int32_t value) {
    return IniWriteString(file, section, key, std::to_string(value).c_str());
}

bool IniWriteString(const char* file, const char* section, const char* key, const char* text) {
    return WritePrivateProfileStringA(section, key, text, file) != FALSE;
}

HKEY RegOpenProductKey(const char* company, const char* product) {
    HKEY software = nullptr;
    if (RegOpenKeyExA(HKEY_CURRENT_USER, "software", 0, kSettingsAccess, &software) != 0) {
        return nullptr;
    }
    const OpenKey softwareKey(software);
    const OpenKey companyKey = CreateKey(software, company);
    return CreateKey(companyKey.get(), product).release();
}

HKEY RegOpenSectionKey(const char* company, const char* product, const char* section) {
    const OpenKey productKey(RegOpenProductKey(company, product));
    return CreateKey(productKey.get(), section).release();
}

int32_t RegReadInt(const char* company, const char* product, const char* section, const char* name,
                   int32_t defaultValue) {
    const OpenKey key(RegOpenSectionKey(company, product, section));
    int32_t value = 0;
    DWORD size = sizeof(value);
    const bool found =
        key && RegQueryValueExA(key.get(), name, nullptr, nullptr, reinterpret_cast<BYTE*>(&value), &size) == 0;
    return found ? value : defaultValue;
}

bool RegReadString(const char* company, const char* product, const char* section, const char* name, char* buffer,
                   int32_t size, const char* defaultText) {
    const OpenKey key(RegOpenSectionKey(company, product, section));
    std::string value;
    if (!QueryValue(key.get(), name, value)) {
        CopyText<char>(defaultText ? defaultText : "", buffer, size);
        return false;
    }
    CopyText<char>(value.c_str(), buffer, size);
    return static_cast<int32_t>(value.size()) <= size;
}

bool RegWriteInt(const char* company, const char* product, const char* section, const char* name, int32_t value) {
    const OpenKey key(RegOpenSectionKey(company, product, section));
    return key &&
           RegSetValueExA(key.get(), name, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&value), sizeof(value)) == 0;
}

bool RegWriteString(const char* company, const char* product, const char* section, const char* name, const char* text) {
    if (!name) {
        const OpenKey productKey(RegOpenProductKey(company, product));
        return productKey && RegDeleteKeyA(productKey.get(), section) == 0;
    }
    const OpenKey key(RegOpenSectionKey(company, product, section));
    if (!key) {
        return false;
    }
    if (!text) {
        return RegDeleteValueA(key.get(), name) == 0;
    }
    const DWORD size = static_cast<DWORD>(std::string_view(text).size() + 1);
    return RegSetValueExA(key.get(), name, 0, REG_SZ, reinterpret_cast<const BYTE*>(text), size) == 0;
}

bool GetAppPath(const char* program, CStr& out) {
    const CStr keyPath = "software\\Microsoft\\windows\\CurrentVersion\\App Paths\\" + CStr(program);
    HKEY opened = nullptr;
    if (RegOpenKeyExA(HKEY_LOCAL_MACHINE, keyPath.text, 0, KEY_READ, &opened) != 0) {
        return false;
    }
    const OpenKey key(opened);
    std::string value;
    if (!QueryValue(opened, "Path", value)) {
        return false;
    }
    out = value.c_str();
    return true;
}
