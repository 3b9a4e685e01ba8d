// What the two illustrated databases share: their fiches and texts, the page on show, and the buttons that turn it.
#pragma once

#include <memory>
#include <vector>

#include "base/catalog.h"
#include "screens/databases/cross_fade.h"
#include "screens/databases/fiche.h"
#include "screens/databases/history.h"
#include "screens/databases/pending_states.h"
#include "screens/screen_interface.h"

class CPageBuilder;

struct DatabaseSetup {
    CStr folder;  // with a separator behind it
    bool paladin = false;
    CStr fontName;
    int32_t fontSize = 18;
    bool fades = true;       // it opens and closes with a cross-fade
    bool allActive = false;  // nothing is locked
};

class CIntBD : public CScreenInterface {
public:
    static constexpr int32_t kLastPage = -1;

    // ---- What the game has unlocked ----

    CBDFiche* SetFicheActive(int32_t ficheId, bool on);  // null, and no change, for an unknown one
    bool IsFicheActive(int32_t ficheId) const;
    // False when a loaded block is in that state already. The entry is dropped whenever the state stays as it was.
    bool SetBlocTexteState(int32_t blockId, BlocState state);
    void SetPageState(int32_t ficheId, int32_t page, bool viewed);

    // The database's section of the open save. A damaged one raises CDamagedSave.
    virtual bool Save() const = 0;
    virtual void Restore() = 0;

    // ---- Reading ----

    // Shows the page, or kLastPage, and records it in the history. An unknown fiche is a fatal error.
    virtual void ShowFiche(int32_t ficheId, int32_t page = 1);
    FichePage GetShownPage() const { return shown; }
    // True once after the reader has closed it and it has faded out.
    bool TakeClosed();

    CBDFiche* FindFiche(int32_t ficheId);
    const CBDFiche* FindFiche(int32_t ficheId) const;
    CBDBlocTexte* FindBlocTexte(int32_t blockId);

    void OnInit() override;
    int32_t OnFrame() override;
    bool Draw() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

protected:
    using Direction = CHistory::Direction;

    // `screen` is the template's name without "c6" or "c8".
    CIntBD(const char* screen, const char* catalogName, const DatabaseSetup& setup);

    // ---- Where the two differ ----

    virtual bool IsActive(const CBDFiche& fiche) const = 0;
    virtual void SetupWidgets() = 0;
    virtual void BuildPage(CPageBuilder& builder, const CBDFiche& fiche, const CBDPage& page) = 0;
    // Where the page buttons lead from the first or the last page of a fiche; null: nowhere.
    virtual const CBDFiche* Neighbour(const CBDFiche& fiche, Direction direction) const;
    // Whether the button is enabled for that alone.
    virtual bool OffersNeighbour(const CBDFiche& fiche, Direction direction) const;
    virtual void HierarchyUp();
    virtual void OnCommand(int32_t /*widgetId*/) {}
    virtual void OnClose() = 0;                            // starts the fade
    virtual bool IsStillClosing() const { return false; }  // beside the fade
    virtual void OnClosed() {}

    CStr GetIndexPath() const;
    CStr GetResolPath() const;
    CBDFiche& LoadFiche(int32_t ficheId);

    // Reads the pending page states itself, and hands `readBlock` the class of every other block. The errors name
    // `owner`.
    void RestoreSection(const char* section, const char* owner, const std::function<bool(const CStr&)>& readBlock);
    // Of the block that the reader is in.
    CBDFiche& FindSavedFiche(const char* owner);
    bool RestorePage(int32_t ficheId);

    const DatabaseSetup setup;
    std::vector<CBDFiche> fiches;  // in the order of the index
    int32_t summaryFiche = kNoFiche;
    PendingStates pending;
    CHistory history;
    CCrossFade fade{*this};

private:
    enum class Phase { kOpen, kClosing, kClosed };

    void Display(FichePage place);  // builds the page anew
    void PressButton(int32_t widgetId);
    void TurnPage(Direction direction);
    void WalkHistory(Direction direction);
    void BeginClosing();
    void UpdateButtons();

    CCatalog catalog;
    FichePage shown{kNoFiche, kNoPage};
    std::vector<CWidgetObjet*> pageWidgets;  // children of the root
    CSndInstance* linkSound = nullptr;
    Phase phase = Phase::kOpen;
};
