#include "sound/movie_codec.h"

#include <algorithm>
#include <cstdio>

#include "base/system.h"
#include "sound/codec_abi.h"
#include "sound/movie_player.h"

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
Codec g_codec;

// The newer libraries decode for 16-bit screens only.
HMODULE LoadCodecLibrary(int32_t width) {
    char name[32];
    std::snprintf(name, sizeof name, "KQ6_%dx16.DLL", width);
    if (const HMODULE module = LoadDLL(name)) {
        return module;
    }
    std::snprintf(name, sizeof name, "KQ6_%d.DLL", width);
    return LoadDLL(name);
}

template <typename Function>
bool Bind(Function*& entry, const char* name) {
    entry = reinterpret_cast<Function*>(GetDLLFuncPtr(g_codec.module, name));
    return entry != nullptr;
}

}  // namespace

int32_t LoadVxmCodec(const VxmHeader& header, int32_t depth) {
    if (g_codec.module && g_codec.depth == depth && g_codec.width == header.width && g_codec.height == header.height) {
        return kMovieCodecLoaded;
    }
    ReleaseVxmCodec();
    constexpr int kWidths[] = {512, 640, 800, 1024};
    if (std::ranges::find(kWidths, header.width) == std::end(kWidths)) {
        return kMovieWrongWidth;
    }
    g_codec.module = LoadCodecLibrary(header.width);
    if (!g_codec.module) {
        return kMovieNoCodec;
    }
    // Each is looked for, so that what there is can be cleaned up.
    const bool hasInit = Bind(g_codec.init, kVxmInitName);
    const bool hasDecodeFrame = Bind(g_codec.decodeFrame, kVxmDecodeFrameName);
    const bool hasCleanup = Bind(g_codec.cleanup, kVxmCleanupName);
    if (!hasInit || !hasDecodeFrame || !hasCleanup) {
        ReleaseVxmCodec();
        return kMovieCodecNotWhole;
    }
    if (!g_codec.init(depth, header.height, header.width, &header)) {
        ReleaseVxmCodec();
        return kMovieCodecFailed;
    }
    g_codec.depth = depth;
    g_codec.width = header.width;
    g_codec.height = header.height;
    return kMovieOk;
}

int32_t ReleaseVxmCodec() {
    if (!g_codec.module) {
        return kMovieCodecNotLoaded;
    }
    if (g_codec.cleanup) {
        g_codec.cleanup();
    }
    FreeDLL(g_codec.module);
    g_codec = {};
    return kMovieOk;
}

void DecodeVxmPicture(const void* picture, const void* previousPixels, void* pixels) {
    g_codec.decodeFrame(picture, previousPixels, pixels);
}
