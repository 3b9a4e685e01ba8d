// The looks of the two sides: stone, moss and knotwork for the celte; oak, brass and stained glass for the paladin.
#pragma once

#include "sample/generator/carving/carving.h"
#include "sample/generator/carving/signs.h"

struct SideLook {
    const char* letter;  // begins the names of its sprites
    const Stuff& ground;
    const Stuff& trim;
    CVector3 hollow;  // the floor of what is sunk into the ground
    CVector3 shine;   // of what is chosen, or under the pointer
    // Fills an upright niche.
    void (*adorn)(CCarving& carving, Point2 corner, Point2 size);
    // A band between two circles.
    void (*encircle)(CCarving& carving, Point2 centre, float inner, float outer);
};

extern const SideLook kCelteLook, kPaladinLook;

enum class ButtonState { kNormal, kPressed, kDisabled };

// A round button, `side` wide. `shine` goes from 0 to 1.
CCanvas Roundel(const SideLook& look, int side, Sign sign, ButtonState state = ButtonState::kNormal, float shine = 0);
// Adds NAME, NAMEp for pressed and NAMEd for disabled.
void AddButton(Masters& masters, const std::string& name, const std::function<CCanvas(ButtonState)>& paint);
