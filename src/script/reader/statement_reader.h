// The statements of a narrative script, one a line:
//
//     #OBJ.SHOW(_MILLER)                          an external command
//     SET $a, 1                                   also ADD, SUB, MUL, DIV; a number, _constant, $variable or @value()
//     FIGHT list, combat    RUN controller    ENDC    OVER ending
//     IF [NOT] $a = 1 & @TIM.VALUE(1) > 500       a body follows, up to a line that begins with "}"
//     ONEVENT event [PERM]    ONDIALOG dialogue STAND option [PERM]    ONFIGHT combat [PERM]       the same
//     SYNCTIME 2                                  and the other waits: only directly in a controller's program
#pragma once

#include "script/reader/records.h"

class CScriptLines;

// Adds what stands before SECTION END.
void ParseStatementSection(CScriptLines& lines, ScriptStatements& statements);
// The body behind PROG.
ScriptStatements ParseProgram(CScriptLines& lines);
