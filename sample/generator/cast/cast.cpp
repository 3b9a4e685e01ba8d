#include "sample/generator/cast/cast.h"

#include <algorithm>
#include <stdexcept>

#include "sample/generator/cast/people/moves.h"
#include "sample/generator/cast/people/people.h"
#include "sample/generator/cast/things/birds.h"
#include "sample/generator/cast/things/things.h"

namespace {

constexpr int kLarge = 256;
constexpr int kSmall = 128;

constexpr CastMember kCast[] = {
    {"wennet", Wennet, kLarge, PeopleMoves},
    {"osk", Osk, kLarge},
    {"ebbrit", Ebbrit, kLarge},
    {"corm", Corm, kLarge},
    {"marrel", Marrel, kLarge},
    {"tavi", [] { return Tavi(); }, kLarge},
    {"nib", Nib, kLarge},
    {"dunnic", Dunnic, kLarge},
    {"scarecrow", Scarecrow, kLarge},
    {"goose", Goose, kSmall, GooseMoves},
    {"heron", Heron, kSmall, HeronMoves},
    {"door", Door, kLarge, DoorMoves},
    {"chapel_door", ChapelDoor, kLarge},
    {"rug", Rug, kLarge, RugMoves},
    {"boat", Boat, kLarge, BoatMoves},
    {"cradle", Cradle, kLarge, CradleMoves},
    {"rail", Rail, kSmall},
    {"bell", Bell, kLarge, BellMoves},
    {"lantern", LanternOnStool, kSmall},
    {"mask", MaskOnPost, kSmall},
    {"marker", PlainThing, 0},
    {"bead", Bead, kSmall},
    {"pebble", Pebble, kSmall},
    {"tuft", Tuft, kSmall},
    {"wool", Wool, kSmall},
    {"reeds", Reeds, kSmall},
    {"key", Key, kSmall},
    {"clapper", Clapper, kSmall, HungMoves},
    {"mitten", Mitten, kSmall},
    {"oatcake", Oatcake, kSmall},
    {"felt", Felt, kSmall},
    {"straw", Straw, kSmall},
    {"mug", Mug, kSmall},
    {"crook", Crook, kSmall},
    {"reed_thick", [] { return Reed(1.6f); }, kSmall},
    {"reed_middle", [] { return Reed(1.0f); }, kSmall},
    {"reed_thin", [] { return Reed(0.6f); }, kSmall},
    {"broom", Broom, kSmall},
    {"pillow", Pillow, kSmall},
    {"oil_can", OilCan, kSmall},
    {"saucepan", Saucepan, kSmall},
    {"hand_lantern", HandLantern, kSmall},
};

}  // namespace

std::span<const CastMember> Cast() {
    return kCast;
}

CModel CastModel(std::string_view name) {
    const auto* member = std::ranges::find(kCast, name, &CastMember::name);
    if (member == std::end(kCast)) {
        throw std::out_of_range("not in the cast: " + std::string(name));
    }
    return member->model();
}

Moves PeopleMoves() {
    Moves moves;
    for (const auto topic : {GaitMoves, GestureMoves, ChoreMoves, CombatMoves}) {
        std::ranges::move(topic(), std::back_inserter(moves));
    }
    return moves;
}
