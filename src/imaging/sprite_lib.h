// The program's side of the sprite modules: choice and binding of the module, the reader of `.spr` files, and SprLib,
// the base of every sprite file, which opens the module with its first instance and closes it with its last.
#pragma once

#include <cstdint>
#include <memory>

#include "base/node_list.h"
#include "base/win_file.h"
#include "imaging/pixel_format.h"
#include "imaging/sprite_abi.h"

enum SpriteError {
    kSpriteOk = 0,
    kSpriteNoDll = 1,
    kSpriteNoEntry = 2,
    kSpriteUnreadable = 3,
    kSpriteBadMagic = 4,
    kSpriteNotDrawn = 5,
    kSpriteNoCallback = 6,
    kSpriteBadVersion = 8,
};

constexpr int kSpriteLibVersion = 11900;

int SprDllOpen(int version, const SprScreenInfo& screen, int flags);
int LoadSpriteDll(const char* fileName);
void FreeSpriteDll();

// How LoadSpriteFile reads. `read` with a count of 0 reads to the end of the file; 0 = failure everywhere.
using SpriteOpenFn = intptr_t(const char* fileName, void* user);
using SpriteReadFn = uint32_t(intptr_t handle, void* buffer, uint32_t count, void* user);
using SpriteCloseFn = void(intptr_t handle, void* user);
int SetSpriteFileCallbacks(SpriteOpenFn* open, SpriteReadFn* read, SpriteCloseFn* close, void* user);

// Reads a `.spr` file into `buffer`, which holds at least the file's size.
int LoadSpriteFile(const char* fileName, void* buffer);

int Spr_Aff(const void* body, const SprDestination& to, int x, int y, int frame);
int Spr_Getz(const void* body, const SprDestination& to, int x, int y, int frame, int32_t zone[4]);
int Spr_Gett(const void* body, int frame, int32_t size[2]);
int Spr_GetNb(const void* body);
int Spr_ConvPal32(void* body);
int Spr_ConvPal16(void* body);
int Spr_Conv32_64(void* body);

// 0 (i386) to 5 (PentiumII), or -1 for a family that the modules do not know.
int GetCpuLevel();

// One sprite file known by its name, without folder and extension.
class SprLib : public CNode {
public:
    // Throws std::domain_error when the first instance finds no usable module.
    SprLib(const char* name, const CPixelFormat& screen, int id);
    ~SprLib() override;
    SprLib(const SprLib&) = delete;
    SprLib& operator=(const SprLib&) = delete;

    virtual bool Load(const char* folder);

    int useCount = 0;                 // sprites that draw from this file
    std::shared_ptr<uint8_t[]> body;  // null until loaded

protected:
    void ReadThroughThisFile();

private:
    static intptr_t SprFileOpen(const char* fileName, void* object);
    static uint32_t SprFileRead(intptr_t handle, void* buffer, uint32_t count, void* object);
    static void SprFileClose(intptr_t handle, void* object);

    CWinFile file;
};
