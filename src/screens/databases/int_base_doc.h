// The document base: fiches about the world of the story, in themes under a summary and an index.
//
// It lives as long as the quest, and is read with DoModal. Its section of a save is "BDoc".
#pragma once

#include "screens/databases/int_bd.h"

class CMusicTask;

class CIntBaseDoc : public CIntBD {
public:
    explicit CIntBaseDoc(const DatabaseSetup& setup);  // reads the index; a fiche is read when it is first shown
    ~CIntBaseDoc() override;

    bool Save() const override;
    void Restore() override;

    void ShowFiche(int32_t ficheId, int32_t page = 1) override;  // nothing for the page on show

private:
    struct CBDTheme {
        int32_t id;
        int32_t mainFiche;
    };

    bool IsActive(const CBDFiche& fiche) const override;
    void SetupWidgets() override;
    void BuildPage(CPageBuilder& builder, const CBDFiche& fiche, const CBDPage& page) override;
    const CBDFiche* Neighbour(const CBDFiche& fiche, Direction direction) const override;
    bool OffersNeighbour(const CBDFiche& fiche, Direction direction) const override;
    void HierarchyUp() override;
    void OnCommand(int32_t widgetId) override;
    void OnClose() override;
    bool IsStillClosing() const override;
    void OnClosed() override;

    void ReadIndex();
    bool RestoreFiche();
    const CBDTheme* FindTheme(int32_t themeId) const;
    bool IsThemeMainFiche(const CBDFiche& fiche) const;

    std::vector<CBDTheme> themes;  // in the order of the index
    int32_t indexFiche = kNoFiche;
    std::unique_ptr<CMusicTask> music;  // while it is open, if there is sound
};
