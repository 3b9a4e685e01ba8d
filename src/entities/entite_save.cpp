// The block "Entite" of a saved game. Places are written in whole thousandths.
#include <algorithm>
#include <array>
#include <cmath>

#include "base/save_archive.h"
#include "entities/entite.h"

namespace {

using StoredOrientation = std::array<int32_t, 4>;

constexpr int32_t kEffectDriven = 1;
constexpr int32_t kNoEffect = -1;

// Toward zero, but a value that was restored and has only been rounded since gives the same number again.
int32_t ToThousandths(float value) {
    constexpr double kRounding = 0.05;
    constexpr double kFarOut = 2e9;
    const double scaled = value * 1000.0 + std::copysign(kRounding, value);
    return std::abs(scaled) < kFarOut ? static_cast<int32_t>(scaled) : 0;
}

float FromThousandths(int32_t value) {
    return static_cast<float>(value * 0.001);
}

CQuaternion FromThousandths(const StoredOrientation& q) {
    return CQuaternion(FromThousandths(q[0]), FromThousandths(q[1]), FromThousandths(q[2]), FromThousandths(q[3]))
        .Normalized();
}

// Cutting shortens the quaternion and restoring stretches it, which may lift a component over the next thousandth. A
// few rounds of both find the numbers that stay the same from save to save.
StoredOrientation ToThousandths(CQuaternion q) {
    constexpr int kRounds = 4;
    StoredOrientation stored;
    for (int round = 0; round < kRounds; ++round) {
        stored = {ToThousandths(q.x), ToThousandths(q.y), ToThousandths(q.z), ToThousandths(q.w)};
        q = FromThousandths(stored);
    }
    return stored;
}

void WritePosition(const CVector3& p) {
    CSaveArchive::WriteInt3("Trans", ToThousandths(p.x), ToThousandths(p.y), ToThousandths(p.z));
}

void ReadPosition(CVector3& position) {
    if (const std::optional<CValues> p = CSaveArchive::ReadKey("Trans", "ddd")) {
        position = {FromThousandths(p->Int(0)), FromThousandths(p->Int(1)), FromThousandths(p->Int(2))};
    }
}

void WritePlacement(const Placement& place) {
    WritePosition(place.position);
    const StoredOrientation q = ToThousandths(place.orientation);
    CSaveArchive::WriteInt4("Orient", q[0], q[1], q[2], q[3]);
}

void ReadPlacement(Placement& place) {
    ReadPosition(place.position);
    if (const std::optional<CValues> q = CSaveArchive::ReadKey("Orient", "dddd")) {
        place.orientation = FromThousandths({q->Int(0), q->Int(1), q->Int(2), q->Int(3)});
    }
}

}  // namespace

void SavedPlacement::Save() const {
    CSaveArchive::WriteInt("Mod", module);
    WritePlacement(placement);
}

bool SavedPlacement::Restore() {
    ReadPlacement(placement);
    return CSaveArchive::ReadInt("Mod", module);
}

bool CEntite::Save() {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "Entite");
    CSaveArchive::WriteUInt("ID   ", id);
    CSaveArchive::WriteString("Name ", name);
    CSaveArchive::WriteBool("Active", enabled);
    CSaveArchive::WriteBool("Visible", visible);
    CSaveArchive::WriteBool("Valid", true);  // one whose set-up fails is not kept
    CSaveArchive::WriteBool("RndAni", animator.randomTransitions);
    CSaveArchive::WriteBool("ColDec", collisions.withDecor);
    CSaveArchive::WriteBool("ColEnt", collisions.withEntities);
    CSaveArchive::WriteBool("ColBox", collisions.isBox);
    CSaveArchive::WriteUInt("Lock", std::max(locks.byScripts, 0));  // an unlock was for a holder who will be gone
    CSaveArchive::WriteUInt("Area", area);
    CSaveArchive::WriteUInt("Mod ", module);
    CSaveArchive::WriteUInt("VFX ", effect.driven ? kEffectDriven : kNoEffect);
    CSaveArchive::WriteBool("RunAni", animator.plainRuns);
    CSaveArchive::WriteBool("Dead", dead);
    CSaveArchive::WriteBool("Pulse", pulse);
    WritePlacement(GetPlacement());
    if (const std::optional<Hand> hand = cargo.HoldersHand()) {
        CSaveArchive::WriteUInt2("Parent", cargo.Holder()->id, static_cast<uint32_t>(*hand));
    }
    if (const AutoState* state = animator.State()) {
        CSaveArchive::WriteString("AState", state->name.c_str());
        CSaveArchive::WriteInt("ATime", ToThousandths(static_cast<float>(animator.Time())));
    }
    if (events.Event() != AutoEvent::none) {
        CSaveArchive::WriteInt("Event", events.Event());
    }
    SaveWalk();
    if (const auto& turn = walk.PendingTurn()) {
        CSaveArchive::BeginBlock();
        CSaveArchive::WriteString("Class", "Turn");
        CSaveArchive::WriteInt("Tolerance", turn->tolerance);
        WritePosition(turn->point);
        CSaveArchive::EndBlock();
    }
    return CSaveArchive::EndBlock();
}

