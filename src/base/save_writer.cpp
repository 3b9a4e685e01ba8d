#include "base/save_archive.h"
#include "platform/kernel.h"

CWinFile g_SaveWriterFile;
CStr g_SaveWriterPath;
bool g_SaveWriterOpen = false;
int32_t g_SaveIndent = 0;

namespace {

constexpr uint32_t kFormatVersion = 1;

// Any write failed since the archive was opened.
bool writeFailed = false;
uint32_t firstError = ERROR_SUCCESS;

bool Fail(uint32_t error) {
    firstError = firstError ? firstError : error;
    return false;
}

CStr DraftPath() {
    return g_SaveWriterPath + ".tmp";
}

bool Write(const std::string& text) {
    if (!g_SaveWriterOpen) {
        return false;
    }
    if (!g_SaveWriterFile.Write(text.data(), static_cast<uint32_t>(text.size()))) {
        writeFailed = true;
        return Fail(g_SaveWriterFile.lastError);
    }
    return true;
}

std::string Indent() {
    return std::string(static_cast<size_t>(std::max(g_SaveIndent, 0)), ' ');
}

bool WriteKey(const char* key, const std::string& valueText) {
    return Write(Indent() + key + "\t\t" + valueText + "\r\n");
}

bool MakeFolder(const CStr& path) {
    return FileExists(path.text) || CreateFolder(path.text) || Fail(GetLastError());
}

}  // namespace

bool CSaveArchive::OpenArchive(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic) {
    if (!IsSide(side)) {
        return false;
    }
    CloseIfOpen();
    firstError = ERROR_SUCCESS;

    CStr folder(saveFolder);
    if (folder.length > 0 && (folder.Right(1) == "\\" || folder.Right(1) == "/")) {
        folder = folder.Left(folder.length - 1);
    }
    const CStr userFolder = UserFolder(saveFolder, user);
    if (!MakeFolder(folder) || !MakeFolder(userFolder)) {
        return false;
    }
    g_SaveWriterPath = userFolder + FileName(slot, side, automatic);
    if (!g_SaveWriterFile.Open(DraftPath().text, CWinFile::kCreate)) {
        return Fail(g_SaveWriterFile.lastError);
    }
    g_SaveWriterOpen = true;
    writeFailed = false;
    DeleteFileA(NewPicturePath().text);  // left over from a program that ended too early

    const DateTime now = GetSystemDateTime();
    std::string header = "TOC_ARC_FILE\r\n\r\n[HEAD]\r\n\r\n";
    header += FormatText("    VERSION\t%u\r\n", kFormatVersion);
    header += FormatText("    UTC\t\t%u %u %u %u %u %u %u\r\n", now.dayOfWeek, now.day, now.month, now.year, now.hour,
                         now.minute, now.second);
    header += FormatText("    USER\t%u\r\n", user);
    if (!automatic) {
        header += FormatText("    SLOT\t%u\r\n", slot);
    }
    g_SaveIndent = 0;
    return Write(header);
}

CStr CSaveArchive::NewPicturePath() {
    return PictureOf(g_SaveWriterPath) + ".tmp";
}

bool CSaveArchive::WriteSection(const char* name) {
    g_SaveIndent = 4;
    return Write(FormatText("\r\n[%s]\r\n\r\n", name));
}

bool CSaveArchive::BeginBlock() {
    const bool written = Write("\r\n" + Indent() + "{\r\n");
    g_SaveIndent += 4;
    return written;
}

bool CSaveArchive::EndBlock() {
    g_SaveIndent -= 4;
    return Write(Indent() + "}\r\n");
}

bool CSaveArchive::WriteUInt(const char* key, uint32_t value) {
    return WriteKey(key, FormatText("%u", value));
}

bool CSaveArchive::WriteUInt2(const char* key, uint32_t a, uint32_t b) {
    return WriteKey(key, FormatText("%u %u", a, b));
}

bool CSaveArchive::WriteUInt3(const char* key, uint32_t a, uint32_t b, uint32_t c) {
    return WriteKey(key, FormatText("%u %u %u", a, b, c));
}

bool CSaveArchive::WriteInt(const char* key, int32_t value) {
    return WriteKey(key, FormatText("%d", value));
}

bool CSaveArchive::WriteInt3(const char* key, int32_t a, int32_t b, int32_t c) {
    return WriteKey(key, FormatText("%d %d %d", a, b, c));
}

bool CSaveArchive::WriteInt4(const char* key, int32_t a, int32_t b, int32_t c, int32_t d) {
    return WriteKey(key, FormatText("%d %d %d %d", a, b, c, d));
}

bool CSaveArchive::WriteBool(const char* key, bool value) {
    return WriteKey(key, value ? "true" : "false");
}

bool CSaveArchive::WriteString(const char* key, const char* text) {
    return WriteKey(key, FormatText("\"%s\"", text));
}

bool CSaveArchive::WriteUIntBool(const char* key, uint32_t value, bool flag) {
    return WriteKey(key, FormatText("%u %s", value, flag ? "true" : "false"));
}

bool CSaveArchive::WriteUIntString(const char* key, uint32_t value, const char* text) {
    return WriteKey(key, FormatText("%u \"%s\"", value, text));
}

bool CSaveArchive::Close() {
    if (!g_SaveWriterOpen) {
        return false;
    }
    const bool closed = g_SaveWriterFile.Close() || Fail(g_SaveWriterFile.lastError);
    g_SaveWriterOpen = false;
    if (!closed || writeFailed ||
        !(MoveFileExA(DraftPath().text, g_SaveWriterPath.text, MOVEFILE_REPLACE_EXISTING) || Fail(GetLastError()))) {
        DeleteFileA(DraftPath().text);
        DeleteFileA(NewPicturePath().text);
        return false;
    }
    // A save without its picture is whole; one with the picture of an older save is not.
    const CStr picture = PictureOf(g_SaveWriterPath);
    if (!MoveFileExA(NewPicturePath().text, picture.text, MOVEFILE_REPLACE_EXISTING)) {
        DeleteFileA(picture.text);
        DeleteFileA(NewPicturePath().text);
    }
    return true;
}

uint32_t CSaveArchive::GetError() {
    return firstError;
}

void CSaveArchive::CloseIfOpen() {
    if (g_SaveWriterOpen) {
        writeFailed = true;
        Close();
    }
}
