#include "platform/registry.h"

#include <sys/stat.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "platform/ascii.h"
#include "platform/files/host_file.h"
#include "platform/home.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"

namespace {

struct Value {
    DWORD type;
    std::string data;  // as the caller stored it; texts with their terminator

    bool operator==(const Value&) const = default;
};

using Key = std::map<std::string, Value, plat::LessNoCase>;

std::string Escaped(const char* text) {
    std::string result;
    for (; *text; ++text) {
        if (*text == '\n') {
            result += "\\n";
        } else {
            result += *text == '\\' || *text == '"' ? "\\" : "";
            result += *text;
        }
    }
    return result;
}

// The text up to the closing quote.
std::string Unescaped(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size() && text[i] != '"'; ++i) {
        if (text[i] == '\\' && i + 1 < text.size()) {
            ++i;
            result += text[i] == 'n' ? '\n' : text[i];
        } else {
            result += text[i];
        }
    }
    return result;
}

// All keys by their path ("HKCU\software\Vask"), as the file holds them.
class Registry {
public:
    // Another program may have written since: every call begins here.
    void Refresh() {
        const std::string path = plat::RegistryFile();
        struct stat status = {};
        stat(path.c_str(), &status);
        const Stamp now{path, status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
        if (now == stamp) {
            return;
        }
        keys.clear();
        std::string content;
        plat::ReadHostFile(path, content);
        Parse(content);
        AddKey("HKCU\\software");
        stamp = now;
    }

    Key* Find(const std::string& path) {
        const auto found = keys.find(path);
        return found == keys.end() ? nullptr : &found->second;
    }

    // Creates the missing levels above it too. True when anything was new.
    bool AddKey(const std::string& path) {
        bool isNew = false;
        for (size_t end = path.find('\\'); end != std::string::npos;) {
            end = path.find('\\', end + 1);
            isNew |= keys.try_emplace(path.substr(0, end)).second;
        }
        return isNew;
    }

    void RemoveKey(const std::string& path) {
        std::erase_if(keys, [&](const auto& entry) {
            const std::string& name = entry.first;
            return plat::EqualNoCase(name, path) || plat::EqualNoCase(name.substr(0, path.size() + 1), path + '\\');
        });
    }

    LONG Save() {
        std::string content;
        for (const auto& [path, key] : keys) {
            content += '[' + path + "]\n";
            for (const auto& [name, value] : key) {
                content += name + '=' + ValueText(value) + '\n';
            }
        }
        const bool isSaved = plat::ReplaceHostFile(plat::RegistryFile(), content);
        // Read it again at the next call: what failed to reach the file is not kept in memory either.
        stamp = {};
        return isSaved ? ERROR_SUCCESS : static_cast<LONG>(GetLastError());
    }

private:
    struct Stamp {
        std::string path;
        ino_t file = 0;
        off_t size = 0;
        time_t seconds = 0;
        long nanoseconds = 0;
        bool operator==(const Stamp&) const = default;
    };

    static std::string ValueText(const Value& value) {
        if (value.type == REG_SZ) {
            return '"' + Escaped(value.data.c_str()) + '"';
        }
        uint32_t number = 0;
        memcpy(&number, value.data.data(), sizeof number);
        char text[16];
        snprintf(text, sizeof text, "dword:%x", number);
        return text;
    }

    void Parse(const std::string& content) {
        std::string path;
        for (size_t at = 0; at < content.size();) {
            const size_t end = std::min(content.find('\n', at), content.size());
            const std::string line = content.substr(at, end - at);
            at = end + 1;
            if (line[0] == '[') {
                path = line.substr(1, line.rfind(']') - 1);
                AddKey(path);
            } else if (line[0] != ';' && !path.empty()) {
                ParseValue(line, keys[path]);
            }
        }
    }

    static void ParseValue(const std::string& line, Key& key) {
        const size_t text = line.find("=\"");
        const size_t number = line.find("=dword:");
        if (text < number) {
            const std::string data = Unescaped(std::string_view(line).substr(text + 2));
            key[line.substr(0, text)] = {REG_SZ, std::string(data.c_str(), data.size() + 1)};
        } else if (number != std::string::npos) {
            const auto value = static_cast<uint32_t>(strtoul(line.c_str() + number + 7, nullptr, 16));
            key[line.substr(0, number)] = {REG_DWORD, std::string(reinterpret_cast<const char*>(&value), sizeof value)};
        }
    }

    std::map<std::string, Key, plat::LessNoCase> keys;
    Stamp stamp;
};

struct State {
    std::mutex mutex;
    Registry registry;
    std::map<HKEY, std::string> open;
    uintptr_t nextHandle = 0x100;
};

State& Shared() {
    static State& state = *new State;
    return state;
}

// The path below an open key or a root; empty for a dead handle. Separators at the ends do not matter.
std::string PathOf(HKEY root, const char* below) {
    std::string path;
    const auto& open = Shared().open;
    if (root == HKEY_CURRENT_USER || root == HKEY_LOCAL_MACHINE) {
        path = root == HKEY_CURRENT_USER ? "HKCU" : "HKLM";
    } else if (const auto found = open.find(root); found != open.end()) {
        path = found->second;
    } else {
        return {};
    }
    const std::string_view rest = below ? below : "";
    for (size_t at = 0; at < rest.size();) {
        const size_t end = std::min(rest.find('\\', at), rest.size());
        if (end > at) {
            path += '\\';
            path += rest.substr(at, end - at);
        }
        at = end + 1;
    }
    return path;
}

HKEY AddHandle(const std::string& path) {
    State& state = Shared();
    const HKEY handle = reinterpret_cast<HKEY>(state.nextHandle++);
    state.open[handle] = path;
    return handle;
}

// A line of the file holds one name.
bool IsName(const char* name) {
    return !name || !strpbrk(name, "\r\n");
}

// Begins every call: the result of a fault, or 0 with the file's current content at hand.
class Call {
public:
    explicit Call(const char* name) : lock(Shared().mutex) {
        if (!plat::Fault(name, fault)) {
            Shared().registry.Refresh();
        }
    }

