// A question with an icon and one or two buttons, in the middle of the interface.
#pragma once

#include "widgets/widget_interface.h"

// Of each group, the first one set counts.
enum MessageBoxFlags : uint32_t {
    kBoxInformation = 0x1,
    kBoxQuestion = 0x2,
    kBoxError = 0x4,
    kBoxWarning = 0x8,
    kBoxOk = 0x10,  // one button
    kBoxCancel = 0x20,
    kBoxYesNo = 0x40,  // two
    kBoxOkCancel = 0x80,
    kBoxYesCancel = 0x100,
};

// The template has a label 1 for the icon, a label 2 of several lines for the text, and the buttons 3 and 4.
class CWidgetMessageBox : public CWidgetInterface {
public:
    // Of DoModal: the second button or Escape, the first one or Return.
    enum Result : uint8_t { kDeclined, kConfirmed };

    CWidgetMessageBox(const char* templateName, int32_t textId, uint32_t flags);  // a text of g_TextCatalog
    CWidgetMessageBox(const char* templateName, const char16_t* message, uint32_t flags);
    ~CWidgetMessageBox() override;

    void OnInit() override;
    int32_t OnFrame() override;
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

private:
    void NameButtons();
    void Layout();

    CWidgetObjet* icon = nullptr;
    CWidgetObjet* text = nullptr;
    CWidgetObjet* firstButton = nullptr;
    CWidgetObjet* secondButton = nullptr;
    const uint32_t boxFlags;
    const bool twoButtons;
    CWStr message;
};
