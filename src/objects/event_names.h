// The event file (SCRIPT_EVENTS): the names by which automata, programs and scripts call the events.
//
//     SCRIPT_EVENTS
//     EVENT 1 "forward"
#pragma once

#include "entities/auto_events.h"

class CNodeList;

// Appends a node for each event: its name, and its code as the id. A missing file is a warning; so is a bad line, which
// is passed over.
void ReadEventNames(const char* path, CNodeList& names);
