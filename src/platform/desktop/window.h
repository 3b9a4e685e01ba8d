// The windows as the display and the host see them.
#pragma once

#include <string>

#include "platform/user.h"

namespace plat {

// The window that the player sees: the last one shown. Null when there is none.
HWND ShownWindow();
const std::string& WindowTitle(HWND window);

void PostToWindow(UINT message, WPARAM wParam, LPARAM lParam);
// The application came to the front or left it. The window hears of it when that is news.
void SetActive(bool active);
bool IsActive();
void RequestPaint();

}  // namespace plat
