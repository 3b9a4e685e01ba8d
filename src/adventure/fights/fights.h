// The fights of the story, and the one that is under way.
//
// A dialogue offers a fight list; the player opens it and picks one of his objects; two frames later the combat of that
// choice begins, and runs to its end. Scripts and dialogues may also choose for him.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/fights/fight_list.h"
#include "adventure/fights/fighters.h"
#include "adventure/linker.h"
#include "adventure/sound_folders.h"

class CCast;
class CCombat;
class CEng;
class CReservations;
class CSrvEvt;

class CFights {
public:
    int32_t offeredList = kNone;
    // The event that led to the fight: it stops for the combat, and goes on if its partner lives.
    int32_t dialogue = kNone;

    // `position` is the engine's, and moves on with the story.
    CFights(CEng& world, const StoryPosition& position, const SoundFolders& folders, CReservations& reservations,
            CCast& cast, CSrvEvt& events);
    ~CFights();

    // False when the scope has that id in the area already.
    bool AddList(Scope scope, int32_t id, int32_t area, std::vector<CFightChoice> choices);
    bool AddCombat(CombatDesc desc);
    CAdvFightList* FindList(int32_t id) const { return lists.Find(id); }
    CCombat* FindCombat(int32_t id) const;
    // The list's choice that leads to the combat, or with kNone its first.
    const CFightChoice* FindChoice(int32_t list, int32_t combat) const;

    const CAdvFightList* OpenList() const { return openList; }
    const CCombat* CurrentCombat() const { return current; }  // from the choice on

    void Open(const CAdvFightList& list) { openList = &list; }
    void CloseList() { openList = nullptr; }
    // Closes the open list. False, and nothing changes, when the choice has no combat.
    bool Choose(const CFightChoice& choice);
    // Once a frame.
    void Step();

    // Forgets a chosen combat that has not begun.
    void CallOff();
    // A combat that has begun cannot go on without its area: it ends as it would have.
    void LeaveArea();
    void Close(Scope scope);

    // The block "Fights": which combats are over, since a script may still wait for that, and the one under way, which
    // a restored game fights from its beginning. A save may lack it, and then has neither.
    void Save() const;
    bool Restore();

private:
    bool RestoreBlock();
    void EndCombat();

    CEng& world;
    const StoryPosition& position;
    SoundFolders folders;
    CReservations& reservations;
    CCast& cast;
    CSrvEvt& events;

    CLinkerList<CAdvFightList> lists;
    CLinkerList<CCombat> combats;

    const CAdvFightList* openList = nullptr;
    CCombat* current = nullptr;
    int32_t weapon = kNone;
    int countdown = 0;  // frames until the current combat begins
};
