#include "sample/generator/paint/canvas.h"

#include "sample/generator/paint/shapes.h"

namespace {

// The mean of `radius` values to both sides, along `count` values that lie `step` apart. Ends repeat.
template <class Value>
void BlurLine(const Value* from, Value* to, int count, int step, int radius) {
    const auto at = [&](int i) { return from[static_cast<ptrdiff_t>(std::clamp(i, 0, count - 1)) * step]; };
    const float share = 1.0f / static_cast<float>(2 * radius + 1);
    Value sum{};
    for (int i = -radius; i <= radius; ++i) {
        sum = sum + at(i);
    }
    for (int i = 0; i < count; ++i) {
        to[static_cast<ptrdiff_t>(i) * step] = sum * share;
        sum = sum + at(i + radius + 1) + at(i - radius) * -1.0f;
    }
}

// Three means in a row are as good as a bell curve.
template <class Value>
void Blur(std::vector<Value>& values, int width, int height, float radius) {
    const int reach = std::max(1, static_cast<int>(std::lround(radius * 0.6f)));
    std::vector<Value> other(values.size());
    for (int pass = 0; pass < 3; ++pass) {
        ForEachRow(height, [&](int y) {
            const size_t row = static_cast<size_t>(y) * width;
            BlurLine(&values[row], &other[row], width, 1, reach);
        });
        ForEachRow(width, [&](int x) { BlurLine(&other[x], &values[x], height, width, reach); });
    }
}

// A value of 0 to 1 as one of the channel's levels. Neighbouring pixels round at different places.
uint32_t Level(float value, uint32_t highest, int x, int y) {
    const float threshold =
        Fraction(52.9829189f * Fraction(0.06711056f * static_cast<float>(x) + 0.00583715f * static_cast<float>(y)));
    const float level = Clamp01(value) * static_cast<float>(highest) + threshold * 0.998f;
    return std::min(highest, static_cast<uint32_t>(level));
}

struct Levels {
    uint32_t red, green, blue;
};

Levels LevelsOf(const Texel& texel, int x, int y) {
    if (texel.colour == CVector3()) {
        return {0, 0, 0};
    }
    const CVector3 colour = texel.alpha > 0.0f ? texel.colour / texel.alpha : CVector3();
    return {Level(colour.x, 31, x, y), Level(colour.y, 63, x + 7, y + 3), Level(colour.z, 31, x + 3, y + 11)};
}

}  // namespace

float CField::Near(int x, int y) const {
    return At(std::clamp(x, 0, width - 1), std::clamp(y, 0, height - 1));
}

float CField::Between(float x, float y) const {
    const float left = std::floor(x - 0.5f);
    const float top = std::floor(y - 0.5f);
    const int column = static_cast<int>(left);
    const int row = static_cast<int>(top);
    const float across = x - 0.5f - left;
    return Lerp(Lerp(Near(column, row), Near(column + 1, row), across),
                Lerp(Near(column, row + 1), Near(column + 1, row + 1), across), y - 0.5f - top);
}

CField Blurred(const CField& field, float radius) {
    CField result = field;
    Blur(result.values, field.width, field.height, radius);
    return result;
}

void CCanvas::Lay(const CCanvas& picture, int x, int y, float opacity) {
    for (int row = std::max(0, -y); row < std::min(picture.height, height - y); ++row) {
        for (int column = std::max(0, -x); column < std::min(picture.width, width - x); ++column) {
            const Texel& over = picture.At(column, row);
            Texel& under = At(x + column, y + row);
            under = over * opacity + under * (1.0f - over.alpha * opacity);
        }
    }
}

CCanvas CCanvas::Blurred(float radius) const {
    CCanvas result = *this;
    Blur(result.texels, width, height, radius);
    return result;
}

CCanvas CCanvas::Scaled(int newWidth, int newHeight) const {
    // How much of each old pixel falls into the new one that starts at `first`.
    const auto share = [](int old, float first, float last) {
        return std::min(last, static_cast<float>(old + 1)) - std::max(first, static_cast<float>(old));
    };
    const float stepX = static_cast<float>(width) / static_cast<float>(newWidth);
    const float stepY = static_cast<float>(height) / static_cast<float>(newHeight);
    CCanvas result(newWidth, newHeight);
    ForEachRow(newHeight, [&](int y) {
        const float top = static_cast<float>(y) * stepY;
        const float bottom = std::min(top + stepY, static_cast<float>(height));
        for (int x = 0; x < newWidth; ++x) {
            const float left = static_cast<float>(x) * stepX;
            const float right = std::min(left + stepX, static_cast<float>(width));
            Texel sum;
            for (int row = static_cast<int>(top); static_cast<float>(row) < bottom; ++row) {
                for (int column = static_cast<int>(left); static_cast<float>(column) < right; ++column) {
                    sum = sum + At(column, row) * (share(row, top, bottom) * share(column, left, right));
                }
            }
            result.At(x, y) = sum * (1.0f / (stepX * stepY));
        }
    });
    return result;
}

CCanvas CCanvas::Cut(int left, int top, int newWidth, int newHeight) const {
    CCanvas result(newWidth, newHeight);
    result.Lay(*this, -left, -top);
    return result;
}

template <class Pixel, class Pack>
std::vector<Pixel> CCanvas::Packed(const Pack& pack) const {
    std::vector<Pixel> pixels;
    pixels.reserve(texels.size());
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            pixels.push_back(static_cast<Pixel>(pack(LevelsOf(At(x, y), x, y), At(x, y).alpha)));
        }
    }
    return pixels;
}

std::vector<uint32_t> CCanvas::Argb() const {
    return Packed<uint32_t>([](const Levels& l, float coverage) {
        const auto alpha = static_cast<uint32_t>(std::lround(Clamp01(coverage) * 255.0f));
        return alpha << 24 | (l.red << 3 | l.red >> 2) << 16 | (l.green << 2 | l.green >> 4) << 8 |
               (l.blue << 3 | l.blue >> 2);
    });
}

std::vector<uint16_t> CCanvas::Rgb16() const {
    return Packed<uint16_t>([](const Levels& l, float) { return l.red << 11 | l.green << 5 | l.blue; });
}
