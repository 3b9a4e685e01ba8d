#include "imaging/text_box.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/gdi.h"
#include "platform/testing.h"
#include "support/canvas.h"

namespace {

constexpr int kHeight = 18;

TextDrawParams Params(const char16_t* text) {
    TextDrawParams params;
    params.text = text;
    params.position = {10, 10};
    params.face = "arial";
    params.fontHeight = kHeight;
    params.antialiased = true;
    return params;
}

int WidthOf(const char16_t* text) {
    SIZE size;
    EXPECT_TRUE(CTextDraw(Params(text)).Measure(size));
    return size.cx;
}

class CBox : public CWidgetTextSprite {
public:
    CBox(const char16_t* text, const CRect& rect, uint32_t flags) : CWidgetTextSprite(Params(text)) {
        box = rect;
        format = flags;
    }
};

}  // namespace

TEST(TextDraw, ShadowAndOutlineGrowTheText) {
    const struct {
        bool shadow, outline;
        int border;                    // that Measure adds
        int left, top, right, bottom;  // that the picture grows by
    } cases[] = {{false, false, 0, 0, 0, 0, 0}, {true, true, 1, 0, 0, 1, 1}, {false, true, 2, 1, 1, 1, 1}};
    SIZE plainSize{};
    RECT plain{};
    for (const auto& c : cases) {
        CTextDraw text(Params(u"Élan"));
        text.shadowColor = 0xFFFF0000;
        text.shadow = c.shadow;
        text.outline = c.outline;
        Canvas canvas(100, 40);
        text.Draw(canvas.dc);
        SIZE size;
        text.Measure(size, canvas.dc);
        if (c.border == 0) {
            plainSize = size;
            plain = canvas.Drawn();
        }
        EXPECT_EQ(size.cx, plainSize.cx + c.border);
        EXPECT_EQ(size.cy, plainSize.cy + c.border);
        EXPECT_EQ(canvas.Drawn().left, plain.left - c.left);
        EXPECT_EQ(canvas.Drawn().top, plain.top - c.top);
        EXPECT_EQ(canvas.Drawn().right, plain.right + c.right);
        EXPECT_EQ(canvas.Drawn().bottom, plain.bottom + c.bottom);
    }
}

TEST(TextDraw, AClipRectangleIncludesItsEdges) {
    CTextDraw text(Params(u"MMMM"));
    text.transparent = false;
    text.backColor = 0xFF0000FF;
    text.clip = {12, 11, 20, 15};
    Canvas canvas(100, 40);
    text.Draw(canvas.dc);
    EXPECT_EQ(canvas.Drawn().left, 12);
    EXPECT_EQ(canvas.Drawn().top, 11);
    EXPECT_EQ(canvas.Drawn().right, 21);
    EXPECT_EQ(canvas.Drawn().bottom, 16);
}

TEST(TextDraw, SaysWhenThereIsNoFont) {
    plat::test::FailNext("CreateFontA", 0);
    EXPECT_THROW(CTextDraw{Params(u"a")}, std::domain_error);
}

// One row a case: where in a box of 200 x 100 pixels the first and the last line begin.
TEST(TextBox, PlacesItsLines) {
    const int one = WidthOf(u"one");
    const int two = WidthOf(u"two");
    const struct {
        uint32_t format;
        int firstX, firstY, lastX, lastY;
    } cases[] = {
        {0, 10, 20, 10, 38},
        {DT_CENTER | DT_VCENTER, 10 + (200 - one + 1) / 2, 20 + (100 - 36 + 1) / 2, 10 + (200 - two + 1) / 2,
         20 + (100 - 36 + 1) / 2 + 18},
        {DT_RIGHT | DT_BOTTOM, 210 - one, 84, 210 - two, 102},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.format);
        Canvas box(240, 140);
        CBox(u"one\ntwo", {10, 20, 210, 120}, c.format).Draw(box.dc);
        Canvas lines(240, 140);
        CTextDraw first(Params(u"one"));
        first.x = c.firstX;
        first.y = c.firstY;
        first.Draw(lines.dc);
        CTextDraw last(Params(u"two"));
        last.x = c.lastX;
        last.y = c.lastY;
        last.Draw(lines.dc);
        EXPECT_EQ(box.pixels, lines.pixels);
    }
}

