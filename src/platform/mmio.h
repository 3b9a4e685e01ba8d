// RIFF files, read through this machine's files or through a procedure that the program installs.
#pragma once

#include "platform/types.h"

using FOURCC = uint32_t;

constexpr FOURCC mmioFOURCC(char a, char b, char c, char d) {
    return static_cast<uint8_t>(a) | static_cast<uint8_t>(b) << 8 | static_cast<uint8_t>(c) << 16 |
           static_cast<FOURCC>(static_cast<uint8_t>(d)) << 24;
}

constexpr DWORD MMIO_READ = 0;
constexpr UINT MMIO_FINDCHUNK = 0x10;
constexpr UINT MMIO_FINDRIFF = 0x20;
constexpr DWORD MMIO_INSTALLPROC = 0x10000;
constexpr DWORD MMIO_REMOVEPROC = 0x20000;

constexpr UINT MMIOM_READ = 0;        // buffer, count: the bytes read or -1
constexpr UINT MMIOM_WRITE = 1;       // buffer, count
constexpr UINT MMIOM_SEEK = 2;        // offset, origin: the new position or -1
constexpr UINT MMIOM_OPEN = 3;        // name: 0 or MMIOERR_CANNOTOPEN
constexpr UINT MMIOM_CLOSE = 4;       // flags: 0 or an error
constexpr UINT MMIOM_WRITEFLUSH = 5;  // buffer, count

constexpr UINT MMIOERR_CANNOTOPEN = 259;
constexpr UINT MMIOERR_CANNOTSEEK = 263;
constexpr UINT MMIOERR_CHUNKNOTFOUND = 265;

struct MMIOINFO {
    FOURCC fccIOProc;
    LONG lDiskOffset;
    uintptr_t adwInfo[3];  // the procedure's own, each wide enough for a pointer
};

using MMIOPROC = LRESULT(CALLBACK*)(MMIOINFO* info, UINT message, LPARAM first, LPARAM second);

struct MMCKINFO {
    FOURCC ckid;
    DWORD cksize;
    FOURCC fccType;
    DWORD dwDataOffset;
};

// A name of the form "x.VBFM+wav" goes to the procedure installed for the four letters before the "+". Null when it
// cannot be opened.
HMMIO mmioOpenA(const char* name, MMIOINFO* info, DWORD flags);
UINT mmioClose(HMMIO file, UINT flags);
// The bytes read or -1.
LONG mmioRead(HMMIO file, char* buffer, LONG count);
// The new position or -1.
LONG mmioSeek(HMMIO file, LONG offset, int origin);
// Finds the chunk that `chunk` names (ckid, or fccType for a RIFF form) from the current position on, inside `parent`,
// and stands at the start of its data. 0 on success.
UINT mmioDescend(HMMIO file, MMCKINFO* chunk, const MMCKINFO* parent, UINT flags);
// Goes behind the chunk and its padding. 0 on success.
UINT mmioAscend(HMMIO file, const MMCKINFO* chunk, UINT flags);
// The procedure installed or removed; null on failure.
MMIOPROC mmioInstallIOProcA(FOURCC code, MMIOPROC procedure, DWORD flags);
