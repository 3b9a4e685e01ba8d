// Sound output: buffers of samples that a software mixer plays, with events for the positions it has passed.
#pragma once

#include "platform/types.h"

constexpr HRESULT DS_OK = 0;
constexpr HRESULT DSERR_INVALIDPARAM = static_cast<HRESULT>(0x80070057);
constexpr HRESULT DSERR_INVALIDCALL = static_cast<HRESULT>(0x88780032);
constexpr HRESULT DSERR_BADFORMAT = static_cast<HRESULT>(0x88780064);
constexpr HRESULT DSERR_NODRIVER = static_cast<HRESULT>(0x88780078);
constexpr HRESULT DSERR_BUFFERLOST = static_cast<HRESULT>(0x88780096);

constexpr DWORD DSSCL_NORMAL = 1;
constexpr DWORD DSSCL_PRIORITY = 2;
constexpr DWORD DSSCL_EXCLUSIVE = 3;
constexpr DWORD DSSCL_WRITEPRIMARY = 4;

constexpr DWORD DSBCAPS_PRIMARYBUFFER = 0x1;
constexpr DWORD DSBCAPS_STATIC = 0x2;
constexpr DWORD DSBCAPS_LOCSOFTWARE = 0x8;
constexpr DWORD DSBCAPS_CTRL3D = 0x10;
constexpr DWORD DSBCAPS_CTRLFREQUENCY = 0x20;
constexpr DWORD DSBCAPS_CTRLPAN = 0x40;
constexpr DWORD DSBCAPS_CTRLVOLUME = 0x80;
constexpr DWORD DSBCAPS_CTRLPOSITIONNOTIFY = 0x100;
constexpr DWORD DSBCAPS_GETCURRENTPOSITION2 = 0x10000;
constexpr DWORD DSBCAPS_MUTE3DATMAXDISTANCE = 0x20000;

constexpr DWORD DSBPLAY_LOOPING = 1;
constexpr DWORD DSBSTATUS_PLAYING = 1;
constexpr DWORD DSBSTATUS_LOOPING = 4;
constexpr DWORD DSBLOCK_ENTIREBUFFER = 2;
constexpr DWORD DS3D_IMMEDIATE = 0;

constexpr DWORD DSCAPS_PRIMARYSTEREO = 0x2;
constexpr DWORD DSCAPS_PRIMARY16BIT = 0x8;
constexpr DWORD DSCAPS_CERTIFIED = 0x40;

constexpr DWORD KSPROPERTY_SUPPORT_GET = 1;
constexpr DWORD KSPROPERTY_SUPPORT_SET = 2;

constexpr WORD WAVE_FORMAT_PCM = 1;

struct WAVEFORMATEX {
    WORD wFormatTag, nChannels;
    DWORD nSamplesPerSec, nAvgBytesPerSec;
    WORD nBlockAlign, wBitsPerSample, cbSize;
};

struct DSCAPS {
    DWORD dwSize;
    DWORD dwFlags;
    DWORD dwMaxHwMixingAllBuffers;
    DWORD dwMaxHwMixingStreamingBuffers;
    DWORD dwMaxHw3DAllBuffers;
};

struct DSBUFFERDESC {
    DWORD dwSize;
    DWORD dwFlags;
    DWORD dwBufferBytes;
    DWORD dwReserved;
    WAVEFORMATEX* lpwfxFormat;
    GUID guid3DAlgorithm;
};

struct DSBCAPS {
    DWORD dwSize;
    DWORD dwBufferBytes;
};

struct DSBPOSITIONNOTIFY {
    DWORD dwOffset;
    HANDLE hEventNotify;
};

struct DS3DLISTENER {
    DWORD dwSize;
    D3DVECTOR vPosition, vVelocity, vOrientFront, vOrientTop;
    float flDistanceFactor, flRolloffFactor, flDopplerFactor;
};

struct DS3DBUFFER {
    DWORD dwSize;
    D3DVECTOR vPosition, vVelocity;
    DWORD dwInsideConeAngle, dwOutsideConeAngle;
    D3DVECTOR vConeOrientation;
    LONG lConeOutsideVolume;
    float flMinDistance, flMaxDistance;
    DWORD dwMode;
};

