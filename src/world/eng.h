// The 3D world of one quest: its decor, what moves in it, the cameras that follow and the picture they take.
//
// Life: construct, Init3D, GotoArea for the quest, GotoAreaEntry; then Step and DrawView in every frame. What needs
// something that is not there (yet) answers false, or 0, and changes nothing. Two worlds can live at once.
#pragma once

#include <cstdint>
#include <memory>

#include "base/rect.h"
#include "base/str.h"
#include "objects/objman.h"
#include "render/shadow_mode.h"
#include "world/timers.h"

class CDecMan;
class CFrame;
class CGCamera;
class CImage;
class CImageBase;
class CRenderer3D;
class CTracker;
class CWarp;

// Folders end with their separator. Of two, the installation's is searched before the one under the data root.
struct WorldSetup {
    CStr decorScriptFolder;
    CStr moduleFolder;
    CStr dataModuleFolder;
    CStr objectsFolder;
    CStr panoramaFolder;
    CStr dataPanoramaFolder;
    CStr eventFile;         // in the objects folder
    CStr soundFolder = {};  // of the events
    ShadowMode shadowMode = ShadowMode::kGroundShade;
    bool keepsPanoramas = false;  // those of the current module stay in memory
    bool filtersPanoramas = false;
};

class CEng {
public:
    explicit CEng(const WorldSetup& setup);
    CEng(const CEng&) = delete;
    CEng& operator=(const CEng&) = delete;
    ~CEng();

    bool run = false;               // the Up key makes the player run
    bool doorCheckPending = false;  // the action key was pressed; the next step looks for a door
    bool captureRequested = false;  // the next view that is drawn goes into capture 2

    // Reads the entity database and makes the renderers, for the open display.
    bool Init3D();

    CDecMan& DecMan() const { return *decMan; }
    CObjMan& ObjMan() const { return *objMan; }
    const CStr& SoundFolder() const { return setup.soundFolder; }
    CTracker* Tracker() const { return tracker.get(); }  // null until an area was entered

    // --- Quests and areas

    // Opens the quest's decor script.
    bool GotoArea(int32_t quest, bool enterStartArea);
    // An area that is kept is cached when it is left, and comes back as it was.
    bool GotoAreaEntry(int32_t area, bool keepNew = false, bool keepPrevious = false);
    // The cameras, decor objects and doors of the current area, anew.
    bool BuildModule();
    // The first entry box of the module, or with -1 of the area.
    bool GetModuleOfBox(int32_t module, int32_t& entryBox) const;

    // --- Frames

    // Reads the arrow keys and moves everything, the cameras last.
    WorldStep Step();
    // These do not nest.
    void Pause();
    void Resume();
    bool IsPaused() const { return paused; }

    // There is a camera to draw with: from the first step in an area on.
    bool HasView() const { return CurrentCamera() != nullptr; }
    // `depth` is null when the 3D scene is drawn by software. Both must stay alive: captures draw into them again.
    void DrawView(CImageBase& target, CImageBase* depth);
    void DrawViewSoftware(CImageBase& target);
    void SetViewport(int32_t x, int32_t y, int32_t width, int32_t height);
    void GetViewport(int32_t& x, int32_t& y, int32_t& width, int32_t& height) const;

    // Darkened rectangles over the view, for text to stand on.
    void AddScreenPlate(int32_t id, const CRect& rect, int32_t level);
    bool RemoveScreenPlate(int32_t id);
    bool GetScreenPlateRect(int32_t id, CRect& rect) const;

    // Pictures of the viewport's size to fade from and to: 1 the last view of an area that is left, 2 see
    // `captureRequested`, 3 the last view before a teleport. `direct` draws by software straight into the picture.
    bool CreateCapture1(bool direct = false);
    bool CreateCapture2(bool direct = false);
    bool CreateCapture3(bool direct = false);
    CImage* Capture1() const { return areaLeft.image.get(); }  // null until it is created
    CImage* Capture2() const { return requested.image.get(); }
    CImage* Capture3() const { return teleportLeft.image.get(); }

    // The section "Eng". Restore expects the saved area to be current and its characters placed.
    bool Save();
    bool Restore();

    // --- The player

    bool SetPlayer(int32_t id);
    int32_t GetPlayerId() const;  // -1 without one
    bool SetEntityFrame(int32_t id, const CFrame& frame) { return objMan->SetEntityMatrix(id, frame); }
    // How high above their feet walkers meet obstacles; for tuning, and only where there are collision meshes.
    float GetWorldValue() const;
    void SetWorldValue(float value);

    // --- Cameras. A module of -1 is the current one.

    bool SetTrackerTarget(int32_t id);
    bool GetTrackerTargetId(int32_t& id) const;
    // The current camera stays, whatever the zones say.
    bool LockCamera();
    bool UnlockCamera();
    bool IsCameraLocked() const;
    // The current camera does not turn after the target.
    bool FixCamera();
    bool UnfixCamera();
    bool IsCameraFixed() const;
    // Switches to an enabled camera and locks it; with `aim` it looks at the target from the next step on.
    bool ForceCamera(int32_t camera, int32_t module, bool aim);
    // Looks at the target now, or in the next step.
    bool RetargetCamera(bool deferred);
    bool IsCameraActive(int32_t camera) const;  // it is the current one
    bool EnableCamera(int32_t camera, int32_t module);
    bool DisableCamera(int32_t camera, int32_t module);
    bool IsCameraTriggerActive(int32_t zone) const;  // it is the current one
    bool EnableCameraTrigger(int32_t zone, int32_t module);
    bool DisableCameraTrigger(int32_t zone, int32_t module);

    // --- The scripts' stopwatches

    bool AddTimer(int32_t id) { return timers.Add(id); }
    bool DeleteTimer(int32_t id) { return timers.Delete(id); }
    bool StartTimer(int32_t id) { return timers.Start(id); }
    bool StopTimer(int32_t id) { return timers.Stop(id); }
    bool PauseTimer(int32_t id) { return timers.Pause(id); }
    bool ContinueTimer(int32_t id) { return timers.Continue(id); }
    int32_t GetTimerValue(int32_t id) const { return timers.Milliseconds(id); }
    bool IsTimerActive(int32_t id) const { return timers.IsRunning(id); }
    bool IsTimerPaused(int32_t id) const { return timers.IsPaused(id); }

private:
    struct Capture {
        std::unique_ptr<CImage> image;
        bool direct = false;
    };

    CGCamera* CurrentCamera() const;
    bool SetCameraSwitch(bool CGCamera::*which, bool on);
    bool SwitchCameraTrigger(int32_t zone, int32_t module, bool on);

    void EnterCurrentModule();
    void ApplySoundRolloff() const;
    void ReadArrowKeys();
    void TurnFreeCamera(int32_t pitch, int32_t yaw);

    bool CreateCapture(Capture& capture, bool direct);
    void TakeCapture(Capture& capture);
    void FinishView(CImageBase& target);
    void RestorePlayer(int32_t id);

    WorldSetup setup;
    bool paused = false;
    CTimers timers;

    // Each of these points into those before it, and so has to go first.
    std::unique_ptr<CDecMan> decMan;
    std::unique_ptr<CObjMan> objMan;
    std::unique_ptr<CWarp> warp;
    std::unique_ptr<CRenderer3D> renderer;
    std::unique_ptr<CTracker> tracker;

    Capture areaLeft, requested, teleportLeft;
    CImageBase* lastTarget = nullptr;
    CImageBase* lastDepth = nullptr;
};
