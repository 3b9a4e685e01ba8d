// Makes entities by the entity database, and keeps what they share: families, models and their sounds. It must outlive
// them all.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>

#include "entities/entity_script.h"
#include "entities/node_tree.h"

class CAnimFamily;
class CDecMan;
class CEntite;
class CModeleBase;
class CNodeList;
class CSndBank;
struct AutomateSource;
struct EntitySetup;

class CEntityFactory {
public:
    CEntityFactory(std::string objectsFolder, CDecMan& decMan, const CNodeList& eventNames);
    ~CEntityFactory();

    bool LoadDatabase();
    const CEntityScript& Database() const { return database; }
    // The whole path of a folder that the database names.
    std::string Folder(EntityKeyword keyword) const { return objectsFolder + database.Folder(keyword); }

    // Among the characters, then among the objects. Either kind serves for any list.
    const EntityScript* FindEntry(int32_t id) const;
    const EntityScript* FindEntry(std::string_view name) const;
    const EntityScript* FindAlterEgo(int32_t character) const;
    std::string TypeOf(const CEntite& entity) const;

    // Set up, at the origin. Null after a warning.
    std::unique_ptr<CEntite> Make(const EntityScript& entry, int32_t id, int32_t area, int32_t module);

private:
    const EntityScript* Named(const EntityScript* entry, EntityKeyword keyword, EntitySection section) const;
    AutomateSource AutomatonOf(const EntityScript& entry) const;
    EntitySetup SetupOf(const EntityScript& entry, const EntityScript& model, bool isCharacter) const;

    const CModeleBase* GetModel(const EntityScript& entry, bool isCharacter);
    bool LoadModel(CModeleBase& model, const EntityScript& entry);
    CAnimFamily* GetAnimFamily(const EntityScript& entry, NodeKind kind);

    std::string objectsFolder;
    CDecMan& decMan;
    const CNodeList& eventNames;
    CEntityScript database;

    std::unique_ptr<CSndBank> soundBank;  // null without sound
    std::map<std::pair<int32_t, NodeKind>, std::unique_ptr<CAnimFamily>> families;
    std::map<std::pair<int32_t, bool>, std::unique_ptr<CModeleBase>> models;  // by id, and whether of a character
};
