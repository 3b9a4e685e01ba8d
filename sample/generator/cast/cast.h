// Everybody and everything of sample/data/Objets/Entite.cfg, by the name of its mesh.
#pragma once

#include <span>
#include <string_view>

#include "sample/generator/cast/workshop/model.h"

struct CastMember {
    const char* name;
    CModel (*model)();
    int textureSide;
    Moves (*moves)() = nullptr;  // for its rig; those that the people share stand with Wennet
};

std::span<const CastMember> Cast();
// Throws std::out_of_range for a name that is not in the cast.
CModel CastModel(std::string_view name);

// Every move of the people's skeleton.
Moves PeopleMoves();
