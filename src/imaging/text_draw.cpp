#include "imaging/text_draw.h"

#include <stdexcept>

#include "base/gdi_text.h"

CTextDraw::CTextDraw(const TextDrawParams& params)
    : CNode(params.id, 0),
      font(LoadFont(params.face, params.fontHeight, params.fontResource, params.bold, params.italic, params.underline,
                    params.strikeout, params.antialiased, params.quiet)),
      face(params.face),
      text(params.text),
      fontResource(params.fontResource),
      fontHeight(params.fontHeight),
      x(params.position.x),
      y(params.position.y) {
    if (!font) {
        throw std::domain_error("CTextDraw::CTextDraw(): error creating font...");
    }
}

CTextDraw::~CTextDraw() {
    UnloadFont(font, face.text, fontResource);
}

bool CTextDraw::HasClip() const {
    return clip != CRect();
}

void CTextDraw::SelectInto(HDC dc) const {
    SelectGdiObject(dc, font);
    SetBkColorARGB(dc, backColor);
    SetBkTransparent(dc, transparent);
}

void CTextDraw::Draw(HDC dc) {
    SelectInto(dc);
    const auto drawAt = [&](int left, int top) {
        if (HasClip()) {
            wide ? DrawStringClippedW(dc, left, top, clip, text.text)
                 : DrawStringClipped(dc, left, top, clip, text8.text);
        } else {
            wide ? DrawStringW(dc, left, top, text.text) : DrawString(dc, left, top, text8.text);
        }
    };
    if (shadow) {
        SetTextColorARGB(dc, shadowColor);
        drawAt(x + 1, y);
        drawAt(x + 1, y + 1);
    } else if (outline) {
        SetTextColorARGB(dc, shadowColor);
        for (int i = -1; i <= 1; ++i) {
            for (int j = -1; j <= 1; ++j) {
                drawAt(x + i, y + j);
            }
        }
    }
    SetTextColorARGB(dc, textColor);
    drawAt(x, y);
}

bool CTextDraw::Measure(SIZE& size, HDC dc) const {
    const CMeasuringDC measuring(dc, font);
    const bool measured =
        wide ? GetTextExtentW(measuring.dc, text.text, size) : GetTextExtent(measuring.dc, text8.text, size);
    const int border = shadow ? 1 : outline ? 2 : 0;
    size.cx += border;
    size.cy += border;
    return measured;
}

CMeasuringDC::CMeasuringDC(HDC given, HFONT font) : dc(given ? given : CreateDisplayIC()), temporary(!given) {
    SelectGdiObject(dc, font);
}

CMeasuringDC::~CMeasuringDC() {
    if (temporary) {
        DeleteDeviceContext(dc);
    }
}
