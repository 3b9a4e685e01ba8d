// The credits: a text that rolls up and closes the screen at its end.
#pragma once

#include "screens/screen_interface.h"

class CWidgetStatiqueMulti;

class CIntCredits : public CScreenInterface {
public:
    CIntCredits() : CScreenInterface("Credi") {}

    void OnInit() override;
    int32_t OnFrame() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

private:
    CWidgetStatiqueMulti* text = nullptr;
    double lastStep = 0;   // seconds
    int32_t scrolled = 0;  // pixels
};
