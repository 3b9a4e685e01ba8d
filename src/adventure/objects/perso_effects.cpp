#include "adventure/objects/perso_effects.h"

#include <algorithm>

#include "base/save_archive.h"
#include "objects/objman.h"

bool CPersoEffects::HasLink(int32_t effect) const {
    return std::ranges::find(links, effect, &FXLink::effect) != links.end();
}

// For good.
template <class Ends>
void CPersoEffects::UnloadThose(Ends ends) {
    for (const FXLink& link : links) {
        if (ends(link) && EntityExists()) {
            objects.UnloadFX(link.effect);
        }
    }
    std::erase_if(links, ends);
}

bool CPersoEffects::SetFXP(Scope scope, int32_t effect) {
    UnloadThose([](const FXLink& link) { return link.isWhole; });
    if (EntityExists() && !objects.LoadFXOnEntity(effect, entity)) {
        return false;
    }
    links.push_back({.effect = effect, .scope = scope, .frame = {}, .isWhole = true});
    return true;
}

bool CPersoEffects::AttachFX(Scope scope, int32_t effect, const std::string& frame, bool linkFlag) {
    if (objects.HasFXInstance(effect)) {
        return RelinkFX(scope, effect, frame);
    }
    if (EntityExists() && !objects.LoadFXOnEntityFrame(effect, entity, frame.c_str(), linkFlag)) {
        return false;
    }
    links.push_back({effect, scope, frame});
    return true;
}

bool CPersoEffects::RelinkFX(Scope scope, int32_t effect, const std::string& frame) {
    if (EntityExists() && !objects.LinkFX(effect, entity, frame.c_str(), true)) {
        return false;
    }
    links.push_back({effect, scope, frame});
    return true;
}

std::optional<Scope> CPersoEffects::DetachFX(int32_t effect) {
    const auto link = std::ranges::find(links, effect, &FXLink::effect);
    if (link == links.end() || (EntityExists() && !objects.UnlinkFX(effect))) {
        return std::nullopt;
    }
    const Scope linkScope = link->scope;
    links.erase(link);
    return linkScope;
}

bool CPersoEffects::StartFX(int32_t effect) {
    FXLink* link = FindLink(effect);
    if (!link) {
        return false;
    }
    link->started = !objects.HasFXInstance(effect) || objects.StartFX(effect);
    return link->started;
}

bool CPersoEffects::StopFX(int32_t effect) {
    FXLink* link = FindLink(effect);
    if (!link || (objects.HasFXInstance(effect) && !objects.StopFX(effect))) {
        return false;
    }
    link->started = false;
    return true;
}

void CPersoEffects::StopLinks() {
    for (FXLink& link : links) {
        if (objects.HasFXInstance(link.effect)) {
            objects.StopFX(link.effect);
        }
        link.started = false;
    }
}

void CPersoEffects::TakeBack(Scope scope) {
    UnloadThose([scope](const FXLink& link) { return link.scope == scope; });
}

// --- In the world

void CPersoEffects::Load() {
    for (const FXLink& link : links) {
        // One that was floating when it was linked to him, far away, floats still.
        const bool isOn = objects.HasFXInstance(link.effect)
                              ? link.isWhole || objects.LinkFX(link.effect, entity, link.frame.c_str(), true)
                              : objects.LoadFXOnEntityFrame(link.effect, entity, link.frame.c_str(), true);
        if (isOn && link.started) {
            objects.StartFX(link.effect);
        }
    }
}

void CPersoEffects::Unload() {
    for (FXLink& link : links) {
        link.started = IsRunning(link);
        objects.UnloadFX(link.effect);
    }
}

// --- Saves

void CPersoEffects::Save() const {
    for (const FXLink& link : links) {
        CSaveArchive::BeginBlock();
        CSaveArchive::WriteString("Class  ", link.isWhole ? "FXP" : "FX");
        CSaveArchive::WriteInt("ID     ", link.effect);
        CSaveArchive::WriteString("Frame  ", link.frame.c_str());
        CSaveArchive::WriteInt("Scope  ", static_cast<int32_t>(link.scope));
        CSaveArchive::WriteBool("Started", IsRunning(link));
        CSaveArchive::EndBlock();
    }
}

void CPersoEffects::RestoreLink(const CStr& className, Scope scope, int32_t effect) {
    const bool isWhole = className == "FXP" && effect != kNone;
    CStr frame;
    if (isWhole || (className == "FX" && CSaveArchive::ReadString("Frame", frame))) {
        FXLink& link = links.emplace_back(FXLink{effect, scope, frame.text, isWhole});
        CSaveArchive::ReadBool("Started", link.started);
    }
}

bool CPersoEffects::EntityExists() const {
    return objects.FindEntity(entity) != nullptr;
}

FXLink* CPersoEffects::FindLink(int32_t effect) {
    const auto link = std::ranges::find(links, effect, &FXLink::effect);
    return link == links.end() ? nullptr : &*link;
}

bool CPersoEffects::IsRunning(const FXLink& link) const {
    return link.started && !(objects.HasFXInstance(link.effect) && objects.IsFXFinished(link.effect));
}
