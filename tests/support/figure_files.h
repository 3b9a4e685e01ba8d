// An objects folder with the least that walks, is held and opens:
//
//     WriteFigureFiles(sandbox, "Objets/");
//
//     Entite.cfg, Events.cfg   the entries below; a name for each code of AutoEvent
//     Mesh/walker, cup, crate, door; Texture/cloth; Anim/...; Auto/player, partner, door
//
// Models need g_ScreenPixelFormat for their textures: open a display, or set it.
#pragma once

#include <cstdint>
#include <string>

namespace plat::test {
class Sandbox;
}

namespace figure {

// PERSO. Walkers are 1.8 m high and 0.5 wide, with a radius of 0.3, and have the bones "_REPERE", "BASSIN" (0.9 m up),
// "torse", "mainD" and "mainG". Both automata serve every event and state that the engine knows.
constexpr int32_t kHero = 1;      // "hero": the automaton "player"
constexpr int32_t kPartner = 2;   // "partner": the automaton "partner", which adds "aauto 1"; his alter ego is kMasked
constexpr int32_t kStranger = 3;  // "stranger": like the partner
constexpr int32_t kMasked = 4;    // "masked"
// OBJET
constexpr int32_t kCup = 10;    // "cup": 0.1 m each way, no obstacle
constexpr int32_t kCrate = 11;  // "crate": 1 m each way about its place, an obstacle
constexpr int32_t kDoor = 12;   // "door": unturned, its leaf reaches 1 m along +x and swings towards +z
// MODELE, for further entries
constexpr int32_t kWalkerModel = 1;
constexpr int32_t kCupModel = 2;

// Each state but "pause" takes this long: a step, the swing of a door, "pause - pick 0" and again "pick 0 - pause".
constexpr double kStateSeconds = 0.5;
constexpr float kWalkSpeed = 1.2f;  // metres a second; backwards half of it, running twice
constexpr float kTurnSpeed = 180;   // degrees a second, standing; walking 120

}  // namespace figure

// `folder` is empty or ends with '/'. `moreSections` are appended to the database: a section may come twice.
void WriteFigureFiles(const plat::test::Sandbox& sandbox, const std::string& folder,
                      const std::string& moreSections = "");

// A walker's animation of that many frames after its first, in which it goes `stride` metres ahead.
std::string WalkerAnimationFile(int lastFrame, float stride);
