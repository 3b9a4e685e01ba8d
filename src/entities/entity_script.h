// The entity database (SCRIPT_ENTITE): folders, animation families, models, characters, objects and effects.
//
//     SCRIPT_ENTITE
//     SECTION PERSO
//     [425, "joueur"]
//     Modele 10
//     Type "heros"
//     SECTION END
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "entities/sound_def.h"

class CStr;

enum class EntitySection { kConfig, kFamille, kModele, kPerso, kObjet, kEffet };

enum class EntityKeyword {
    kAuto,  // in CONFIG these seven name folders; elsewhere the automaton,
    kMesh,  // the model's scene file
    kAnim,  // and the single animation of an entity without automaton
    kTexture,
    kProgram,
    kEffet,
    kInterface,
    kEchelle,  // percent of walk distances
    kFamille,
    kModele,
    kType,
    kTaille,    // percent
    kRayon,     // thousandths
    kHauteur,   // thousandths
    kRotation,  // two turn speeds, degrees a second
    kOmbre,     // 1, 0, or -1 for the model's
    kMode,
    kFlags,
    kSprite,
    kAlter,
    kSon,  // kind id "file" volume probability interval enabled "state" enter loop
};

// One entry. A keyword may have several lines, each with its columns.
class EntityScript {
public:
    EntityScript(int32_t id, std::string name) : id(id), name(std::move(name)) {}

    int32_t id;
    std::string name;

    // Of the keyword's first line. Empty, or none, when there is no such line.
    std::string Text(EntityKeyword keyword) const;
    std::optional<int32_t> Number(EntityKeyword keyword, size_t column = 0) const;
    std::vector<EntitySoundDef> Sounds() const;

    // Appends the column's text to `out`; false when it is missing.
    bool GetString(EntityKeyword keyword, CStr& out, size_t line = 0, size_t column = 0) const;

    void AddLine(EntityKeyword keyword, std::vector<std::string> columns);

private:
    struct Line {
        EntityKeyword keyword;
        std::vector<std::string> columns;
    };

    const std::string* FindColumn(EntityKeyword keyword, size_t line, size_t column) const;

    std::vector<Line> lines;
};

class CEntityScript {
public:
    explicit CEntityScript(std::string path) : path(std::move(path)) {}

    // False for a file that is missing or of another kind; after a warning also for a line that fits nothing.
    bool Parse();

    const std::vector<EntityScript>& Entries(EntitySection section) const {
        return sections[static_cast<size_t>(section)];
    }
    // The first such entry, or null.
    const EntityScript* GetEntry(EntitySection section, int32_t id) const;
    const EntityScript* FindEntry(EntitySection section, std::string_view name) const;  // in any case
    // A folder that entry 0 of CONFIG names, with its separator; empty when it names none.
    std::string Folder(EntityKeyword keyword) const;

private:
    std::string path;
    std::array<std::vector<EntityScript>, 6> sections;
};
