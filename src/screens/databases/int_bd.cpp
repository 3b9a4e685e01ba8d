#include "screens/databases/int_bd.h"

#include <algorithm>
#include <utility>

#include "base/errors.h"
#include "base/save_archive.h"
#include "framework/display.h"
#include "screens/databases/page_builder.h"
#include "screens/databases/page_layout.h"
#include "screens/databases/saved_records.h"
#include "shell/mouse_task.h"
#include "shell/settings.h"

namespace {

enum WidgetId : int32_t { kPreviousButton = 100105, kNextButton, kUpButton, kBackButton, kForwardButton, kCloseButton };

}  // namespace

CIntBD::CIntBD(const char* screen, const char* catalogName, const DatabaseSetup& setup)
    : CScreenInterface((CStr(g_ScreenWidth == 800 ? "c8" : "c6") + screen).text), setup(setup) {
    catalog.Load((GetCatalogPath() + catalogName).text);
}

// ---- Files ----

CStr CIntBD::GetIndexPath() const {
    return setup.folder + (setup.paladin ? "indexch.txt" : "indexce.txt");
}

CStr CIntBD::GetResolPath() const {
    if (g_ScreenWidth != 640 && g_ScreenWidth != 800) {
        RaiseError(1, "CIntBD::GetResolPath - résolution non gérée !");
    }
    return setup.folder + (g_ScreenWidth == 640 ? "640x480\\" : "800x600\\");
}

CBDFiche& CIntBD::LoadFiche(int32_t ficheId) {
    CBDFiche* fiche = FindFiche(ficheId);
    if (!fiche) {
        WarnAndRaise("CIntBD::LoadFiche - fiche inexistante : %d", ficheId);
    }
    if (!std::exchange(fiche->loaded, true)) {
        ParsePageLayout(FormatText("%sfic_%d.txt", GetResolPath().text, ficheId).c_str(), *fiche);
        pending.ApplyTo(*fiche);
    }
    return *fiche;
}

// ---- Fiches and their states ----

const CBDFiche* CIntBD::FindFiche(int32_t ficheId) const {
    const auto fiche = std::ranges::find(fiches, ficheId, &CBDFiche::id);
    return fiche == fiches.end() ? nullptr : &*fiche;
}

CBDFiche* CIntBD::FindFiche(int32_t ficheId) {
    return const_cast<CBDFiche*>(std::as_const(*this).FindFiche(ficheId));
}

CBDBlocTexte* CIntBD::FindBlocTexte(int32_t blockId) {
    for (CBDFiche& fiche : fiches) {
        if (CBDBlocTexte* block = fiche.FindBlocTexte(blockId)) {
            return block;
        }
    }
    return nullptr;
}

CBDFiche* CIntBD::SetFicheActive(int32_t ficheId, bool on) {
    CBDFiche* fiche = FindFiche(ficheId);
    if (fiche) {
        fiche->active = on;
    }
    return fiche;
}

bool CIntBD::IsFicheActive(int32_t ficheId) const {
    const CBDFiche* fiche = FindFiche(ficheId);
    return fiche && IsActive(*fiche);
}

bool CIntBD::SetBlocTexteState(int32_t blockId, BlocState state) {
    if (CBDBlocTexte* block = FindBlocTexte(blockId)) {
        if (block->state.active == state.active) {
            return false;
        }
        block->state = std::move(state);
        return true;
    }
    const auto [waiting, isNew] = pending.blocks.try_emplace(blockId);
    if (isNew || waiting->second.active != state.active) {
        waiting->second = std::move(state);
    }
    return true;
}

void CIntBD::SetPageState(int32_t ficheId, int32_t pageNumber, bool viewed) {
    CBDFiche* fiche = FindFiche(ficheId);
    if (CBDPage* page = fiche ? fiche->FindPage(pageNumber) : nullptr) {
        page->viewed = viewed;
    } else {
        pending.pages.push_back({ficheId, pageNumber, viewed});
    }
}

// ---- Restoring ----

void CIntBD::RestoreSection(const char* section, const char* owner, const std::function<bool(const CStr&)>& readBlock) {
    if (!CSaveArchive::SeekSection(section, false)) {
        RaiseDamagedSave("%s::Restore(): archive corrompue\n(section '%s' introuvable)", owner, section);
    }
    const bool isWhole = CSaveArchive::ForEachBlock([&](const CStr& className) {
        if (className != kPendingPageClass) {
            return readBlock(className);
        }
        CPageInfos state{};
        if (!CSaveArchive::ReadInt("Fiche", state.fiche) || !CSaveArchive::ReadInt("Page", state.page) ||
            !CSaveArchive::ReadBool("Vue", state.viewed)) {
            return false;
        }
        SetPageState(state.fiche, state.page, state.viewed);
        return true;
    });
    if (!isWhole) {
        RaiseDamagedSave("%s::Restore(): archive corrompue\n(section '%s' incomplète)", owner, section);
    }
}

CBDFiche& CIntBD::FindSavedFiche(const char* owner) {
    int32_t ficheId = kNoFiche;
    CSaveArchive::ReadInt("ID", ficheId);
    CBDFiche* fiche = FindFiche(ficheId);
    if (!fiche) {
        RaiseDamagedSave("%s::Restore(): archive corrompue\n(fiche %d inexistante)", owner, ficheId);
    }
    return *fiche;
}

bool CIntBD::RestorePage(int32_t ficheId) {
    int32_t page = 0;
    bool viewed = false;
    if (!CSaveArchive::ReadUInt("ID", page) || !CSaveArchive::ReadBool("Vue", viewed)) {
        return false;
    }
    SetPageState(ficheId, page, viewed);
    return true;
}

