// Which DirectX release the machine has.
#pragma once

#include <cstdint>

// Found once, before the program's entry.
extern uint32_t g_DirectXVersion;  // 0x600 is DirectX 6, 0x601 is 6.1; 0 is none
extern int32_t g_DirectXPlatform;  // 0 unknown, 1 the Windows 95 family, 2 the Windows NT family

void GetDirectXVersion(uint32_t& version, int32_t& platform);
