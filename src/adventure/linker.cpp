#include "adventure/linker.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

StoryPosition OwnerOf(Scope scope, StoryPosition position) {
    return {scope == Scope::kGame ? kNone : position.quest, scope == Scope::kChapter ? position.chapter : kNone};
}

// Whether the entry ends with the game, quest or chapter.
bool LiesWithin(const CLinker::Entry& entry, Scope scope, StoryPosition position) {
    return entry.object->scope >= scope && OwnerOf(scope, entry.owner) == OwnerOf(scope, position);
}

bool BelongsTo(const CLinker::Entry& entry, Scope scope, StoryPosition position) {
    return entry.object->scope == scope && entry.owner == OwnerOf(scope, position);
}

// Behind the last object with the same owner. The first of a game or a quest stands before all that lies within it,
// the first of a chapter behind the rest of its quest.
size_t PlaceFor(const std::vector<CLinker::Entry>& entries, Scope scope, StoryPosition position) {
    for (size_t i = entries.size(); i > 0; --i) {
        if (BelongsTo(entries[i - 1], scope, position)) {
            return i;
        }
    }
    if (scope == Scope::kChapter) {
        for (size_t i = entries.size(); i > 0; --i) {
            if (LiesWithin(entries[i - 1], Scope::kQuest, position)) {
                return i;
            }
        }
    }
    size_t place = 0;
    while (place < entries.size() && !LiesWithin(entries[place], scope, position)) {
        ++place;
    }
    return place;
}

}  // namespace

bool CLinker::Accepts(Scope scope, int32_t id, StoryPosition position) const {
    return IsScope(static_cast<int32_t>(scope)) && std::ranges::none_of(entries, [&](const Entry& entry) {
               return entry.object->id == id && BelongsTo(entry, scope, position);
           });
}

void CLinker::Add(std::unique_ptr<CAdvObject> object, StoryPosition position) {
    const Scope scope = object->scope;
    const auto place = entries.begin() + static_cast<ptrdiff_t>(PlaceFor(entries, scope, position));
    entries.insert(place, {std::move(object), OwnerOf(scope, position)});
}

std::unique_ptr<CAdvObject> CLinker::Remove(const CAdvObject& object) {
    const auto found = std::ranges::find_if(entries, [&](const Entry& entry) { return entry.object.get() == &object; });
    if (found == entries.end()) {
        return nullptr;
    }
    std::unique_ptr<CAdvObject> removed = std::move(found->object);
    entries.erase(found);
    return removed;
}

CAdvObject* CLinker::FindById(int32_t id) const {
    for (const Entry& entry : entries) {
        if (entry.object->id == id) {
            return entry.object.get();
        }
    }
    return nullptr;
}

CAdvObject* CLinker::Find(Scope scope, int32_t id) const {
    for (const Entry& entry : entries) {
        if (entry.object->id == id && entry.object->scope == scope) {
            return entry.object.get();
        }
    }
    return nullptr;
}

void CLinker::Close(Scope scope, StoryPosition position) {
    std::erase_if(entries, [&](const Entry& entry) { return LiesWithin(entry, scope, position); });
}

bool CLinkerListBase::Accepts(Scope scope, int32_t id, int32_t area, StoryPosition position) const {
    return LinkerOf(area).Accepts(scope, id, position);
}

bool CLinkerListBase::Move(CAdvObject& object, int32_t area, StoryPosition position) {
    if (object.area == area) {
        return true;
    }
    if (!Accepts(object.scope, object.id, area, position)) {
        return false;
    }
    std::unique_ptr<CAdvObject> moving = FindOrCreate(object.area).Remove(object);
    object.area = area;
    FindOrCreate(area).Add(std::move(moving), position);
    return true;
}

void CLinkerListBase::Delete(const CAdvObject& object) {
    FindOrCreate(object.area).Remove(object);
}

void CLinkerListBase::Unload(const CAdvObject& object) {
    unloaded[object.scope].insert(object.id);
    Delete(object);
}

std::vector<int32_t> CLinkerListBase::Unloaded() const {
    std::vector<int32_t> gone;
    for (const Scope scope : kScopes) {
        std::ranges::copy_if(unloaded[scope], std::back_inserter(gone), [this](int32_t id) { return !FindObject(id); });
    }
    return gone;
}

void CLinkerListBase::Close(Scope scope, StoryPosition position) {
    for (CAreaLinker& area : areas) {
        area.linker.Close(scope, position);
    }
    for (const Scope closed : ScopesWithin(scope)) {
        unloaded[closed].clear();
    }
}

std::vector<int32_t> CLinkerListBase::AreaOrder() const {
    std::vector<int32_t> order;
    std::ranges::transform(areas, std::back_inserter(order), &CAreaLinker::area);
    return order;
}

void CLinkerListBase::ArrangeAreas(const std::vector<int32_t>& order) {
    std::vector<CAreaLinker> before = std::exchange(areas, {});
    std::ranges::for_each(order, [this](int32_t area) { FindOrCreate(area); });
    for (CAreaLinker& area : before) {
        FindOrCreate(area.area) = std::move(area.linker);
    }
}

CAdvObject* CLinkerListBase::AddObject(std::unique_ptr<CAdvObject> object, StoryPosition position) {
    if (!Accepts(object->scope, object->id, object->area, position)) {
        return nullptr;
    }
    CAdvObject* added = object.get();
    FindOrCreate(added->area).Add(std::move(object), position);
    return added;
}

CAdvObject* CLinkerListBase::FindObject(int32_t id) const {
    for (const CAreaLinker& area : areas) {
        if (CAdvObject* found = area.linker.FindById(id)) {
            return found;
        }
    }
    return nullptr;
}

CAdvObject* CLinkerListBase::FindObject(Scope scope, int32_t id) const {
    for (const CAreaLinker& area : areas) {
        if (CAdvObject* found = area.linker.Find(scope, id)) {
            return found;
        }
    }
    return nullptr;
}

const CLinker& CLinkerListBase::LinkerOf(int32_t area) const {
    static const CLinker kEmpty;
    const auto found = std::ranges::find(areas, area, &CAreaLinker::area);
    return found == areas.end() ? kEmpty : found->linker;
}

CLinker& CLinkerListBase::FindOrCreate(int32_t area) {
    const auto found = std::ranges::find(areas, area, &CAreaLinker::area);
    return found == areas.end() ? areas.emplace_back(CAreaLinker{area, {}}).linker : found->linker;
}
