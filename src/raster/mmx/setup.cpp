#include "raster/setup/row_case_setup.h"

namespace {

// Floats are compared by their bits.
struct MmxRules {
    using Real = double;
    static int32_t Truncate(double value) { return TruncateIndefinite(value); }
    static bool IsGreater(float a, float b) { return IsGreaterByBits(a, b); }
    static bool UpperIsLeft(const EdgeRecord& whole, const EdgeRecord& upper) {
        return IsGreater(whole.dXdy, upper.dXdy);
    }
    static bool LowerIsLeft(const EdgeRecord& whole, const EdgeRecord& lower) { return IsGreater(whole.X, lower.X); }
};

}  // namespace

SetupPair MmxSetup(uint32_t mode) {
    return RowCasePair<MmxRules>(mode);
}
