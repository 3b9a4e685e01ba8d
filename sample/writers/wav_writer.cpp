#include "sample/writers/wav_writer.h"

#include "sample/writers/byte_writer.h"

std::string WriteWav(std::span<const int16_t> samples, uint32_t rate, uint32_t channels) {
    constexpr uint32_t kFormatBytes = 16;
    const auto dataBytes = static_cast<uint32_t>(samples.size_bytes());
    const uint32_t frameBytes = channels * sizeof(int16_t);
    CByteWriter file;
    file.PutText("RIFF");
    file.Put(4 + 8 + kFormatBytes + 8 + dataBytes);
    file.PutText("WAVEfmt ");
    file.Put(kFormatBytes);
    file.Put(uint16_t{1});  // uncompressed
    file.Put(static_cast<uint16_t>(channels));
    file.Put(rate);
    file.Put(rate * frameBytes);
    file.Put(static_cast<uint16_t>(frameBytes));
    file.Put(uint16_t{16});
    file.PutText("data");
    file.Put(dataBytes);
    file.PutText({reinterpret_cast<const char*>(samples.data()), dataBytes});
    return file.Bytes();
}
