// The options: display and sound device, what they shall do, and the size of the picture in play.
#pragma once

#include "screens/home/home_options.h"
#include "screens/screen_interface.h"

class CIntOptions : public CScreenInterface {
public:
    CIntOptions(const char* templateName, const HomeOptions& options)
        : CScreenInterface(templateName), options(options) {}

    void OnInit() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

    HomeOptions options;

private:
    void ShowSoundDevice() const;
    void ShowDisplayDriver() const;
    void ShowScreenSize() const;
    void ShowSwitch(int32_t id, bool on) const;
    void OnCommand(int32_t id);
    void OnSwitch(int32_t id, bool on);
};
