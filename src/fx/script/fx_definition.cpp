#include "fx/script/fx_definition.h"

#include "base/str.h"
#include "fx/script/fx_lexer.h"

namespace {

FXSoundDef ReadSound(CFXLexer& lexer) {
    FXSoundDef sound{lexer.TakeText()};
    sound.volume = lexer.AcceptNumber().value_or(sound.volume);
    sound.loops = lexer.AcceptNumber() == 1;
    return sound;
}

FXCharacterLine ReadCharacterLine(CFXLexer& lexer) {
    const int32_t line = lexer.line;
    FXCharacterLine character{lexer.TakeText()};
    if (lexer.kind == FXToken::kIdentifier && lexer.line == line) {
        character.sound = ReadSound(lexer);
    }
    return character;
}

FXElement ReadElement(CFXLexer& lexer) {
    const int32_t line = lexer.line;
    FXElement element{lexer.TakeText(), lexer.TakeText(), lexer.TakeText()};
    while (lexer.kind == FXToken::kIdentifier && lexer.line == line) {
        if (EqualIgnoringCase(lexer.text, "nozbuffer")) {
            element.depthTest = false;
            lexer.Next();
        } else if (element.frame.empty()) {
            element.frame = lexer.TakeText();
        } else {
            element.sound = ReadSound(lexer);
        }
    }
    return element;
}

}  // namespace

FXDefinition ReadFXDefinition(CFXLexer& lexer) {
    lexer.Next();
    lexer.Next();
    const std::string kind = lexer.TakeText();
    FXDefinition definition;
    while (lexer.kind != FXToken::kEnd) {
        if (EqualIgnoringCase(kind, "PERSO")) {
            definition.character = ReadCharacterLine(lexer);
        } else if (EqualIgnoringCase(kind, "AUTONOME")) {
            definition.elements.push_back(ReadElement(lexer));
        } else {
            break;
        }
    }
    return definition;
}
