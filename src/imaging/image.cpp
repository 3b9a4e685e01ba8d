#include "imaging/image.h"

#include <cstdlib>
#include <memory>
#include <new>

namespace {

constexpr size_t kAlignment = 64;

size_t PixelCount(int width, int height) {
    return static_cast<size_t>(width) * static_cast<size_t>(height);
}

size_t PixelBytes(size_t count, const CPixelFormat& format) {
    return count * static_cast<size_t>(format.BytesPerPixel());
}

plat::ZeroedMemory Allocate(size_t size) {
    plat::ZeroedMemory memory = plat::AllocateZeroed(size);
    if (!memory) {
        throw std::bad_alloc();
    }
    return memory;
}

}  // namespace

void CImageBase::Describe(int newWidth, int newHeight, const CPixelFormat& newFormat, int newPitch, uint32_t newFlags,
                          int newLevelCount) {
    width = newWidth;
    height = newHeight;
    format = newFormat;
    pitch = newPitch == 0 || newLevelCount > 1 ? newWidth : newPitch;
    flags = newFlags;
    levelCount = newLevelCount;
    pixels = nullptr;
}

void CImageBase::LockAccess(uint32_t access, int level) {
    flags |= access;
    Lock(level);
}

void CImageBase::UnlockAccess() {
    flags &= ~kImageLocked;
    Unlock();
}

CImageLock::CImageLock(CImageBase& image, uint32_t access) : locked(image.IsLocked() ? nullptr : &image) {
    if (locked) {
        locked->LockAccess(access, 0);
    }
}

void CImageLock::Release() {
    if (locked) {
        locked->UnlockAccess();
        locked = nullptr;
    }
}

CImageView::~CImageView() {
    FreePixels();
}

void CImageView::FreePixels() {
    if (flags & kImageOwnsPixels) {
        delete[] pixels;
    }
}

void CImageView::SetPixels(int newWidth, int newHeight, const CPixelFormat& newFormat, void* memory) {
    FreePixels();
    Describe(newWidth, newHeight, newFormat, newWidth, 0, 1);
    pixels = static_cast<uint8_t*>(memory);
}

void CImage::Create(int newWidth, int newHeight, const CPixelFormat& newFormat, int newPitch, int newLevelCount) {
    block.reset();
    palette.SetPixels(0, 0, CPixelFormat(), nullptr);
    Describe(newWidth, newHeight, newFormat, newPitch, kImageOwnsPixels, newLevelCount);

    size_t count = 0;
    size_t levelPixels = PixelCount(std::abs(pitch), height);
    for (int i = 0; i < levelCount; ++i) {
        count += levelPixels;
        levelPixels /= 4;
    }
    const size_t total = PixelBytes(count, format);
    size_t space = total + kAlignment - 1;
    block = Allocate(space);
    void* start = block.get();
    pixels = static_cast<uint8_t*>(std::align(kAlignment, total, start, space));
    if (pitch < 0) {
        pixels -= RowStride() * (height - 1);
    }
}

void CImage::CreatePaletted(int newWidth, int newHeight, const CPixelFormat& newFormat, int paletteWidth,
                            int paletteHeight, const CPixelFormat& paletteFormat) {
    block.reset();
    Describe(newWidth, newHeight, newFormat, newWidth, kImageOwnsPixels, 1);

    const size_t paletteBytes = PixelBytes(PixelCount(paletteWidth, paletteHeight), paletteFormat);
    block = Allocate(paletteBytes + PixelBytes(PixelCount(width, height), format));
    palette.SetPixels(paletteWidth, paletteHeight, paletteFormat, block.get());
    pixels = block.get() + paletteBytes;
}

void CImage::Lock(int level) {
    savedPixels = pixels;
    savedWidth = width;
    savedHeight = height;
    savedPitch = pitch;
    if (levelCount <= 1) {
        return;
    }
    size_t levelPixels = PixelCount(width, height);
    for (int i = 0; i < level; ++i) {
        pixels += PixelBytes(levelPixels, format);
        levelPixels /= 4;
    }
    width >>= level;
    height >>= level;
    pitch = width;
}

void CImage::Unlock() {
    pixels = savedPixels;
    width = savedWidth;
    height = savedHeight;
    pitch = savedPitch;
}
