#include "raster/setup/row_case_setup.h"

namespace {

// The MMX rules in single precision.
struct K63dRules {
    using Real = float;
    static int32_t Truncate(float value) { return TruncateSaturating(value); }
    static bool IsGreater(float a, float b) { return IsGreaterByBits(a, b); }
    static bool UpperIsLeft(const EdgeRecord& whole, const EdgeRecord& upper) {
        return IsGreater(whole.dXdy, upper.dXdy);
    }
    static bool LowerIsLeft(const EdgeRecord& whole, const EdgeRecord& lower) { return IsGreater(whole.X, lower.X); }
};

}  // namespace

SetupPair K63dSetup(uint32_t mode) {
    return RowCasePair<K63dRules>(mode);
}
