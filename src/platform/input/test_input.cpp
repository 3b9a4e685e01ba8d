// A test's hands and eyes: the same road as the host's events.
#include "platform/desktop/window.h"
#include "platform/input/input.h"
#include "platform/input/keyboard.h"
#include "platform/png.h"
#include "platform/testing.h"

namespace plat::test {

void Key(int dikCode, bool down, char character) {
    input::KeyEvent(dikCode, down, character ? static_cast<uint8_t>(character) : kFromLayout);
}

void Mouse(int dx, int dy, int wheel) {
    input::MouseMotion(dx, dy, wheel);
}

void Button(int index, bool down) {
    input::MouseButton(index, down);
}

void Activate(bool on) {
    SetActive(on);
}

void CloseWindow() {
    PostToWindow(WM_CLOSE, 0, 0);
}

bool SavePng(const char* file) {
    const Picture picture = Shown();
    return WritePng(file, picture.w, picture.h, picture.rgb);
}

}  // namespace plat::test
