#include "sample/writers/spr_writer.h"

#include "sample/writers/byte_writer.h"

std::string WriteSpr(const std::vector<SprFrame>& frames) {
    CByteWriter file;
    file.PutText("SPRVASK ");
    file.Put(uint32_t{0});  // no conversions at loading
    file.Put(static_cast<uint32_t>(frames.size()));
    for (const SprFrame& frame : frames) {
        for (const int value : {frame.width, frame.height, frame.x, frame.y}) {
            file.Put(static_cast<uint16_t>(value));
        }
    }
    for (const SprFrame& frame : frames) {
        for (const uint32_t pixel : frame.argb) {
            file.Put(pixel);
        }
    }
    return file.Bytes();
}
