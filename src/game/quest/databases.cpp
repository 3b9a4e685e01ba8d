#include "game/quest/databases.h"

#include <utility>

#include "adventure/actor.h"
#include "adventure/aengine.h"
#include "framework/display.h"
#include "shell/settings.h"
#include "shell/task_list.h"

namespace {

constexpr int32_t kDiaryLayer = 99;  // below the quest task, which draws the replays over it

DatabaseSetup MakeSetup(GameFolder folder, const FontSetting& font, bool paladin) {
    return {.folder = MakeDataPath(folder, true),
            .paladin = paladin,
            .fontName = font.name,
            .fontSize = g_ScreenWidth == 640 ? font.size640 : font.size800};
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
        CBJInfo moment = record.info;
        if (moment.position.chapter == kNone) {  // a header's INIT has recorded it, before the story began
            moment = WithContext(moment, engine.World(), engine.Position());
        }
        moment.paladin = engine.IsPaladin();
        diary.SetBlocTexteState(record.entry, moment.position.quest, true, std::make_unique<CBJInfo>(moment));
    }
    return !records.empty();
}

void CDatabases::Restore() {
    documents.Restore();
    diary.Restore();
}
