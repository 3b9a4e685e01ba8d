#include "adventure/bj_info.h"

#include <algorithm>

#include "base/save_archive.h"

namespace {

// Keys are written padded, and read without the blanks.
struct ActorKeys {
    const char* who;
    const char* position;
    const char* orientation;
};

// Cut toward zero. What came from a save may be as large as a save allows.
int32_t Thousandths(float value) {
    return static_cast<int32_t>(std::clamp(value * 1000.0f, -2e9f, 2e9f));
}

void SaveActor(const CBJInfo::Actor& actor, const ActorKeys& keys) {
    const CVector3& p = actor.place.position;
    const CQuaternion& q = actor.place.orientation;
    CSaveArchive::WriteUIntString(keys.who, static_cast<uint32_t>(actor.id), actor.name.c_str());
    CSaveArchive::WriteInt3(keys.position, Thousandths(p.x), Thousandths(p.y), Thousandths(p.z));
    CSaveArchive::WriteInt4(keys.orientation, Thousandths(q.x), Thousandths(q.y), Thousandths(q.z), Thousandths(q.w));
}

void RestoreActor(CBJInfo::Actor& actor, const ActorKeys& keys) {
    const auto part = [](const CValues& values, size_t index) {
        return static_cast<float>(values.Int(index)) * 0.001f;
    };
    if (const auto who = CSaveArchive::ReadKey(keys.who, "us")) {
        actor.id = who->Int(0);
        actor.name = who->Text(1);
    }
    if (const auto p = CSaveArchive::ReadKey(keys.position, "ddd")) {
        actor.place.position = {part(*p, 0), part(*p, 1), part(*p, 2)};
    }
    if (const auto q = CSaveArchive::ReadKey(keys.orientation, "dddd")) {
        actor.place.orientation = {part(*q, 0), part(*q, 1), part(*q, 2), part(*q, 3)};
    }
}

}  // namespace

bool CBJInfo::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class   ", "BJInfo");
    CSaveArchive::WriteUInt("Event   ", event);
    CSaveArchive::WriteUInt("Sub     ", sub);
    SaveActor(player, {"Player  ", "PlTrans ", "PlRotat "});
    SaveActor(npc, {"NPC     ", "NPCTrans", "NPCRotat"});
    CSaveArchive::WriteBool("Fight   ", fight);
    CSaveArchive::WriteBool("CTR     ", controller);
    CSaveArchive::WriteUInt3("Scenario", paladin ? 1 : 0, position.quest, position.chapter);
    CSaveArchive::WriteUInt("Target  ", target);
    CSaveArchive::WriteUInt("Area    ", area);
    CSaveArchive::WriteUInt("Module  ", module);
    return CSaveArchive::EndBlock();
}

bool CBJInfo::Restore() {
    CSaveArchive::ReadUInt("Event", event);
    CSaveArchive::ReadUInt("Sub", sub);
    RestoreActor(player, {"Player", "PlTrans", "PlRotat"});
    RestoreActor(npc, {"NPC", "NPCTrans", "NPCRotat"});
    CSaveArchive::ReadBool("Fight", fight);
    CSaveArchive::ReadBool("CTR", controller);
    if (const auto scenario = CSaveArchive::ReadKey("Scenario", "uuu")) {
        paladin = scenario->Bool(0);
        position = {scenario->Int(1), scenario->Int(2)};
    }
    CSaveArchive::ReadUInt("Target", target);
    CSaveArchive::ReadUInt("Area", area);
    module = 1;  // older saves lack it
    CSaveArchive::ReadUInt("Module", module);
    return true;
}
