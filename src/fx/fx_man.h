// The way to all effects. They go by the ids that the entity database declares; ids with one name share a definition,
// which is loaded at the first launch and goes with its last instance.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "fx/fx_folders.h"

class CDecMan;
class CDecorBox;
class CEntite;
class CFXEffet;
class CFXInstance;
class CFXWaiter;
class CSndBank;

// An operation on an id is false while that id has no instance.
class CFXMan {
public:
    // The folder ends with its separator. Its "fxauto.cfg" names the folders of models, textures and animations.
    CFXMan(CDecMan& decMan, const std::string& baseFolder);
    ~CFXMan();

    // `name` is that of the ".eff" file; the size is in percent.
    void Declare(int32_t id, std::string name, int32_t size);

    // A launch makes the instance and does not start it. False for an id that is not declared or has an instance, and
    // when the definition cannot be read.
    bool LaunchEffect(int32_t id, const CDecorBox* box, int32_t area);
    bool LaunchOnEntityFrame(int32_t id, CEntite& entity, const char* frameName, bool link);
    bool LaunchOnEntity(int32_t id, CEntite& entity) { return LaunchOnEntityFrame(id, entity, nullptr, true); }
    // Its waiters go uncalled. True when the definition was loaded.
    bool Unload(int32_t id);

    bool Start(int32_t id);
    bool Stop(int32_t id);
    bool Pause(int32_t id);
    bool Resume(int32_t id);
    bool HasInstance(int32_t id) const { return FindInstance(id) != nullptr; }
    // Also true without an instance, as long as the definition is loaded.
    bool IsFinished(int32_t id) const;
    bool GetArea(int32_t id, int32_t& area) const;

    // True when the definition is loaded.
    bool Link(int32_t id, CEntite& entity, const char* frameName, bool link);
    bool Unlink(int32_t id);

    // With a negative delay it waits for the end.
    bool AddWaiter(std::unique_ptr<CFXWaiter> waiter);
    bool RemoveWaiter(int32_t waiterId, int32_t id);

    // The waiters are called last, and may do anything to the effects.
    void Update(double seconds);
    // What runs in the current area and can be seen from that module.
    std::vector<CEntite*> VisibleObjects(int32_t module) const;

    // The block "CFXMan". Load expects the reader inside it, and restores only instances that exist.
    bool Save() const;
    bool Load();

private:
    struct Declaration {
        std::string name;
        int32_t size;
    };

    CFXEffet* FindByName(const std::string& name) const;
    CFXEffet* FindById(int32_t id) const;
    CFXInstance* FindInstance(int32_t id) const;
    CFXEffet* PrepareLaunch(int32_t id);
    bool Tell(int32_t id, void (CFXInstance::*operation)());

    CDecMan& decMan;
    FXFolders folders;
    std::unique_ptr<CSndBank> soundBank;  // null without sound
    std::map<int32_t, Declaration> declarations;
    std::vector<std::unique_ptr<CFXEffet>> definitions;
};
