#include <cstring>

#include "base/save_archive.h"
#include "base/text_words.h"

CStr g_SaveReaderPath;
std::unique_ptr<CTextFile> g_SaveReader;
std::shared_ptr<CImage> g_SavePicture;
SaveHeader g_SaveHeader;

namespace {

bool NextLine(std::string& line) {
    return g_SaveReader && g_SaveReader->ReadLine(line);
}

bool IsKeyLine(const std::string& line) {
    return line[0] != '[' && line[0] != '{' && line[0] != '}';
}

// Reads the value at `text` and moves behind it. False when the letter does not accept what stands there.
bool ParseValue(char letter, const char*& text, Value& value) {
    const char* space = FindSpace(text);
    const char* end = space ? space : text + std::strlen(text);
    const std::string_view word(text, static_cast<size_t>(end - text));
    const bool isNumber = !word.empty() && word[0] >= '0' && word[0] <= '9';
    switch (letter) {
        case 'u':
        case 'd':
            if (!isNumber && !(letter == 'd' && word.starts_with('-'))) {
                return false;
            }
            value.u = DecimalValue(text);
            text = end;
            return true;
        case 'b':
            if (word != "true" && word != "false") {
                return false;
            }
            value.u = word == "true";
            text = end;
            return true;
        case 's':
            value.s = TakeQuoted(text);
            return value.s != nullptr;
        default:
            return false;
    }
}

// `get` picks the value from the key's line.
template <class Target, class Get>
bool ReadOne(const char* key, const char* letter, Target& value, Get get) {
    const std::optional<CValues> values = CSaveArchive::ReadKey(key, letter);
    if (values) {
        value = ((*values).*get)(0);
    }
    return values.has_value();
}

// Goes behind the next "{". False, with the reader before it, at the end of the enclosing block or section.
bool EnterNextBlock() {
    std::string line;
    for (;;) {
        const uint32_t position = g_SaveReader->position;
        const uint32_t lineCounter = g_SaveReader->lineCounter;
        if (!NextLine(line) || line[0] == '[' || line[0] == '}') {
            g_SaveReader->position = position;
            g_SaveReader->lineCounter = lineCounter;
            return false;
        }
        if (line[0] == '{') {
            return true;
        }
    }
}

}  // namespace

CStr CSaveArchive::PicturePath() {
    return PictureOf(g_SaveReaderPath);
}

bool CSaveArchive::Exists(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic) {
    if (!IsSide(side)) {
        return false;
    }
    g_SaveReaderPath = UserFolder(saveFolder, user);
    if (!FileExists(g_SaveReaderPath.text)) {
        return false;
    }
    g_SaveReaderPath += FileName(slot, side, automatic);
    return FileExists(g_SaveReaderPath.text);
}

bool CSaveArchive::OpenRead(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic) {
    if (!IsSide(side)) {
        return false;
    }
    g_SaveReader.reset();
    g_SavePicture.reset();
    if (!Exists(saveFolder, user, slot, side, automatic)) {
        return false;
    }
    g_SaveReader = std::make_unique<CTextFile>();
    if (g_SaveReader->Open(g_SaveReaderPath.text) && CheckMagic() && ReadHeader(automatic)) {
        return true;
    }
    g_SaveReader.reset();
    return false;
}

bool CSaveArchive::ReadHeader(bool automatic) {
    SaveHeader header;
    header.slot = SaveHeader::kAutomaticSlot;
    Value utc[7];
    int count;
    if (!SeekSection("HEAD", false) || !ReadUInt("VERSION", header.version) || !ReadUInt("USER", header.user) ||
        !(automatic || ReadUInt("SLOT", header.slot)) || !ReadKey("UTC", "uuuuuuu", utc, count)) {
        return false;
    }
    static_cast<DateTime&>(header) = {utc[0].u, utc[1].u, utc[2].u, utc[3].u, utc[4].u, utc[5].u, utc[6].u};
    char buffer[64];
    FormatLocalDate(header, buffer, sizeof(buffer));
    header.dateText = buffer;
    FormatLocalTime(header, buffer, sizeof(buffer));
    header.timeText = buffer;

    if (!SeekSection("Int", false) || !ReadUInt("Side", header.side) || !ReadUInt("Quest", header.quest) ||
        !ReadUInt("Chapt", header.chapter)) {
        return false;
    }
    g_SaveHeader = header;
    return true;
}

bool CSaveArchive::CheckMagic() {
    std::string line;
    return NextLine(line) && line.starts_with("TOC_ARC_FILE");
}

bool CSaveArchive::SeekSection(const char* name, bool continueHere) {
    if (g_SaveReader && !continueHere) {
        g_SaveReader->position = 0;
        g_SaveReader->lineCounter = 0;
    }
    std::string line;
    while (NextLine(line)) {
        const size_t end = line.find(']');
        if (line[0] == '[' && end != std::string::npos && line.compare(1, end - 1, name) == 0) {
            return true;
        }
    }
    return false;
}

bool CSaveArchive::FindKey(const char* key, std::string& valueText) {
    PushPosition();
    bool found = false;
    std::string line;
    CStr lineKey;
    CStr lineValue;
    while (!found && NextLine(line) && IsKeyLine(line)) {
        found = SplitKeyValue(line.c_str(), lineKey, lineValue) && lineKey == key;
    }
    PopPosition();
    if (found) {
        valueText = lineValue.text;
    }
    return found;
}

