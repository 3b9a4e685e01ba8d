// Where game objects live: by area, and in an area by scope, so that the end of a chapter or a quest takes away exactly
// what its script made.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <set>
#include <vector>

#include "adventure/adv_object.h"

// The objects of one area, in the order of a walk: those of the game, then quest by quest the quest's own and those of
// its chapters; among equals in order of arrival. Two objects of one game, quest or chapter never share an id.
class CLinker {
public:
    struct Entry {
        std::unique_ptr<CAdvObject> object;
        StoryPosition owner;  // kNone for what the object's scope outlives
    };

    // Whether an object of this scope and id could be added while the story is at `position`.
    bool Accepts(Scope scope, int32_t id, StoryPosition position) const;
    // The object must be accepted.
    void Add(std::unique_ptr<CAdvObject> object, StoryPosition position);
    // Null when the object is not here.
    std::unique_ptr<CAdvObject> Remove(const CAdvObject& object);

    CAdvObject* FindById(int32_t id) const;
    CAdvObject* Find(Scope scope, int32_t id) const;

    // Deletes the objects of the chapter, of the quest and its chapters, or all.
    void Close(Scope scope, StoryPosition position);

    const std::vector<Entry>& Entries() const { return entries; }

private:
    std::vector<Entry> entries;
};

struct CAreaLinker {
    int32_t area;
    CLinker linker;
};

// The linkers of all areas, in the order in which each got its first object. CLinkerList gives it a type.
class CLinkerListBase {
public:
    bool Accepts(Scope scope, int32_t id, int32_t area, StoryPosition position) const;
    // False when the other area has an object of that id already; the object then stays where it is.
    bool Move(CAdvObject& object, int32_t area, StoryPosition position);
    void Delete(const CAdvObject& object);
    // Deletes it for a script. A restore runs the scripts' beginnings again, and has to know of that.
    void Unload(const CAdvObject& object);
    // Those of which nothing is left.
    std::vector<int32_t> Unloaded() const;
    // Deletes the objects of the chapter, of the quest and its chapters, or all.
    void Close(Scope scope, StoryPosition position);

    // A search goes through the areas in this order. Those that are not named come behind the others.
    std::vector<int32_t> AreaOrder() const;
    void ArrangeAreas(const std::vector<int32_t>& order);

protected:
    CAdvObject* AddObject(std::unique_ptr<CAdvObject> object, StoryPosition position);
    CAdvObject* FindObject(int32_t id) const;
    CAdvObject* FindObject(Scope scope, int32_t id) const;
    // An empty one for an area that never had an object.
    const CLinker& LinkerOf(int32_t area) const;

    std::vector<CAreaLinker> areas;

private:
    CLinker& FindOrCreate(int32_t area);

    PerScope<std::set<int32_t>> unloaded;
};

// All game objects of one kind. A search gives the first match of a walk, or null.
template <typename T>
class CLinkerList : public CLinkerListBase {
public:
    // For `for (T& object : list.In(area))`. Nothing may be added to the list or taken from it meanwhile.
    class Walk {
    public:
        struct Iterator {
            const CLinker::Entry* entry;

            T& operator*() const { return static_cast<T&>(*entry->object); }
            void operator++() { ++entry; }
            bool operator==(const Iterator&) const = default;
        };

        explicit Walk(const CLinker& linker) : first(linker.Entries().data()), count(linker.Entries().size()) {}
        Iterator begin() const { return {first}; }
        Iterator end() const { return {first + count}; }
        bool empty() const { return count == 0; }

    private:
        const CLinker::Entry* first;
        size_t count;
    };

    // Into the object's own area. Null, and the object deleted, when it is not accepted.
    T* Add(std::unique_ptr<T> object, StoryPosition position) { return Typed(AddObject(std::move(object), position)); }

    T* Find(int32_t id) const { return Typed(FindObject(id)); }
    T* Find(Scope scope, int32_t id) const { return Typed(FindObject(scope, id)); }
    T* FindInArea(int32_t id, int32_t area) const { return Typed(LinkerOf(area).FindById(id)); }
    T* FindInArea(Scope scope, int32_t id, int32_t area) const { return Typed(LinkerOf(area).Find(scope, id)); }

    Walk In(int32_t area) const { return Walk(LinkerOf(area)); }

    // The objects of every area, as they are now.
    std::vector<T*> All() const {
        std::vector<T*> all;
        for (const CAreaLinker& area : areas) {
            for (T& object : Walk(area.linker)) {
                all.push_back(&object);
            }
        }
        return all;
    }

private:
    static T* Typed(CAdvObject* object) { return static_cast<T*>(object); }
};
