#include "sample/writers/apc_writer.h"

#include <cstdlib>

#include "sample/writers/byte_writer.h"
#include "sound/apc_channel.h"

namespace {

// The four bits that lead closest to the sample. The channel moves there.
uint32_t Encode(ApcChannel& channel, int16_t sample) {
    uint32_t best = 0;
    int nearest = INT32_MAX;
    for (uint32_t nibble = 0; nibble < 16; ++nibble) {
        ApcChannel tried = channel;
        const int distance = std::abs(tried.Next(nibble) - sample);
        if (distance < nearest) {
            nearest = distance;
            best = nibble;
        }
    }
    channel.Next(best);
    return best;
}

}  // namespace

std::string WriteApc(std::span<const int16_t> samples, uint32_t rate, bool stereo) {
    const size_t channels = stereo ? 2 : 1;
    const int32_t first[2] = {samples.empty() ? 0 : samples.front(), samples.size() > 1 && stereo ? samples[1] : 0};
    CByteWriter file;
    file.PutText("VASK_APC1.20");
    file.Put(static_cast<uint32_t>(samples.size() / channels));
    file.Put(rate);
    file.Put(first[0]);
    file.Put(first[1]);
    file.Put(uint32_t{stereo});
    ApcChannel coders[2] = {{first[0], 0}, {first[1], 0}};
    for (size_t i = 0; i < samples.size(); i += 2) {
        const uint32_t high = Encode(coders[0], samples[i]);
        const uint32_t low = i + 1 < samples.size() ? Encode(coders[channels - 1], samples[i + 1]) : 0;
        file.Put(static_cast<uint8_t>(high << 4 | low));
    }
    return file.Bytes();
}
