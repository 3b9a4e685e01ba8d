#include "raster/setup/row_case_setup.h"

SetupPair K63dSetup(uint32_t mode) {
    return RowCasePair<RulesByBits<Build::kK63d>>(mode);
}
