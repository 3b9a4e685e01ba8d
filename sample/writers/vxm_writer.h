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

// Takes the pictures of a film one by one.
class CVxmWriter {
public:
    // The player knows the widths 512, 640, 800 and 1024.
    CVxmWriter(int width, int height);

    void AddPicture(std::span<const uint16_t> pixels);

    // The whole file. `apc` is a compressed sound of 22050 or 44100 Hz, which is cut into pieces for the pictures; none
    // makes a silent film, which the game plays at 15 pictures a second. A shorter sound ends in silence, a longer one
    // is cut off, but the first 32 pictures' sound is always played.
    std::string Finish(std::string_view apc = {}, int picturesPerSecond = 15) const;

private:
    int width, height;
    std::vector<uint16_t> last;
    std::vector<std::string> pictures;
};
