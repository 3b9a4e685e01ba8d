#include "adventure/talk/sub_dial.h"

#include <utility>

#include "adventure/actor.h"
#include "adventure/events/event_frame.h"
#include "adventure/events/gesture.h"
#include "base/save_archive.h"

using enum OptionKind;

namespace {

constexpr uint32_t kLineColour = 0x88FF88;
constexpr uint32_t kReplyColour = 0x88FFFF;

bool Repeats(OptionKind kind) {
    return kind == kReturn || kind == kFin || kind == kActionNotDone || kind == kObjectMissing;
}

bool TakesAnObject(OptionKind kind) {
    return kind == kGive || kind == kUse || kind == kObjectBrought;
}

// The class of the block that it keeps inside its own, or null.
const char* ExtraClass(OptionKind kind) {
    return kind == kAction ? "SDAction" : kind == kAskObject ? "SDActObj" : nullptr;
}

OptionDesc WithAnExchange(OptionDesc desc) {
    if (desc.exchanges.empty()) {
        desc.exchanges.emplace_back();
    }
    return desc;
}

GestureDesc GestureOf(const OptionDesc& desc) {
    if (desc.kind == kGive) {
        return GestureDesc::Giving(desc.height, desc.sound, desc.effect);
    }
    if (!desc.animation.Exists()) {
        return {};
    }
    return {.animation = desc.animation,
            .sound = desc.sound,
            .effect = desc.effect,
            .accessory = desc.accessory,
            .timing = desc.timing,
            .effectOutlasts = true};
}

}  // namespace

CSubDial::CSubDial(const OptionOwner& owner, const OptionDesc& desc)
    : desc(WithAnExchange(desc)), owner(owner), active(desc.active) {
    if (desc.kind == kGive || desc.kind == kUse) {
        gesture = std::make_unique<CGesture>(owner.services, GestureOf(desc), desc.id);
    }
}

CSubDial::~CSubDial() = default;

bool CSubDial::Reset() {
    if (status != OptionStatus::kEnded) {
        return false;
    }
    status = OptionStatus::kIdle;
    testDue = false;
    offersFight = true;
    attacks = true;
    return true;
}

bool CSubDial::Start(int32_t player) {
    lineText = replyText = kNone;
    if (desc.kind == kSubject) {
        requests.push_back(request::SetItemState{{desc.id, owner.inventories.subjects}, ItemState::kDisabled});
    }
    if (status == OptionStatus::kEnded) {
        return false;
    }
    exchange = 0;
    ShowLine();
    requests.push_back(request::BeginExchange{});
    if (gesture) {
        requests.push_back(request::RemoveItem{{desc.id, owner.inventories.objects}});
        gesture->Begin(player);
    }
    return true;
}

bool CSubDial::Step(int32_t player, bool proceed) {
    lineText = replyText = kNone;
    if (proceed && status == OptionStatus::kLine) {
        ShowReply();
    } else if (proceed && status == OptionStatus::kReply) {
        LeaveExchange(player);
    }

    const bool gestureIsOver = !gesture || gesture->Step();
    if (gesture && gestureIsOver) {
        gesture->End();
    }
    if (IsTalking() || (status == OptionStatus::kGesture && !gestureIsOver)) {
        return true;
    }
    if (status == OptionStatus::kGesture) {
        Attack();
        MarkDone();
    }
    testDue = (desc.kind == kSubject || desc.kind == kGive) && desc.testValue != kNone;
    return false;
}

void CSubDial::Break() {
    // What the engine has not been told yet need not be taken back.
    const bool isShown = IsTalking() && requests.empty();
    requests.clear();
    WithdrawOffer();
    if (isShown) {
        EndTalk();
    }
    if (status != OptionStatus::kEnded) {
        status = OptionStatus::kIdle;
        if (gesture) {
            gesture->Break();
        }
    }
}

void CSubDial::CutShort(int32_t player) {
    const bool owes = TakesAnObject(desc.kind) && IsTalking();
    Break();
    if (owes) {
        for (; exchange < desc.exchanges.size(); ++exchange) {
            MakeGifts();
        }
        RecordEntries(player);
    }
    MarkDone();
}

bool CSubDial::MarkDone() {
    if (status == OptionStatus::kEnded) {
        return false;
    }
    status = Repeats(desc.kind) ? OptionStatus::kIdle : OptionStatus::kEnded;
    exchangesHeard = 0;
    once = true;
    ++count;
    return true;
}

int32_t CSubDial::ReplayNumber() const {
    return static_cast<int32_t>(desc.kind) << 16 | (desc.id & 0xFFFF);
}

