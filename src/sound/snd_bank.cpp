#include "sound/snd_bank.h"

#include <string>

#include "base/errors.h"
#include "sound/game_sound.h"

namespace {

constexpr int32_t kLoopedType = 1;
constexpr float kRangeToMinDistance = 1.0f / 32.0f;

uint32_t FlagsOf(int32_t type) {
    return type == kLoopedType ? kPlayNextParams | kPlayLooping : kPlayNextParams;
}

}  // namespace

// ---- CSndBuffer ----

CSndBuffer::CSndBuffer(const char* name, int32_t id) : CNode(name, id, 0) {}

CSndBuffer::~CSndBuffer() {
    if (loaded && g_SoundManager) {
        g_SoundManager->FreeSound(&sound);
    }
}

bool CSndBuffer::Load(const char* folder, bool quiet) {
    // Without a device the file is not to blame: no warning.
    if (!g_SoundEnabled) {
        return false;
    }
    loaded = g_SoundManager->LoadSound((std::string(folder) + name + ".wav").c_str(), &sound, 0);
    if (!loaded && !quiet) {
        RaiseWarning("Echec CSndBuffer[%s]::Load (%s) :\nfichier introuvable ou invalide...\n", name, folder);
    }
    return loaded;
}

bool CSndBuffer::Play2D(int32_t type, int32_t* instance) {
    return loaded && g_SoundManager && g_SoundManager->Play2D(&sound, FlagsOf(type), instance);
}

bool CSndBuffer::Play3D(int32_t type, const Sm3DParams* params, int32_t* instance) {
    return loaded && g_SoundManager && g_SoundManager->Play3D(&sound, params, FlagsOf(type), instance);
}

// ---- CSndInstance ----

CSndInstance::CSndInstance(CSndBuffer* buffer, const char* name, int32_t id) : CNode(name, id, 0), buffer(buffer) {
    ++buffer->instanceCount;
}

CSndInstance::~CSndInstance() {
    if (IsCurrent()) {
        g_SoundManager->ReleaseInstance(soundIndex, SmBuffer::kPaused | SmBuffer::kLooping);
    }
    --buffer->instanceCount;
}

bool CSndInstance::IsCurrent() const {
    return soundIndex >= 0 && g_SoundManager && g_SoundManager->GetStartNumber(soundIndex) == startNumber;
}

bool CSndInstance::Play(int32_t type) {
    return StartWith([&](int32_t* index) { return buffer->Play2D(type, index); });
}

bool CSndInstance::StartWith(const std::function<bool(int32_t* index)>& start) {
    if (!g_SoundManager) {
        return false;
    }
    if (IsCurrent()) {
        g_SoundManager->ReleaseInstance(soundIndex);
    }
    g_SoundManager->SetNextPlayParams(pan, volume, 0, 0);
    int32_t index = -1;
    if (!start(&index)) {
        return false;
    }
    soundIndex = index;
    startNumber = g_SoundManager->GetStartNumber(index);
    return true;
}

void CSndInstance::SetVolume(int32_t newVolume) {
    volume = newVolume;
    if (IsCurrent()) {
        g_SoundManager->SetInstanceVolume(soundIndex, volume);
    }
}

bool CSndInstance::Stop() {
    return IsCurrent() && g_SoundManager->StopInstance(soundIndex);
}

bool CSndInstance::Pause() {
    return IsCurrent() && g_SoundManager->PauseInstance(soundIndex);
}

bool CSndInstance::Resume() {
    return IsCurrent() && g_SoundManager->ResumeInstance(soundIndex);
}

bool CSndInstance::IsPlaying() const {
    return IsCurrent() && g_SoundManager->IsInstancePlaying(soundIndex);
}

// ---- CSndInstance3D ----

CSndInstance3D::CSndInstance3D(CSndBuffer* buffer, const char* name, int32_t id, float ignored, float range)
    : CSndInstance(buffer, name, id) {
    if (!g_Sound3DEnabled || !g_SoundManager || !g_SoundManager->Init3DParams(&params)) {
        return;
    }
    SetMinDistance(ignored, range == -1.0f ? g_DefaultSndDistances.max : range, false);
    g_SoundManager->Set3DConeAngles(&params, 0, 0);
    g_SoundManager->Set3DConeOrientation(&params, {0, 1, 0});
    g_SoundManager->Set3DConeOutsideVolume(&params, 100);
}

