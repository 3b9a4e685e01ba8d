// Decoders of single pictures, for packed panoramas. The objects of one width share one library: the first loads it,
// the last frees it. Main thread only. Films bind their decoder by themselves.
#pragma once

#include <cstdint>
#include <memory>

class CVxmDll;

struct VxmDecoderHolder {
    std::unique_ptr<CVxmDll> decoder;
    int32_t depth = 0;  // bits of a pixel: 15 or 16
};

class CVxmDll {
public:
    virtual ~CVxmDll() = default;
    CVxmDll(const CVxmDll&) = delete;
    CVxmDll& operator=(const CVxmDll&) = delete;

    // Makes the decoder for that width: 512, 640, 800 or 1024. Throws std::domain_error, as RaiseError does, for any
    // other and when the library is missing or not whole.
    static void Create(VxmDecoderHolder& holder, int32_t width, int32_t height, int32_t depth);

    // Unfolds one picture into the whole of `pixels`. False for a damaged one. kVxmPictureTail zero bytes must stand
    // behind its data.
    virtual bool DecodeFrame(const void* picture, void* pixels) = 0;

protected:
    CVxmDll() = default;
};

void ReleaseVxmDecoder(VxmDecoderHolder& holder);
