#include "widgets/widget_looks.h"

void WidgetLooks::ReadBitmaps(CTemplateLine& line) {
    for (CStr& name : bitmapNames) {
        name = line.Text();
    }
}

void WidgetLooks::ReadIcons(CTemplateLine& line) {
    for (CStr& name : iconNames) {
        name = line.Text();
    }
}

void WidgetLooks::Load(CWidgetObjet& widget, int32_t firstId) {
    for (int i = 0; i < kLooks; ++i) {
        bitmaps[i] = widget.AddSprite(bitmapNames[i].text, firstId + i);
    }
    for (int i = 0; i < 2; ++i) {
        icons[i] = widget.AddSprite(iconNames[i].text, firstId + kLooks + i, false, true);
    }
}

void WidgetLooks::ShowEnabled(CWidgetObjet& widget, bool on) const {
    widget.SwapSprites(bitmaps[on ? kNormal : kDisabled], bitmaps[on ? kDisabled : kNormal]);
    widget.SwapSprites(icons[on ? 0 : 1], icons[on ? 1 : 0]);
}

void WidgetLooks::ShowPressed(CWidgetObjet& widget, bool on) const {
    widget.SwapSprites(bitmaps[on ? kPressed : kNormal], bitmaps[on ? kNormal : kPressed]);
}
