// Pictures while they are painted: colours as the screen shows them, 0 to 1, already multiplied by their coverage.
#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"
#include "sample/generator/paint/parallel.h"

// One value for each pixel: a height, a distance, a coverage.
struct CField {
    CField(int width, int height, float value = 0.0f)
        : width(width), height(height), values(static_cast<size_t>(width) * height, value) {}

    float& At(int x, int y) { return values[static_cast<size_t>(y) * width + x]; }
    float At(int x, int y) const { return values[static_cast<size_t>(y) * width + x]; }
    // The nearest value for a place outside.
    float Near(int x, int y) const;
    // Between the pixels' centres; coordinates in pixels.
    float Between(float x, float y) const;

    int width;
    int height;
    std::vector<float> values;
};

// field(x, y) for the middle of each pixel.
template <class Function>
CField MakeField(int width, int height, const Function& function) {
    CField field(width, height);
    ForEachRow(height, [&](int y) {
        for (int x = 0; x < width; ++x) {
            field.At(x, y) = function(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
        }
    });
    return field;
}

CField Blurred(const CField& field, float radius);

struct Texel {
    CVector3 colour;
    float alpha = 0.0f;

    // Lays an opaque colour over it.
    void Lay(const CVector3& over, float coverage) {
        colour = colour * (1.0f - coverage) + over * coverage;
        alpha += (1.0f - alpha) * coverage;
    }
    // Light adds up and covers nothing.
    void Light(const CVector3& light) { colour = colour + light; }
};

constexpr Texel operator+(const Texel& a, const Texel& b) {
    return {a.colour + b.colour, a.alpha + b.alpha};
}
constexpr Texel operator*(const Texel& a, float s) {
    return {a.colour * s, a.alpha * s};
}

class CCanvas {
public:
    CCanvas(int width, int height) : width(width), height(height), texels(static_cast<size_t>(width) * height) {}

    Texel& At(int x, int y) { return texels[static_cast<size_t>(y) * width + x]; }
    const Texel& At(int x, int y) const { return texels[static_cast<size_t>(y) * width + x]; }

    // texel(x, y, texel) changes each pixel; x and y are its middle.
    template <class Function>
    void Paint(const Function& function) {
        ForEachRow(height, [&](int y) {
            for (int x = 0; x < width; ++x) {
                function(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f, At(x, y));
            }
        });
    }

    // Lays a picture over this one with its top left corner at (x, y).
    void Lay(const CCanvas& picture, int x, int y, float opacity = 1.0f);

    CCanvas Blurred(float radius) const;
    // Each pixel is the mean of the area that it covers.
    CCanvas Scaled(int newWidth, int newHeight) const;
    CCanvas Cut(int left, int top, int newWidth, int newHeight) const;

    // 0xAARRGGBB. The screen has 5 or 6 bits a channel; what they cannot show is spread over the neighbouring pixels,
    // so that skies have no bands.
    std::vector<uint32_t> Argb() const;
    // The same without coverage, as r5g6b5.
    std::vector<uint16_t> Rgb16() const;

    const int width;
    const int height;

private:
    template <class Pixel, class Pack>
    std::vector<Pixel> Packed(const Pack& pack) const;

    std::vector<Texel> texels;
};
