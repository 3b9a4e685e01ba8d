// Brings the framework's keyboard and mouse to the game tasks, from the highest priority down until one takes the
// event.
#pragma once

#include <cstdint>

#include "platform/types.h"

// Installs the framework's input callbacks. `speed`: screen pixels for one step of the mouse.
void InstallInputCallbacks(float speed);

POINT GetMousePosition();
uint32_t GetModifiers();  // without the mouse buttons

enum InputType : uint32_t { kInputKey = 1, kInputLeftButton, kInputRightButton, kInputMiddleButton, kInputMouseMove };
enum InputSub : uint32_t { kInputRelease = 1, kInputPress = 2 };

// a, b, c: key index, character, modifiers; or x, y, modifiers. True when a task took the event, or when it is dropped.
bool DispatchInput(uint32_t type, uint32_t sub, int32_t a, int32_t b, uint32_t c);
