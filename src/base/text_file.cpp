#include "base/text_file.h"

#include <cstring>
#include <memory>
#include <string_view>

#include "base/win_file.h"

namespace {

constexpr uint8_t kWideMark[] = {0xFF, 0xFE};

}  // namespace

CTextFile::CTextFile(const char* path) : path(NewText(path)) {}

CTextFile::~CTextFile() {
    delete[] path;
    delete[] text;
}

bool CTextFile::Open(const char* newPath) {
    if (newPath) {
        delete[] std::exchange(path, NewText(newPath));
    }
    CWinFile file;
    if (!path || !file.Open(path, CWinFile::kReadShared)) {
        return false;
    }
    uint32_t size = 0;
    file.GetSize(size);
    uint8_t mark[sizeof(kWideMark)] = {};
    const bool wide =
        size >= sizeof(mark) && file.Read(mark, sizeof(mark)) && !std::memcmp(mark, kWideMark, sizeof(mark));
    if (wide) {
        size -= sizeof(mark);
    }
    uint32_t start = 0;
    if (!file.Seek(wide ? sizeof(mark) : 0, 0, start)) {
        return false;
    }
    // The last character of a UTF-16 file may be cut in half: the terminator stands behind the whole of it.
    auto loaded = std::make_unique<char[]>(size_t{size} + 4);
    if (!file.Read(loaded.get(), size)) {
        return false;
    }
    delete[] text;
    text = loaded.release();
    isWide = wide;
    length = wide ? size / 2 : size;
    position = 0;
    lineCounter = 0;
    return true;
}

template <typename Char>
bool CTextFile::NextLine(std::basic_string<Char>& line) {
    using View = std::basic_string_view<Char>;
    static constexpr Char kComment[] = {'/', '/'};
    if (isWide != (sizeof(Char) == 2)) {
        return false;
    }
    const View all(reinterpret_cast<const Char*>(text), length);
    for (size_t next = position; next < all.size();) {
        const size_t end = std::min(all.find('\n', next), all.size());
        View found = all.substr(next, end - next);
        found = TrimmedLeft(found.substr(0, found.find(Char{})));
        found = TrimmedRight(found.substr(0, found.find(kComment, 0, std::size(kComment))));
        next = end + 1;
        ++lineCounter;
        if (!found.empty()) {
            position = static_cast<uint32_t>(std::min(next, all.size()));
            line = found;
            return true;
        }
    }
    return false;
}

bool CTextFile::ReadLine(std::string& line) {
    return NextLine(line);
}

bool CTextFile::ReadLineW(std::u16string& line) {
    return NextLine(line);
}

bool CTextFile::ReadLine(char* buffer, int32_t size) {
    std::string line;
    if (!NextLine(line)) {
        return false;
    }
    CopyText<char>(line, buffer, size);
    return true;
}

bool CTextFile::ReadLineW(char16_t* buffer, int32_t size) {
    std::u16string line;
    if (!NextLine(line)) {
        return false;
    }
    CopyText<char16_t>(line, buffer, size);
    return true;
}
