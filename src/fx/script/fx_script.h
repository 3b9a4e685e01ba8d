// Reads a ".ses" file: parameter blocks, and the program that calls them.
//
//     MAPPING : anim flame { NumberOfTextures = 4  SizeX = 128  SizeY = 128  SizeTextureX = 64  SizeTextureY = 64
//                            Duree = 20 }
//     TRANSPARENCY : anim glow { Type = additive_variable  NbKeys = 2  Degree0 = 255,160,40  Degree30 = 80,40,10 }
//     main : parts fire, embers { parallelEffects { Frame 0 : { flame(15); } Frame 30 : { glow(30); } };
//                                 loop() flame(15); }
//
// The number of a call is its parameter's rate in frames a second; the last one in the file holds for all its calls.
// "x_name" starts another object of the same effect.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "fx/script/fx_program.h"

class CFXLexer;

enum class FXScriptKind { kCharacter, kObject };

struct FXMain {
    std::optional<std::vector<std::string>> parts;  // that it names
    std::optional<CFXProgram> program;              // none when it does not parse
};

// A parameter block that cannot work is left out, with a warning that names the script.
std::vector<FXMain> ReadFXScript(CFXLexer& lexer, FXScriptKind kind, const std::string& scriptName);
