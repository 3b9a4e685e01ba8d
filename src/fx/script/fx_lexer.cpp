#include "fx/script/fx_lexer.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "base/data_file.h"
#include "base/text_words.h"
#include "platform/crt.h"

namespace {

constexpr std::pair<const char*, FXToken> kFixedTokens[] = {{"MAPPING", FXToken::kMapping},
                                                            {"TRANSPARENCY", FXToken::kTransparency},
                                                            {"PALETTE", FXToken::kPalette},
                                                            {"PARTICLES", FXToken::kParticles},
                                                            {"main", FXToken::kMain},
                                                            {"loop", FXToken::kLoop},
                                                            {"parallelEffects", FXToken::kParallel},
                                                            {"Frame", FXToken::kFrame},
                                                            {"{", FXToken::kOpenBrace},
                                                            {"}", FXToken::kCloseBrace},
                                                            {"(", FXToken::kOpen},
                                                            {")", FXToken::kClose},
                                                            {"=", FXToken::kEquals},
                                                            {":", FXToken::kColon},
                                                            {";", FXToken::kSemicolon},
                                                            {",", FXToken::kComma}};

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

std::optional<FXToken> KindOf(const std::string& text) {
    for (const auto& [word, kind] : kFixedTokens) {
        if (EqualIgnoringCase(word, text)) {
            return kind;
        }
    }
    if (IsDigit(text[0])) {
        return FXToken::kNumber;
    }
    return IsLetter(text[0]) ? std::optional(FXToken::kIdentifier) : std::nullopt;
}

}  // namespace

CFXLexer::CFXLexer(std::string source) : source(std::move(source)) {
    Next();
}

std::optional<CFXLexer> CFXLexer::Load(const std::string& path) {
    std::vector<uint8_t> bytes;
    if (!ReadDataFile(path.c_str(), bytes)) {
        return std::nullopt;
    }
    const std::string source(bytes.begin(), bytes.end());
    return CFXLexer(source.substr(source.starts_with(plat::kUtf8Mark) ? plat::kUtf8Mark.size() : 0));
}

void CFXLexer::Next() {
    SkipBlanks();
    text.clear();
    if (Peek() == '\0') {
        kind = FXToken::kEnd;
        return;
    }
    ReadText();
    kind = KindOf(text).value_or(kind);
}

void CFXLexer::SkipBlanks() {
    for (bool inComment = false; Peek() != '\0'; ++position) {
        const char c = Peek();
        line += c == '\n';
        inComment = c == '!' || (inComment && c != '\n');
        if (!inComment && c != ' ' && c != '\t' && c != '\r' && c != '\n') {
            return;
        }
    }
}

void CFXLexer::ReadText() {
    const auto readWhile = [this](auto belongs) {
        for (; Peek() != '\0' && belongs(Peek()); ++position) {
            text += Peek();
        }
    };
    const char first = Peek();
    if (IsLetter(first) || first == '_') {
        readWhile([](char c) { return IsLetter(c) || IsDigit(c) || c == '_' || c == '-'; });
    } else if (IsDigit(first)) {
        readWhile(IsDigit);
    } else if (first == '\'') {
        ++position;
        readWhile([](char c) { return c != '\''; });
        position += Peek() == '\'';
    } else {
        text = source[position++];
    }
}

bool CFXLexer::Accept(FXToken wanted) {
    if (kind != wanted) {
        return false;
    }
    Next();
    return true;
}

std::optional<int32_t> CFXLexer::AcceptNumber() {
    if (kind != FXToken::kNumber) {
        return std::nullopt;
    }
    // What has wrapped to a negative number is too large for any use.
    return std::max(0, static_cast<int32_t>(DecimalValue(TakeText().c_str())));
}

std::string CFXLexer::TakeText() {
    std::string taken = std::move(text);
    Next();
    return taken;
}
