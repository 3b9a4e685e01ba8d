// What is played: the tune of the home screen, the films' music and the small sounds of the interface.
#pragma once

#include <string>
#include <vector>

#include "sample/generator/music/mix.h"

CMix PlayHomeTune();
CMix PlayStoneLogo(float seconds);
CMix PlayBellLogo(float seconds);

struct Sound {
    std::string name;
    CMix mix;
    float peak;
};
std::vector<Sound> PlayInterfaceSounds();
