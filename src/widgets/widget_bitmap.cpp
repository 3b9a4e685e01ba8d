#include "widgets/widget_bitmap.h"

#include <algorithm>
#include <vector>

#include "base/errors.h"
#include "base/win_file.h"
#include "imaging/blit.h"
#include "imaging/pixel_access.h"

namespace {

// The source pixel for each pixel of a side.
std::vector<int> NearestPixels(int length, int sourceLength) {
    const float step = static_cast<float>(sourceLength) / static_cast<float>(length);
    std::vector<int> nearest(static_cast<size_t>(length));
    float place = 0;
    for (int& pixel : nearest) {
        pixel = std::min(static_cast<int>(place), sourceLength - 1);
        place += step;
    }
    return nearest;
}

// The size, then rows of the screen's 16-bit pixels.
bool ReadRaw(const char* path, CImage& out) {
    CWinFile file;
    uint16_t size[2] = {};
    if (!file.Open(path, CWinFile::kReadShared) || !file.Read(size, sizeof size) || size[0] == 0 || size[1] == 0) {
        return false;
    }
    const uint32_t bytes = uint32_t{size[0]} * size[1] * 2;
    uint32_t fileSize = 0;
    if (!file.GetSize(fileSize) || fileSize < sizeof size || fileSize - sizeof size < bytes) {
        return false;
    }
    out.Create(size[0], size[1], g_ScreenPixelFormat);
    const CImageLock lock(out, kImageWrite);
    return file.Read(out.pixels, bytes);
}

}  // namespace

bool CWidgetBitmap::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("BITMAP")) {
            imageName = line.Text();
        }
    }
    return true;
}

void CWidgetBitmap::LoadSprites() {
    if (GetWidth() > 0 && GetHeight() > 0) {
        image.Initialize(static_cast<uint32_t>(GetWidth()), static_cast<uint32_t>(GetHeight()), g_ScreenPixelFormat,
                         g_DefaultSurfaceFlags);
    }
    if (imageName.length > 0) {
        LoadRaw();
    }
    Layout();
}

void CWidgetBitmap::LoadRaw() {
    const CStr path = imageName + ".raw";
    CImage picture;
    if (ReadRaw(path.text, picture)) {
        SetImage(picture);
    } else {
        RaiseWarning("CWidgetBitmap::LoadRaw - Image non trouvée (nom:%s) !", path.text);
    }
}

void CWidgetBitmap::SetImage(CImageBase& source) {
    if (!image.Surface() || source.width <= 0 || source.height <= 0) {
        return;
    }
    hasImage = true;
    CopyImage(source);
    SetEnabled(IsEnabled());
}

void CWidgetBitmap::ClearImage() {
    hasImage = false;
    Invalidate();
}

void CWidgetBitmap::CopyImage(CImageBase& source) {
    if (source.width == image.width && source.height == image.height) {
        ::CopyImage(image, source);
        return;
    }
    CImage scaled;
    scaled.Create(image.width, image.height, source.format);
    {
        const CImageLock to(scaled, kImageWrite);
        const CImageLock from(source, kImageRead);
        const std::vector<int> columns = NearestPixels(scaled.width, source.width);
        const std::vector<int> rows = NearestPixels(scaled.height, source.height);
        WithPixelType(source.format.bitsPerPixel, [&](auto pixel) {
            using Pixel = decltype(pixel);
            for (int y = 0; y < scaled.height; ++y) {
                const Pixel* sourceRow = source.RowAs<Pixel>(rows[static_cast<size_t>(y)]);
                std::transform(columns.begin(), columns.end(), scaled.RowAs<Pixel>(y),
                               [=](int column) { return sourceRow[column]; });
            }
        });
    }
    ::CopyImage(image, scaled);
}

void CWidgetBitmap::DrawExtra(CImageBase* target, HDC, DrawPass pass) {
    if (pass == kImagePass && hasImage) {
        BlitTransparent16(*target, GetRect(), image, image.Bounds(), kSeeThrough);
    }
}
