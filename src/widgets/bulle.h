// The tooltip of one widget. It shows once the pointer has rested there, and never longer than the widget lies under
// it.
#pragma once

#include <cstdint>

#include "base/str.h"
#include "widgets/toolkit.h"

class CTemplateLine;
class CWidgetObjet;

class CBulle {
public:
    explicit CBulle(CWidgetObjet& widget) : widget(widget) {}
    CBulle(const CBulle&) = delete;
    CBulle& operator=(const CBulle&) = delete;
    ~CBulle();

    void Set(int32_t newTextId, const char16_t* newText, const BulleStyle& newStyle);
    void SetText(int32_t newTextId, const char16_t* newText);
    int32_t GetTextId() const { return textId; }

    void OnMouseMove();
    void Update();  // in every frame
    void Show();
    static void Hide();  // whosever it is

private:
    CWidgetObjet& widget;
    bool isSet = false;
    int32_t textId = -1;
    CWStr text;
    BulleStyle style;
};

extern CWidgetObjet* g_BulleWidget;  // its tooltip shows; null when there is none

BulleStyle ReadBulleStyle(CTemplateLine& line);  // behind the text's id

void HideShownBulle();
// In every frame: the widget may have been hidden or moved from under a pointer that rests.
void HideLeftBulle();