// ---- Showing a page ----

void CIntBD::OnInit() {
    phase = Phase::kOpen;
    UseHand({kPreviousButton, kNextButton, kUpButton, kBackButton, kForwardButton, kCloseButton});
    if (!linkSound) {
        linkSound = GetRoot()->CreateSound("photo", 100);
    }
    SetMouseVisible(true);
    SetupWidgets();
    const int32_t last = std::exchange(shown, {kNoFiche, kNoPage}).fiche;
    ShowFiche(last == kNoFiche ? summaryFiche : last);
    Enable(FindWidget(kForwardButton), false);  // until the reader has gone back in this visit
}

void CIntBD::ShowFiche(int32_t ficheId, int32_t page) {
    Display({ficheId, page});
    history.Record(shown);
    UpdateButtons();
}

void CIntBD::Display(FichePage place) {
    CBDFiche& fiche = LoadFiche(place.fiche);
    shown = {place.fiche, place.page == kLastPage ? fiche.LastPageNumber() : place.page};
    HideRolloverWidget();
    for (CWidgetObjet* widget : std::exchange(pageWidgets, {})) {
        widget->DeleteLater();  // one of its links may be reporting the click that led here
    }
    CBDPage blank;
    CBDPage* found = fiche.FindPage(shown.page);
    CBDPage& page = found ? *found : blank;
    page.viewed = true;
    CPageBuilder builder(*this, setup, catalog, pageWidgets);
    BuildPage(builder, fiche, page);
    GetRoot()->InvalidateAll();
    ResetHover();
}

void CIntBD::UpdateButtons() {
    const CBDFiche& fiche = LoadFiche(shown.fiche);
    Enable(FindWidget(kPreviousButton), shown.page != 1 || OffersNeighbour(fiche, CHistory::kBack));
    Enable(FindWidget(kNextButton), shown.page != fiche.LastPageNumber() || OffersNeighbour(fiche, CHistory::kForward));
    Enable(FindWidget(kUpButton), shown.fiche != summaryFiche);
    Enable(FindWidget(kBackButton), history.HasOlder());
    Enable(FindWidget(kForwardButton), history.HasNewer());
}

// ---- What the reader does ----

bool CIntBD::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventCommand) {
        PressButton(source->GetId());
    } else if (type == kEventLink && FindFiche(param)) {
        GetRoot()->PlaySound(linkSound);
        ShowFiche(param, extra == kNoPage ? 1 : extra);
    }
    return CScreenInterface::OnEvent(source, type, param, extra);
}

void CIntBD::PressButton(int32_t widgetId) {
    switch (widgetId) {
        case kPreviousButton:
            return TurnPage(CHistory::kBack);
        case kNextButton:
            return TurnPage(CHistory::kForward);
        case kUpButton:
            return HierarchyUp();
        case kBackButton:
            return WalkHistory(CHistory::kBack);
        case kForwardButton:
            return WalkHistory(CHistory::kForward);
        case kCloseButton:
            return BeginClosing();
        default:
            return OnCommand(widgetId);
    }
}

const CBDFiche* CIntBD::Neighbour(const CBDFiche& fiche, Direction direction) const {
    for (auto i = &fiche - fiches.data() + direction; i >= 0 && i < std::ssize(fiches); i += direction) {
        if (const CBDFiche& other = fiches[static_cast<size_t>(i)]; IsActive(other)) {
            return &other;
        }
    }
    return nullptr;
}

bool CIntBD::OffersNeighbour(const CBDFiche& fiche, Direction direction) const {
    return Neighbour(fiche, direction) != nullptr;
}

void CIntBD::TurnPage(Direction direction) {
    const CBDFiche& fiche = LoadFiche(shown.fiche);
    const bool forward = direction == CHistory::kForward;
    const int32_t page = forward ? fiche.NextPageNumber(shown.page) : fiche.PreviousPageNumber(shown.page);
    if (page != kNoPage) {
        ShowFiche(fiche.id, page);
    } else if (const CBDFiche* other = Neighbour(fiche, direction)) {
        ShowFiche(other->id, forward ? 1 : kLastPage);
    }
}

void CIntBD::HierarchyUp() {
    if (shown.fiche != summaryFiche) {
        ShowFiche(summaryFiche);
    }
}

void CIntBD::WalkHistory(Direction direction) {
    if (const auto place = history.Go(direction, [this](int32_t ficheId) { return IsFicheActive(ficheId); })) {
        Display(*place);
        UpdateButtons();
    }
}

// ---- Closing ----

void CIntBD::BeginClosing() {
    if (phase != Phase::kOpen) {
        return;
    }
    HideTooltip();
    HideRolloverWidget();
    LockInput(true);
    phase = Phase::kClosing;
    OnClose();
}

int32_t CIntBD::OnFrame() {
    if (phase == Phase::kClosing && !fade.IsRunning() && !IsStillClosing()) {
        phase = Phase::kClosed;
        LockInput(false);
        HideRolloverWidget();
        HideTooltip();
        OnClosed();
    }
    return kTaskContinue;
}

bool CIntBD::TakeClosed() {
    if (phase != Phase::kClosed) {
        return false;
    }
    phase = Phase::kOpen;
    return true;
}

bool CIntBD::Draw() {
    if (fade.IsRunning()) {
        fade.DrawStep();
        return true;
    }
    return (phase != Phase::kOpen && fade.DrawCapture()) || CScreenInterface::Draw();
}
