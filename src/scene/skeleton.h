// The bones of a character, in the order that its meshes and animations count them.
#pragma once

#include <string>
#include <vector>

class CFrame;

struct Bone {
    std::string Name;
    CFrame* Frame;  // owned by the model's node
};

using Skeleton = std::vector<Bone>;
