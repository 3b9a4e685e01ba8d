// The host's one window, its events and its message box. host_sdl.cpp alone speaks to SDL's video half.
// Everything here belongs to the main thread.
#pragma once

#include <cstdint>
#include <string>

#include "platform/types.h"

namespace plat::host {

struct WindowState {
    std::string title;
    int width = 0;
    int height = 0;
    bool fullscreen = false;
    bool operator==(const WindowState&) const = default;
};

// Opens the window, or changes it to this state.
void ShowWindow(const WindowState& state);
void CloseWindow();

// Takes a picture of 16-bit pixels, scaled to the window; Refresh then shows it.
void Upload(const uint16_t* pixels, int width, int height, bool is555);
void Refresh();

// Hands what happened since the last call to input.h.
void ReadEvents();

// Endless motion with the pointer hidden, or the pointer as the host has it.
void GrabMouse(bool grab);

// Texts are UTF-8. The button's number (IDOK ...), or 0 when the host cannot show a box.
int ShowMessageBox(const std::string& text, const std::string& title, UINT style);

}  // namespace plat::host
