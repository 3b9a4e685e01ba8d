#include "screens/databases/int_base_doc.h"

#include <algorithm>
#include <utility>

#include "base/errors.h"
#include "base/save_archive.h"
#include "screens/databases/page_builder.h"
#include "screens/databases/saved_records.h"
#include "shell/music_task.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"
#include "widgets/template_reader.h"

namespace {

constexpr const char* kSection = "BDoc";
constexpr const char* kOwner = "CIntBaseDoc";

constexpr int32_t kIndexButton = 100104;
constexpr int32_t kLastLanguageWithIndex = 1;  // English and French have one

// A secret: back on the summary after one other page, a click on this widget unlocks everything.
constexpr int32_t kSecretButton = 100111;
constexpr size_t kSecretHistory = 3;

}  // namespace

CIntBaseDoc::CIntBaseDoc(const DatabaseSetup& setup) : CIntBD("bdc", "bdoc.cat", setup) {
    ReadIndex();
}

CIntBaseDoc::~CIntBaseDoc() = default;

// SOMMAIRE id, INDEX id, THEME id, and FICHE id active underline. A theme has the id of its first fiche.
void CIntBaseDoc::ReadIndex() {
    CTemplateReader reader(GetIndexPath().text);
    int32_t theme = 0;
    bool themeBegins = false;
    while (!reader.endReached) {
        const CStr keyword = reader.ReadString();
        if (keyword == "SOMMAIRE" || keyword == "INDEX") {
            fiches.push_back({.id = reader.ReadInt(), .main = true});
            (keyword == "INDEX" ? indexFiche : summaryFiche) = fiches.back().id;
        } else if (keyword == "THEME") {
            theme = reader.ReadInt();
            themeBegins = true;
        } else if (keyword == "FICHE") {
            fiches.push_back({.id = reader.ReadInt(),
                              .active = reader.ReadBool() || setup.allActive,
                              .underlineLinks = reader.ReadBool(),
                              .theme = theme,
                              .main = themeBegins});
            if (std::exchange(themeBegins, false)) {
                themes.push_back({theme, fiches.back().id});
            }
        }
    }
}

// ---- Themes ----

const CIntBaseDoc::CBDTheme* CIntBaseDoc::FindTheme(int32_t themeId) const {
    const auto theme = std::ranges::find(themes, themeId, &CBDTheme::id);
    return theme == themes.end() ? nullptr : &*theme;
}

bool CIntBaseDoc::IsThemeMainFiche(const CBDFiche& fiche) const {
    const CBDTheme* theme = FindTheme(fiche.theme);
    return theme && theme->mainFiche == fiche.id;
}

// A theme whose other fiches are all locked has nothing to show.
bool CIntBaseDoc::IsActive(const CBDFiche& fiche) const {
    if (!fiche.active || !fiche.main) {
        return fiche.active;
    }
    const CBDFiche* first = &fiche + 1;
    const CBDFiche* end = std::find_if(first, fiches.data() + fiches.size(),
                                       [&](const CBDFiche& other) { return other.theme != fiche.id; });
    return first == end || std::any_of(first, end, [this](const CBDFiche& member) { return IsActive(member); });
}

// From a main fiche the page buttons go through the themes.
const CBDFiche* CIntBaseDoc::Neighbour(const CBDFiche& fiche, Direction direction) const {
    if (!fiche.main) {
        return CIntBD::Neighbour(fiche, direction);
    }
    const CBDTheme* theme = FindTheme(fiche.theme);
    if (!theme) {
        return nullptr;
    }
    for (auto i = theme - themes.data() + direction; i >= 0 && i < std::ssize(themes); i += direction) {
        if (const int32_t mainFiche = themes[static_cast<size_t>(i)].mainFiche; IsFicheActive(mainFiche)) {
            return FindFiche(mainFiche);
        }
    }
    return nullptr;
}

