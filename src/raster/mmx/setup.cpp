#include "raster/setup/row_case_setup.h"

SetupPair MmxSetup(uint32_t mode) {
    return RowCasePair<RulesByBits<Build::kMmx>>(mode);
}
