// One loaded effect definition: what its instances share, and the instances, one for each effect id that was launched.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "fx/fx_folders.h"
#include "fx/fx_instance.h"
#include "fx/script/fx_definition.h"
#include "fx/script/fx_script.h"
#include "platform/ascii.h"

class CDecMan;
class CDecorBox;
class CEntite;
class CModeleObjet;
class CSndBank;

class CFXEffet {
public:
    // Without a bank the effects are silent.
    CFXEffet(CDecMan& decMan, CSndBank* soundBank, const FXFolders& folders, std::string name, FXDefinition definition);
    ~CFXEffet();

    // `size` is in percent. Without a box the instance floats: it is nowhere until it is linked. A character's effect
    // makes no instance here.
    void CreateAtBox(int32_t id, const CDecorBox* box, int32_t area, int32_t size);
    // Without a frame's name each element takes its own.
    void CreateOnEntity(int32_t id, CEntite& entity, const char* frameName, bool link, int32_t size);
    void RemoveInstance(int32_t id);

    const std::string& Name() const { return name; }
    CFXInstance* FindInstance(int32_t id) const;
    const std::vector<std::unique_ptr<CFXInstance>>& Instances() const { return instances; }

    // The block "CFXEffet", unless all that plays is endless. Restore expects the reader inside it.
    bool Save() const;
    bool Restore();

private:
    template <class Place>
    void CreateObjects(int32_t id, int32_t size, Place place);
    const CModeleObjet* FindModel(const std::string& modelName);
    const std::vector<FXMain>& FindScript(const std::string& scriptName);

    CDecMan& decMan;
    CSndBank* soundBank;
    const FXFolders& folders;
    std::string name;
    FXDefinition definition;

    // A model that did not load is null.
    std::map<std::string, std::unique_ptr<CModeleObjet>, plat::LessNoCase> models;
    std::map<std::string, std::vector<FXMain>, plat::LessNoCase> scripts;
    std::vector<std::unique_ptr<CFXInstance>> instances;
};