// From a member they stay among the members of its theme.
bool CIntBaseDoc::OffersNeighbour(const CBDFiche& fiche, Direction direction) const {
    const CBDFiche* other = Neighbour(fiche, direction);
    return other && (fiche.main || (other->theme == fiche.theme && !other->main));
}

void CIntBaseDoc::HierarchyUp() {
    const CBDFiche& fiche = LoadFiche(GetShownPage().fiche);
    const CBDTheme* theme = fiche.main ? nullptr : FindTheme(fiche.theme);
    if (theme) {
        ShowFiche(theme->mainFiche);
    } else {
        CIntBD::HierarchyUp();
    }
}

// ---- Reading ----

void CIntBaseDoc::SetupWidgets() {
    UseHand({kIndexButton});
    if (CWidgetObjet* index = FindWidget(kIndexButton)) {
        index->SetVisible(g_Settings.language <= kLastLanguageWithIndex);
    }
    if (g_SoundEnabled && g_SndStreamsEnabled) {
        const char* tune = setup.paladin ? "BDChreti" : "BDCeltiq";
        music = std::make_unique<CMusicTask>((setup.folder + "Sounds\\").text, tune, 100);
        LendGameTask(*music, UnderModal::kKeepsRunning);
    }
    if (setup.fades) {
        fade.CaptureScreen();
        fade.Start(CCrossFade::Towards::kInterface);
    }
}

void CIntBaseDoc::ShowFiche(int32_t ficheId, int32_t page) {
    if (ficheId == kNoFiche || GetShownPage() != FichePage{ficheId, page}) {
        CIntBD::ShowFiche(ficheId, page);
    }
}

void CIntBaseDoc::BuildPage(CPageBuilder& builder, const CBDFiche& fiche, const CBDPage& page) {
    const bool isList = fiche.id == summaryFiche || fiche.id == indexFiche || IsThemeMainFiche(fiche);
    builder.PlaceTexts(page, {.underlineLinks = fiche.underlineLinks, .plain = false, .hideDeadLinks = isList});
    builder.PlacePictures(page, (GetResolPath() + "Sprites\\").text);
}

void CIntBaseDoc::OnCommand(int32_t widgetId) {
    if (widgetId == kIndexButton && indexFiche != kNoFiche) {
        ShowFiche(indexFiche);
    } else if (widgetId == kSecretButton && GetShownPage().fiche == summaryFiche &&
               history.GetCount() == kSecretHistory) {
        for (CBDFiche& fiche : fiches) {
            fiche.active = true;
        }
    }
}

// ---- Closing: the picture fades to black, and the music with it ----

void CIntBaseDoc::OnClose() {
    if (music) {
        music->Stop();
    }
    fade.BlackenCapture();
    fade.Start(CCrossFade::Towards::kCapture);
}

bool CIntBaseDoc::IsStillClosing() const {
    return music && !music->IsFinished();
}

void CIntBaseDoc::OnClosed() {
    music.reset();
    Finish(kDone);
}

// ---- Saves ----

bool CIntBaseDoc::Save() const {
    return CSaveArchive::WriteSection(kSection) && std::ranges::all_of(fiches, SaveDocFiche) &&
           std::ranges::all_of(pending.pages, SavePendingPage);
}

void CIntBaseDoc::Restore() {
    RestoreSection(kSection, kOwner,
                   [this](const CStr& className) { return className != kDocFicheClass || RestoreFiche(); });
}

bool CIntBaseDoc::RestoreFiche() {
    CBDFiche& fiche = FindSavedFiche(kOwner);
    if (!CSaveArchive::ReadBool("Active", fiche.active)) {
        RaiseDamagedSave("CIntBaseDoc::Restore() : échec restauration clé 'Active'... (fiche %d)\n", fiche.id);
    }
    return CSaveArchive::ForEachBlock([&](const CStr&) { return RestorePage(fiche.id); });
}
