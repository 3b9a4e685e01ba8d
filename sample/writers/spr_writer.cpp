#include "sample/writers/spr_writer.h"

namespace {

void Put(std::string& out, uint32_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) {
        out += static_cast<char>(value >> 8 * i);
    }
}

}  // namespace

std::string WriteSpr(const std::vector<SprFrame>& frames) {
    std::string out = "SPRVASK ";
    Put(out, 0, 4);  // no conversions at loading
    Put(out, static_cast<uint32_t>(frames.size()), 4);
    for (const SprFrame& frame : frames) {
        for (const int value : {frame.width, frame.height, frame.x, frame.y}) {
            Put(out, static_cast<uint32_t>(value), 2);
        }
    }
    for (const SprFrame& frame : frames) {
        for (const uint32_t pixel : frame.argb) {
            Put(out, pixel, 4);
        }
    }
    return out;
}
