#include "sample/writers/vxm_writer.h"

#include <algorithm>
#include <cstring>

#include "movie/codec_abi.h"
#include "sample/writers/byte_writer.h"

namespace {

constexpr size_t kLongestRun = 255;
constexpr size_t kPicturesOfFirstSound = 32;

// How many pixels from `at` on fulfil the test.
template <typename Test>
size_t RunFrom(size_t at, size_t end, Test test) {
    const size_t limit = std::min(end, at + kLongestRun);
    size_t i = at;
    while (i < limit && test(i)) {
        ++i;
    }
    return i - at;
}

void PutRecord(CByteWriter& out, VxmRecord kind, size_t count) {
    out.Put(kind);
    out.Put(static_cast<uint8_t>(count));
}

void PutPixels(CByteWriter& out, std::span<const uint16_t> pixels) {
    if (!pixels.empty()) {
        PutRecord(out, kVxmPixels, pixels.size());
        out.PutText({reinterpret_cast<const char*>(pixels.data()), pixels.size_bytes()});
    }
}

// The body is filled up to a multiple of four bytes.
void PutChunk(CByteWriter& out, const char (&tag)[3], std::string_view body) {
    const size_t padding = -body.size() & 3;
    out.Put(static_cast<uint32_t>(8 + body.size() + padding));
    out.PutText(tag);
    out.Put(uint8_t{0});
    out.Put(static_cast<uint8_t>(padding));
    out.PutText(body);
    out.PutText(std::string(padding, '\0'));
}

// The sound of a film, cut into the pieces that go with its pictures.
class SoundTrack {
public:
    SoundTrack(std::string_view apc, int picturesPerSecond) : apc(apc) {
        if (!apc.empty()) {
            std::memcpy(&rate, apc.data() + 16, sizeof rate);
            isStereo = apc[28] != 0;
            framesPerPicture = rate / static_cast<uint32_t>(picturesPerSecond);
        }
    }

    bool IsEmpty() const { return apc.empty(); }
    uint8_t HeaderByte() const {
        return IsEmpty() ? 0 : static_cast<uint8_t>((isStereo ? 0x80 : 0) | rate / 11025 << 4);
    }
    // Zero bytes are silence.
    std::string Next(size_t pictures) {
        const size_t size = framesPerPicture * pictures / (isStereo ? 1 : 2);
        std::string piece(apc.substr(std::min(position, apc.size()), size));
        piece.resize(size);
        position += piece.size();
        return piece;
    }
    std::string First() {
        const std::string header(apc.substr(0, position));
        return header + Next(kPicturesOfFirstSound);
    }

private:
    std::string_view apc;
    uint32_t rate = 0;
    uint32_t framesPerPicture = 0;
    bool isStereo = false;
    size_t position = 32;  // behind the header
};

}  // namespace

std::string PackVxmPicture(std::span<const uint16_t> pixels, std::span<const uint16_t> previous) {
    CByteWriter out;
    size_t packed = 0;  // pixels before it are written
    size_t i = 0;
    while (i < pixels.size()) {
        const size_t kept =
            RunFrom(i, pixels.size(), [&](size_t p) { return pixels[p] == (previous.empty() ? 0 : previous[p]); });
        const size_t plain = RunFrom(i, pixels.size(), [&](size_t p) { return pixels[p] == pixels[i]; });
        // A shorter run costs more than its pixels.
        if (kept < 3 && plain < 4) {
            ++i;
            if (i - packed == kLongestRun) {
                PutPixels(out, pixels.subspan(packed, i - packed));
                packed = i;
            }
            continue;
        }
        PutPixels(out, pixels.subspan(packed, i - packed));
        if (kept >= plain) {
            PutRecord(out, kVxmKeep, kept);
        } else {
            PutRecord(out, kVxmFill, plain);
            out.Put(pixels[i]);
        }
        i += std::max(kept, plain);
        packed = i;
    }
    PutPixels(out, pixels.subspan(packed));
    return out.Bytes();
}

CVxmWriter::CVxmWriter(int width, int height) : width(width), height(height) {}

void CVxmWriter::AddPicture(std::span<const uint16_t> pixels) {
    pictures.push_back(PackVxmPicture(pixels, last));
    last.assign(pixels.begin(), pixels.end());
}

std::string CVxmWriter::Finish(std::string_view apc, int picturesPerSecond) const {
    SoundTrack sound(apc, picturesPerSecond);
    CByteWriter frames;
    for (size_t i = 0; i < pictures.size(); ++i) {
        CByteWriter frame;
        if (!sound.IsEmpty() && i == 0) {
            PutChunk(frame, "AA", sound.First());
        } else if (!sound.IsEmpty() && i + kPicturesOfFirstSound <= pictures.size()) {
            PutChunk(frame, "AA", sound.Next(1));
        }
        PutChunk(frame, "IX", pictures[i]);
        frames.Put(static_cast<uint32_t>(4 + frame.Bytes().size()));
        frames.PutText(frame.Bytes());
    }
    frames.Put(uint32_t{0});

    constexpr size_t kHeaderSize = 64;
    CByteWriter file;
    file.PutText("VXM6");
    file.Put(uint16_t{0});
    file.Put(sound.HeaderByte());
    file.Put(uint8_t{16});
    file.Put(static_cast<uint16_t>(width));
    file.Put(static_cast<uint16_t>(height));
    file.Put(static_cast<uint32_t>(kHeaderSize + frames.Bytes().size()));
    file.Put(static_cast<uint32_t>(pictures.size()));
    file.PutText(std::string(8, '\0'));
    file.Put(uint32_t{1});
    file.PutText(std::string(32, '\0'));
    file.PutText(frames.Bytes());
    return file.Bytes();
}
