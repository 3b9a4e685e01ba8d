#include "adventure/talk/conversation.h"

#include <utility>

#include "adventure/dial_infos.h"
#include "adventure/objects/perso.h"
#include "base/save_archive.h"
#include "objects/event_names.h"
#include "objects/objman.h"

using enum OptionKind;

namespace {

// The player's gesture when he hands over the object that he was asked for.
constexpr int32_t kHandOverEvent = AutoEvent::give + static_cast<int32_t>(Height::kMiddle);

bool SwitchesItselfOff(OptionKind kind) {
    return kind == kStand || kind == kSubject || kind == kGive || kind == kUse || kind == kAction || kind == kAskObject;
}

}  // namespace

void CConversation::AddOption(const OptionDesc& desc) {
    options[static_cast<size_t>(desc.kind)].push_back(std::make_unique<CSubDial>(owner, desc));
}

template <typename Matches>
CSubDial* CConversation::FindIf(OptionKind kind, Matches matches) const {
    for (const auto& option : ListOf(kind)) {
        if (matches(*option)) {
            return option.get();
        }
    }
    return nullptr;
}

CSubDial* CConversation::FindOption(OptionKind kind, int32_t id) const {
    return FindIf(kind, [id](const CSubDial& option) { return option.desc.id == id; });
}

CSubDial* CConversation::FindActive(OptionKind kind, int32_t id) const {
    return FindIf(kind, [id](const CSubDial& option) { return option.IsActive() && option.desc.id == id; });
}

CSubDial* CConversation::FirstActive(OptionKind kind) const {
    return FindIf(kind, [](const CSubDial& option) { return option.IsActive(); });
}

// The player holds something that an active option of the kind accepts.
bool CConversation::CanShow(OptionKind kind, const CPerso& player) const {
    const int32_t inventory = kind == kSubject ? owner.inventories.subjects : owner.inventories.objects;
    return FindIf(kind, [&](const CSubDial& option) {
        return option.IsActive() && player.Holds({option.desc.id, inventory});
    });
}

bool CConversation::Talk(const EventFrame& frame) {
    if (!once) {
        mode = ListOf(kStand).empty() ? kFin : kStand;
        return Start(frame, FirstActive(mode));
    }
    mode = gone ? kReturn : kFin;
    CSubDial* answer = ChooseAnswer(*frame.player);
    if (!Start(frame, answer ? answer : FirstActive(mode))) {
        return false;
    }
    if (mode == kObjectBrought) {
        Queue(request::RemoveItem{{actionObject, owner.inventories.objects}});
    }
    return true;
}

// Sets the mode too. With null, the first active option of that mode answers.
CSubDial* CConversation::ChooseAnswer(const CPerso& player) {
    if (testReturn != kNone) {
        mode = testPassed ? kTestPassed : kTestFailed;
        return FindOption(mode, testReturn);
    }
    if (actionObject != kNone) {
        if (player.Holds({actionObject, owner.inventories.objects})) {
            mode = kObjectBrought;
        } else if (gone) {
            mode = kObjectMissing;
        } else {
            return nullptr;
        }
        return FindActive(mode, actionObject);
    }
    if (action != kNone) {
        const CSubDial* deed = FindOption(kAction, action);
        mode = deed && deed->actDone ? kActionDone : kActionNotDone;
        return FindActive(mode, action);
    }
    if (CanShow(kSubject, player) || CanShow(kGive, player) || CanShow(kUse, player)) {
        return nullptr;
    }
    CSubDial* deed = FirstActive(kAction);
    return deed ? deed : FirstActive(kAskObject);
}

bool CConversation::Show(const EventFrame& frame) {
    const auto [object, inventory] = frame.selection;
    if (inventory == owner.inventories.subjects) {
        CSubDial* subject = FindOption(kSubject, object);
        return Start(frame, subject ? subject : FirstActive(kSubject));
    }
    if (inventory == owner.inventories.objects &&
        (Start(frame, FindActive(kGive, object)) || Start(frame, FindActive(kUse, object)))) {
        return true;
    }
    owner.services.objects.SendEntityEvent(AutoEvent::refuse, frame.player->id);
    return false;
}

