#include "game/quest/scenes/replay.h"

#include "adventure/events/event_server.h"

bool CReplay::Start(const CRect& viewport) {
    if (!stage.Init()) {
        return false;
    }
    stage.world.SetViewport(viewport.left, viewport.top, viewport.right - viewport.left + 1,
                            viewport.bottom - viewport.top + 1);
    stage.CreateInterp({entry.paladin, entry.position.quest, entry.position.chapter});
    if (!stage.interp->LoadSavedScripts(entry.area, CAEngine::FightZone::kLeaveOut)) {
        return false;
    }

    CObjMan& objects = stage.world.ObjMan();
    CastPlayer();
    PlaceActor(entry.player);
    objects.PlayEntityAnim(entry.player.id, "pause");
    if (entry.npc.id != kNone) {
        PlaceSecondActor();
    }
    stage.engine.SetControlledPerso(entry.player.id);
    stage.engine.TrackCamera(entry.target);
    stage.world.RetargetCamera(true);
    objects.LockEntity(entry.player.id, true);

    done = !StartAction();  // the scripts may have changed since the entry was saved
    return true;
}

// The chapter may begin with him in another area, or in his other form, which has another name.
void CReplay::CastPlayer() {
    CObjMan& objects = stage.world.ObjMan();
    const CBJInfo::Actor& player = entry.player;
    if (!objects.FindEntity(player.id)) {
        int32_t box = 0;
        stage.engine.MovePersoToArea(player.id, entry.area);
        stage.world.GetModuleOfBox(-1, box);
        objects.PlaceCharacter(player.id, box, stage.engine.GetCurrentArea());
    }
    if (!objects.FindEntityByName(player.name.c_str())) {
        objects.SwitchToAlterEgo(player.id, true);
    }
}

void CReplay::PlaceActor(const CBJInfo::Actor& actor) {
    CObjMan& objects = stage.world.ObjMan();
    objects.SetEntityModule(actor.id, entry.module);
    stage.world.SetEntityFrame(actor.id, CFrame(g_RootFrame, actor.place.position, actor.place.orientation, 1.0f));
    objects.UpdateEntityTransform(actor.id);
}

// In place of a name, his record has the state that he was in.
void CReplay::PlaceSecondActor() {
    CObjMan& objects = stage.world.ObjMan();
    const CBJInfo::Actor& actor = entry.npc;
    objects.SetEntityActive(actor.id, true);
    if (!actor.name.empty()) {
        objects.ClearEntityEvents(actor.id);
        objects.PlayEntityAnim(actor.id, actor.name.c_str());
    }
    PlaceActor(actor);
}

bool CReplay::StartAction() {
    if (entry.controller) {
        return stage.interp->StartController(entry.event);
    }
    if (entry.fight) {
        return stage.engine.StartFight(entry.event, entry.sub);
    }
    return stage.engine.Events().StartReplay(entry.event, entry.sub);
}

bool CReplay::Step() {
    if (done) {
        return true;
    }
    stage.engine.Update();
    stage.interp->Run(false);
    done = HasActionEnded();
    return false;
}

bool CReplay::HasActionEnded() {
    if (entry.controller) {
        return stage.interp->TakeControllerFinished();
    }
    return entry.fight ? stage.engine.IsFightDone(entry.event, entry.sub) : stage.engine.notifications.replayDone;
}
