// Pictures in memory: rectangles of pixels that are locked before their pixels are touched.
#pragma once

#include <cstddef>
#include <cstdint>

#include "base/rect.h"
#include "imaging/pixel_format.h"
#include "platform/zeroed_memory.h"

// Bits of CImageBase::flags. The low 28 bits belong to the kinds of images.
enum ImageFlags : uint32_t {
    kImageRead = 0x10000000,
    kImageWrite = 0x20000000,
    kImageOwnsPixels = 0x40000000,
    kImageShadow = 0x80000000,  // set together with kImageWrite by the shadow passes
    kImageLocked = kImageRead | kImageWrite | kImageShadow,
};

class CImageBase {
public:
    uint32_t flags = 0;
    int levelCount = 0;         // mip levels; 1 for a plain image
    int width = 0;              // of the locked level, in pixels
    int height = 0;             // of the locked level
    int pitch = 0;              // from one row to the next, in pixels; negative when the rows lie bottom-up in memory
    uint8_t* pixels = nullptr;  // first pixel of row 0; valid while the image is locked
    CPixelFormat format;

    CImageBase() = default;
    CImageBase(const CImageBase&) = delete;
    CImageBase& operator=(const CImageBase&) = delete;
    virtual ~CImageBase() = default;

    virtual void Lock(int level) = 0;
    virtual void Unlock() = 0;

    // Takes new properties and forgets the pixels. A pitch of 0 is the width; mip levels always have the width as
    // pitch.
    void Describe(int newWidth, int newHeight, const CPixelFormat& newFormat, int newPitch, uint32_t newFlags,
                  int newLevelCount);

    // Locks a level for several operations in a row; they see from the bits that they need not lock it themselves.
    void LockAccess(uint32_t access, int level);
    void UnlockAccess();
    bool IsLocked() const { return (flags & kImageLocked) != 0; }

    CRect Bounds() const { return {0, 0, width - 1, height - 1}; }

    // Distance between rows in bytes; negative like the pitch.
    ptrdiff_t RowStride() const { return static_cast<ptrdiff_t>(pitch) * format.BytesPerPixel(); }
    uint8_t* Row(int y) const { return pixels + y * RowStride(); }
    template <class Pixel>
    Pixel* RowAs(int y) const {
        return reinterpret_cast<Pixel*>(Row(y));
    }
};

// What every operation does with an image that it was handed: locks level 0, unless the caller holds the image locked.
class CImageLock {
public:
    CImageLock(CImageBase& image, uint32_t access);
    ~CImageLock() { Release(); }
    CImageLock(const CImageLock&) = delete;
    CImageLock& operator=(const CImageLock&) = delete;

    void Release();

private:
    CImageBase* locked;  // null when the caller locked the image
};

// Pixels that belong to somebody else, who keeps them alive.
class CImageView : public CImageBase {
public:
    ~CImageView() override;

    // With kImageOwnsPixels added to the flags afterwards, the view frees `memory` (made by new uint8_t[]) in the end.
    void SetPixels(int newWidth, int newHeight, const CPixelFormat& newFormat, void* memory);
    void Lock(int) override {}
    void Unlock() override {}

private:
    void FreePixels();
};

// An image in memory of its own, black at first.
class CImage : public CImageBase {
public:
    // The palette of an image made by CreatePaletted: one pixel per index, directly before the pixels in memory.
    CImageView palette;

    // Levels lie one after another without gaps, each a quarter of the one before; the first on a 64-byte boundary.
    void Create(int newWidth, int newHeight, const CPixelFormat& newFormat, int newPitch = 0, int newLevelCount = 1);
    void CreatePaletted(int newWidth, int newHeight, const CPixelFormat& newFormat, int paletteWidth, int paletteHeight,
                        const CPixelFormat& paletteFormat);

    void Lock(int level) override;
    void Unlock() override;

private:
    plat::ZeroedMemory block;
    // Level 0, while another level is locked.
    uint8_t* savedPixels = nullptr;
    int savedWidth = 0;
    int savedHeight = 0;
    int savedPitch = 0;
};
