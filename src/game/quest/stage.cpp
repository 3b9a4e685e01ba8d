#include "game/quest/stage.h"

#include "framework/display.h"
#include "shell/settings.h"

namespace {

WorldSetup MakeWorldSetup(const WorldOptions& options) {
    return {.decorScriptFolder = MakeDataPath(kFolderDecorScripts, true),
            .moduleFolder = MakeDataPath(kFolderDecorModules, true),
            .dataModuleFolder = MakeDataPath(kFolderDecorModules, false),
            .objectsFolder = MakeDataPath(kFolderObjects, true),
            .panoramaFolder = MakeDataPath(kFolderWarps, true),
            .dataPanoramaFolder = MakeDataPath(kFolderWarps, false),
            .eventFile = g_Settings.automatonScript,
            .soundFolder = MakeDataPath(kFolderSound, true),
            .shadowMode = options.shadowMode,
            .keepsPanoramas = options.warpCache,
            .filtersPanoramas = options.softBilinear};
}

CStr ScenarioFolder() {
    return MakeDataPath(kFolderScenario, true);
}

AdventureSetup MakeAdventureSetup() {
    return {.scenarioFolder = ScenarioFolder(),
            .catalogFolder = GetCatalogPath(),
            .voicesFolder = GetLocalePath() + "Voices\\",
            .soundFolders = {MakeDataPath(kFolderSound, true), MakeDataPath(kFolderSound, false)}};
}

}  // namespace

CStage::CStage(const WorldOptions& options) : world(MakeWorldSetup(options)), engine(world, MakeAdventureSetup()) {}

bool CStage::Init() {
    engine.SetEventContext({});
    return world.Init3D();
}

void CStage::CreateInterp(const ScriptPosition& start) {
    interp = std::make_unique<CInterp>(engine, world, ScenarioFolder().text, start);
    FollowCauses();
}

void CStage::CreateInterpFromSave() {
    interp = std::make_unique<CInterp>(engine, world, ScenarioFolder().text);
    FollowCauses();
}

void CStage::SetPaused(PauseCause cause, bool on) {
    const auto bit = static_cast<uint32_t>(cause);
    causes = on ? causes | bit : causes & ~bit;
    FollowCauses();
}

// None of the three counts its pauses, so each may be told the same twice.
void CStage::FollowCauses() {
    causes != 0 ? world.Pause() : world.Resume();
    const bool clocksStop = (causes & ~static_cast<uint32_t>(PauseCause::kKey)) != 0;
    clocksStop ? engine.PauseClock() : engine.ResumeClock();
    if (interp) {
        clocksStop ? interp->PauseClock() : interp->ResumeClock();
    }
}

void CStage::DrawView() {
    world.DrawView(g_BackBuffer, g_Software3D ? nullptr : &g_ZBuffer);
}
