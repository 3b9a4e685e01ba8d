// Opens the game's screen and chooses who draws the 3D picture: Direct3D or our own rasterizer.
#pragma once

#include <cstdint>
#include <iosfwd>

#include "base/node_list.h"
#include "base/str.h"
#include "framework/screen_window.h"
#include "imaging/pixel_format.h"

enum DisplayMode : uint32_t {
    kDisplayDirect3D = 0,       // the panorama, too, when the device's textures are large enough
    kDisplaySoftwareWarp = 1,   // the panorama by software
    kDisplaySoftwareScene = 2,  // the 3D scene by software
    kDisplaySoftware = 3        // everything by software, without a 3D device
};

// Written by OpenDisplay alone. The format globals, g_ScreenPixelFormat and the two g_TexFormatAlpha..., stand in
// imaging/pixel_format.h.
extern CDirectDrawWindow g_Screen;
extern CStr g_DisplayDriverName;
extern uint32_t g_DisplayMode;
extern bool g_Software3D;    // the 3D scene is drawn by software
extern bool g_SoftwareWarp;  // the panorama is drawn by software
extern int32_t g_ScreenWidth;
extern int32_t g_ScreenHeight;
extern bool g_Fullscreen;
extern bool g_DisplayOpen;

// One driver that the options offer. The node's name is the driver's.
class DisplayDriverEntry : public CNode {
public:
    explicit DisplayDriverEntry(const char* name) : CNode(name, 0, 0) {}

    CStr description;
    bool hasHal = false;  // a "Direct3D HAL" device that the game can use
};
extern CNodeList g_DisplayDrivers;

// Lists the drivers anew; false when there is none.
bool ListDisplayDrivers();

// False when the driver is not known. Failing DirectDraw calls throw.
bool OpenDisplay(const char* driverName, int width, int height, bool fullscreen, const char* title, uint32_t mode);
bool OpenDisplayD3D(const char* driverName, int width, int height, bool fullscreen, const char* title);
bool OpenDisplaySoftware(const char* driverName, int width, int height, bool fullscreen, const char* title);
void CloseDisplayFlag();

// Both need DirectX 6 and end the program without it. They write what they found to the debug trace.
bool SelectDDrawDriver(const char* driverName);
bool SelectD3DDriver(const char* driverName, const char* deviceName);

void WritePixelFormat(std::ostream& stream, const CPixelFormat& format);

// For text on the screen's back buffer.
HDC SurfaceGetDC();
void SurfaceReleaseDC(HDC dc);
HDC ScreenGetDC();
void ScreenReleaseDC(HDC dc);

// Makes message boxes visible over a full-screen picture. False without a screen.
bool FlipToGDI();
