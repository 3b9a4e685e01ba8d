#include "platform/gdi.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/testing.h"
#include "platform/text/typeface.h"
#include "support/canvas.h"

namespace {

struct Style {
    const char* face = "arial";
    int height = 18;
    int weight = FW_NORMAL;
    bool underline = false;
    DWORD quality = ANTIALIASED_QUALITY;
};

HFONT MakeFont(const Style& style = {}) {
    return CreateFontA(style.height, 0, 0, 0, style.weight, 0, style.underline, 0, DEFAULT_CHARSET, 0, 0, style.quality,
                       2, style.face);
}

// The context keeps the font until it lets go of it.
void UseFont(HDC dc, const Style& style = {}) {
    const HFONT font = MakeFont(style);
    SelectObject(dc, font);
    DeleteObject(font);
}

void Write(HDC dc, int x, int y, const std::u16string& text) {
    EXPECT_TRUE(TextOutW(dc, x, y, text.data(), static_cast<int>(text.size())));
}

SIZE Extent(HDC dc, const std::u16string& text) {
    SIZE size;
    EXPECT_TRUE(GetTextExtentPoint32W(dc, text.data(), static_cast<int>(text.size()), &size));
    return size;
}

}  // namespace

TEST(Gdi, ExtentsAgreeWithWhatIsDrawn) {
    const Style styles[] = {
        {}, {.quality = NONANTIALIASED_QUALITY}, {.height = 66, .weight = FW_BOLD}, {.underline = true}};
    for (const Style& style : styles) {
        SCOPED_TRACE(testing::Message() << style.face << " " << style.height << " quality " << style.quality);
        Canvas canvas(800, 100);
        UseFont(canvas.dc, style);
        // Letters that fill their cell to both sides: the drawn width is the extent but for the side bearings.
        const std::u16string text = u"HÉllo wÖrld, pgjH";
        const SIZE size = Extent(canvas.dc, text);
        EXPECT_EQ(size.cy, style.height);
        EXPECT_EQ(Extent(canvas.dc, u"").cy, style.height);

        Write(canvas.dc, 20, 10, text);
        const RECT drawn = canvas.Drawn();
        const int bearing = 1 + style.height / 8;
        EXPECT_GE(drawn.left, 20);
        EXPECT_LE(drawn.left, 20 + bearing);
        EXPECT_LE(drawn.right, 20 + size.cx);
        EXPECT_GE(drawn.right, 20 + size.cx - bearing);
        EXPECT_GE(drawn.top, 10);
        EXPECT_LE(drawn.bottom, 10 + size.cy);
    }
}

TEST(Gdi, DrawingALineAgainRendersNoLetter) {
    Canvas canvas(400, 40);
    UseFont(canvas.dc);
    Write(canvas.dc, 0, 0, u"Nouvelle partie");
    const int rendered = plat::RenderedGlyphs();
    EXPECT_GT(rendered, 0);
    // Another font object of the same face and size shares the letters.
    UseFont(canvas.dc);
    Write(canvas.dc, 5, 10, u"Nouvelle partie");
    Extent(canvas.dc, u"partie Nouvelle");
    EXPECT_EQ(plat::RenderedGlyphs(), rendered);
}

TEST(Gdi, LettersLeaveNoFringesOnTheKeyColour) {
    Canvas keyed(200, 40, Canvas::kMagenta);
    Canvas plain(200, 40, 0);
    int greys = 0;
    for (Canvas* canvas : {&keyed, &plain}) {
        UseFont(canvas->dc);
        Write(canvas->dc, 2, 2, u"Résolution");
    }
    for (size_t i = 0; i < keyed.pixels.size(); ++i) {
        EXPECT_TRUE(keyed.pixels[i] == Canvas::kMagenta || keyed.pixels[i] == 0xFFFF);
        greys += plain.pixels[i] != 0 && plain.pixels[i] != 0xFFFF;
    }
    EXPECT_GT(greys, 0);
}

TEST(Gdi, EightBitTextIsTheSameTextInTheCodePage) {
    Canvas narrow(200, 40);
    Canvas wide(200, 40);
    UseFont(narrow.dc);
    UseFont(wide.dc);
    TextOutA(narrow.dc, 0, 0, "\xE9t\xE9 \x80", 5);  // 0x80 is the euro sign there
    Write(wide.dc, 0, 0, u"été €");
    EXPECT_EQ(narrow.pixels, wide.pixels);
}

TEST(Gdi, NothingIsDrawnOutsideTheClipRectangles) {
    Canvas canvas(60, 30);
    UseFont(canvas.dc, {.height = 40});
    SetBkMode(canvas.dc, OPAQUE);
    SetBkColor(canvas.dc, 0x0000FF);
    const HRGN region = CreateRectRgn(10, 0, 50, 20);
    SelectClipRgn(canvas.dc, region);
    DeleteObject(region);
    const RECT clip = {5, 5, 40, 100};
    ExtTextOutW(canvas.dc, -20, -5, ETO_CLIPPED, &clip, u"MMMMMM", 6, nullptr);
    const RECT drawn = canvas.Drawn();
    EXPECT_EQ(drawn.left, 10);
    EXPECT_EQ(drawn.top, 5);
    EXPECT_EQ(drawn.right, 40);
    EXPECT_EQ(drawn.bottom, 20);

    SelectClipRgn(canvas.dc, nullptr);
    TextOutW(canvas.dc, 50, 25, u"M", 1);  // over the lower right corner of the surface
    EXPECT_EQ(canvas.Drawn().right, 60);
}

TEST(Gdi, AFontDeletedWhileSelectedStaysUsable) {
    Canvas canvas(100, 40);
    const HFONT font = MakeFont();
    const HGDIOBJ old = SelectObject(canvas.dc, font);
    EXPECT_TRUE(DeleteObject(font));
    Write(canvas.dc, 0, 0, u"abc");
    EXPECT_EQ(SelectObject(canvas.dc, old), font);
}

TEST(Gdi, FormattedTextIsWrappedAndPlaced) {
    Canvas canvas(200, 100);
    UseFont(canvas.dc);
    const std::string text = "one two three four";
    const int width = Extent(canvas.dc, u"one two thr").cx;
    RECT rect = {0, 0, width, 100};
    EXPECT_EQ(DrawTextA(canvas.dc, text.c_str(), -1, &rect, DT_WORDBREAK), 2 * 18);
    EXPECT_LE(canvas.Drawn().right, width);

    Canvas corner(200, 100);
    UseFont(corner.dc);
    rect = {0, 0, 200, 100};
    EXPECT_EQ(DrawTextA(corner.dc, "x", 1, &rect, DT_SINGLELINE | DT_RIGHT | DT_BOTTOM), 18);
    EXPECT_GE(corner.Drawn().left, 180);
    EXPECT_GE(corner.Drawn().top, 82);
}

TEST(Gdi, AMissingFontFileAddsNothingAndAnUnknownFaceHasASubstitute) {
    EXPECT_EQ(AddFontResourceA("/no/such/font.ttf"), 0);
    EXPECT_FALSE(RemoveFontResourceA("/no/such/font.ttf"));
    plat::test::FailNext("CreateFontA", 0);
    EXPECT_EQ(MakeFont(), nullptr);
    EXPECT_TRUE(DeleteObject(MakeFont({.face = "no such face"})));  // a substitute
}
