#include "sound/sound_errors.h"

#include <algorithm>
#include <string>

#include "base/str.h"

namespace {

struct ErrorText {
    int32_t code;
    const char* text;
    bool hasDetail;  // it follows in brackets
};

constexpr ErrorText kErrorTexts[] = {
    {kSmAlreadyOpened, "Sound Manager already Opened. Can't open twice.", false},
    {kSmNothingToClose, "Sound Manager is not Opened. Can't close.", false},
    {kSmNoSoundObject, "cannot create direct sound object", true},
    {kSmNoPriority, "cannot set priority level for application and device", true},
    {kSmNoPrimaryFormat, "cannot set format for primary buffer", true},
    {kSmNotOpened, "Sound manager not opened", false},
    {kSmNoPrimaryBuffer, "Primary buffer not allocated", false},
    {kSmEnumerationFailed, "Enumarate device failed", true},
    {kSmCannotOpenFile, "cant open given sound file.", false},
    {kSmReadFailed, "error while reading sound file", true},
    {kSmNoMemory, "cannot allocate memory for sound", true},
    {kSmFatal, "Really fatal error", true},
    {kSmLockFailed, "error locking secondary buffer", true},
    {kSmUnlockFailed, "error unlocking secondary buffer", true},
    {kSmNoStatus, "get status failed", true},
    {kSmBufferLost, "buffer lost", true},
    {kSmNoBuffer, "can't allocate buffer", true},
    {kSmPlayFailed, "can't play sound", true},
    {kSmDialogFailed, "Dialog box failed", false},
    {kSmStopFailed, "stop sound failed", true},
    {kSmVolumeFailed, "set volume failed", true},
    {kSmPanFailed, "set pan failed", true},
    {kSmFrequencyFailed, "set frequency failed", true},
    {kSmPositionFailed, "set position failed", true},
    {kSm3DPositionFailed, "set position failed", true},
    {kSmNoCaps, "directsound object getcaps failed", true},
    {kSmNoSpeakerConfig, "getspeaker config failed", true},
    {kSmNo3DBuffer, "get 3d buffer interface failed", true},
    {kSmNoPropertySet, "get property set interface failed", true},
    {kSmPropertyFailed, "get property set interface failed", true},
    {kSmNot3D, "Sound manager was not opened in 3D mode", false},
    {kSmNoNotify, "get sound notify interface failed", true},
    {kSmNotifyFailed, "set notify positions failed", true},
    {kSmNotInitialised, "DirectSound Not initialized.", false},
    {kSmUserOpenFailed, "LoadSoundUser user info failed.", false},
    {kSmUserReadFailed, "LoadSoundUser user read failed.", false},
    {kSmNoListener, "No listener exist.", false},
    {kSmBadCoordinates, "Bad system coordinates", true},
    {kSmOldSystem, "Unsupported DirectSound Version", true},
    {kSmNoVersionText, "Window error", true},
    {kSmNoSoundSystem, "No DirectSound Installed", true},
    {kSmBadVersionText, "Bad DirectSoundVersion detail", true},
    {kSmNoPercent, "cannot use percent notification", true},
    {kSmNoLock, "cannot create critical section object", true},
    {kSmCannotContinue, "cannot continue the sound", true},
    {kSmCannotPause, "cannot pause the sound", true},
    {kSmNoFormat, "cannot get sound buffer format", true},
    {kSmNoBufferCaps, "cannot get sound buffer caps", true},
    {kSmInstanceGone, "Given instance is now unavailable", true},
};

}  // namespace

const char* GetSoundErrorText(int32_t code, int32_t detail) {
    static std::string text;
    text = FormatText("SoundManager Error %4d\t", code);
    const auto* known = std::find_if(std::begin(kErrorTexts), std::end(kErrorTexts),
                                     [code](const ErrorText& candidate) { return candidate.code == code; });
    if (known == std::end(kErrorTexts)) {
        text += "Undefined error.";
    } else {
        text += known->text;
        text += known->hasDetail ? FormatText(" (%x).", static_cast<uint32_t>(detail)) : "";
    }
    return text.c_str();
}
