// The library's life: its devices, the primary buffer and the listener.
#include "sound/sound_manager.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <utility>

#include "base/debug_trace.h"
#include "platform/kernel.h"
#include "platform/user.h"

namespace {

constexpr char kBanner[] = "Vask Sound Library Version 1.08.1 (DX7 SDK compiled)";
constexpr char kSystemFile[] = "dsound.dll";
constexpr int32_t kOldestMajor = 4;
constexpr int32_t kOldestMinor = 5;

// The published property sets of reverb, for the listener and for one buffer.
constexpr GUID kListenerReverbSet{0x4A4E6FC1, 0xC341, 0x11D1, {0xB7, 0x3A, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};
constexpr GUID kBufferReverbSet{0x4A4E6FC0, 0xC341, 0x11D1, {0xB7, 0x3A, 0x44, 0x45, 0x53, 0x54, 0x00, 0x00}};

BOOL CALLBACK AddDevice(GUID* guid, const char* description, const char* module, void* context) {
    SmDeviceInfo info;
    if (guid) {
        info.guid = *guid;
    }
    info.description = description;
    info.driver = module;
    static_cast<std::vector<SmDeviceInfo>*>(context)->push_back(std::move(info));
    return TRUE;
}

InterfacePtr<IDirectSound> CreateSound(const SmDeviceInfo& info, HRESULT& result) {
    IDirectSound* created = nullptr;
    result = DirectSoundCreate(info.guid ? &*info.guid : nullptr, &created, nullptr);
    return InterfacePtr<IDirectSound>(SUCCEEDED(result) ? created : nullptr);
}

}  // namespace

SoundManager::SoundManager() {
    g_SoundArchive = nullptr;
    InstallArchiveHook();
}

SoundManager::~SoundManager() {
    Close();
}

bool SoundManager::Fail(int32_t code, int32_t detail) {
    lastError = {code, detail};
    return false;
}

bool SoundManager::Report(SmError error) {
    if (error) {
        lastError = error;
    }
    return !error;
}

bool SoundManager::Begin() {
    lastError = {};
    return device.isSelected || Fail(kSmNotOpened);
}

bool SoundManager::Begin3D() {
    return Begin() && (device.mode & kMode3D || Fail(kSmNot3D));
}

void SoundManager::SndDebugPrint(const char* format, ...) const {
    if (isDebugging) {
        va_list values;
        va_start(values, format);
        DebugOutput((FormatTextV(format, values) + "\n").c_str());
        va_end(values);
    }
}

// ---- Devices ----

bool SoundManager::Open(int32_t version, bool checkVersion) {
    lastError = {};
    if (version != kSoundLibraryVersion) {
        const std::string text = FormatText(
            "VASKSND.H reports to be at version %d\nand LIBRARY indicates version %d.\n"
            "Check out for updated library\nat technical direction offices.",
            kSoundLibraryVersion, version);
        MessageBoxA(nullptr, text.c_str(), "WARNING...", MB_OK);
    }
    banner = kBanner;
    return (!checkVersion || CheckSystemVersion()) && EnumerateDevices();
}

bool SoundManager::CheckSystemVersion() {
    int32_t major = 0;
    int32_t minor = 0;
    if (!GetDSoundVersion(major, minor)) {
        return false;
    }
    if (major < kOldestMajor) {
        return Fail(kSmOldSystem);
    }
    return major > kOldestMajor || minor >= kOldestMinor || Fail(kSmOldSystem, minor);
}

bool SoundManager::GetDSoundVersion(int32_t& major, int32_t& minor) {
    const DWORD size = GetFileVersionInfoSizeA(kSystemFile, nullptr);
    if (size == 0) {
        return Fail(kSmNoSoundSystem);
    }
    std::vector<uint8_t> info(size);
    void* value = nullptr;
    UINT length = 0;
    if (!GetFileVersionInfoA(kSystemFile, 0, size, info.data()) ||
        !VerQueryValueA(info.data(), "\\VarFileInfo\\Translation", &value, &length)) {
        return Fail(kSmNoVersionText);
    }
    const WORD* translation = static_cast<const WORD*>(value);
    const std::string path = FormatText("\\StringFileInfo\\%4.4x%4.4x\\FileVersion", translation[0], translation[1]);
    if (!VerQueryValueA(info.data(), path.c_str(), &value, &length)) {
        return Fail(kSmNoVersionText);
    }
    systemVersion = static_cast<const char*>(value);
    const int numbers = std::sscanf(systemVersion.c_str(), "%d.%d", &major, &minor);
    return numbers == 2 || Fail(kSmBadVersionText, std::max(numbers, 0));
}

bool SoundManager::EnumerateDevices() {
    std::vector<SmDeviceInfo> found;
    const HRESULT result = DirectSoundEnumerateA(AddDevice, &found);
    if (FAILED(result)) {
        return Fail(kSmEnumerationFailed, result);
    }
    devices.clear();
    for (SmDeviceInfo& info : found) {
        SndDebugPrint("Found device %s, driver %s, lpguid %x", info.description.c_str(), info.driver.c_str(),
                      info.guid ? info.guid->data1 : 0);
        HRESULT unused;
        const InterfacePtr<IDirectSound> sound = CreateSound(info, unused);
        if (!sound) {
            SndDebugPrint("Skipping device %d : %s. Can't initializing it...", GetDeviceCount(),
                          info.description.c_str());
            continue;
        }
        // A device that does not say what it can do is taken to do little.
        sound->GetCaps(&info.caps);
        sound->GetSpeakerConfig(&info.speakerConfig);
        devices.push_back(std::move(info));
    }
    return true;
}

const SmDeviceInfo* SoundManager::GetDevice(int32_t index) const {
    return index >= 0 && index < GetDeviceCount() ? &devices[index] : nullptr;
}

bool SoundManager::SelectDevice(HWND window, const SmDeviceInfo* info, uint32_t mode) {
    lastError = {};
    if (device.isSelected) {
        return Fail(kSmAlreadyOpened);
    }
    if (!info || info->size != SmDeviceInfo::kSize || !(mode & kMode3D) == !(mode & kMode2D)) {
        return Fail(kSmBadArgument);
    }
    SndDebugPrint("Selected device = %s", info->description.c_str());
    device = Device();
    HRESULT result;
    device.sound = CreateSound(*info, result);
    if (!device.sound) {
        return Fail(kSmNoSoundObject, result);
    }
    device.window = window;
    device.mode = mode;
    device.isSelected = true;
    device.usesSoftwareBuffers =
        info->caps.dwMaxHwMixingAllBuffers > 0 && info->caps.dwMaxHwMixingStreamingBuffers == 0;
    if (!PrepareDevice()) {
        device = Device();
        return false;
    }
    return true;
}

bool SoundManager::PrepareDevice() {
    if (!device.window) {
        return Fail(kSmBadArgument, 1);
    }
    if (!Report(ErrorOf(device.sound->SetCooperativeLevel(device.window, DSSCL_EXCLUSIVE), kSmNoPriority)) ||
        !CreatePrimaryBuffer()) {
        return false;
    }
    if (device.mode & kMode3D) {
        device.listenerOutput = QueryInterfaceOf<IDirectSound3DListener>(*device.primary, IID_IDirectSound3DListener);
        if (!device.listenerOutput) {
            return false;
        }
        CommitListener();
    }
    return SetPrimaryFormat(22050, 16, 2);
}

bool SoundManager::CreatePrimaryBuffer() {
    DSBUFFERDESC description = {};
    description.dwSize = sizeof description;
    description.dwFlags = DSBCAPS_PRIMARYBUFFER | (device.mode & kMode3D ? DSBCAPS_CTRL3D : 0);
    IDirectSoundBuffer* created = nullptr;
    if (const HRESULT result = device.sound->CreateSoundBuffer(&description, &created, nullptr); FAILED(result)) {
        return Fail(kSmPrimaryNotCreated, result);
    }
    device.primary.reset(created);
    return Report(ErrorOf(device.primary->Play(0, 0, DSBPLAY_LOOPING), kSmPlayFailed));
}

bool SoundManager::SetPrimaryFormat(uint16_t rate, uint16_t bits, uint16_t channels) {
    if (!Begin()) {
        return false;
    }
    if (!device.primary) {
        return Fail(kSmNoPrimaryBuffer);
    }
    const WAVEFORMATEX format = PcmFormat(rate, bits, channels);
    return Report(ErrorOf(device.primary->SetFormat(&format), kSmNoPrimaryFormat));
}

bool SoundManager::ReleaseDevice() {
    lastError = {};
    if (!device.isSelected) {
        return Fail(kSmNothingToClose);
    }
    for (size_t i = 0; i < device.buffers.size(); ++i) {
        if (device.buffers[i]) {
            TakeFromSound(static_cast<int32_t>(i));
            ReleaseBuffer(*device.buffers[i]);
        }
    }
    device = Device();
    return true;
}

bool SoundManager::Close() {
    RemoveArchiveHook();
    const bool wasReleased = ReleaseDevice();
    systemVersion.clear();
    devices.clear();
    return wasReleased;
}

// ---- The listener ----

bool SoundManager::SetCoordinateMode(int32_t mode, SmCoordinateConverter converter) {
    lastError = {};
    device.coordinateMode = mode;
    device.converter = converter;
    return true;
}

D3DVECTOR SoundManager::Convert(const CVector3& vector) const {
    D3DVECTOR converted{vector.x, vector.y, vector.z};
    if (device.coordinateMode == kCoordinatesFlipY) {
        converted.y = -converted.y;
    } else if (device.coordinateMode == kCoordinatesConverter && device.converter) {
        device.converter(converted);
    }
    return converted;
}

bool SoundManager::ChangeListener(const std::function<void(DS3DLISTENER&)>& change) {
    if (!Begin3D()) {
        return false;
    }
    if (!device.listenerOutput) {
        return Fail(kSmNoListener);
    }
    change(device.listener);
    device.isListenerDirty = true;
    return true;
}

bool SoundManager::SetDistanceFactor(float value) {
    return ChangeListener([=](DS3DLISTENER& listener) { listener.flDistanceFactor = value; });
}

bool SoundManager::SetRolloffFactor(float value) {
    return ChangeListener([=](DS3DLISTENER& listener) { listener.flRolloffFactor = value; });
}

bool SoundManager::SetListenerPosition(const CVector3& position) {
    return ChangeListener([&](DS3DLISTENER& listener) { listener.vPosition = Convert(position); });
}

bool SoundManager::SetListenerOrientation(const CVector3& front, const CVector3& top) {
    return ChangeListener([&](DS3DLISTENER& listener) {
        listener.vOrientFront = Convert(front);
        listener.vOrientTop = Convert(top);
    });
}

bool SoundManager::CommitListener() {
    if (!Begin3D()) {
        return false;
    }
    if (!device.listenerOutput) {
        return Fail(kSmNoListener);
    }
    if (device.mode & kModeSoftware3D) {
        UpdateSoftware3D();
        return true;
    }
    if (std::exchange(device.isListenerDirty, false)) {
        device.listenerOutput->SetAllParameters(&device.listener, DS3D_IMMEDIATE);
    }
    return CommitReverb();
}

// Asks the first buffer in space, once, which reverb settings its driver takes.
void SoundManager::ProbeReverb(SmBuffer& buffer) {
    if (!(device.reverbCaps & Device::kUnprobed)) {
        return;
    }
    const auto takes = [&](const GUID& set) {
        constexpr ULONG kBoth = KSPROPERTY_SUPPORT_GET | KSPROPERTY_SUPPORT_SET;
        ULONG support = 0;
        return buffer.properties && SUCCEEDED(buffer.properties->QuerySupport(set, 0, &support)) &&
               (support & kBoth) == kBoth;
    };
    device.reverbCaps = (takes(kListenerReverbSet) ? Device::kListenerReverb : 0) |
                        (takes(kBufferReverbSet) ? Device::kBufferReverb : 0);
}

bool SoundManager::CommitReverb() {
    if (device.reverbCaps & Device::kUnprobed || !(device.reverbCaps & Device::kListenerReverb) ||
        !device.isReverbDirty) {
        return true;
    }
    const auto inSpace = std::find_if(device.buffers.begin(), device.buffers.end(),
                                      [](const auto& buffer) { return buffer && buffer->source3D; });
    if (inSpace == device.buffers.end() || !(*inSpace)->properties) {
        return true;
    }
    const HRESULT result =
        (*inSpace)->properties->Set(kListenerReverbSet, 0, nullptr, 0, &device.reverb, sizeof device.reverb);
    device.isReverbDirty = FAILED(result);
    return Report(ErrorOf(result, kSmPropertyFailed));
}
