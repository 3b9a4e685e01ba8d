// The words of effect definitions (".eff") and effect scripts (".ses"). A "!" comments out the rest of its line.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

enum class FXToken {
    kMapping,
    kTransparency,
    kPalette,
    kParticles,
    kMain,
    kLoop,
    kParallel,
    kFrame,
    kOpenBrace,
    kCloseBrace,
    kOpen,
    kClose,
    kEquals,
    kColon,
    kSemicolon,
    kComma,
    kNumber,  // digits only
    kIdentifier,
    kEnd,
};

class CFXLexer {
public:
    // Stands on the first token.
    explicit CFXLexer(std::string source);
    // Nothing when the file cannot be read.
    static std::optional<CFXLexer> Load(const std::string& path);

    // A token of no known kind changes only the text.
    void Next();
    // These go on to the next token.
    bool Accept(FXToken wanted);  // only when it is that kind
    std::optional<int32_t> AcceptNumber();
    std::string TakeText();

    FXToken kind = FXToken::kIdentifier;
    std::string text;
    int32_t line = 1;

private:
    void SkipBlanks();
    void ReadText();
    char Peek() const { return position < source.size() ? source[position] : '\0'; }

    std::string source;
    size_t position = 0;
};
