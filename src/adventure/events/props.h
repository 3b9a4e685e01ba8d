// What an event borrows from the world for as long as it lives: a camera, a sound, an effect. Each may be absent, and
// then does nothing.
#pragma once

#include <cstdint>

#include "adventure/events/descriptions.h"

class CEng;
class CObjMan;
class CSndBank;
class CSndInstance;

class CEventCamera {
public:
    CEventCamera(CEng& world, int32_t id) : world(world), id(id) {}
    CEventCamera(const CEventCamera&) = delete;
    CEventCamera& operator=(const CEventCamera&) = delete;
    ~CEventCamera() { Dismiss(); }

    bool Exists() const { return id != kNone; }
    bool IsHeld() const { return held; }

    // Switches it on and makes the view stay with it.
    void Hold();
    // The view may go elsewhere again.
    void Release();
    // Releases it and switches it off.
    void Dismiss();
    // It has gone with its area.
    void Forget() { held = false; }
    // Into the open block, and from it. The world saves the camera's lock itself, but not who is to lift it.
    void Save() const;
    void Restore();

private:
    CEng& world;
    int32_t id;
    bool held = false;
};

class CEventSound {
public:
    CEventSound(CSndBank* bank, const SoundDesc& desc, int32_t id);
    CEventSound(const CEventSound&) = delete;
    CEventSound& operator=(const CEventSound&) = delete;
    ~CEventSound();

    void Play();
    bool IsPlaying() const;

private:
    CSndBank* bank;
    CSndInstance* instance = nullptr;
    int32_t volume;
};

class CEventEffect {
public:
    static constexpr const char* kRightHandFrame = "mainD";

    CEventEffect(CObjMan& objects, int32_t effect);
    CEventEffect(const CEventEffect&) = delete;
    CEventEffect& operator=(const CEventEffect&) = delete;
    ~CEventEffect();

    void Link(int32_t entity, const char* frame);
    // These two only while it is linked; End unlinks it.
    void Start();
    void End();

private:
    CObjMan& objects;
    int32_t id;
    bool linked = false;
};