bool CSndInstance3D::Play(int32_t type) {
    if (!HasPlace()) {
        return CSndInstance::Play(type);
    }
    return StartWith([&](int32_t* index) { return buffer->Play3D(type, &params, index); });
}

bool CSndInstance3D::Apply3D() {
    return HasPlace() && IsCurrent() && g_SoundManager->Apply3DToInstance(soundIndex, &params);
}

bool CSndInstance3D::SetPosition(const CVector3& position, bool apply) {
    return HasPlace() && g_SoundManager && g_SoundManager->Set3DPosition(&params, position) && ApplyIf(apply);
}

bool CSndInstance3D::SetMinDistance(float, float range, bool apply) {
    return HasPlace() && g_SoundManager && g_SoundManager->Set3DMinDistance(&params, range * kRangeToMinDistance) &&
           ApplyIf(apply);
}

// Without a start there is nothing to apply it to, and that is no failure.
bool CSndInstance3D::ApplyIf(bool apply) {
    return !apply || soundIndex < 0 || Apply3D();
}

// ---- CSndBank ----

CSndBank::CSndBank(const char* folder, const char* secondFolder) : folder(folder), secondFolder(secondFolder) {}

CSndBuffer* CSndBank::GetBuffer(const char* name, int32_t id, bool quiet) {
    if (CNode* found = buffers.FindByName(name, nullptr, true)) {
        return static_cast<CSndBuffer*>(found);
    }
    auto buffer = std::make_unique<CSndBuffer>(name, id);
    const bool hasSecond = secondFolder.length > 0;
    if (!buffer->Load(folder.text, true) && !(hasSecond && buffer->Load(secondFolder.text, quiet))) {
        return nullptr;
    }
    buffers.Insert(buffer.get());
    return buffer.release();
}

template <class Instance>
Instance* CSndBank::Add(CNodeList& list, const char* name, int32_t id, bool quiet) {
    CSndBuffer* buffer = GetBuffer(name, -1, quiet);
    if (!buffer) {
        return nullptr;
    }
    auto* instance = new Instance(buffer, name, id);
    list.Insert(instance);
    return instance;
}

CSndInstance* CSndBank::AddSound(const char* name, int32_t id, bool quiet) {
    return Add<CSndInstance>(instances, name, id, quiet);
}

CSndInstance3D* CSndBank::AddSound3D(const char* name, int32_t id, bool quiet) {
    return Add<CSndInstance3D>(instances, name, id, quiet);
}

CSndInstance* CSndBank::AddGroupSound(int32_t groupId, const char* name, int32_t id, bool quiet) {
    CSndGroup* group = FindGroup(groupId);
    return group ? Add<CSndInstance>(group->instances, name, id, quiet) : nullptr;
}

CSndInstance3D* CSndBank::AddGroupSound3D(int32_t groupId, const char* name, int32_t id, bool quiet) {
    CSndGroup* group = FindGroup(groupId);
    return group ? Add<CSndInstance3D>(group->instances, name, id, quiet) : nullptr;
}

void CSndBank::Delete(CNodeList& list, CSndInstance* instance) {
    CSndBuffer* buffer = instance->buffer;
    list.Remove(instance);
    delete instance;
    if (buffer->instanceCount == 0) {
        buffers.Remove(buffer);
        delete buffer;
    }
}

bool CSndBank::RemoveSound(int32_t id) {
    CNode* found = instances.FindById(id);
    if (found) {
        Delete(instances, static_cast<CSndInstance*>(found));
    }
    return found;
}

void CSndBank::StopAll() {
    for (CSndInstance& instance : Each<CSndInstance>(instances)) {
        instance.Stop();
    }
}

CSndGroup* CSndBank::FindGroup(int32_t id) const {
    return static_cast<CSndGroup*>(groups.FindById(id));
}

bool CSndBank::AddGroup(const char* name, int32_t id) {
    groups.Insert(new CSndGroup(name, id));
    return true;
}

bool CSndBank::RemoveGroup(int32_t id) {
    CSndGroup* group = FindGroup(id);
    if (group) {
        for (CSndInstance& instance : Each<CSndInstance>(group->instances)) {
            Delete(group->instances, &instance);
        }
        groups.Remove(group);
        delete group;
    }
    return group;
}

bool CSndBank::StopGroup(int32_t id) {
    CSndGroup* group = FindGroup(id);
    if (group) {
        for (CSndInstance& instance : Each<CSndInstance>(group->instances)) {
            instance.Stop();
        }
    }
    return group;
}
