// The items of the sections EVENTS, COMBATS and CTR. An item is a keyword and a block of parameters, one a line; some
// parameters are blocks themselves. The tables of item_reader.cpp say what each item takes.
//
//     PICK
//     {
//       ID    1
//       ITEM  (_LOAF, _OBJECTS)
//     }
#pragma once

class CScriptLines;
struct ScriptRecords;

// Each adds what stands before SECTION END.
void ParseEvents(CScriptLines& lines, ScriptRecords& records);
void ParseCombats(CScriptLines& lines, ScriptRecords& records);
void ParseCtrSection(CScriptLines& lines, ScriptRecords& records);
