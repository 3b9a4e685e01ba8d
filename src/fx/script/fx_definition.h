// What an ".eff" file says. After two words that mean nothing comes the kind, and then its lines:
//
//     EFFET : PERSO                          EFFET : AUTONOME
//     script [sound [volume [loop]]]         model instance script [nozbuffer] [frame [sound [volume [loop]]]]
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class CFXLexer;

struct FXSoundDef {
    std::string name = {};  // empty: none
    int32_t volume = 100;
    bool loops = false;
};

// Changes the look of a character's own meshes.
struct FXCharacterLine {
    std::string script;
    FXSoundDef sound = {};
};

// One object of an effect that stands free in the scene.
struct FXElement {
    std::string model;
    std::string instance;  // by this name the scripts of the elements before it start it
    std::string script;
    bool depthTest = true;
    std::string frame = {};  // of the entity that it is launched on, unless the launch names one
    FXSoundDef sound = {};
};

// At most one of the two is there.
struct FXDefinition {
    std::optional<FXCharacterLine> character;
    std::vector<FXElement> elements;
};

FXDefinition ReadFXDefinition(CFXLexer& lexer);