bool CConversation::Replay(const EventFrame& frame, int32_t replayNumber) {
    const uint32_t kind = static_cast<uint32_t>(replayNumber) >> 16;
    const auto isNamed = [replayNumber](const CSubDial& option) { return option.ReplayNumber() == replayNumber; };
    return IsOptionKind(kind) && Start(frame, FindIf(static_cast<OptionKind>(kind), isNamed));
}

bool CConversation::Start(const EventFrame& frame, CSubDial* option) {
    if (!option) {
        return false;
    }
    playing = option;
    talker = frame.player->id;
    mode = option->desc.kind;
    sub = option->desc.id;
    gone = false;
    once = true;

    if (mode == kObjectBrought) {
        owner.services.objects.SendEntityEvent(kHandOverEvent, frame.player->id);
    }
    option->Start(frame.player->id);
    if (!option->HasPlayerAnimation()) {
        AnimateSpeaker(frame, option->lineText, frame.player->id);
    }
    return true;
}

void CConversation::AnimateSpeaker(const EventFrame& frame, int32_t text, int32_t speaker) const {
    const CDialInfo* info = frame.dialInfos && text != kNone ? frame.dialInfos->GetInfo(text) : nullptr;
    if (info) {
        owner.services.objects.SendEntityEvent(info->flag ? AutoEvent::talkMore : AutoEvent::talk, speaker);
    }
}

CConversation::Next CConversation::Step(const EventFrame& frame, bool proceed) {
    CSubDial& option = *playing;
    const bool playsOn = option.Step(frame.player->id, proceed);
    PassRequestsOn(option);
    if (playsOn) {
        AnimateSpeaker(frame, option.lineText, frame.player->id);
        AnimateSpeaker(frame, option.replyText, partner);
        return Next::kPlayOn;
    }

    playing = nullptr;
    NoteEnd(option);
    if (option.desc.kind == kStand && Start(frame, FirstActive(kFin))) {
        closesAfterFin = option.desc.endsDialogue;
        return Next::kPlayOn;
    }
    return Continue(frame, option.desc.kind == kFin ? std::exchange(closesAfterFin, false) : option.desc.endsDialogue);
}

void CConversation::PassRequestsOn(CSubDial& option) {
    for (const CEngineRequest& request : option.requests) {
        const auto* gift = std::get_if<request::AddItem>(&request);
        if (gift && gift->item.inventory == owner.inventories.subjects && FindActive(kSubject, gift->item.object)) {
            Queue(request::SetItemState{gift->item, ItemState::kSubject});
        }
    }
    for (CEngineRequest& request : option.requests) {
        Queue(std::move(request));
    }
    option.requests.clear();
}

// What the option leaves for the partner to wait for, or settles.
void CConversation::NoteEnd(CSubDial& option) {
    const OptionDesc& desc = option.desc;
    if (SwitchesItselfOff(desc.kind)) {
        option.SetActive(false);
    }
    if (option.IsTestDue()) {
        Queue(request::EnterFightZone{owner.dialogue, desc.id, desc.testValue});
        test = desc.id;
    }
    switch (desc.kind) {
        case kTestPassed:
        case kTestFailed:
            testReturn = kNone;
            break;
        case kAction:
            action = desc.id;
            break;
        case kActionDone:
            action = kNone;
            break;
        case kAskObject:
            actionObject = desc.id;
            break;
        case kObjectBrought:
            actionObject = kNone;
            break;
        default:
            break;
    }
}

