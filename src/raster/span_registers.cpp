#include "raster/span_registers.h"

SpanRegisters g_Raster;
