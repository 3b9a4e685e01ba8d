#include "screens/screen_interface.h"

#include <memory>

#include "base/errors.h"
#include "shell/mouse_task.h"
#include "widgets/message_box.h"
#include "widgets/toolkit.h"
#include "widgets/widget_statique.h"

namespace {

void ShowHandOver(CWidgetObjet* widget) {
    if (widget) {
        widget->SetCursor(true, kCursorHand);
    }
}

}  // namespace

bool CScreenInterface::IsNarrow() {
    if (g_InterfaceWidth != 640 && g_InterfaceWidth != 800) {
        RaiseError(1, "Résolution inconnue !");
    }
    return g_InterfaceWidth == 640;
}

CStr CScreenInterface::TemplateName(const char* screen) {
    return CStr(screen) + (IsNarrow() ? '6' : '8');
}

bool CScreenInterface::Init() {
    return CWidgetInterface::Init() && GetWidgets().count > 0;
}

bool CScreenInterface::OnEvent(CWidgetObjet*, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventHover) {
        ShowHoverCursor(param, extra);
    }
    return true;
}

void CScreenInterface::UseHand(std::initializer_list<int32_t> ids) const {
    for (const int32_t id : ids) {
        ShowHandOver(FindWidget(id));
    }
}

void CScreenInterface::UseHand(std::initializer_list<const char*> names) const {
    for (const char* name : names) {
        ShowHandOver(FindWidgetByName(name));
    }
}

void CScreenInterface::Enable(CWidgetObjet* widget, bool on) {
    if (widget && widget->IsEnabled() != on) {
        widget->SetEnabled(on);
    }
}

CWidgetStatique* CScreenInterface::CreateCell(int32_t id, int32_t width, const CellFormat& format, const CWStr& text,
                                              bool italic) const {
    TextValues values;
    values.colour = kTextColour;
    values.face = g_TooltipFont;
    values.height = format.fontSize;
    values.flags.italic = italic;
    values.flags.smooth = true;
    values.alignment = kAlignLeft;
    return CreateStatique("static", id, 0, 0, width, format.height, text.text, values);
}

bool CScreenInterface::Ask(int32_t textId) {
    return std::make_unique<CWidgetMessageBox>("c8msb", textId, kBoxQuestion | kBoxYesNo)->DoModal() ==
           CWidgetMessageBox::kConfirmed;
}

CWStr GetCatalogText(int32_t textId) {
    CWStr text;
    g_TextCatalog.GetString(textId, text);
    return text;
}
