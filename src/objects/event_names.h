// The events that move automata from state to state. Automata and programs call them by the names of the event file;
// the engine sends them by code.
#pragma once

#include "entities/auto_events.h"

class CNodeList;

// Appends a node for each line `EVENT code "name"`. A missing file or a bad line is a warning, and false.
bool ReadEventNames(const char* path, CNodeList& names);
