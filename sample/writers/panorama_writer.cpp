#include "sample/writers/panorama_writer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

#include "sample/writers/byte_writer.h"
#include "sample/writers/vxm_writer.h"

namespace {

constexpr double kDepthOne = 2147483648.0;  // the unpacked depth of distance 1

template <typename T>
void PutAll(CByteWriter& out, const std::vector<T>& values) {
    out.PutText({reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T)});
}

std::string DepthHeader(const CVector3& origin, uint32_t width, uint32_t height) {
    CByteWriter out;
    out.Put(origin);
    out.Put(CVector3());
    out.Put(uint32_t{0});
    out.Put(width);
    out.Put(height);
    return out.Bytes();
}

// 5 bits of exponent, then the 11 bits below the leading one.
uint16_t FloatSample(double value) {
    const auto whole = static_cast<uint32_t>(std::clamp(value, 1.0, 4294967295.0));
    const int exponent = std::bit_width(whole) - 1;
    return static_cast<uint16_t>(exponent << 11 | (uint64_t{whole} << 11 >> exponent & 0x7FF));
}

// Whether the two triangles between a block's corners meet its pixels to a hundredth.
bool IsSmooth(std::span<const float> depths, uint32_t width, uint32_t height, uint32_t left, uint32_t top) {
    const auto at = [&](uint32_t x, uint32_t y) {
        return depths[std::min(top + y, height - 1) * width + std::min(left + x, width - 1)];
    };
    const float a = at(0, 0), b = at(8, 0), c = at(0, 8), d = at(8, 8);
    for (uint32_t y = 0; y < 8; ++y) {
        for (uint32_t x = 0; x < 8; ++x) {
            const float across = static_cast<float>(x) / 8;
            const float down = static_cast<float>(y) / 8;
            const float met = x < y ? a + down * (c - a) + across * (d - c) : a + down * (d - b) + across * (b - a);
            if (std::fabs(met - at(x, y)) > 0.01f * at(x, y)) {
                return false;
            }
        }
    }
    return true;
}

// Bits into words, the highest of each word first.
template <typename Word>
class BitWriter {
public:
    void Put(uint32_t bits, int count) {
        word = static_cast<Word>(word << count | bits);
        used += count;
        if (used == 8 * static_cast<int>(sizeof(Word))) {
            words.push_back(word);
            used = 0;
        }
    }
    std::vector<Word> Words() const {
        std::vector<Word> all = words;
        if (used > 0) {
            all.push_back(static_cast<Word>(word << (8 * static_cast<int>(sizeof(Word)) - used)));
        }
        return all;
    }

private:
    std::vector<Word> words;
    Word word = 0;
    int used = 0;
};

void PutChunk(CByteWriter& out, std::string_view tag, std::string_view head, std::string_view data) {
    const size_t size = 4 + tag.size() + head.size() + data.size();
    const size_t padding = -size & 3;
    out.Put(static_cast<uint32_t>(size + padding));
    out.PutText(tag);
    out.PutText(head);
    out.PutText(data);
    out.PutText(std::string(padding, '\0'));
}

// The decoders read r5g6b5.
std::vector<uint16_t> WithSixGreenBits(const std::vector<uint16_t>& colours) {
    std::vector<uint16_t> wide(colours.size());
    std::transform(colours.begin(), colours.end(), wide.begin(),
                   [](uint16_t colour) { return static_cast<uint16_t>((colour & 0x7FE0) << 1 | (colour & 0x1F)); });
    return wide;
}

}  // namespace

std::string WriteFaceTga(const PaintedFace& face) {
    CByteWriter out;
    out.PutText({"\0\0\2\0\0\0\0\0\0\0\0\0", 12});
    out.Put(static_cast<uint16_t>(kPanoramaSide));
    out.Put(static_cast<uint16_t>(kPanoramaSide));
    out.Put(uint8_t{16});
    out.Put(uint8_t{0x20});  // the top row first
    PutAll(out, face.colours);
    return out.Bytes();
}

std::string WriteFaceZbf(const PaintedFace& face, const CVector3& origin) {
    CByteWriter out;
    out.PutText(DepthHeader(origin, kPanoramaSide, kPanoramaSide));
    PutAll(out, face.depths);
    return out.Bytes();
}

std::string PackDepthBlocks(std::span<const float> depths, uint32_t width, uint32_t height) {
    const auto sampleAt = [&](uint32_t x, uint32_t y) {
        return FloatSample(kDepthOne * depths[std::min(y, height - 1) * width + std::min(x, width - 1)]);
    };
    CByteWriter out;
    for (uint32_t y = 0; y <= height; y += 8) {
        for (uint32_t x = 0; x <= width; x += 8) {
            out.Put(sampleAt(x, y));
        }
    }
    uint16_t block = 0;
    for (uint32_t top = 0; top < height; top += 8) {
        for (uint32_t left = 0; left < width; left += 8, ++block) {
            if (IsSmooth(depths, width, height, left, top)) {
                continue;
            }
            out.Put(uint8_t{5});
            out.Put(block);
            for (uint32_t i = 0; i < 64; ++i) {
                out.Put(sampleAt(left + i % 8, top + i / 8));
            }
        }
    }
    out.Put(uint8_t{2});
    return out.Bytes();
}

