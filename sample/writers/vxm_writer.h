// Writes `.vxm` films, and single pictures in their packed form.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// One picture as the decoder modules read it. Pixels are r5g6b5, row after row. What equals the picture before costs
// next to nothing; without `previous` the picture stands alone.
std::string PackVxmPicture(std::span<const uint16_t> pixels, std::span<const uint16_t> previous = {});

// Takes the pictures of a film one by one. They play at 15 a second.
class CVxmWriter {
public:
    static constexpr int kPicturesPerSecond = 15;

    // The player knows the widths 512, 640, 800 and 1024.
    CVxmWriter(int width, int height);

    void AddPicture(std::span<const uint16_t> pixels);

    // The whole file. `apc` is a compressed sound of 22050 or 44100 Hz; none makes a silent film. A shorter sound ends
    // in silence, a longer one is cut off. A film of less than 32 pictures still plays its first two seconds.
    std::string Finish(std::string_view apc = {}) const;

private:
    int width, height;
    std::vector<uint16_t> last;
    std::vector<std::string> pictures;
};
