#include "imaging/sprite_lib.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <stdexcept>
#include <utility>

#include "base/cpu_info.h"
#include "platform/crt.h"
#include "platform/kernel.h"

namespace {

// What a module must have, in the order in which it is bound. The program calls only those that Entry names.
constexpr const char* kEntryNames[] = {
    "SprDll_Init",  "SprDll_Free", "AFF_SPR",       "AFF_SPRZOOM",   "AFF_SPW",       "AFF_SPRTRS50", "AFF_SPRTRS",
    "AFF_SPRALPHA", "AFF_SPRECL",  "AFF_SPROMB",    "SPR_CONVPAL32", "SPR_CONVPAL16", "GET_SPRZ",     "GET_SPWZ",
    "GET_SPRT",     "MOD_SPROFF",  "GET_SPROFF",    "GET_NBSPR",     "CONV_SPR32_64", "SPR_RESTOPAL", "SPR_SAVPAL",
    "SPR_OMBREPAL", "SPR_REPAL",   "SPR_COLLISION", "SPW_COLLISION",
};
enum Entry {
    kInit = 0,
    kFree = 1,
    kDraw = 2,
    kConvPal32 = 10,
    kConvPal16 = 11,
    kGetZone = 12,
    kGetSize = 14,
    kGetCount = 17,
    kConv32To64 = 18,
};
constexpr size_t kEntryCount = std::size(kEntryNames);

constexpr const char* kProcessors[] = {"i386", "i486", "Pentium", "PentiumMMX", "PentiumPro", "PentiumII"};
constexpr int kPentiumPro = 4;

constexpr uint32_t kMagicSize = 8;
constexpr const char* kMagics[] = {"SPRVASK ", "SPRVASK1"};

// The one binding of the program.
struct SpriteDll {
    HMODULE module = nullptr;
    FARPROC entries[kEntryCount] = {};
    SprPrepareFn* prepare = nullptr;
    SpriteOpenFn* open = nullptr;
    SpriteReadFn* read = nullptr;
    SpriteCloseFn* close = nullptr;
    void* user = nullptr;
};
constinit SpriteDll g_dll;
constinit SprScreenInfo g_screen = {};

int g_spriteLibs = 0;

// Calls an entry; 0 while no module is loaded.
template <typename Function, typename... Arguments>
int Call(Entry entry, Arguments... arguments) {
    const auto function = reinterpret_cast<Function*>(g_dll.entries[entry]);
    return function ? function(arguments...) : 0;
}

SprScreenInfo DescribeScreen(const CPixelFormat& screen) {
    SprScreenInfo info = {};
    switch (screen.GetCode()) {
        case kFormatR5G5B5:
            info.mode = kSprMode555;
            break;
        case kFormatX8R8G8B8:
            info.mode = kSprMode32;
            break;
        case kFormatR8G8B8:
            throw std::domain_error("SprLib: invalid screen pixel size...");
        default:
            info.mode = kSprMode565;
    }
    info.redBits = static_cast<uint8_t>(CountMaskBits(screen.redMask));
    info.greenBits = static_cast<uint8_t>(CountMaskBits(screen.greenMask));
    info.blueBits = static_cast<uint8_t>(CountMaskBits(screen.blueMask));
    return info;
}

// A file read through the callbacks or, when none are set, by the standard functions.
class SpriteSource {
public:
    explicit SpriteSource(const char* fileName) {
        if (g_dll.open) {
            handle = g_dll.open(fileName, g_dll.user);
        } else {
            file = std::fopen(plat::HostPath(fileName).c_str(), "rb");
        }
    }
    ~SpriteSource() {
        if (handle) {
            g_dll.close(handle, g_dll.user);
        }
        if (file) {
            std::fclose(file);
        }
    }
    SpriteSource(const SpriteSource&) = delete;
    SpriteSource& operator=(const SpriteSource&) = delete;

    bool IsOpen() const { return handle || file; }

    // A count of 0 reads to the end.
    uint32_t Read(void* buffer, uint32_t count) {
        if (handle) {
            return g_dll.read(handle, buffer, count, g_dll.user);
        }
        if (count == 0) {
            const long position = std::ftell(file);
            std::fseek(file, 0, SEEK_END);
            count = static_cast<uint32_t>(std::ftell(file) - position);
            std::fseek(file, position, SEEK_SET);
        }
        return static_cast<uint32_t>(std::fread(buffer, 1, count, file));
    }

private:
    intptr_t handle = 0;
    std::FILE* file = nullptr;
};

// Changes a body in place as its flag word asks. False when it is too short for that.
bool ConvertBody(uint8_t* body, uint32_t size) {
    constexpr uint32_t kPalette32Bytes = 512;
    constexpr uint32_t kPalette16Bytes = 1024;
    uint32_t flags = 0;
    if (size < sizeof(flags)) {
        return false;
    }
    std::memcpy(&flags, body, sizeof(flags));
    const uint32_t needed =
        (flags & kSprConvPal32 ? kPalette32Bytes : 0) + (flags & kSprConvPal16 ? kPalette16Bytes : 0);
    if (size < needed) {
        return false;
    }
    if ((flags & kSprConv32To64) && g_screen.mode == kSprMode565) {
        Spr_Conv32_64(body);
    }
    uint8_t* block = body;
    if (flags & kSprConvPal32) {
        Spr_ConvPal32(block);
        block += kPalette32Bytes;
    }
    if (flags & kSprConvPal16) {
        Spr_ConvPal16(block);
    }
    return true;
}

}  // namespace

