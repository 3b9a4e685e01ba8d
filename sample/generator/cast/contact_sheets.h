// Pictures of the cast for whoever works on it.
#pragma once

#include "sample/generator/cast/workshop/studio.h"

// From the front, half turned, from the side and from behind; of a person also the face.
std::vector<CCanvas> PaintViews(const Sitter& sitter);
// Ten moments from the first to the last. The eye goes along with the root.
std::vector<CCanvas> PaintMove(const Sitter& sitter, const Move& move);
