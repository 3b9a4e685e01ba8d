// Who looks at what.
#pragma once

#include <cstdint>

class CEntiteBase;

// Whether `seen` lies within that many degrees of where `viewer` faces, whatever their heights.
bool IsInView(const CEntiteBase& viewer, const CEntiteBase& seen, int32_t degrees);
