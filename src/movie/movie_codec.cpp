#include "movie/movie_codec.h"

#include <algorithm>

#include "base/str.h"
#include "base/system.h"
#include "movie/codec_abi.h"
#include "movie/movie_player.h"

namespace {

struct Codec {
    HMODULE module = nullptr;
    VxmInitFn* init = nullptr;
    VxmDecodeFrameFn* decodeFrame = nullptr;
    VxmCleanupFn* cleanup = nullptr;
    int32_t depth = 0;
    int32_t width = 0;
    int32_t height = 0;
};
Codec codec;

// The newer libraries decode for 16-bit screens only.
HMODULE LoadCodecLibrary(int32_t width) {
    const HMODULE module = LoadDLL(FormatText("KQ6_%dx16.DLL", width).c_str());
    return module ? module : LoadDLL(FormatText("KQ6_%d.DLL", width).c_str());
}

template <typename Function>
bool Bind(Function*& entry, const char* name) {
    entry = reinterpret_cast<Function*>(GetDLLFuncPtr(codec.module, name));
    return entry != nullptr;
}

}  // namespace

int32_t LoadVxmCodec(const VxmHeader& header, int32_t depth) {
    if (codec.module && codec.depth == depth && codec.width == header.width && codec.height == header.height) {
        return kMovieCodecLoaded;
    }
    ReleaseVxmCodec();
    constexpr int kWidths[] = {512, 640, 800, 1024};
    if (std::ranges::find(kWidths, header.width) == std::end(kWidths)) {
        return kMovieWrongWidth;
    }
    codec.module = LoadCodecLibrary(header.width);
    if (!codec.module) {
        return kMovieNoCodec;
    }
    // Each is looked for, so that what there is can be cleaned up.
    const bool hasInit = Bind(codec.init, kVxmInitName);
    const bool hasDecodeFrame = Bind(codec.decodeFrame, kVxmDecodeFrameName);
    const bool hasCleanup = Bind(codec.cleanup, kVxmCleanupName);
    if (!hasInit || !hasDecodeFrame || !hasCleanup) {
        ReleaseVxmCodec();
        return kMovieCodecNotWhole;
    }
    if (!codec.init(depth, header.height, header.width, &header)) {
        ReleaseVxmCodec();
        return kMovieCodecFailed;
    }
    codec.depth = depth;
    codec.width = header.width;
    codec.height = header.height;
    return kMovieOk;
}

int32_t ReleaseVxmCodec() {
    if (!codec.module) {
        return kMovieCodecNotLoaded;
    }
    if (codec.cleanup) {
        codec.cleanup();
    }
    FreeDLL(codec.module);
    codec = {};
    return kMovieOk;
}

bool DecodeVxmPicture(const void* picture, const void* previousPixels, void* pixels) {
    return codec.decodeFrame(picture, previousPixels, pixels) == 1;
}
