#include "base/text_file.h"

#include <cstring>
#include <memory>
#include <string_view>

#include "base/win_file.h"
#include "platform/crt.h"

namespace {

constexpr std::string_view kWideMark = "\xFF\xFE";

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
    // The last character of a UTF-16 file may be cut in half: the terminator stands behind the whole of it.
    constexpr size_t kTerminator = 4;
    auto loaded = std::make_unique<char[]>(size + kTerminator);
    if (!file.Read(loaded.get(), size)) {
        return false;
    }
    const std::string_view content(loaded.get(), size);
    isWide = content.starts_with(kWideMark);
    isUtf8 = content.starts_with(plat::kUtf8Mark);
    const size_t mark = isWide ? kWideMark.size() : isUtf8 ? plat::kUtf8Mark.size() : 0;
    std::memmove(loaded.get(), loaded.get() + mark, size - mark + kTerminator);
    delete[] text;
    text = loaded.release();
    length = static_cast<uint32_t>(size - mark) / (isWide ? 2 : 1);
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
