// What events, dialogues and commands ask of the engine. They queue it; CAEngine::Update does it, in order.
#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "adventure/adventure_types.h"
#include "adventure/bj_info.h"

// How the interface shows an item.
enum class ItemState : int32_t {
    kDisabled = 1,  // grey
    kSubject = 2,   // can be talked about
    kCarried = 3,   // an object that is of no use in a fight
    kEnabled = 5,   // of an object: in a fight, too
    kHidden = 6,
};

constexpr uint32_t kCommentColour = 0xFFFFFF;

namespace request {

// Into and out of the player's inventories.
struct AddItem {
    InventoryItem item;
};
struct RemoveItem {
    InventoryItem item;
};
// Dropped unless the player holds the item.
struct SetItemState {
    InventoryItem item;
    ItemState state;

    bool operator==(const SetItemState&) const = default;
};

// Shows a subtitle and plays its voice, in place of the line before. As it stands, `SpeakLine{}` only ends that line,
// unless it is awaited.
struct SpeakLine {
    int32_t line = kNone;
    uint32_t colour = kCommentColour;
    bool awaited = false;  // the engine ends it by itself; otherwise it stays until the next one
};

// An entry of the game database, with what it takes to replay the moment.
struct RecordGameEntry {
    int32_t entry;
    CBJInfo info;
};
// An entry of the documentary database.
struct UnlockDocEntry {
    int32_t entry;
};

// The test of a dialogue's option.
struct EnterFightZone {
    int32_t dialogue;
    int32_t option;
    int32_t arrivalLine;
};
// An ACTION event is complete; two of them end a visit of the fight zone.
struct ActionDone {
    int32_t event;
};
// The player may open this fight list. With kNone the offer is withdrawn.
struct OfferFight {
    int32_t fightList;
};
// The combat of its first choice.
struct StartFight {
    int32_t fightList;
};

struct DisablePerso {
    int32_t id;
};

struct BeginExchange {};
struct EndExchange {};
struct OpenDialogue {
    int32_t partner;
};
struct CloseDialogue {};
// The partner turns back to his target; the dialogue is told when he faces it.
struct SendPartnerBack {
    int32_t partner;
    int32_t dialogue;
};

// The interface turns to this page.
struct ShowInventory {
    int32_t inventory;
};

struct AutoSave {};

}  // namespace request

using CEngineRequest =
    std::variant<request::AddItem, request::RemoveItem, request::SetItemState, request::SpeakLine,
                 request::RecordGameEntry, request::UnlockDocEntry, request::EnterFightZone, request::ActionDone,
                 request::OfferFight, request::StartFight, request::DisablePerso, request::BeginExchange,
                 request::EndExchange, request::OpenDialogue, request::CloseDialogue, request::SendPartnerBack,
                 request::ShowInventory, request::AutoSave>;

using RequestQueue = std::vector<CEngineRequest>;  // the oldest first