CConversation::Next CConversation::Continue(const EventFrame& frame, bool endsDialogue) {
    if (endsDialogue) {
        Leave();
        return Next::kClose;
    }
    if (test != kNone || action != kNone || actionObject != kNone) {
        MarkSubjects(ItemState::kDisabled);
        return Next::kListen;
    }
    Queue(request::ShowInventory{owner.inventories.objects});
    MarkSubjects(ItemState::kSubject);
    if (CanShow(kSubject, *frame.player)) {
        Queue(request::ShowInventory{owner.inventories.subjects});
    }
    return Next::kListen;
}

void CConversation::CutShort() {
    if (CSubDial* option = std::exchange(playing, nullptr)) {
        option->CutShort(talker);
        PassRequestsOn(*option);
        if (mode == kObjectBrought) {
            actionObject = kNone;
        }
    }
    closesAfterFin = false;
}

void CConversation::TakeBack() {
    if (CSubDial* option = std::exchange(playing, nullptr)) {
        option->Break();
        PassRequestsOn(*option);
    }
    closesAfterFin = false;
    if (mode == kStand) {
        once = false;
    } else if (mode == kGive || mode == kUse) {
        Queue(request::AddItem{{sub, owner.inventories.objects}});
    } else if (mode == kObjectBrought && actionObject != kNone) {
        Queue(request::AddItem{{actionObject, owner.inventories.objects}});
    }
}

void CConversation::Leave() {
    gone = true;
    MarkSubjects(ItemState::kDisabled);
    if (mode != kStand) {
        mode = kReturn;
    }
}

void CConversation::EndTest(bool passed) {
    testPassed = passed;
    testReturn = std::exchange(test, kNone);
}

// All subjects are greyed; only those of active options are offered.
void CConversation::MarkSubjects(ItemState state) {
    for (const auto& subject : ListOf(kSubject)) {
        if (state == ItemState::kDisabled || subject->IsActive()) {
            Queue(request::SetItemState{{subject->desc.id, owner.inventories.subjects}, state});
        }
    }
}

void CConversation::Queue(CEngineRequest request) const {
    owner.services.requests.push_back(std::move(request));
}

bool CConversation::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class  ", "EvtDial");
    CSaveArchive::WriteUInt("Mode   ", static_cast<uint32_t>(mode));
    CSaveArchive::WriteUInt("Sub    ", sub);
    CSaveArchive::WriteUInt("Test   ", test);
    CSaveArchive::WriteUIntBool("TestRet", testReturn, testPassed);
    CSaveArchive::WriteUInt("Action ", action);
    CSaveArchive::WriteUInt("ActObj ", actionObject);
    CSaveArchive::WriteBool("Gone   ", gone);
    CSaveArchive::WriteBool("Once   ", once);
    for (const OptionList& list : options) {
        for (const auto& option : list) {
            option->Save();
        }
    }
    return CSaveArchive::EndBlock();
}

bool CConversation::Restore() {
    if (uint32_t kind = 0; CSaveArchive::ReadUInt("Mode", kind) && IsOptionKind(kind)) {
        mode = static_cast<OptionKind>(kind);
    }
    CSaveArchive::ReadUInt("Sub", sub);
    CSaveArchive::ReadUInt("Test", test);
    if (const auto values = CSaveArchive::ReadKey("TestRet", "ub")) {
        testReturn = values->Int(0);
        testPassed = values->Bool(1);
    }
    CSaveArchive::ReadUInt("Action", action);
    CSaveArchive::ReadUInt("ActObj", actionObject);
    CSaveArchive::ReadBool("Gone", gone);
    CSaveArchive::ReadBool("Once", once);

    return CSaveArchive::ForEachBlock([this](const CStr& className) {
        uint32_t kind = 0;
        int32_t id = kNone;
        const bool isOption = className == "SubDial" && CSaveArchive::ReadUInt("ID", id) &&
                              CSaveArchive::ReadUInt("Type", kind) && IsOptionKind(kind);
        CSubDial* option = isOption ? FindOption(static_cast<OptionKind>(kind), id) : nullptr;
        return !option || option->Restore();
    });
}
