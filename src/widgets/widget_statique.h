// A label: a text with a bitmap and an icon.
#pragma once

#include "widgets/widget_objet.h"

class CWidgetStatique : public CWidgetObjet {
public:
    explicit CWidgetStatique(CSndBank* soundBank) : CWidgetObjet(soundBank) {}

    // In place of a template line. `newText` null: no text; it counts when the values name no text of the catalog.
    void Init(const char16_t* newText, const TextValues& values, const char* bitmap = "", const char* icon = "");

    // The same name again changes nothing.
    void SetBitmap(const char* sprite, const char* folder = nullptr, const char* fallbackFolder = nullptr);
    void SetIcon(const char* sprite, const char* folder = nullptr, const char* fallbackFolder = nullptr);
    void SetBitmapSprite(const char* sprite, const char* folder = nullptr, const char* fallbackFolder = nullptr);
    void SetIconSprite(const char* sprite, const char* folder = nullptr, const char* fallbackFolder = nullptr);

    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;
    void Layout() override;

protected:
    CStr bitmapName;
    CSprite* bitmap = nullptr;
    CStr iconName;
    CSprite* icon = nullptr;
};