bool CSaveArchive::ReadKey(const char* key, const char* letters, Value* values, int& count) {
    std::string valueText;  // stays empty without the key, which clears the values
    const bool found = FindKey(key, valueText);
    return ParseValues(valueText.c_str(), letters, values, count) && found;
}

std::optional<CValues> CSaveArchive::ReadKey(const char* key, const char* letters) {
    std::string valueText;
    return FindKey(key, valueText) ? ParseValues(valueText.c_str(), letters) : std::nullopt;
}

bool CSaveArchive::ReadUInt(const char* key, uint32_t& value) {
    return ReadOne(key, "u", value, &CValues::UInt);
}

bool CSaveArchive::ReadUInt(const char* key, int32_t& value) {
    return ReadOne(key, "u", value, &CValues::Int);
}

bool CSaveArchive::ReadInt(const char* key, int32_t& value) {
    return ReadOne(key, "d", value, &CValues::Int);
}

bool CSaveArchive::ReadBool(const char* key, bool& value) {
    return ReadOne(key, "b", value, &CValues::Bool);
}

bool CSaveArchive::ReadString(const char* key, CStr& value) {
    return ReadOne(key, "s", value, &CValues::Text);
}

bool CSaveArchive::ForEachBlock(const std::function<bool(const CStr& className)>& read) {
    if (!g_SaveReader) {
        return false;
    }
    while (EnterNextBlock()) {
        CStr className;
        PushPosition();
        const bool wasRead = ReadString("Class", className) && read(className);
        PopPosition();
        if (!wasRead || !SkipBlock()) {
            return false;
        }
    }
    return true;
}

bool CSaveArchive::ReadBlock(const char* className, const std::function<bool()>& read) {
    CStr found;
    uint32_t unusedId = 0;
    if (!NextBlock(false, found, unusedId) || found != className) {
        return false;
    }
    PushPosition();
    const bool wasRead = read();
    PopPosition();
    return wasRead && SkipBlock();
}

bool CSaveArchive::ReadSectionKey(const char* section, const char* key, const char* letters, Value* values,
                                  int& count) {
    const bool found = SeekSection(section, false);
    return ReadKey(key, letters, values, count) && found;
}

bool CSaveArchive::ReadNextKey(CStr& key, CStr& valueText, bool& end) {
    std::string line;
    end = false;
    while (NextLine(line) && line[0] != '[') {
        if (line[0] == '}') {
            end = true;
            return true;
        }
        if (line[0] != '{') {
            return SplitKeyValue(line.c_str(), key, valueText);
        }
        if (!SkipBlock()) {
            return false;
        }
    }
    return false;
}

bool CSaveArchive::SkipBlock() {
    std::string line;
    for (int depth = 1; depth > 0;) {
        if (!NextLine(line) || line[0] == '[') {
            return false;
        }
        depth += line[0] == '{' ? 1 : line[0] == '}' ? -1 : 0;
    }
    return true;
}

bool CSaveArchive::NextBlock(bool wantId, CStr& className, uint32_t& id) {
    std::string line;
    do {
        if (!NextLine(line) || line[0] == '[' || line[0] == '}') {
            return false;
        }
    } while (line[0] != '{');

    return ReadString("Class", className) && (!wantId || ReadUInt("ID", id));
}

bool CSaveArchive::ParseValues(const char* valueText, const char* letters, Value* values, int& count) {
    for (size_t i = 0; letters[i]; ++i) {
        values[i].s = nullptr;
    }
    const char* rest = *valueText ? valueText : nullptr;
    for (count = 0; letters[count]; ++count) {
        if (!rest || !ParseValue(letters[count], rest, values[count])) {
            return false;
        }
        rest = SkipSpaces(rest);
    }
    return true;
}

std::optional<CValues> CSaveArchive::ParseValues(const char* valueText, const char* letters) {
    std::vector<Value> bare(std::strlen(letters));
    int count;
    std::optional<CValues> values;
    if (ParseValues(valueText, letters, bare.data(), count)) {
        values.emplace(bare.data(), letters);
    }
    FreeValues(bare.data(), letters);
    return values;
}

void CSaveArchive::FreeValues(Value* values, const char* letters) {
    for (; *letters; ++letters, ++values) {
        if (*letters == 's') {
            delete[] values->s;
        }
        values->s = nullptr;
    }
}

bool CSaveArchive::SplitKeyValue(const char* line, CStr& key, CStr& valueText) {
    const char* word = SkipSpaces(line);
    if (!word) {
        return false;
    }
    const char* space = FindSpace(word);
    const char* value = space ? SkipSpaces(space) : nullptr;
    key = space ? CStr(std::string_view(word, static_cast<size_t>(space - word))) : CStr(word);
    valueText = value;
    return true;
}

void CSaveArchive::PushPosition() {
    if (g_SaveReader) {
        g_SaveReader->positionStack.Insert(
            new CNode(static_cast<int32_t>(g_SaveReader->position), static_cast<int32_t>(g_SaveReader->lineCounter)));
    }
}

void CSaveArchive::PopPosition() {
    const std::unique_ptr<CNode> place(g_SaveReader ? g_SaveReader->positionStack.PopBack() : nullptr);
    if (place) {
        g_SaveReader->position = static_cast<uint32_t>(place->id);
        g_SaveReader->lineCounter = static_cast<uint32_t>(place->key);
    }
}