    int32_t fault = 0;

private:
    std::lock_guard<std::mutex> lock;
};

}  // namespace

LONG RegOpenKeyExA(HKEY root, const char* path, DWORD, DWORD, HKEY* key) {
    const Call call("RegOpenKeyExA");
    const std::string full = PathOf(root, path);
    if (call.fault) {
        return call.fault;
    }
    if (full.empty()) {
        return ERROR_INVALID_HANDLE;
    }
    if (!Shared().registry.Find(full)) {
        return ERROR_FILE_NOT_FOUND;
    }
    *key = AddHandle(full);
    return ERROR_SUCCESS;
}

LONG RegCreateKeyExA(HKEY root, const char* path, DWORD, char*, DWORD, DWORD, void*, HKEY* key, DWORD*) {
    const Call call("RegCreateKeyExA");
    const std::string full = PathOf(root, path);
    if (call.fault) {
        return call.fault;
    }
    if (full.empty() || !IsName(path)) {
        return full.empty() ? ERROR_INVALID_HANDLE : ERROR_INVALID_PARAMETER;
    }
    if (Shared().registry.AddKey(full)) {
        if (const LONG error = Shared().registry.Save()) {
            return error;
        }
    }
    *key = AddHandle(full);
    return ERROR_SUCCESS;
}

LONG RegQueryValueExA(HKEY handle, const char* name, DWORD*, DWORD* type, BYTE* data, DWORD* size) {
    const Call call("RegQueryValueExA");
    if (call.fault) {
        return call.fault;
    }
    const Key* key = Shared().registry.Find(PathOf(handle, nullptr));
    const auto found = key ? key->find(name ? name : "") : Key::const_iterator();
    if (!key || found == key->end()) {
        return ERROR_FILE_NOT_FOUND;
    }
    const Value& value = found->second;
    const DWORD room = data && size ? *size : 0;
    if (type) {
        *type = value.type;
    }
    if (size) {
        *size = static_cast<DWORD>(value.data.size());
    }
    if (!data) {
        return ERROR_SUCCESS;
    }
    if (room < value.data.size()) {
        return ERROR_MORE_DATA;
    }
    memcpy(data, value.data.data(), value.data.size());
    return ERROR_SUCCESS;
}

LONG RegSetValueExA(HKEY handle, const char* name, DWORD, DWORD type, const BYTE* data, DWORD size) {
    const Call call("RegSetValueExA");
    if (call.fault) {
        return call.fault;
    }
    const bool isNumber = type == REG_DWORD && size == sizeof(DWORD);
    if (!IsName(name) || !(isNumber || type == REG_SZ)) {
        return ERROR_INVALID_PARAMETER;
    }
    Key* key = Shared().registry.Find(PathOf(handle, nullptr));
    if (!key) {
        return ERROR_FILE_NOT_FOUND;
    }
    std::string bytes(reinterpret_cast<const char*>(data), size);
    if (type == REG_SZ) {
        bytes.resize(strlen(bytes.c_str()) + 1);
    }
    // The game stores all its options whenever the home screen is left, and each new file means a wait for the disk.
    const Value value = {type, std::move(bytes)};
    return std::exchange((*key)[name ? name : ""], value) == value ? ERROR_SUCCESS : Shared().registry.Save();
}

LONG RegDeleteValueA(HKEY handle, const char* name) {
    const Call call("RegDeleteValueA");
    if (call.fault) {
        return call.fault;
    }
    Key* key = Shared().registry.Find(PathOf(handle, nullptr));
    const auto found = key ? key->find(name ? name : "") : Key::iterator();
    if (!key || found == key->end()) {
        return ERROR_FILE_NOT_FOUND;
    }
    key->erase(found);
    return Shared().registry.Save();
}

LONG RegDeleteKeyA(HKEY root, const char* path) {
    const Call call("RegDeleteKeyA");
    if (call.fault) {
        return call.fault;
    }
    const std::string full = PathOf(root, path);
    if (!Shared().registry.Find(full)) {
        return ERROR_FILE_NOT_FOUND;
    }
    Shared().registry.RemoveKey(full);
    return Shared().registry.Save();
}

LONG RegCloseKey(HKEY key) {
    const std::lock_guard lock(Shared().mutex);
    return Shared().open.erase(key) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}