void CEntite::SaveWalk() const {
    if (!walk.IsUnderWay()) {
        return;
    }
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "Walk");
    CSaveArchive::WriteInt("Margin", ToThousandths(walk.Margin()));
    CSaveArchive::WriteBool("Turn", walk.EndsWithTurn());
    CSaveArchive::WriteInt("Module", goalModule);
    for (const CVector3& point : walk.PathLeft()) {
        CSaveArchive::BeginBlock();
        CSaveArchive::WriteString("Class", "Point");
        WritePosition(point);
        CSaveArchive::EndBlock();
    }
    CSaveArchive::EndBlock();
}

void CEntite::RestoreWalk() {
    CSaveArchive::ForEachBlock([this](const CStr& className) {
        int32_t tolerance = 0;
        if (className == "Turn" && CSaveArchive::ReadInt("Tolerance", tolerance)) {
            CVector3 point;
            ReadPosition(point);
            walk.StartTurn(point, tolerance);
        }
        int32_t margin = 0;
        bool endsWithTurn = false;
        if (className != "Walk" || !CSaveArchive::ReadInt("Margin", margin) ||
            !CSaveArchive::ReadBool("Turn", endsWithTurn) || !CSaveArchive::ReadInt("Module", goalModule)) {
            return true;
        }
        std::vector<CVector3> points;
        CSaveArchive::ForEachBlock([&](const CStr&) {
            ReadPosition(points.emplace_back());
            return true;
        });
        if (points.size() > 1) {
            walk.Resume(std::move(points), FromThousandths(margin), endsWithTurn);
        }
        return true;
    });
}

void CEntite::Restore() {
    walk.Stop();  // first: the scripts may have sent him away since they have placed him
    walk.CancelTurn();
    CSaveArchive::ReadBool("RndAni", animator.randomTransitions);
    CSaveArchive::ReadInt("Area", area);
    CSaveArchive::ReadInt("Mod", module);
    if (int32_t effectState = kNoEffect; CSaveArchive::ReadInt("VFX", effectState)) {
        effect.driven = effectState >= 0;
    }
    CSaveArchive::ReadBool("RunAni", animator.plainRuns);
    CSaveArchive::ReadBool("Pulse", pulse);

    bool isDead = dead;
    CSaveArchive::ReadBool("Dead", isDead);
    Placement place = GetPlacement();
    ReadPlacement(place);
    dead = false;  // the dead take no pose
    SetPlacement(place, true);
    if (CStr state; CSaveArchive::ReadString("AState", state)) {  // last: a step goes on from there
        ClearEvents();
        SetState(state.text, true);
        if (int32_t time = 0; CSaveArchive::ReadInt("ATime", time)) {  // in an older save it begins anew
            SetAnimTime(FromThousandths(time), true);
            collisions.Teleported();
        }
    }
    dead = isDead;
    if (int32_t event = AutoEvent::none; CSaveArchive::ReadInt("Event", event)) {
        PostEvent(event);
    }
    RestoreWalk();
}
