// A sample that a script has loaded.
#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "adventure/adv_object.h"

class CObjMan;
class CSndBank;
class CSndInstance;

class CAdvSnd final : public CAdvObject {
public:
    struct Place {
        int32_t area;
        int32_t box;
    };
    static constexpr Place kEverywhere = {kNone, kNone};

    // The bank must outlive the sound. Without one it stays silent.
    CAdvSnd(Scope scope, int32_t id, std::string file, Place place, CSndBank* bank)
        : CAdvObject(scope, id, place.area), file(std::move(file)), box(place.box), bank(bank) {}
    ~CAdvSnd() override { Unload(); }

    // One with a place needs its area to be current.
    bool Load(const CObjMan& objects);
    // These are false while it is not loaded.
    bool Unload();
    bool Play(int32_t volume, bool loop);
    bool Stop();
    bool StopPassing() { return !loops && Stop(); }  // unless it is a loop

private:
    std::string file;
    int32_t box;
    CSndBank* bank;
    CSndInstance* instance = nullptr;  // the bank's
    bool loops = false;
};
