#include "adventure/objects/perso_effects.h"

#include <algorithm>
#include <utility>

#include "base/save_archive.h"
#include "objects/objman.h"

bool CPersoEffects::Has(int32_t effect) const {
    return std::ranges::count(links, effect, &FXLink::effect) > 0;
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

// In the world. One that floats there, since it was linked to him far away or taken off somebody, is the same.
bool CPersoEffects::PutOn(const FXLink& link, bool hangs) {
    const char* frame = link.frame.c_str();
    const bool isOn = objects.HasFXInstance(link.effect)
                          ? link.isWhole || objects.LinkFX(link.effect, entity, frame, true)
                          : objects.LoadFXOnEntityFrame(link.effect, entity, frame, hangs);
    if (isOn && link.started) {
        objects.StartFX(link.effect);
        if (link.paused) {
            objects.PauseFX(link.effect);
        }
    }
    return isOn;
}

bool CPersoEffects::Add(FXLink link, bool hangs) {
    if (link.isWhole) {
        UnloadThose([](const FXLink& before) { return before.isWhole; });
    }
    const bool isOn = !EntityExists() || PutOn(link, hangs);
    if (isOn) {
        links.push_back(std::move(link));
    }
    return isOn;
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
    link->paused = false;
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

bool CPersoEffects::SetPaused(int32_t effect, bool on) {
    FXLink* link = FindLink(effect);
    if (!link || (objects.HasFXInstance(effect) && !(on ? objects.PauseFX(effect) : objects.ResumeFX(effect)))) {
        return false;
    }
    link->paused = on;
    return true;
}

void CPersoEffects::StopLinks() {
    for (const FXLink& link : links) {
        StopFX(link.effect);
    }
}

void CPersoEffects::HandOver(FXLink& next) {
    if (const FXLink* link = FindLink(next.effect)) {
        next.started = IsRunning(*link);
        next.paused = link->paused;
        UnloadThose([&next](const FXLink& lost) { return lost.effect == next.effect; });
    }
}

void CPersoEffects::TakeBack(Scope scope) {
    UnloadThose([scope](const FXLink& link) { return link.scope == scope; });
}

// --- In the world

void CPersoEffects::Load() {
    for (const FXLink& link : links) {
        PutOn(link, true);
    }
}

void CPersoEffects::Regain() {
    for (const FXLink& link : links) {
        if (!objects.HasFXInstance(link.effect)) {
            PutOn(link, true);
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
        CSaveArchive::WriteBool("Paused ", link.paused);
        CSaveArchive::EndBlock();
    }
}

void CPersoEffects::RestoreLink(const CStr& className, Scope scope, int32_t effect) {
    const bool isWhole = className == "FXP" && effect != kNone;
    CStr frame;
    if (isWhole || (className == "FX" && CSaveArchive::ReadString("Frame", frame))) {
        FXLink& link = links.emplace_back(FXLink{effect, scope, frame.text, isWhole});
        CSaveArchive::ReadBool("Started", link.started);
        CSaveArchive::ReadBool("Paused", link.paused);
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
