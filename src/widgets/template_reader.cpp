#include "widgets/template_reader.h"

#include "base/text_words.h"

CTemplateReader::CTemplateReader(const char* path) : CTextFile(path) {
    Open();
}

CStr CTemplateReader::ReadString(bool skip) {
    if (skip) {
        ReadString();
    }
    CStr word;
    if (!rest) {
        endReached = !text || !ReadLine(line);
        if (endReached) {
            return word;
        }
        rest = line.c_str();
    }
    GetWord(rest, word, false);
    rest = NextWord(rest);
    return word;
}

int32_t CTemplateReader::ReadInt(bool skip) {
    return static_cast<int32_t>(DecimalValue(ReadString(skip).text));
}

bool CTemplateReader::ReadBool(bool skip) {
    const CStr word = ReadString(skip);
    return word == "1" || word == "True" || word == "Vrai";
}
