// One object of an effect that stands free in the scene or hangs on a frame of an entity. It has an entity of its own,
// which is never switched on: it is drawn while it runs, and is in nobody's way.
#pragma once

#include <span>
#include <string>

#include "entities/entite.h"
#include "fx/fx_player.h"
#include "fx/script/fx_script.h"

class CFXAutonome : public CFXPlayer {
public:
    // The model must outlive it.
    CFXAutonome(CDecMan& decMan, const CModeleBase& model, const EntityDef& def);

    // One program for each part that a "main" names, in the model's order. A name that the model lacks is fatal.
    std::vector<CFXProgram> MatchFrames(std::span<const FXMain> mains, const std::string& scriptName);

    void PlaceAtFrame(const CFrame& frame, int32_t area, int32_t module);
    // Hangs it on the frame, or only puts it there. Nothing happens when there is no such frame.
    void MoveToFrame(CEntite& carrier, const std::string& frameName, bool link);
    void Unlink();

    // While it is paused its animation stands still, and with it its program's time; its elapsed seconds go on.
    void Update(double seconds) override;
    CEntite* Entity() override { return &entity; }
    bool Save(int32_t effectId) const override { return SaveAs("Class      ", "CFXAutonome", "ID         ", effectId); }

private:
    void OnStart() override;
    void OnMoving(bool on) override { entity.animator.plainRuns = on; }

    CEntite entity;
};