TEST(TextBox, DrawsOnlyWhatItsRectanglesShow) {
    const struct {
        const char16_t* text;
        uint32_t format;
        CRect box, clip;
        int right, bottom;  // behind the last pixel; 0 = nothing drawn
    } cases[] = {
        {u"MMMMMMMM", DT_SINGLELINE, {0, 0, 29, 9}, {}, 30, 10},
        {u"MMMMMMMM", DT_SINGLELINE, {0, 0, 29, 9}, {0, 0, 19, 50}, 20, 10},
        {u"MMMMMMMM", DT_SINGLELINE | DT_NOCLIP, {0, 0, 29, 9}, {0, 0, 39, 50}, 40, 18},
        {u"MMMMMMMM", DT_SINGLELINE, {0, 0, 29, 9}, {50, 0, 60, 50}, 0, 0},
        {u"M\nM\nM", 0, {0, 0, 9, 29}, {}, 10, 30},
        // Only whole lines
        {u"M\nM\nM", DT_EDITCONTROL, {0, 0, 9, 37}, {}, 10, 36},
    };
    for (const auto& c : cases) {
        CBox text(c.text, c.box, c.format);
        text.transparent = false;
        text.backColor = 0xFF0000FF;
        text.clip = c.clip;
        Canvas canvas(200, 80);
        text.Draw(canvas.dc);
        EXPECT_EQ(canvas.Drawn().right, c.right) << "format " << c.format;
        EXPECT_EQ(canvas.Drawn().bottom, c.bottom) << "format " << c.format;
    }
}

TEST(TextBox, TakesItsHeightFromItsLines) {
    const int width = WidthOf(u"one two");
    const struct {
        int top, bottom;
        CRect box;
    } cases[] = {{-1, -1, {5, 0, 5 + width, 36}}, {7, -1, {5, 7, 5 + width, 43}}, {-1, 100, {5, 64, 5 + width, 100}}};
    for (const auto& c : cases) {
        CBox text(u"one two three", {}, DT_WORDBREAK);
        text.SetBox(5, width, nullptr, c.top, c.bottom);
        EXPECT_EQ(text.box, c.box);
        EXPECT_EQ(text.GetLineCount(), 2);
        SIZE size;
        text.GetLineSize(size, 1);
        EXPECT_EQ(size.cx, WidthOf(u"three"));
        text.GetLineSize(size, 2);
        EXPECT_EQ(size.cx, 0);
    }
}

// French subtitles join a word and its question mark so.
TEST(TextBox, OncePlacedShowsNoBreakSignsAsSpaces) {
    CBox text(u"one two#?", {}, DT_WORDBREAK);
    text.SetBox(0, WidthOf(u"one two"));
    SIZE size;
    text.GetLineSize(size, 1);
    EXPECT_EQ(size.cx, WidthOf(u"two ?"));
}

TEST(TextBox, FindsTextWhereItIsShown) {
    CBox text(u"ab ab\nx ab", {10, 20, 200, 100}, DT_WORDBREAK);
    text.Layout();
    const int ab = WidthOf(u"ab");
    const struct {
        const char16_t* needle;
        int start, occurrence;
        int left, top, end;  // end 0 = not found
    } cases[] = {
        {u"ab", 0, 0, 10, 20, 2},
        {u"ab", 0, 1, 10 + WidthOf(u"ab "), 20, 5},
        {u"ab", 5, 0, 10 + WidthOf(u"x "), 38, 4},  // goes on behind the one before
        {u"ab", 0, 2, 10 + WidthOf(u"x "), 38, 4},
        {u"ab", 0, 3, 0, 0, 0},
        {u"", 0, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        CRect rect;
        int end = -1;
        EXPECT_EQ(text.FindText(rect, nullptr, c.needle, end, c.start, c.occurrence), c.end != 0);
        EXPECT_EQ(end, c.end);
        EXPECT_EQ(rect, c.end ? CRect(c.left, c.top, c.left + ab - 1, c.top + kHeight - 1) : CRect());
    }
}

TEST(TextBox, ShowsTheNoBreakCharacterAsASpace) {
    CBox text(u"one a#b", {0, 0, WidthOf(u"one a b") - 2, 50}, DT_WORDBREAK);
    text.Layout(nullptr, true);
    ASSERT_EQ(text.lines.size(), 2u);
    EXPECT_TRUE(text.lines[1] == u"a b");
    EXPECT_TRUE(text.text == u"one a b");
}
