// The pictures that buttons and switches choose from.
#pragma once

#include "widgets/widget_objet.h"

struct WidgetLooks {
    enum Look { kNormal, kPressed, kDisabled, kLooks };

    CStr bitmapNames[kLooks];
    CSprite* bitmaps[kLooks] = {};
    CStr iconNames[2];  // while enabled, while disabled
    CSprite* icons[2] = {};

    void ReadBitmaps(CTemplateLine& line);
    void ReadIcons(CTemplateLine& line);
    // With five sprite ids from this one on. Bitmaps stand at the widget's top left corner, icons on its centre.
    void Load(CWidgetObjet& widget, int32_t firstId);
    // A look without a picture leaves the one before it standing.
    void ShowEnabled(CWidgetObjet& widget, bool on) const;
    void ShowPressed(CWidgetObjet& widget, bool on) const;
};
