// The world's life, its areas and its frame.
#include "world/eng.h"

#include <numbers>
#include <utility>

#include "decor/collision/collision_group.h"
#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/display.h"
#include "framework/keys.h"
#include "panorama/warp.h"
#include "render/renderer_3d.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"
#include "sound/sound_listener.h"
#include "world/tracker.h"

namespace {

constexpr float kFreeCameraTurn = std::numbers::pi_v<float> / 90;  // for each frame

// 1, -1 or 0. Of two keys that are held together the first wins.
int32_t KeyPair(uint32_t first, uint32_t second) {
    const auto isDown = [](uint32_t key) { return g_KeyState[g_KeyCodeTable[key]] != 0; };
    return isDown(first) ? 1 : isDown(second) ? -1 : 0;
}

}  // namespace

CEng::CEng(const WorldSetup& setup)
    : setup(setup),
      decMan(std::make_unique<CDecMan>(setup.decorScriptFolder.text, setup.moduleFolder.text,
                                       setup.dataModuleFolder.text)),
      objMan(std::make_unique<CObjMan>(setup.objectsFolder.text, *decMan, setup.eventFile.text)) {}

CEng::~CEng() = default;

bool CEng::Init3D() {
    if (!objMan->LoadEntityDatabase()) {
        return false;
    }
    renderer = std::make_unique<CRenderer3D>(*objMan, *decMan, setup.shadowMode);
    warp = std::make_unique<CWarp>(setup.panoramaFolder.text, setup.dataPanoramaFolder.text, renderer->GetDepthFormat(),
                                   setup.keepsPanoramas, setup.filtersPanoramas, nullptr);
    renderer->AttachWarp(warp.get());
    return true;
}

// ---- Quests and areas ----

bool CEng::GotoArea(int32_t quest, bool enterStartArea) {
    objMan->RestartClock();
    const CScopedPause loading(*objMan);
    return decMan->LoadArea(quest, enterStartArea) && (!enterStartArea || BuildModule());
}

bool CEng::GotoAreaEntry(int32_t area, bool keepNew, bool keepPrevious) {
    objMan->RestartClock();
    const CScopedPause loading(*objMan);
    return decMan->GotoArea(area, {keepNew, keepPrevious}) && BuildModule();
}

bool CEng::BuildModule() {
    if (!warp || decMan->CurrentAreaId() == kNoArea) {
        return false;
    }
    objMan->RestartClock();
    const CScopedPause loading(*objMan);
    if (tracker) {
        tracker->SetModule(decMan->NewCameraRecords());
    } else {
        tracker = std::make_unique<CTracker>(
            decMan->NewCameraRecords(),
            [this](const char* name, CCamera& camera) { return warp->SetPanorama(name, camera); }, g_ScreenWidth,
            g_ScreenHeight, [this](int32_t target) { return objMan->FindTracked(target); });
    }
    objMan->PlaceDecorObjects();
    objMan->PlaceLayerObjects();
    objMan->PlaceDoors();
    EnterCurrentModule();
    return true;
}

// Cameras, panoramas and sound follow the decor manager.
void CEng::EnterCurrentModule() {
    int32_t module = 0;
    if (!tracker || !decMan->GetZoneEntry(module)) {
        return;
    }
    warp->ForgetPanoramas();
    tracker->SetEntry(module);
    tracker->ForgetCamera();
    ApplySoundRolloff();
}

void CEng::ApplySoundRolloff() const {
    float rolloff = -1.0f;
    decMan->GetSoundRolloff(rolloff);
    SetSoundRolloff(rolloff, true);
}

bool CEng::GetModuleOfBox(int32_t module, int32_t& entryBox) const {
    const CDecorBox* box = decMan->GetFirstEntryBox(module);
    if (box) {
        entryBox = box->id;
    }
    return box != nullptr;
}

// ---- Frames ----

WorldStep CEng::Step() {
    if (!tracker) {
        return WorldStep::kStayed;
    }
    decMan->Tick();
    ReadArrowKeys();
    if (std::exchange(doorCheckPending, false) && objMan->Player() && !objMan->IsEntityLocked(kPlayerEntity)) {
        objMan->CheckDoorApproach(*objMan->Player());
    }

    const WorldStep result = objMan->Step(tracker->target);
    const CScopedPause loading(*objMan);
    if (result == WorldStep::kAreaChanged) {
        SetTrackerTarget(kPlayerEntity);
        BuildModule();
    } else if (result == WorldStep::kModuleChanged) {
        EnterCurrentModule();
    }
    tracker->Step();
    if (const CGCamera* camera = CurrentCamera()) {
        UpdateSoundListener(&camera->view.Frame, false);
    }
    UpdateSndStreams();
    return result;
}

void CEng::ReadArrowKeys() {
    const int32_t up = KeyPair(Key::up, Key::down);
    const int32_t right = KeyPair(Key::right, Key::left);
    if (!tracker->follows) {
        TurnFreeCamera(up, right);
        return;
    }
    if (objMan->IsEntityLocked(kPlayerEntity)) {
        return;
    }
    if (up != 0) {
        objMan->SendEntityEvent(up < 0 ? AutoEvent::back : run ? AutoEvent::run : AutoEvent::walk, kPlayerEntity);
    }
    if (right != 0) {
        objMan->SendEntityEvent(right > 0 ? AutoEvent::turnRight : AutoEvent::turnLeft, kPlayerEntity);
    }
}

void CEng::TurnFreeCamera(int32_t pitch, int32_t yaw) {
    if (const CGCamera* camera = CurrentCamera()) {
        tracker->Turn(&camera->view.Frame, CQuaternion({1, 0, 0}, static_cast<float>(pitch) * kFreeCameraTurn));
        tracker->Turn(g_RootFrame, CQuaternion({0, 1, 0}, static_cast<float>(yaw) * kFreeCameraTurn));
    }
}

void CEng::Pause() {
    if (!std::exchange(paused, true)) {
        objMan->Pause();
        timers.PauseAll();
    }
}

void CEng::Resume() {
    if (std::exchange(paused, false)) {
        objMan->Resume();
        timers.ResumeAll();
        ApplySoundRolloff();  // there is one for all worlds, and another may have played meanwhile
    }
}

// ---- The player ----

bool CEng::SetPlayer(int32_t id) {
    int32_t before = 0;
    if (!decMan->GetZoneEntry(before) || !objMan->SetPlayerEntity(id)) {
        return false;
    }
    if (int32_t now = 0; decMan->GetZoneEntry(now) && now != before) {
        EnterCurrentModule();
    }
    return true;
}

int32_t CEng::GetPlayerId() const {
    const CEntite* player = objMan->Player();
    return player ? player->id : -1;
}

float CEng::GetWorldValue() const {
    return decMan->GetCollisionGroup(kAnyModule) ? g_CollisionOffset : 0.0f;
}

void CEng::SetWorldValue(float value) {
    if (decMan->GetCollisionGroup(kAnyModule)) {
        g_CollisionOffset = value;
    }
}
