#include "raster/setup/row_case_setup.h"

namespace {

// Floats are compared as such, and edges by their slopes.
struct Pentium2Rules : Arithmetic<Build::kMmx> {
    static bool IsGreater(float a, float b) { return a > b; }
    static bool UpperIsLeft(const EdgeRecord& whole, const EdgeRecord& upper) { return !(whole.dXdy < upper.dXdy); }
    static bool LowerIsLeft(const EdgeRecord& whole, const EdgeRecord& lower) { return lower.dXdy > whole.dXdy; }
};

}  // namespace

SetupPair Pentium2Setup(uint32_t mode) {
    return RowCasePair<Pentium2Rules>(mode);
}
