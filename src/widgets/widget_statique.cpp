#include "widgets/widget_statique.h"

void CWidgetStatique::Init(const char16_t* newText, const TextValues& values, const char* newBitmap,
                           const char* newIcon) {
    SetTextAndStyle(newText, values);
    bitmapName = newBitmap;
    iconName = newIcon;
    LoadSprites();
}

void CWidgetStatique::SetBitmap(const char* sprite, const char* folder, const char* fallbackFolder) {
    if (bitmapName != sprite) {
        SetBitmapSprite(sprite, folder, fallbackFolder);
        SetEnabled(IsEnabled());
    }
}

void CWidgetStatique::SetIcon(const char* sprite, const char* folder, const char* fallbackFolder) {
    if (iconName != sprite) {
        SetIconSprite(sprite, folder, fallbackFolder);
        SetEnabled(IsEnabled());
    }
}

void CWidgetStatique::SetBitmapSprite(const char* sprite, const char* folder, const char* fallbackFolder) {
    RemoveSprite(bitmap);
    bitmapName = sprite;
    bitmap = AddSprite(sprite, 1, false, false, 0, folder, fallbackFolder);
    Layout();
    Invalidate();
}

void CWidgetStatique::SetIconSprite(const char* sprite, const char* folder, const char* fallbackFolder) {
    RemoveSprite(icon);
    iconName = sprite;
    icon = AddSprite(sprite, 1, false, true, 0, folder, fallbackFolder);
    Layout();
    Invalidate();
}

bool CWidgetStatique::Parse(CTemplateLine& line) {
    ParseHeader(line);
    while (NextKeyword(line)) {
        if (line.Is("TEXTE")) {
            SetTextStyle(ReadTextValues(line, TextValueList::kFull));
        } else if (line.Is("BITMAPS")) {
            bitmapName = line.Text();
        } else if (line.Is("ICONES")) {
            iconName = line.Text();
        }
    }
    return true;
}

void CWidgetStatique::LoadSprites() {
    bitmap = AddSprite(bitmapName.text, 1);
    icon = AddSprite(iconName.text, 4, false, true);
    Layout();
}

void CWidgetStatique::Layout() {
    CWidgetObjet::Layout();
    ShowOnly({bitmap, icon});
}
