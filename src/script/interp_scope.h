#pragma once

#include "script/compiler/declarations.h"
#include "script/runtime/nodes.h"

// One open script: the game header, a quest header or a chapter.
struct CInterpScope {
    CDeclarations names;
    ScriptCode code;

    // The block "Scope": the values of the script's variables and what its handlers have done.
    void Save(ScriptState& state) const;
    // From the block that the reader is in. Variables that either the save or the script lacks are passed over.
    bool Restore(ScriptState& state);
};
