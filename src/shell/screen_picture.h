// Whole pictures on the screen, and the way from them to black.
#pragma once

#include "base/str.h"
#include "imaging/image.h"
#include "imaging/screen_fader.h"

// The screens' pictures for the display's resolution.
CStr GetScreensFolder();

// Makes the image as large as the screen and in its format, with what the back buffer holds.
void CopyScreen(CImage& copy);

// For pictures in the screen's format.
CScreenFader MakeScreenFader();

// From the screens' folder, fading in from black when asked to. False when there is no such picture.
bool ShowScreenPicture(const char* name, bool fadeIn);
bool ShowCoverPicture();

void FadeScreenOut();
