#include "shell/interface_state.h"

int32_t g_InterfaceWidth = 0;
int32_t g_InterfaceHeight = 0;
CStr g_ResourceRoot;
TooltipState g_Tooltip;
