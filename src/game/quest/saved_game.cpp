#include "game/quest/saved_game.h"

#include <utility>

#include "base/errors.h"
#include "base/save_archive.h"
#include "framework/display.h"
#include "game/quest/databases.h"
#include "game/quest/stage.h"
#include "imaging/blit.h"
#include "imaging/save_picture.h"
#include "platform/crt.h"
#include "platform/kernel.h"
#include "shell/settings.h"
#include "widgets/toolkit.h"

namespace {

constexpr int32_t kThumbnailWidth = 192;
constexpr int32_t kThumbnailHeight = 144;

enum TextId : int32_t { kTextNotSaved = 9001, kTextDiskFull, kTextNoAccess };

// Calls one of the archive's functions that begin with folder, user, slot and side.
template <class Function, class... More>
auto ForSlot(Function function, const SaveSlot& slot, More&... more) {
    return function(MakeDataPath(kFolderArchive, true).text, static_cast<uint32_t>(g_User),
                    static_cast<uint32_t>(slot.number), slot.paladin ? 'P' : 'C', more...,
                    slot.number == SaveSlot::kAutomatic);
}

// Leaves the back buffer with the whole view.
void DrawThumbnail(CStage& stage, CImage& thumbnail) {
    CEng& world = stage.world;
    // A fade may be waiting for the first view of a new area, which the small one is not.
    const bool captureRequested = std::exchange(world.captureRequested, false);
    int32_t x = 0, y = 0, width = 0, height = 0;
    world.GetViewport(x, y, width, height);
    world.SetViewport(0, 0, kThumbnailWidth, kThumbnailHeight);
    stage.DrawView();
    thumbnail.Create(kThumbnailWidth, kThumbnailHeight, g_ScreenPixelFormat);
    CopyImage(thumbnail, g_BackBuffer);

    world.SetViewport(x, y, width, height);
    stage.DrawView();
    world.captureRequested = captureRequested;
}

bool WriteRecords(CStage& stage, const CDatabases& databases) {
    if (!stage.world.Save() || !stage.engine.Save()) {
        return false;
    }
    stage.interp->Save();
    return databases.Save();
}

void ReportUnsaved(const SaveSlot& slot) {
    const CWStr what = g_TextCatalog.GetString(kTextNotSaved, u"The game could not be saved.");
    const CWStr why = CSaveArchive::GetError() == ERROR_DISK_FULL
                          ? g_TextCatalog.GetString(kTextDiskFull, u"The disk is full.")
                          : g_TextCatalog.GetString(kTextNoAccess, u"The folder is read-only or cannot be reached.");
    RaiseWarning("%s\n%s\n\n%s", plat::Utf8(what.text).c_str(), plat::Utf8(why.text).c_str(), slot.Path().text);
}

void Require(bool restored, const char* section) {
    if (!restored) {
        RaiseDamagedSave("archive corrompue\n(section '%s' invalide)", section);
    }
}

// When the saved player is missing, the world makes somebody else the player. A story cannot go on with him.
bool IsSavedPlayer(int32_t id) {
    int32_t saved = 0;
    return CSaveArchive::SeekSection("Eng", false) && CSaveArchive::ReadInt("Player", saved) && saved == id;
}

}  // namespace

CStr SaveSlot::Path() const {
    return plat::ShownPath(ForSlot(CSaveArchive::PathOf, *this).text).c_str();
}

void WriteSavedGame(const SaveSlot& slot, CStage& stage, const CDatabases& databases) {
    const CStagePause pause(stage, PauseCause::kSave);
    CImage thumbnail;
    DrawThumbnail(stage, thumbnail);
    ForSlot(OpenWrite, slot, thumbnail);  // a save without its picture is still a save
    if (!WriteRecords(stage, databases) || !CSaveArchive::Close()) {
        CSaveArchive::CloseIfOpen();
        ReportUnsaved(slot);
    }
}

CSaveReader::CSaveReader(const SaveSlot& slot) {
    if (!ForSlot(CSaveArchive::OpenRead, slot)) {
        RaiseDamagedSave("archive introuvable ou corrompue");
    }
}

CSaveReader::~CSaveReader() {
    g_SaveReader.reset();
    g_SavePicture.reset();
}

bool CSaveReader::RestoreEngines(CStage& stage) const {
    if (!stage.interp->Restore()) {
        return false;
    }
    Require(stage.engine.Restore(), "Adv");
    Require(stage.world.Restore() && IsSavedPlayer(stage.world.GetPlayerId()), "Eng");
    Require(stage.engine.RebuildAfterRestore(), "Adv");
    return true;
}
