// Sources in space. Without hardware for them the library turns each place into a volume and a pan.
#include "sound/sound_3d.h"

#include <algorithm>
#include <cmath>

#include "sound/sound_manager.h"

// Only the horizontal part of where the listener looks counts.
SmHeard Hear(const DS3DLISTENER& listener, const DS3DBUFFER& source, int32_t volume) {
    const CVector3 d(source.vPosition.x - listener.vPosition.x, source.vPosition.y - listener.vPosition.y,
                     source.vPosition.z - listener.vPosition.z);
    const bool looksUp = listener.vOrientFront.x == 0.0f && listener.vOrientFront.z == 0.0f;
    const float frontX = looksUp ? 1.0f : listener.vOrientFront.x;
    const float frontZ = listener.vOrientFront.z;
    const float length = std::sqrt(frontX * frontX + frontZ * frontZ);
    const float side = (frontX * d.z - frontZ * d.x) / length;
    float distance = std::sqrt(d.LengthSquared());
    distance = distance == 0.0f ? 0.00005f : distance;

    const float nearest = source.flMinDistance;
    const float farthest = source.flMaxDistance;
    float percent = 100.0f;
    if (distance >= nearest) {
        const float heardFrom = std::min(distance, farthest);
        percent = heardFrom != 0.0f ? nearest * 100.0f / heardFrom : 0.0f;
    }
    if (frontX * d.x + frontZ * d.z < 0.0f) {
        percent *= 0.95f;  // from behind
    }
    return {static_cast<int32_t>(percent * static_cast<float>(volume) / 100.0f),
            static_cast<int32_t>(side / distance * -100.0f)};
}

bool SoundManager::Init3DParams(Sm3DParams* params) {
    if (!Begin3D()) {
        return false;
    }
    if (!params) {
        return Fail(kSmBadArgument, 1);
    }
    *params = {Sm3DParams::kSize,
               {.dwSize = sizeof(DS3DBUFFER),
                .vPosition = {},
                .vVelocity = {},
                .dwInsideConeAngle = 360,
                .dwOutsideConeAngle = 360,
                .vConeOrientation = {},
                .lConeOutsideVolume = 0,
                .flMinDistance = 1.0f,
                .flMaxDistance = 1.0e9f,
                .dwMode = 0}};
    return true;
}

template <class Change>
bool SoundManager::ChangeSource(Sm3DParams* params, Change change) {
    if (!Begin3D()) {
        return false;
    }
    if (!params || params->size != Sm3DParams::kSize) {
        return Fail(kSmBadArgument, 1);
    }
    change(params->source);
    return true;
}

bool SoundManager::Set3DConeAngles(Sm3DParams* params, uint32_t inside, uint32_t outside) {
    return ChangeSource(params, [=](DS3DBUFFER& source) {
        source.dwInsideConeAngle = inside;
        source.dwOutsideConeAngle = outside;
    });
}

bool SoundManager::Set3DConeOrientation(Sm3DParams* params, const CVector3& direction) {
    return ChangeSource(params, [&](DS3DBUFFER& source) { source.vConeOrientation = Convert(direction); });
}

bool SoundManager::Set3DConeOutsideVolume(Sm3DParams* params, int32_t volume) {
    return ChangeSource(params, [=](DS3DBUFFER& source) { source.lConeOutsideVolume = VolumeToDb(volume); });
}

bool SoundManager::Set3DMinDistance(Sm3DParams* params, float distance) {
    return ChangeSource(params, [=](DS3DBUFFER& source) { source.flMinDistance = distance; });
}

bool SoundManager::Set3DMaxDistance(Sm3DParams* params, float distance) {
    return ChangeSource(params, [=](DS3DBUFFER& source) { source.flMaxDistance = distance; });
}

bool SoundManager::Set3DPosition(Sm3DParams* params, const CVector3& position) {
    return ChangeSource(params, [&](DS3DBUFFER& source) { source.vPosition = Convert(position); });
}

bool SoundManager::Apply3DToInstance(int32_t index, const Sm3DParams* params) {
    if (!Begin3D()) {
        return false;
    }
    if (!params || params->size != Sm3DParams::kSize) {
        return Fail(kSmBadArgument, 2);
    }
    SmBuffer* buffer = FindInstance(index);
    if (!buffer || !(buffer->source3D || buffer->Has(SmBuffer::kSoftware3D)) || !CheckInstance(*buffer)) {
        return false;
    }
    Apply3D(*buffer, *params);
    return true;
}

bool SoundManager::Apply3DToStream(SmStream* stream, const Sm3DParams* params) {
    if (!Begin3D()) {
        return false;
    }
    if (!stream || !stream->ring || !params || params->size != Sm3DParams::kSize) {
        return Fail(kSmBadArgument, stream && stream->ring ? 2 : 1);
    }
    Apply3D(*stream->ring, *params);
    return true;
}

void SoundManager::Apply3D(SmBuffer& buffer, const Sm3DParams& params) {
    if (device.mode & kModeSoftware3D) {
        buffer.params3D = params;
        UpdateSoftware3D(buffer);
    } else if (buffer.source3D) {
        buffer.source3D->SetAllParameters(&params.source, DS3D_IMMEDIATE);
    }
}

void SoundManager::UpdateSoftware3D(SmBuffer& buffer) {
    Report(SetVolume(buffer, buffer.volume));
    Report(SetPan(buffer, Hear(device.listener, buffer.params3D.source, buffer.volume).pan));
}

void SoundManager::UpdateSoftware3D() {
    for (const auto& buffer : device.buffers) {
        if (buffer && buffer->Has(SmBuffer::kSoftware3D)) {
            UpdateSoftware3D(*buffer);
        }
    }
}
