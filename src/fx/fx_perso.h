// An effect on a character's own meshes.
#pragma once

#include <memory>
#include <string>

#include "fx/fx_player.h"

// It may outlive the character, and finishes then.
class CFXPerso : public CFXPlayer {
public:
    // Reads the script. One that does not parse is fatal; without the file there is nothing to play.
    CFXPerso(CEntite& character, const std::string& folder, const std::string& scriptName);
    ~CFXPerso() override { Stop(); }

    // While it is paused its time stands still.
    void Update(double seconds) override;
    CEntite* Entity() override { return character.lock().get(); }
    bool Save(int32_t effectId) const override { return SaveAs("Class     ", "CFXPerso", "ID        ", effectId); }

private:
    std::weak_ptr<CEntite> character;
};
