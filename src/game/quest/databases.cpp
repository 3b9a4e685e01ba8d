#include "game/quest/databases.h"

#include <utility>

#include "adventure/aengine.h"
#include "framework/display.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "world/eng.h"

namespace {

constexpr int32_t kDiaryLayer = 99;  // below the quest task, which draws the replays over it

DatabaseSetup MakeSetup(GameFolder folder, const FontSetting& font, bool paladin) {
    return {.folder = MakeDataPath(folder, true),
            .paladin = paladin,
            .fontName = font.name,
            .fontSize = g_ScreenWidth == 640 ? font.size640 : font.size800};
}

// Adds what a replay needs to find its way back to this moment.
std::unique_ptr<CBJInfo> WithContext(const CBJInfo& recorded, const CAEngine& engine) {
    const CEng& world = engine.World();
    auto entry = std::make_unique<CBJInfo>(recorded);
    entry->paladin = engine.IsPaladin();
    entry->position = engine.Position();
    entry->area = engine.GetCurrentArea();
    world.GetTrackerTargetId(entry->target);
    world.ObjMan().GetEntityModule(kPlayerEntity, entry->module);
    if (CStr name, type; world.ObjMan().GetEntityNameAndType(entry->player.id, name, type)) {
        entry->player.name = name.text;
    }
    return entry;
}

}  // namespace

CDatabases::CDatabases(bool paladin, int32_t quest)
    : documents(MakeSetup(kFolderBaseDoc, g_Settings.docDatabaseFont, paladin)),
      diary(MakeSetup(kFolderBaseJeu, g_Settings.gameDatabaseFont, paladin)) {
    diary.Show();
    diary.Suspend();
    SetTaskDisplayLayer(&diary, kDiaryLayer);
    diary.SelectPlayerFiche(quest);
}

bool CDatabases::UpdateDocDatabase(CAEngine& engine) {
    const std::vector<int32_t> fiches = std::exchange(engine.notifications.docEntries, {});
    for (const int32_t fiche : fiches) {
        documents.SetFicheActive(fiche, true);
    }
    return !fiches.empty();
}

bool CDatabases::UpdateGameDatabase(CAEngine& engine) {
    const std::vector<request::RecordGameEntry> records = std::exchange(engine.notifications.gameEntries, {});
    for (const request::RecordGameEntry& record : records) {
        diary.SetBlocTexteState(record.entry, engine.Position().quest, true, WithContext(record.info, engine));
    }
    return !records.empty();
}

void CDatabases::Restore() {
    documents.Restore();
    diary.Restore();
}
