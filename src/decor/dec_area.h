// An interior zone or a landscape: the modules of one section of the decor script, which share one space.
#pragma once

#include <cstdint>
#include <optional>

#include "decor/decor_script.h"
#include "decor/module/module.h"
#include "decor/waypoints.h"

class CDecArea {
public:
    // The section must outlive the area.
    explicit CDecArea(const DecorSection& section) : id(section.id), section(section) {}

    // Once, before anything else. False without a module, or when one names no file.
    bool LoadModules(const ModuleFolders& folders);

    bool IsLandscape() const { return section.kind == DecorSectionKind::kLandscape; }
    std::optional<int32_t> GetParentLand() const;

    // The current one first.
    const OwnedList<CModule>& Modules() const { return modules; }
    CModule& CurrentModule() const { return *modules.front(); }
    // A negative number gives the current one; null when there is none.
    CModule* FindModule(int32_t module) const;
    // Makes it the active one too. A number that no module has changes nothing.
    void SetCurrentModule(int32_t module);

    // The first thing that `look` finds in the module of that number or, with a negative one, in any.
    template <class Look>
    auto Search(int32_t module, Look look) const -> decltype(look(CurrentModule())) {
        for (const auto& candidate : modules) {
            if (module < 0 || candidate->id == module) {
                if (auto found = look(*candidate)) {
                    return found;
                }
            }
        }
        return {};
    }

    CDecorBox* FindEntryBox(int32_t boxId, int32_t module) const;
    bool IsModuleVisibleFrom(int32_t module, int32_t viewer) const;

    // The block "DecArea". Restore expects the reader inside it.
    bool Save() const;
    bool Restore();

    const int32_t id;
    bool keepWhenLeft = false;
    DecorObjects objects;
    CWaypointGraph waypoints;
    OwnedList<CExitTrigger> virtualExits;  // of a landscape

private:
    void AddVirtualExits();

    const DecorSection& section;
    OwnedList<CModule> modules;
};
