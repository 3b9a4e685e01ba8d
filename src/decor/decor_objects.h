// What the decor script wants to stand in an area. The object manager makes entities of these records.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct DecorRecord {
    int32_t id = 0;
    std::string name;    // of an entry in the entity database
    int32_t box = 0;     // the position box that it stands on
    int32_t module = 0;  // the one that has the box
};

struct DecorObjectRecord : DecorRecord {
    bool enabled = true;
};

// An object of the active layer: the life in the background, which is not always there.
struct LayerObjectRecord : DecorRecord {
    std::string program;  // the automaton program that drives it, or empty
};

struct DoorState {
    bool open = false;
    bool locked = false;
};

struct DoorRecord : DecorRecord, DoorState {
    int32_t trigger = 0;  // the game trigger from which it is opened
};

struct DecorObjects {
    std::vector<DecorObjectRecord> fixed;  // drawn into the panoramas
    std::vector<DecorObjectRecord> decor;
    std::vector<LayerObjectRecord> layer;
    std::vector<DoorRecord> doors;
};