PackedGrid PackDepthGrid(std::span<const float> depths, uint32_t width, uint32_t height, const CVector3& origin,
                         float nearest, float farthest) {
    constexpr int kDeadZone = 31;
    // 0 at the farthest distance, 65535 at the nearest.
    std::vector<int> steps(depths.size());
    std::transform(depths.begin(), depths.end(), steps.begin(), [&](float depth) {
        const float place = (depth - 1 / farthest) / (1 / nearest - 1 / farthest);
        return static_cast<int>(std::lround(std::clamp(place, 0.0f, 1.0f) * 65535));
    });
    const auto cornerAt = [&](uint32_t x, uint32_t y) {
        return steps[std::min(y, height - 1) * width + std::min(x, width - 1)];
    };

    std::string runs;
    std::vector<uint16_t> samples;
    for (uint32_t y = 0; y <= height; y += 4) {
        for (uint32_t x = 0; x <= width; x += 4) {
            const int corner = cornerAt(x, y);
            const char kind = corner != 0 ? '\x80' : '\0';
            const bool continues = !runs.empty() && (runs.back() & '\x80') == kind && (runs.back() & 0x7F) != 0x7F;
            if (continues) {
                ++runs.back();
            } else {
                runs += static_cast<char>(kind | 1);
            }
            if (corner != 0) {
                samples.push_back(static_cast<uint16_t>(corner));
            }
        }
    }
    runs += '\0';

    BitWriter<uint32_t> modes, wideMasks;
    BitWriter<uint16_t> masks;
    std::vector<int8_t> bytes;
    std::vector<int16_t> words;
    for (uint32_t top = 0; top < height; top += 4) {
        for (uint32_t left = 0; left < width; left += 4) {
            const int a = cornerAt(left, top), b = cornerAt(left + 4, top);
            const int c = cornerAt(left, top + 4), d = cornerAt(left + 4, top + 4);
            int residuals[16];
            bool any = false;
            bool wide = false;
            for (int i = 0; i < 16; ++i) {
                const int across = 2 * (i % 4) + 1;
                const int down = 2 * (i / 4) + 1;
                const int met = 64 * a + 8 * down * (c - a) + 8 * across * (b - a) + across * down * (d - c - b + a);
                const int wanted =
                    steps[(top + static_cast<uint32_t>(i) / 4) * width + left + static_cast<uint32_t>(i) % 4];
                const int rest = std::clamp(wanted - met / 64, -32768, 32767);
                residuals[i] = std::abs(rest) > kDeadZone ? rest : 0;
                any = any || residuals[i] != 0;
                wide = wide || residuals[i] > 127 + kDeadZone + 1 || residuals[i] < -128 - kDeadZone;
            }
            modes.Put(!any ? 0 : wide ? 3 : 2, 2);
            for (int i = 0; any && i < 16; ++i) {
                const int rest = residuals[i];
                if (wide) {
                    wideMasks.Put(rest != 0 ? 3 : 0, 2);
                    if (rest != 0) {
                        words.push_back(static_cast<int16_t>(rest));
                    }
                } else {
                    masks.Put(rest != 0, 1);
                    if (rest != 0) {
                        bytes.push_back(static_cast<int8_t>(rest > 0 ? rest - kDeadZone - 1 : rest + kDeadZone));
                    }
                }
            }
        }
    }

    CByteWriter data;
    data.PutText(runs);
    PutAll(data, samples);
    PutAll(data, modes.Words());
    PutAll(data, bytes);
    PutAll(data, words);
    PutAll(data, masks.Words());
    PutAll(data, wideMasks.Words());

    CByteWriter header;
    header.PutText(
        {"ZB3\0"
         "0100",
         8});
    header.Put(origin);
    header.Put(CVector3());
    header.Put(uint32_t{0});
    header.Put(width);
    header.Put(height);
    header.Put(nearest);
    header.Put(farthest);
    header.Put(10.0f);
    header.Put(int32_t{kDeadZone});
    for (const size_t bytesOfPart : {runs.size(), samples.size() * 2, modes.Words().size() * 4, bytes.size(),
                                     words.size() * 2, masks.Words().size() * 2, size_t{0}}) {
        header.Put(static_cast<uint32_t>(bytesOfPart));
    }
    return {header.Bytes(), data.Bytes()};
}

std::string WritePackedPanorama(const PaintedPanorama& panorama, DepthPacking packing) {
    CByteWriter file;
    file.PutText("VXM6" + std::string(60, '\0'));
    for (const int face : {1, 3, 0, 4, 5, 2}) {
        const PaintedFace& painted = panorama.faces[static_cast<size_t>(face)];
        CByteWriter group;
        PutChunk(group, {"IX\0\0", 4}, {}, PackVxmPicture(WithSixGreenBits(painted.colours)));
        if (packing == DepthPacking::Blocks) {
            PutChunk(group, {"ZB\0\0\0", 5}, DepthHeader(panorama.origin, kPanoramaSide, kPanoramaSide),
                     PackDepthBlocks(painted.depths, kPanoramaSide, kPanoramaSide));
        } else {
            const PackedGrid grid =
                PackDepthGrid(painted.depths, kPanoramaSide, kPanoramaSide, panorama.origin, 1, 100);
            PutChunk(group, {"ZB\0\0", 4}, grid.header, grid.data);
        }
        file.Put(static_cast<uint32_t>(4 + group.Bytes().size()));
        file.PutText(group.Bytes());
    }
    return file.Bytes();
}
