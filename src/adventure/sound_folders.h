// Where the samples of scripts and combats lie.
#pragma once

#include "base/str.h"

struct SoundFolders {
    CStr installed;  // searched first
    CStr data;
};
