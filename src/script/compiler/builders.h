// Turns the items of a script's EVENTS and COMBATS into objects of the engine, which live as long as the script is
// open. An item that the engine refuses, as one whose id is taken, is simply missing.
#pragma once

#include "adventure/adventure_types.h"

class CAEngine;
class CDeclarations;
struct ScriptRecords;

struct BuildContext {
    CAEngine& engine;
    const CDeclarations& names;
    Scope scope;
};

void BuildEvents(const BuildContext& context, const ScriptRecords& records);
void BuildDialogs(const BuildContext& context, const ScriptRecords& records);
void BuildFights(const BuildContext& context, const ScriptRecords& records);
