// Pixel formats between the engine and DirectDraw.
#pragma once

#include "imaging/pixel_format.h"
#include "platform/ddraw.h"

DDPIXELFORMAT PixelFormatToDD(const CPixelFormat& format);
CPixelFormat PixelFormatFromDD(const DDPIXELFORMAT& format);
