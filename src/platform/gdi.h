// Text on 16-bit surfaces, and measuring text without one.
#pragma once

#include "platform/types.h"

constexpr int FW_NORMAL = 400;
constexpr int FW_BOLD = 700;
constexpr DWORD DEFAULT_CHARSET = 1;
constexpr DWORD NONANTIALIASED_QUALITY = 3;
constexpr DWORD ANTIALIASED_QUALITY = 6;

constexpr int TRANSPARENT = 1;
constexpr int OPAQUE = 2;
constexpr UINT ETO_CLIPPED = 4;

constexpr UINT DT_CENTER = 1;
constexpr UINT DT_RIGHT = 2;
constexpr UINT DT_VCENTER = 4;
constexpr UINT DT_BOTTOM = 8;
constexpr UINT DT_WORDBREAK = 0x10;
constexpr UINT DT_SINGLELINE = 0x20;
constexpr UINT DT_NOCLIP = 0x100;
constexpr UINT DT_NOPREFIX = 0x800;
constexpr UINT DT_EDITCONTROL = 0x2000;

// The number of fonts that the file added; 0 = failure.
int AddFontResourceA(const char* file);
BOOL RemoveFontResourceA(const char* file);
// A positive height is that of the character cell, ascent and descent together. An unknown face gives a substitute.
HFONT CreateFontA(int height, int width, int escapement, int orientation, int weight, DWORD italic, DWORD underline,
                  DWORD strikeOut, DWORD charSet, DWORD outPrecision, DWORD clipPrecision, DWORD quality,
                  DWORD pitchAndFamily, const char* face);
// An object that is still selected lives on until the context lets go of it.
BOOL DeleteObject(HGDIOBJ object);
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);

// A context without pixels, for measuring. Contexts with pixels come from a surface's GetDC.
HDC CreateICA(const char* driver, const char* device, const char* port, const void* settings);
BOOL DeleteDC(HDC dc);

COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF SetBkColor(HDC dc, COLORREF color);
int SetBkMode(HDC dc, int mode);

HRGN CreateRectRgn(int left, int top, int right, int bottom);
int SelectClipRgn(HDC dc, HRGN region);

// (x, y) is the top left corner of the first character's cell.
BOOL TextOutA(HDC dc, int x, int y, const char* text, int length);
BOOL TextOutW(HDC dc, int x, int y, const char16_t* text, int length);
BOOL ExtTextOutA(HDC dc, int x, int y, UINT options, const RECT* clip, const char* text, UINT length,
                 const int* advances);
BOOL ExtTextOutW(HDC dc, int x, int y, UINT options, const RECT* clip, const char16_t* text, UINT length,
                 const int* advances);
int DrawTextA(HDC dc, const char* text, int length, RECT* rect, UINT format);
BOOL GetTextExtentPoint32A(HDC dc, const char* text, int length, SIZE* size);
BOOL GetTextExtentPoint32W(HDC dc, const char16_t* text, int length, SIZE* size);