// Values of our own: they never leave the program.
constexpr IID IID_IDirectSoundNotify{0x5B1D0001, 0x7A10, 0x4E60, {0x9C, 0x21, 0x3F, 0x68, 0x02, 0xD4, 0xA7, 0x11}};
constexpr IID IID_IDirectSound3DListener{0x5B1D0002, 0x7A10, 0x4E60, {0x9C, 0x21, 0x3F, 0x68, 0x02, 0xD4, 0xA7, 0x11}};
constexpr IID IID_IDirectSound3DBuffer{0x5B1D0003, 0x7A10, 0x4E60, {0x9C, 0x21, 0x3F, 0x68, 0x02, 0xD4, 0xA7, 0x11}};
constexpr IID IID_IKsPropertySet{0x5B1D0004, 0x7A10, 0x4E60, {0x9C, 0x21, 0x3F, 0x68, 0x02, 0xD4, 0xA7, 0x11}};

// Of buffers with DSBCAPS_CTRLPOSITIONNOTIFY. An event is set when the byte at its offset has been played, once in
// each pass. A count of 0 clears the positions.
struct IDirectSoundNotify : IUnknown {
    virtual HRESULT SetNotificationPositions(DWORD count, const DSBPOSITIONNOTIFY* positions) = 0;

protected:
    ~IDirectSoundNotify() = default;
};

// Of the primary buffer with DSBCAPS_CTRL3D. The parameters are only stored.
struct IDirectSound3DListener : IUnknown {
    virtual HRESULT SetAllParameters(const DS3DLISTENER* listener, DWORD apply) = 0;

protected:
    ~IDirectSound3DListener() = default;
};

// Of secondary buffers with DSBCAPS_CTRL3D. The parameters are only stored.
struct IDirectSound3DBuffer : IUnknown {
    virtual HRESULT SetAllParameters(const DS3DBUFFER* source, DWORD apply) = 0;

protected:
    ~IDirectSound3DBuffer() = default;
};

// Reverb settings. No buffer offers it, unless a test asks for it.
struct IKsPropertySet : IUnknown {
    virtual HRESULT QuerySupport(const GUID& set, ULONG id, ULONG* support) = 0;
    virtual HRESULT Set(const GUID& set, ULONG id, void* instance, ULONG instanceSize, void* data, ULONG dataSize) = 0;

protected:
    ~IKsPropertySet() = default;
};

struct IDirectSoundBuffer : IUnknown {
    virtual HRESULT GetCaps(DSBCAPS* caps) = 0;
    // The second position, which need not be asked for, is the first byte that is safe to write.
    virtual HRESULT GetCurrentPosition(DWORD* play, DWORD* write) = 0;
    virtual HRESULT GetStatus(DWORD* status) = 0;
    // Two parts when the range wraps at the buffer's end.
    virtual HRESULT Lock(DWORD offset, DWORD bytes, void** part1, DWORD* size1, void** part2, DWORD* size2,
                         DWORD flags) = 0;
    virtual HRESULT Unlock(void* part1, DWORD size1, void* part2, DWORD size2) = 0;
    virtual HRESULT Play(DWORD reserved, DWORD priority, DWORD flags) = 0;
    // The cursor stays. A sound that ends by itself goes back to position 0.
    virtual HRESULT Stop() = 0;
    virtual HRESULT SetCurrentPosition(DWORD offset) = 0;
    virtual HRESULT SetFormat(const WAVEFORMATEX* format) = 0;
    // Hundredths of a decibel: volume -10000 to 0, pan -10000 (left) to 10000 (right).
    virtual HRESULT SetVolume(LONG volume) = 0;
    virtual HRESULT SetPan(LONG pan) = 0;
    // 100 to 100000 Hz; 0 is the buffer's own rate.
    virtual HRESULT SetFrequency(DWORD frequency) = 0;
    virtual HRESULT Restore() = 0;

protected:
    ~IDirectSoundBuffer() = default;
};

struct IDirectSound : IUnknown {
    virtual HRESULT CreateSoundBuffer(const DSBUFFERDESC* description, IDirectSoundBuffer** buffer,
                                      IUnknown* outer) = 0;
    virtual HRESULT GetCaps(DSCAPS* caps) = 0;
    virtual HRESULT GetSpeakerConfig(DWORD* config) = 0;
    virtual HRESULT SetCooperativeLevel(HWND window, DWORD level) = 0;
    // The same samples with a cursor and settings of its own.
    virtual HRESULT DuplicateSoundBuffer(IDirectSoundBuffer* buffer, IDirectSoundBuffer** copy) = 0;

protected:
    ~IDirectSound() = default;
};

using DSENUMCALLBACKA = BOOL(CALLBACK*)(GUID* guid, const char* description, const char* module, void* context);

HRESULT DirectSoundEnumerateA(DSENUMCALLBACKA callback, void* context);
HRESULT DirectSoundCreate(const GUID* guid, IDirectSound** sound, IUnknown* outer);
