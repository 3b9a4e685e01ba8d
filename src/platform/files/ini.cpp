// INI files: read at each call, since the player may edit them while the program runs.
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <vector>

#include "platform/ascii.h"
#include "platform/crt.h"
#include "platform/files/host_file.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"

namespace {

std::string_view Trim(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r");
    if (first == std::string_view::npos) {
        return {};
    }
    return text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

// The lines of a file, each as it stands but for its line feed, so that a changed file keeps all others.
class IniFile {
public:
    explicit IniFile(const char* path) : hostPath(plat::HostPath(path)) {
        std::string content;
        isReadable = plat::ReadHostFile(hostPath, content) || access(hostPath.c_str(), F_OK) != 0;
        if (content.starts_with(plat::kUtf8Mark)) {
            mark = plat::kUtf8Mark;
            content.erase(0, mark.size());
        }
        lineEnd = content.empty() || content.find("\r\n") != std::string::npos ? "\r" : "";
        for (size_t at = 0; at < content.size();) {
            const size_t end = std::min(content.find('\n', at), content.size());
            lines.push_back(content.substr(at, end - at));
            at = end + 1;
        }
    }

    // False when the section or the key is missing. One pair of quotes around the value is taken off.
    bool Read(const char* section, const char* key, std::string& value) const {
        const size_t at = FindKey(FindSection(section), key);
        if (at == lines.size()) {
            return false;
        }
        std::string_view text = Trim(std::string_view(lines[at]).substr(lines[at].find('=') + 1));
        if (text.size() >= 2 && (text[0] == '"' || text[0] == '\'') && text.back() == text[0]) {
            text = text.substr(1, text.size() - 2);
        }
        value = text;
        return true;
    }

    void Set(const char* section, const char* key, const char* text) {
        size_t start = FindSection(section);
        const size_t at = FindKey(start, key);
        if (!text) {
            if (at != lines.size()) {
                lines.erase(lines.begin() + static_cast<ptrdiff_t>(at));
            }
            return;
        }
        const std::string line = std::string(key) + '=' + text + lineEnd;
        if (at != lines.size()) {
            lines[at] = line;
            return;
        }
        if (start == lines.size()) {
            lines.push_back('[' + std::string(section) + ']' + lineEnd);
        }
        // Behind the section's last line, before the blank ones that part it from the next.
        size_t end = start + 1;
        for (size_t i = start + 1; i < lines.size() && !IsSection(lines[i]); ++i) {
            end = Trim(lines[i]).empty() ? end : i + 1;
        }
        lines.insert(lines.begin() + static_cast<ptrdiff_t>(end), line);
    }

    bool Save() const {
        if (!isReadable) {
            SetLastError(ERROR_ACCESS_DENIED);
            return false;
        }
        std::string content(mark);
        for (const std::string& line : lines) {
            content += line + '\n';
        }
        return plat::ReplaceHostFile(hostPath, content);
    }

private:
    static bool IsSection(std::string_view line) {
        const std::string_view text = Trim(line);
        return !text.empty() && text[0] == '[';
    }

    // The index of the section's own line; the number of lines when it is missing.
    size_t FindSection(const char* section) const {
        for (size_t i = 0; i < lines.size(); ++i) {
            const std::string_view text = Trim(lines[i]);
            if (IsSection(text) && plat::EqualNoCase(Trim(text.substr(1, text.find(']') - 1)), section)) {
                return i;
            }
        }
        return lines.size();
    }

    size_t FindKey(size_t section, const char* key) const {
        for (size_t i = section + 1; i < lines.size() && !IsSection(lines[i]); ++i) {
            const std::string_view line = lines[i];
            const size_t equals = line.find('=');
            const bool isKey = equals != std::string_view::npos && Trim(line)[0] != ';';
            if (isKey && plat::EqualNoCase(Trim(line.substr(0, equals)), key)) {
                return i;
            }
        }
        return lines.size();
    }

    std::string hostPath;
    bool isReadable;  // or new
    std::string_view mark;
    std::string lineEnd;
    std::vector<std::string> lines;
};

}  // namespace

DWORD GetPrivateProfileStringA(const char* section, const char* key, const char* fallback, char* buffer, DWORD size,
                               const char* file) {
    std::string value;
    if (size == 0) {
        return 0;
    }
    if (plat::Fault("GetPrivateProfileStringA") || !IniFile(file).Read(section, key, value)) {
        value = fallback ? fallback : "";
    }
    const size_t length = value.copy(buffer, size - 1);
    buffer[length] = 0;
    return static_cast<DWORD>(length);
}

UINT GetPrivateProfileIntA(const char* section, const char* key, INT fallback, const char* file) {
    std::string value;
    if (plat::Fault("GetPrivateProfileIntA") || !IniFile(file).Read(section, key, value)) {
        return static_cast<UINT>(fallback);
    }
    return static_cast<UINT>(strtol(value.c_str(), nullptr, 10));
}

BOOL WritePrivateProfileStringA(const char* section, const char* key, const char* text, const char* file) {
    if (plat::Fault("WritePrivateProfileStringA")) {
        return FALSE;
    }
    if (!section || !key || (text && strpbrk(text, "\r\n"))) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    IniFile ini(file);
    ini.Set(section, key, text);
    return ini.Save();
}