int SprDllOpen(int version, const SprScreenInfo& screen, int flags) {
    if (version != kSpriteLibVersion) {
        return kSpriteBadVersion;
    }
    const int level = GetCpuLevel();
    const int result = LoadSpriteDll(level >= kPentiumPro ? "spr_p6.dll" : "spr_p5.dll");
    if (result != kSpriteOk) {
        return result;
    }
    g_screen = screen;
    return Call<SprInitFn>(kInit, kProcessors[std::max(level, 0)], &screen, flags);
}

int LoadSpriteDll(const char* fileName) {
    FreeSpriteDll();
    g_dll.module = LoadLibraryA(fileName);
    if (!g_dll.module) {
        return kSpriteNoDll;
    }
    for (size_t i = 0; i < kEntryCount; ++i) {
        g_dll.entries[i] = GetProcAddress(g_dll.module, kEntryNames[i]);
        if (!g_dll.entries[i]) {
            FreeLibrary(std::exchange(g_dll, {}).module);
            return kSpriteNoEntry;
        }
    }
    g_dll.prepare = reinterpret_cast<SprPrepareFn*>(GetProcAddress(g_dll.module, "SPR_PREPARE"));
    return kSpriteOk;
}

void FreeSpriteDll() {
    if (g_dll.module) {
        reinterpret_cast<SprFreeFn*>(g_dll.entries[kFree])();
        FreeLibrary(g_dll.module);
    }
    g_dll = {};
}

int SetSpriteFileCallbacks(SpriteOpenFn* open, SpriteReadFn* read, SpriteCloseFn* close, void* user) {
    if (!open || !read || !close) {
        return kSpriteNoCallback;
    }
    g_dll.open = open;
    g_dll.read = read;
    g_dll.close = close;
    g_dll.user = user;
    return kSpriteOk;
}

int LoadSpriteFile(const char* fileName, void* buffer) {
    uint32_t size = 0;
    {
        SpriteSource source(fileName);
        char magic[kMagicSize];
        if (!source.IsOpen() || source.Read(magic, kMagicSize) != kMagicSize) {
            return kSpriteUnreadable;
        }
        if (std::ranges::none_of(kMagics, [&](const char* m) { return std::memcmp(m, magic, kMagicSize) == 0; })) {
            return kSpriteBadMagic;
        }
        size = source.Read(buffer, 0);
    }
    if (!ConvertBody(static_cast<uint8_t*>(buffer), size) || (g_dll.prepare && !g_dll.prepare(buffer, size))) {
        return kSpriteUnreadable;
    }
    return kSpriteOk;
}

int Spr_Aff(const void* body, const SprDestination& to, int x, int y, int frame) {
    return Call<SprDrawFn>(kDraw, body, &to, x, y, frame) ? kSpriteOk : kSpriteNotDrawn;
}

int Spr_Getz(const void* body, const SprDestination& to, int x, int y, int frame, int32_t zone[4]) {
    return Call<SprZoneFn>(kGetZone, body, &to, x, y, frame, zone);
}

int Spr_Gett(const void* body, int frame, int32_t size[2]) {
    return Call<SprSizeFn>(kGetSize, body, frame, size);
}

int Spr_GetNb(const void* body) {
    return Call<SprCountFn>(kGetCount, body);
}

int Spr_ConvPal32(void* body) {
    return Call<SprConvertFn>(kConvPal32, body);
}

int Spr_ConvPal16(void* body) {
    return Call<SprConvertFn>(kConvPal16, body);
}

int Spr_Conv32_64(void* body) {
    return Call<SprConvertFn>(kConv32To64, body);
}

int GetCpuLevel() {
    if (!plat::HasCpuid()) {
        return 1;
    }
    uint32_t registers[4];
    plat::Cpuid(1, registers);
    const uint32_t family = registers[0] >> 8 & 0xF;
    const int mmx = registers[3] & kCpuMmx ? 1 : 0;
    switch (family) {
        case 4:
            return 1;
        case 5:
            return 2 + mmx;
        case 6:
            return kPentiumPro + mmx;
        default:
            return -1;
    }
}

SprLib::SprLib(const char* name, const CPixelFormat& screen, int id) : CNode(name, id, 0) {
    if (g_spriteLibs == 0) {
        switch (SprDllOpen(kSpriteLibVersion, DescribeScreen(screen), 0)) {
            case kSpriteNoDll:
                throw std::domain_error("SprLib: DLL not found...");
            case kSpriteNoEntry:
                throw std::domain_error("SprLib: function not found...");
            case kSpriteBadVersion:
                throw std::domain_error("SprLib: bad library version...");
            default:
                ReadThroughThisFile();
        }
    }
    ++g_spriteLibs;
}

SprLib::~SprLib() {
    body.reset();
    if (--g_spriteLibs == 0) {
        FreeSpriteDll();
    }
}

bool SprLib::Load(const char*) {
    return false;
}

void SprLib::ReadThroughThisFile() {
    SetSpriteFileCallbacks(SprFileOpen, SprFileRead, SprFileClose, this);
}

// The object carries the file, so the handle only says that it is open.
intptr_t SprLib::SprFileOpen(const char* fileName, void* object) {
    return static_cast<SprLib*>(object)->file.Open(fileName, CWinFile::kReadShared);
}

uint32_t SprLib::SprFileRead(intptr_t, void* buffer, uint32_t count, void* object) {
    CWinFile& file = static_cast<SprLib*>(object)->file;
    if (count == 0) {
        file.bytesDone = 0;  // stays as it was when nothing is left to read
        return file.ReadToEnd(buffer) ? file.bytesDone : 0;
    }
    return file.Read(buffer, count) ? count : 0;
}

void SprLib::SprFileClose(intptr_t, void* object) {
    static_cast<SprLib*>(object)->file.Close();
}
