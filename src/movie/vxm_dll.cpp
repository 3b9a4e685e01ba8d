#include "movie/vxm_dll.h"

#include <stdexcept>

#include "base/system.h"
#include "movie/codec_abi.h"

namespace {

// The library of one width, as long as it has users.
struct Binding {
    const char* library;
    HMODULE module = nullptr;
    VxmInitFn* init = nullptr;
    VxmDecodeFrameFn* decodeFrame = nullptr;
    VxmCleanupFn* cleanup = nullptr;
    int users = 0;

    void Load();
    void Unload();
};

template <typename Function>
void BindEntry(Binding& binding, Function*& entry, const char* name) {
    entry = reinterpret_cast<Function*>(GetDLLFuncPtr(binding.module, name));
    if (!entry) {
        binding.Unload();
        throw std::domain_error("CVxmDll::CVxmDll (): échec ::GetDLLFuncPtr (" + std::string(name) + ")...");
    }
}

void Binding::Load() {
    module = LoadDLL(library);
    if (!module) {
        throw std::domain_error("CVxmDll::CVxmDll (): échec ::LoadDLL ()...");
    }
    BindEntry(*this, init, kVxmInitName);
    BindEntry(*this, decodeFrame, kVxmDecodeFrameName);
    BindEntry(*this, cleanup, kVxmCleanupName);
}

void Binding::Unload() {
    if (cleanup) {
        cleanup();
    }
    FreeDLL(module);
    *this = {library};
}

Binding library512{"KQ6_512.dll"};
Binding library640{"KQ6_640.dll"};
Binding library800{"KQ6_800.dll"};
Binding library1024{"KQ6_1024.dll"};

template <Binding& binding>
class CVxmDllOf : public CVxmDll {
public:
    CVxmDllOf(int32_t height, int32_t width, int32_t depth) {
        if (binding.users == 0) {
            binding.Load();
            binding.init(depth, height, width, "VXM6");
        }
        ++binding.users;
    }
    ~CVxmDllOf() override {
        if (--binding.users == 0) {
            binding.Unload();
        }
    }
    bool DecodeFrame(const void* picture, void* pixels) override {
        return binding.decodeFrame(picture, nullptr, pixels) == 1;
    }
};

using CVxmDll512 = CVxmDllOf<library512>;
using CVxmDll640 = CVxmDllOf<library640>;
using CVxmDll800 = CVxmDllOf<library800>;
using CVxmDll1024 = CVxmDllOf<library1024>;

std::unique_ptr<CVxmDll> MakeDecoder(int32_t width, int32_t height, int32_t depth) {
    switch (width) {
        case 512:
            return std::make_unique<CVxmDll512>(height, width, depth);
        case 640:
            return std::make_unique<CVxmDll640>(height, width, depth);
        case 800:
            return std::make_unique<CVxmDll800>(height, width, depth);
        case 1024:
            return std::make_unique<CVxmDll1024>(height, width, depth);
        default:
            throw std::domain_error("CVxmDll::CVxmDll (): taille décompression non supportée ()...");
    }
}

}  // namespace

void CVxmDll::Create(VxmDecoderHolder& holder, int32_t width, int32_t height, int32_t depth) {
    holder.decoder = MakeDecoder(width, height, depth);
    holder.depth = depth;
}

void ReleaseVxmDecoder(VxmDecoderHolder& holder) {
    holder.decoder.reset();
}
