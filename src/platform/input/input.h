// What the player does, from the host's events or from a test: one road for both. It feeds the DirectInput devices, the
// keyboard's text and the message queue.
#pragma once

#include <string>

#include "platform/dinput.h"
#include "platform/types.h"

namespace plat::input {

// Reads the host's events when the caller may: on the main thread.
void Pump();

// `character` as RecordKey takes it.
void KeyEvent(int dikCode, bool down, int character);
// The host's text for the key that was pressed last, in UTF-8.
void TextEvent(const std::string& text);
void MouseMotion(int dx, int dy, int wheel);
void MouseButton(int index, bool down);

// The devices' side. Events leave the buffer in order; true when some were lost since the last call.
bool TakeKeyEvents(DIDEVICEOBJECTDATA* events, DWORD& count);
DIMOUSESTATE TakeMouseState();

}  // namespace plat::input
