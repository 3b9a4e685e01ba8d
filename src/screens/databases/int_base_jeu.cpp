#include "screens/databases/int_base_jeu.h"

#include <algorithm>
#include <utility>

#include "adventure/bj_info.h"
#include "base/save_archive.h"
#include "screens/databases/page_builder.h"
#include "screens/databases/saved_records.h"
#include "shell/mouse_task.h"
#include "widgets/template_reader.h"
#include "widgets/widget_hyper.h"

namespace {

constexpr const char* kSection = "BJeu";
constexpr const char* kOwner = "CIntBaseJeu";

enum WidgetId : int32_t { kFirstArrow = 100100, kSecondArrow, kBody = 100103, kTitle = 100111 };

// A quest's fiche has its number, the celte side's from 10 on; its blocks have that number in their hundreds.
constexpr int32_t kQuestCount = 5;
constexpr int32_t kFirstCelteQuest = 10;
constexpr int32_t kBlocksPerQuest = 100;
constexpr int32_t kBlockCount = 12000;

}  // namespace

CIntBaseJeu::CIntBaseJeu(const DatabaseSetup& setup) : CIntBD("bje", "bjeu.cat", setup) {
    if (setup.allActive) {
        for (int32_t blockId = 0; blockId < kBlockCount; ++blockId) {
            pending.blocks[blockId].active = true;
        }
    }
    ReadIndex();
}

// SOMMAIRE id, and FICHE id active underline.
void CIntBaseJeu::ReadIndex() {
    CTemplateReader reader(GetIndexPath().text);
    while (!reader.endReached) {
        const CStr keyword = reader.ReadString();
        if (keyword == "SOMMAIRE") {
            summaryFiche = reader.ReadInt();
            fiches.push_back({.id = summaryFiche});
        } else if (keyword == "FICHE") {
            fiches.push_back({.id = reader.ReadInt(),
                              .active = reader.ReadBool() || setup.allActive,
                              .underlineLinks = reader.ReadBool()});
        }
    }
    for (const CBDFiche& fiche : fiches) {
        LoadFiche(fiche.id);
    }
}

// ---- The story ----

int32_t CIntBaseJeu::SideQuest(int32_t quest) const {
    return setup.paladin ? quest : quest + kFirstCelteQuest;
}

bool CIntBaseJeu::SetBlocTexteState(int32_t number, int32_t quest, bool active, std::unique_ptr<CBJInfo> entry) {
    const int64_t first = quest == kNoQuest ? 0 : int64_t{SideQuest(quest)} * kBlocksPerQuest;
    return CIntBD::SetBlocTexteState(static_cast<int32_t>(first + number), {active, std::move(entry)});
}

void CIntBaseJeu::SelectPlayerFiche(int32_t selected) {
    for (int32_t quest = 0; quest < kQuestCount; ++quest) {
        if (CBDFiche* fiche = FindFiche(SideQuest(quest))) {
            fiche->bulletsDisabled = quest != selected;
        }
    }
}

// ---- Reading ----

void CIntBaseJeu::SetupWidgets() {
    UseHand({kFirstArrow, kSecondArrow});
    if (auto* body = Find<CWidgetStatiqueMultiHyper>(kBody)) {
        body->SetLinkStyle(MakeLinkStyle(true));
        body->SetFontSize(setup.fontSize);
    }
}

void CIntBaseJeu::Open() {
    if (setup.fades) {
        fade.CaptureScreen();
        fade.Start(CCrossFade::Towards::kInterface);
    } else {
        SetMouseVisible(true);
    }
    SetActive(true);
    ShowFiche(GetShownPage().fiche, GetShownPage().page);  // with what has happened since
}

void CIntBaseJeu::BuildPage(CPageBuilder& builder, const CBDFiche& fiche, const CBDPage& page) {
    const bool isSummary = fiche.id == summaryFiche;
    CWidgetObjet* title = FindWidget(kTitle);
    auto* body = Find<CWidgetStatiqueMultiHyper>(kBody);
    if (title) {
        title->SetVisible(!isSummary);
    }
    if (body) {
        body->SetScrollValue(1);
        body->SetVisible(!isSummary);
    }
    if (isSummary) {
        builder.PlaceTexts(page, {.underlineLinks = fiche.underlineLinks, .plain = true, .hideDeadLinks = true});
    } else {
        builder.FlowTexts(page, title, body, !fiche.bulletsDisabled);
    }
    builder.PlacePictures(page, nullptr);
}

void CIntBaseJeu::OnClose() {
    fade.Start(CCrossFade::Towards::kCapture);
}

// ---- Replays ----

void CIntBaseJeu::ClearReplayRequest() {
    replayRequest = nullptr;
    LockInput(false);
    UpdateHover();
}

CRect CIntBaseJeu::GetReplayRect() const {
    const CWidgetObjet* body = FindWidget(kBody);
    return body ? body->GetRect() : GetRect();
}

// ---- Saves ----

bool CIntBaseJeu::Save() const {
    return CSaveArchive::WriteSection(kSection) && std::ranges::all_of(fiches, SaveGameFiche) &&
           std::ranges::all_of(pending.pages, SavePendingPage) &&
           std::ranges::all_of(pending.blocks,
                               [](const auto& block) { return SavePendingBlock(block.first, block.second); });
}

void CIntBaseJeu::Restore() {
    RestoreSection(kSection, kOwner, [this](const CStr& className) {
        if (className == kGameFicheClass) {
            return RestoreFiche();
        }
        return className != kPendingBlockClass || RestoreBlocTexte();
    });
}

bool CIntBaseJeu::RestoreFiche() {
    CBDFiche& fiche = FindSavedFiche(kOwner);
    CSaveArchive::ReadBool("Active", fiche.active);
    return CSaveArchive::ForEachBlock([&](const CStr&) {
        return RestorePage(fiche.id) && CSaveArchive::ForEachBlock([this](const CStr&) { return RestoreBlocTexte(); });
    });
}

bool CIntBaseJeu::RestoreBlocTexte() {
    int32_t blockId = 0;
    BlocState state;
    const auto readEntry = [&](const CStr&) {
        state.entry = std::make_unique<CBJInfo>();
        return state.entry->Restore();
    };
    if (!CSaveArchive::ReadUInt("ID", blockId) || !CSaveArchive::ReadBool("Active", state.active) ||
        !CSaveArchive::ForEachBlock(readEntry)) {
        return false;
    }
    CIntBD::SetBlocTexteState(blockId, std::move(state));
    return true;
}
