// What the scripts have switched on or off in the decor of an area.
#pragma once

#include <cstdint>

#include "adventure/adv_object.h"

class CEng;

// In the order of the save.
enum class LinkKind {
    kColliObj,  // a collision object
    kExitZI,    // to an interior zone
    kExitMod,   // to another module
    kExitLand,  // to a landscape
    kExitTel,   // a teleport
    kObjDec,    // a decor object
    kDecSnd,    // a sound of the decor
};

constexpr int kLinkKindCount = 7;

struct LinkKindInfo {
    LinkKind kind;
    const char* listClass;  // in saves
    const char* recordClass;
    bool endsWithScope;  // otherwise its links last for the whole game
    bool (*enable)(CEng& world, int32_t id, bool on);
};
extern const LinkKindInfo kLinkKinds[kLinkKindCount];  // by kind

// The switch of one thing of the decor.
class CLinkObject final : public CAdvObject {
public:
    CLinkObject(LinkKind kind, Scope scope, int32_t id, int32_t area, CEng& world);

    // In the current area it keeps its old state when the world has no such thing.
    void SetActive(bool on) override;
    bool Reapply() override;
    void Save() const;

private:
    const LinkKindInfo& kind;
    CEng& world;
};