bool CSubDial::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class  ", "SubDial");
    CSaveArchive::WriteUInt("ID     ", desc.id);
    CSaveArchive::WriteUInt("Type   ", static_cast<uint32_t>(desc.kind));
    CSaveArchive::WriteBool("Active ", active);
    CSaveArchive::WriteUInt("Status ", static_cast<uint32_t>(status));
    CSaveArchive::WriteBool("Once   ", once);
    CSaveArchive::WriteBool("Test   ", testDue);
    CSaveArchive::WriteBool("OptComb", offerStands);
    CSaveArchive::WriteBool("FirstEc", IsTalking() && exchange == 0);
    CSaveArchive::WriteUInt("Count  ", count);
    CSaveArchive::WriteBool("Offers ", offersFight);
    CSaveArchive::WriteBool("Attacks", attacks);
    if (exchangesHeard > 0) {
        CSaveArchive::WriteUInt("Heard  ", exchangesHeard);
    }
    if (const char* extra = ExtraClass(desc.kind)) {
        CSaveArchive::BeginBlock();
        CSaveArchive::WriteString("Class", extra);
        CSaveArchive::WriteBool("ActDone", actDone);
        CSaveArchive::EndBlock();
    }
    return CSaveArchive::EndBlock();
}

// "OptComb" and "FirstEc" tell of an option that is playing, which none is after a restore.
bool CSubDial::Restore() {
    uint32_t savedStatus = static_cast<uint32_t>(status);
    CSaveArchive::ReadBool("Active", active);
    CSaveArchive::ReadUInt("Status", savedStatus);
    CSaveArchive::ReadBool("Once", once);
    CSaveArchive::ReadBool("Test", testDue);
    CSaveArchive::ReadUInt("Count", count);
    CSaveArchive::ReadBool("Offers", offersFight);
    CSaveArchive::ReadBool("Attacks", attacks);
    CSaveArchive::ReadUInt("Heard", exchangesHeard);
    const bool hasEnded = static_cast<OptionStatus>(savedStatus) == OptionStatus::kEnded && !Repeats(desc.kind);
    status = hasEnded ? OptionStatus::kEnded : OptionStatus::kIdle;

    return CSaveArchive::ForEachBlock([this](const CStr&) {
        CSaveArchive::ReadBool("ActDone", actDone);
        return true;
    });
}

void CSubDial::ShowLine() {
    lineText = desc.exchanges[exchange].line;
    requests.push_back(request::SpeakLine{lineText, kLineColour});
    status = OptionStatus::kLine;
}

void CSubDial::ShowReply() {
    replyText = desc.exchanges[exchange].reply;
    requests.push_back(request::SpeakLine{replyText, kReplyColour});
    status = OptionStatus::kReply;

    const bool isLast = exchange + 1 == desc.exchanges.size();
    if (isLast && desc.offeredFightList != kNone && (offersFight || gesture)) {
        requests.push_back(request::OfferFight{desc.offeredFightList});
        offerStands = true;
    }
}

void CSubDial::MakeGifts() {
    if (exchange >= exchangesHeard) {
        exchangesHeard = static_cast<uint32_t>(exchange) + 1;
        for (const InventoryItem& gift : desc.exchanges[exchange].gifts) {
            requests.push_back(request::AddItem{gift});
        }
    }
}

void CSubDial::LeaveExchange(int32_t player) {
    MakeGifts();
    if (++exchange < desc.exchanges.size()) {
        ShowLine();
        return;
    }
    RecordEntries(player);
    WithdrawOffer();
    EndTalk();
    status = OptionStatus::kGesture;
}

void CSubDial::RecordEntries(int32_t player) {
    if (desc.gameEntry != kNone) {
        const CObjMan& objects = owner.services.objects;
        CBJInfo moment = {.event = owner.dialogue,
                          .sub = ReplayNumber(),
                          .player = ActorOf(objects, player),
                          .npc = ActorOf(objects, owner.entity)};
        moment.npc.name = "pause";  // the state that a replay puts him in
        requests.push_back(request::RecordGameEntry{
            desc.gameEntry, WithContext(moment, owner.services.world, owner.services.position)});
    }
    if (desc.docEntry != kNone) {
        requests.push_back(request::UnlockDocEntry{desc.docEntry});
    }
}

void CSubDial::WithdrawOffer() {
    if (std::exchange(offerStands, false)) {
        requests.push_back(request::OfferFight{kNone});
    }
}

void CSubDial::EndTalk() {
    requests.push_back(request::SpeakLine{});
    requests.push_back(request::EndExchange{});
}

void CSubDial::Attack() {
    if (desc.attackFightList != kNone && (attacks || gesture)) {
        requests.push_back(request::StartFight{desc.attackFightList});
    }
}
