// Turns the statements of a script into nodes that can run: names are looked up and externals are bound, once.
#pragma once

#include "adventure/adventure_types.h"
#include "script/runtime/nodes.h"

class CDeclarations;
struct ScriptRecords;

// The LOOP and the controllers of a header are left out. An error ends the program, after a warning that names `path`
// and the statement's line.
ScriptCode CompileScript(const ScriptRecords& records, const CDeclarations& names, Scope scope, const char* path);
