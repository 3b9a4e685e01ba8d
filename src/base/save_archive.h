// A saved game: one text file of sections, blocks and keyed lines, with a picture beside it.
//
// A new save is written beside the old one and takes its place in Close, when all of it is on the disk. Until then, and
// after any failure, the old save stays as it was.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "base/str.h"
#include "base/system.h"
#include "base/text_file.h"
#include "base/value.h"
#include "base/win_file.h"

class CImage;

struct SaveHeader : DateTime {  // the UTC time of the save
    static constexpr uint32_t kAutomaticSlot = 8888;

    uint32_t version = 0;
    uint32_t user = 0;
    uint32_t slot = 0;
    uint32_t side = 0;
    uint32_t quest = 0;
    uint32_t chapter = 0;
    CStr dateText;  // the same time as the player's clock shows it
    CStr timeText;
};

extern CWinFile g_SaveWriterFile;
extern CStr g_SaveWriterPath;
extern bool g_SaveWriterOpen;
extern int32_t g_SaveIndent;

extern CStr g_SaveReaderPath;                    // the archive last named by Exists or OpenRead
extern std::unique_ptr<CTextFile> g_SaveReader;  // open, or null; whoever ends a restore resets it
extern std::shared_ptr<CImage> g_SavePicture;    // of the named archive, or null
extern SaveHeader g_SaveHeader;                  // filled by OpenRead

class CSaveArchive {
public:
    static CStr PathOf(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic);

    // --- Writing. Each answers whether all went well so far; Close says so for the whole save.

    // Begins a save, still without a picture. The side letter is 'C', 'P', 'c' or 'p'.
    static bool OpenArchive(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic);
    // Where the new picture is written while the archive is open. Close takes a file it finds there as whole: delete it
    // when writing it failed. Without one the save has no picture.
    static CStr NewPicturePath();

    static bool WriteSection(const char* name);
    static bool BeginBlock();
    static bool EndBlock();
    static bool WriteUInt(const char* key, uint32_t value);
    static bool WriteUInt2(const char* key, uint32_t a, uint32_t b);
    static bool WriteUInt3(const char* key, uint32_t a, uint32_t b, uint32_t c);
    static bool WriteInt(const char* key, int32_t value);
    static bool WriteInt3(const char* key, int32_t a, int32_t b, int32_t c);
    static bool WriteInt4(const char* key, int32_t a, int32_t b, int32_t c, int32_t d);
    static bool WriteBool(const char* key, bool value);
    static bool WriteString(const char* key, const char* text);
    static bool WriteUIntBool(const char* key, uint32_t value, bool flag);
    static bool WriteUIntString(const char* key, uint32_t value, const char* text);

    // Puts the new save in the old one's place. False when anything failed since it was opened: the old one stays.
    static bool Close();
    // Gives an unfinished save up.
    static void CloseIfOpen();
    // The system's code for what failed first in the save last opened; 0 when that is unknown.
    static uint32_t GetError();

    // --- Reading.

    static bool Exists(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic);
    // Loads the archive and fills g_SaveHeader. The reader is left in the section "Int".
    static bool OpenRead(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic);
    static CStr PicturePath();  // beside g_SaveReaderPath
    static bool CheckMagic();

    // Goes behind the line "[name]", searching from the start or from here.
    static bool SeekSection(const char* name, bool continueHere);
    // Keys are found in any order among the lines from here to the block's first nested block. The reader stays.
    static bool FindKey(const char* key, std::string& valueText);
    // Nothing when the key is missing or its values do not fit the letters (see ParseValues).
    static std::optional<CValues> ReadKey(const char* key, const char* letters);
    // A key with one value. On failure `value` stays as it is.
    static bool ReadUInt(const char* key, uint32_t& value);
    static bool ReadUInt(const char* key, int32_t& value);  // an id that was written by WriteUInt
    static bool ReadInt(const char* key, int32_t& value);
    static bool ReadBool(const char* key, bool& value);
    static bool ReadString(const char* key, CStr& value);
    // Calls read(class) inside each block from here to the end of the enclosing block or section, and then goes behind
    // that block, however much of it was read. The reader is left before the enclosing block's end. False when a block
    // is cut off or has no class, or as soon as `read` says false.
    static bool ForEachBlock(const std::function<bool(const CStr& className)>& read);
    // With bare values, which the caller frees with FreeValues.
    static bool ReadKey(const char* key, const char* letters, Value* values, int& count);
    static bool ReadSectionKey(const char* section, const char* key, const char* letters, Value* values, int& count);
    // The next key of the block, nested blocks passed over. `end` is set at the block's end.
    static bool ReadNextKey(CStr& key, CStr& valueText, bool& end);
    // Goes behind the end of the block the reader is in.
    static bool SkipBlock();
    // Calls read() inside the next block, which must be of that class, and then goes behind it.
    static bool ReadBlock(const char* className, const std::function<bool()>& read);
    // Goes into the next block and reads its class and, when wanted, its id.
    static bool NextBlock(bool wantId, CStr& className, uint32_t& id);

    // One value a letter: 'u' unsigned, 'd' signed, 'b' true or false, 's' a text in double quotes. All slots are set,
    // also on failure; `count` says how many were read. Texts are freed with FreeValues.
    static bool ParseValues(const char* valueText, const char* letters, Value* values, int& count);
    static std::optional<CValues> ParseValues(const char* valueText, const char* letters);
    static void FreeValues(Value* values, const char* letters);
    static bool SplitKeyValue(const char* line, CStr& key, CStr& valueText);

    static void PushPosition();
    static void PopPosition();

private:
    static bool IsSide(char side);
    static CStr UserFolder(const char* saveFolder, uint32_t user);
    static CStr FileName(uint32_t slot, char side, bool automatic);
    static CStr PictureOf(const CStr& archivePath);
    static bool ReadHeader(bool automatic);
};
