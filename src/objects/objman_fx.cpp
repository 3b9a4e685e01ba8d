// Effects by id: the effect manager's operations, with boxes and entities looked up.
#include "base/errors.h"
#include "decor/dec_man.h"
#include "entities/entite.h"
#include "framework/callback_node.h"
#include "fx/fx_man.h"
#include "objects/entity_factory.h"
#include "objects/objman.h"

void CObjMan::DeclareEffects() {
    effects = std::make_unique<CFXMan>(decMan, factory->Folder(EntityKeyword::kEffet));
    for (const EntityScript& entry : factory->Database().Entries(EntitySection::kEffet)) {
        if (!entry.Number(EntityKeyword::kFlags)) {
            RaiseWarning("FX #%u :\npas de ligne Flags dans la base...", static_cast<unsigned>(entry.id));
            continue;
        }
        const int32_t size = entry.Number(EntityKeyword::kTaille).value_or(-1);
        effects->Declare(entry.id, entry.name, size == -1 ? 100 : size);
    }
}

bool CObjMan::LoadFXFloat(int32_t effect) {
    return effects->LaunchEffect(effect, nullptr, kNoArea);
}

bool CObjMan::LoadFXOnBox(int32_t effect, int32_t box, int32_t area) {
    const CDecorBox* place = decMan.FindPositionBox(box);
    if (!place) {
        RaiseWarning("FX #%u :\nboite de position #%u inexistante...", static_cast<unsigned>(effect),
                     static_cast<unsigned>(box));
    }
    return place && effects->LaunchEffect(effect, place, area);
}

// Null after a warning.
CEntite* CObjMan::FindFXCarrier(int32_t effect, int32_t id) const {
    CEntite* carrier = FindEntity(id);
    if (!carrier) {
        RaiseWarning("FX #%u :\nentité associée #%u inexistante...", static_cast<unsigned>(effect),
                     static_cast<unsigned>(id));
    }
    return carrier;
}

bool CObjMan::LoadFXOnEntity(int32_t effect, int32_t id) {
    CEntite* carrier = FindFXCarrier(effect, id);
    return carrier && effects->LaunchOnEntity(effect, *carrier);
}

bool CObjMan::LoadFXOnEntityFrame(int32_t effect, int32_t id, const char* frame, bool link) {
    CEntite* carrier = FindFXCarrier(effect, id);
    return carrier && effects->LaunchOnEntityFrame(effect, *carrier, frame, link);
}

bool CObjMan::LinkFX(int32_t effect, int32_t id, const char* frame, bool link) {
    CEntite* carrier = FindEntity(id);
    return carrier && effects->Link(effect, *carrier, frame, link);
}

bool CObjMan::UnlinkFX(int32_t effect) {
    return effects->Unlink(effect);
}

bool CObjMan::StartFX(int32_t effect) {
    return effects->Start(effect);
}

bool CObjMan::StopFX(int32_t effect) {
    return effects->Stop(effect);
}

bool CObjMan::PauseFX(int32_t effect) {
    return effects->Pause(effect);
}

bool CObjMan::ResumeFX(int32_t effect) {
    return effects->Resume(effect);
}

bool CObjMan::UnloadFX(int32_t effect) {
    return effects->Unload(effect);
}

bool CObjMan::HasFXInstance(int32_t effect) const {
    return effects->HasInstance(effect);
}

bool CObjMan::IsFXFinished(int32_t effect) const {
    return effects->IsFinished(effect);
}

bool CObjMan::GetFXModule(int32_t effect, int32_t& area) const {
    return effects->GetArea(effect, area);
}

bool CObjMan::AddFXWaiter(std::unique_ptr<CFXWaiter> waiter) {
    return effects->AddWaiter(std::move(waiter));
}

bool CObjMan::RemoveFXWaiter(int32_t waiterId, int32_t effect) {
    return effects->RemoveWaiter(waiterId, effect);
}

std::vector<CEntite*> CObjMan::VisibleFXObjects(int32_t module) const {
    return effects->VisibleObjects(module);
}
