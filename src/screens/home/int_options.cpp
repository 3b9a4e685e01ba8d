#include "screens/home/int_options.h"

#include <memory>

#include "framework/display.h"
#include "screens/home/int_cartes.h"
#include "sound/game_sound.h"
#include "widgets/widget_commutateur.h"

namespace {

enum WidgetId : int32_t {
    kGraphicsButton = 100102,
    kSoundButton = 100104,
    kAccelSwitch = 100106,
    kCloseButton = 100111,
    kSize640Switch = 100116,
    kSize800Switch = 100118,
    kDisplayLabel = 100119,
    kSoundLabel = 100120,
};

constexpr struct {
    int32_t id;
    bool HomeOptions::*option;
} kSwitches[] = {{kAccelSwitch, &HomeOptions::displayAccel},
                 {100108, &HomeOptions::soundInvert},
                 {100110, &HomeOptions::displayShadow},
                 {100113, &HomeOptions::warpCache}};

constexpr int32_t kTextNoDriver = 149;

constexpr int32_t kStateOn = 1;
constexpr int32_t kStateOff = 2;

}  // namespace

void CIntOptions::OnInit() {
    UseHand({kCloseButton, kSize640Switch, kSize800Switch});
    UseHand({"IDCARTES2", "IDCARTEG2"});
    ShowSoundDevice();
    ShowDisplayDriver();
    for (const auto& line : kSwitches) {
        UseHand({line.id});
        ShowSwitch(line.id, options.*line.option);
    }
    ShowScreenSize();
}

void CIntOptions::ShowSwitch(int32_t id, bool on) const {
    if (auto* button = Find<CWidgetCommutateur>(id)) {
        button->SetState(on ? kStateOn : kStateOff);
    }
}

void CIntOptions::ShowSoundDevice() const {
    CWidgetObjet* label = FindWidget(kSoundLabel);
    if (!label) {
        return;
    }
    if (options.soundDevice == -1) {
        label->SetTextId(kTextNoSound);
    } else {
        label->SetText(CWStr(g_SoundDeviceTable[static_cast<size_t>(options.soundDevice)].description).text);
    }
}

void CIntOptions::ShowDisplayDriver() const {
    CWidgetObjet* label = FindWidget(kDisplayLabel);
    const DisplayDriverEntry* driver = GetDisplayDriver(options.displayDriver);
    if (label && !driver) {
        label->SetTextId(kTextNoDriver);
    } else if (label) {
        label->SetText(CWStr(driver->description).text);
    }
    CWidgetObjet* accel = FindWidget(kAccelSwitch);
    if (accel && driver) {
        accel->SetEnabled(driver->hasHal);
    }
}

// The size in use is on, and a click on the other one changes it.
void CIntOptions::ShowScreenSize() const {
    const struct {
        int32_t id;
        bool inUse;
    } sizes[] = {{kSize800Switch, options.displaySize}, {kSize640Switch, !options.displaySize}};
    for (const auto& size : sizes) {
        ShowSwitch(size.id, size.inUse);
        if (CWidgetObjet* button = FindWidget(size.id)) {
            button->SetEnabled(!size.inUse);
        }
    }
}

bool CIntOptions::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    const auto* button = dynamic_cast<CWidgetCommutateur*>(source);
    if (type == kEventCommand) {
        OnCommand(source->GetId());
    } else if (type == kEventSwitched && button) {
        OnSwitch(source->GetId(), button->GetState() == kStateOn);
    }
    return CScreenInterface::OnEvent(source, type, param, extra);
}

void CIntOptions::OnCommand(int32_t id) {
    if (id == kGraphicsButton && options.displayDriver != -1) {
        const auto dialog = std::make_unique<CIntCarteGraphique>(TemplateName("GCrd").text, options.displayDriver);
        dialog->DoModal();
        options.displayDriver = dialog->chosenIndex;
        ShowDisplayDriver();
    } else if (id == kSoundButton) {
        const auto dialog = std::make_unique<CIntCarteSon>(TemplateName("SCrd").text, options.soundDevice);
        dialog->DoModal();
        options.soundDevice = dialog->chosenIndex;
        ShowSoundDevice();
    } else if (id == kCloseButton) {
        Finish(kDone);
    }
}

void CIntOptions::OnSwitch(int32_t id, bool on) {
    for (const auto& line : kSwitches) {
        if (line.id == id) {
            options.*line.option = on;
        }
    }
    if (id == kSize640Switch || id == kSize800Switch) {
        options.displaySize = on == (id == kSize800Switch);
        ShowScreenSize();
    }
}
