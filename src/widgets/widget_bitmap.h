// One picture that fills its rectangle: a save's thumbnail, or a file of raw pixels. Magenta is see-through.
#pragma once

#include "framework/surface.h"
#include "widgets/widget_objet.h"

class CWidgetBitmap : public CWidgetObjet {
public:
    explicit CWidgetBitmap(CSndBank* soundBank) : CWidgetObjet(soundBank) {}

    void SetImage(CImageBase& source);  // copies it, scaled to the widget
    void ClearImage();
    bool HasImage() const { return hasImage; }

    void DrawExtra(CImageBase* target, HDC dc, DrawPass pass) override;
    bool Parse(CTemplateLine& line) override;
    void LoadSprites() override;

private:
    void LoadRaw();
    void CopyImage(CImageBase& source);

    CStr imageName;  // of a file, without ".raw"
    CDirectDrawSurface image;
    bool hasImage = false;
};
