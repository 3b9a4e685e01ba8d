// The numbered errors of the sound library.
#pragma once

#include <cstdint>

enum SmErrorCode : int32_t {
    kSmAlreadyOpened = -1010,
    kSmNothingToClose = -1020,
    kSmNoSoundObject = -1030,
    kSmNoPriority = -1040,
    kSmNoPrimaryFormat = -1050,
    kSmNotOpened = -1060,
    kSmNoPrimaryBuffer = -1070,
    kSmEnumerationFailed = -1080,
    kSmPrimaryNotCreated = -1090,
    kSmCannotOpenFile = -1100,
    kSmReadFailed = -1110,
    kSmNoMemory = -1120,
    kSmFatal = -1130,
    kSmLockFailed = -1140,
    kSmUnlockFailed = -1150,
    kSmNoStatus = -1160,
    kSmBufferLost = -1170,
    kSmNoBuffer = -1180,
    kSmPlayFailed = -1190,
    kSmDialogFailed = -1200,
    kSmStopFailed = -1210,
    kSmVolumeFailed = -1220,
    kSmPanFailed = -1230,
    kSmFrequencyFailed = -1240,
    kSmPositionFailed = -1250,
    kSm3DPositionFailed = -1260,
    kSmNoCaps = -1270,
    kSmNoSpeakerConfig = -1280,
    kSmNo3DBuffer = -1290,
    kSmNoPropertySet = -1300,
    kSmPropertyFailed = -1310,
    kSmNot3D = -1320,
    kSmNoNotify = -1330,
    kSmNotifyFailed = -1340,
    kSmNotInitialised = -1350,
    kSmBadArgument = -1360,  // the detail is its place, counted from 1
    kSmUserOpenFailed = -1370,
    kSmUserReadFailed = -1380,
    kSmNoListener = -1390,
    kSmBadCoordinates = -1400,
    kSmOldSystem = -1410,
    kSmNoVersionText = -1420,
    kSmNoSoundSystem = -1430,
    kSmBadVersionText = -1440,
    kSmNoPercent = -1450,
    kSmNoLock = -1460,
    kSmCannotContinue = -1470,
    kSmCannotPause = -1480,
    kSmNoFormat = -1490,
    kSmNoBufferCaps = -1500,
    kSmInstanceGone = -1510,
    kSmArchiveHookFailed = -1520,
};

// A failed step: its number, and mostly what the sound system answered.
struct SmError {
    int32_t code = 0;
    int32_t detail = 0;

    explicit operator bool() const { return code != 0; }
};

// No error for a call of the sound system that went well.
constexpr SmError ErrorOf(int32_t result, SmErrorCode code) {
    return result < 0 ? SmError{code, result} : SmError();
}

// The next call overwrites the text.
const char* GetSoundErrorText(int32_t code, int32_t detail);
