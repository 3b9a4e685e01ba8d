// Short sounds: a bank loads samples by name and holds their uses, alone or in groups.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "base/node_list.h"
#include "base/str.h"
#include "base/vector.h"
#include "sound/sound_buffers.h"

// One sample, shared by all instances of its name.
class CSndBuffer : public CNode {
public:
    CSndBuffer(const char* name, int32_t id);
    ~CSndBuffer() override;

    bool loaded = false;
    int32_t instanceCount = 0;

    // The file is `folder` + name + ".wav". Unless `quiet`, a missing or damaged file is a warning to the player.
    bool Load(const char* folder, bool quiet);
    // `type` 1 plays it in a circle. `instance` receives the library's index.
    bool Play2D(int32_t type, int32_t* instance);
    bool Play3D(int32_t type, const Sm3DParams* params, int32_t* instance);

private:
    SmSound sound;
};

// One use of a sample. Deleting it ends a loop; anything else is heard to its end while others keep the sample.
class CSndInstance : public CNode {
public:
    CSndInstance(CSndBuffer* buffer, const char* name, int32_t id);
    ~CSndInstance() override;

    CSndBuffer* buffer;
    int32_t soundIndex = -1;      // the library's, of the last start
    int32_t volume = 100;         // 0 to 100
    int32_t pan = 0;              // -100 to 100
    std::unique_ptr<CNode> rule;  // whatever the owner attaches

    // `type` 1 plays it in a circle. An earlier start goes on to its end.
    virtual bool Play(int32_t type);
    virtual bool Apply3D() { return false; }

    void SetVolume(int32_t newVolume);
    bool Stop();
    bool Pause();
    bool Resume();
    bool IsPlaying() const;

protected:
    // The library still knows the last start. Afterwards its index stands for other sounds.
    bool IsCurrent() const;
    // Plays by `start`, which gives the library's index.
    bool StartWith(const std::function<bool(int32_t* index)>& start);

private:
    uint32_t startNumber = 0;
};

// The same from a place in space.
class CSndInstance3D : public CSndInstance {
public:
    // It is heard in full up to `range` / 32 from it; a range of -1 is the default one. The first distance is ignored.
    CSndInstance3D(CSndBuffer* buffer, const char* name, int32_t id, float ignored = -1.0f, float range = -1.0f);

    bool Play(int32_t type) override;
    bool Apply3D() override;
    bool SetPosition(const CVector3& position, bool apply);
    bool SetMinDistance(float ignored, float range, bool apply);

private:
    bool HasPlace() const { return params.size != 0; }
    bool ApplyIf(bool apply);

    Sm3DParams params;  // filled with 3D sound only
};

// Instances that start and end together.
class CSndGroup : public CNode {
public:
    CSndGroup(const char* name, int32_t id) : CNode(name, id, 0) {}

    CNodeList instances;
};

// A sample is looked for in the first folder, then in the second. Folders end with their separator.
class CSndBank {
public:
    explicit CSndBank(const char* folder, const char* secondFolder = "");

    // Instances go before the buffers that they play.
    CStr folder;
    CStr secondFolder;
    CNodeList buffers;
    CNodeList instances;
    CNodeList groups;

    // All of these give null for a sample that does not load; only the second folder can warn, and only when not quiet.
    CSndBuffer* GetBuffer(const char* name, int32_t id, bool quiet);
    CSndInstance* AddSound(const char* name, int32_t id, bool quiet = false);
    CSndInstance3D* AddSound3D(const char* name, int32_t id, bool quiet = false);
    CSndInstance* AddGroupSound(int32_t groupId, const char* name, int32_t id, bool quiet = false);
    CSndInstance3D* AddGroupSound3D(int32_t groupId, const char* name, int32_t id, bool quiet = false);

    // One that stands in no group; by id the first one. Samples that nobody uses any longer go too.
    bool RemoveSound(int32_t id);
    void RemoveSound(CSndInstance* instance) { Delete(instances, instance); }
    void StopAll();  // but not the groups

    bool AddGroup(const char* name, int32_t id);
    bool RemoveGroup(int32_t id);
    bool StopGroup(int32_t id);

private:
    template <class Instance>
    Instance* Add(CNodeList& list, const char* name, int32_t id, bool quiet);
    CSndGroup* FindGroup(int32_t id) const;
    void Delete(CNodeList& list, CSndInstance* instance);
};
