// The game base: the player's diary, whose blocks of text are unlocked as the story goes on.
//
// It is a task for the whole quest: Show, then Suspend; Open when the player asks for it, and Suspend again once
// TakeClosed says so. Its section of a save is "BJeu".
#pragma once

#include "screens/databases/int_bd.h"

class CIntBaseJeu : public CIntBD {
public:
    static constexpr int32_t kNoQuest = -1;

    explicit CIntBaseJeu(const DatabaseSetup& setup);  // reads the index and every fiche

    // For the block with that number in a quest of this side; with kNoQuest the number is the block's id. False, and
    // the entry is dropped, when the block is in that state already.
    bool SetBlocTexteState(int32_t number, int32_t quest, bool active, std::unique_ptr<CBJInfo> entry);
    // Of the fiches of the five quests, only this one's bullets take clicks.
    void SelectPlayerFiche(int32_t quest);

    void Open();  // over what the back buffer holds
    void Suspend() { SetActive(false); }

    // The entry that the player wants to see again, or null. No button asks for one so far.
    const CBJInfo* GetReplayRequest() const { return replayRequest; }
    void ClearReplayRequest();    // after the replay: the base hears the player again
    CRect GetReplayRect() const;  // where a replay is drawn: over the body text

    bool Save() const override;
    void Restore() override;

private:
    bool IsActive(const CBDFiche& fiche) const override { return fiche.HasActiveBlocTexte(); }
    void SetupWidgets() override;
    void BuildPage(CPageBuilder& builder, const CBDFiche& fiche, const CBDPage& page) override;
    void OnClose() override;

    void ReadIndex();
    bool RestoreFiche();
    bool RestoreBlocTexte();
    int32_t SideQuest(int32_t quest) const;

    const CBJInfo* replayRequest = nullptr;
};
