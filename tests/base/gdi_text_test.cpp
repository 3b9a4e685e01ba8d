#include "base/gdi_text.h"

#include <gtest/gtest.h>

#include "platform/gdi.h"
#include "platform/testing.h"
#include "support/canvas.h"

TEST(GdiText, AMissingFontFileWarnsUnlessQuiet) {
    for (const bool quiet : {true, false}) {
        const HFONT font = LoadFont("none.ttf", 18, true, false, false, false, false, true, quiet);
        EXPECT_TRUE(font);
        UnloadFont(font, "none.ttf", true);
        ASSERT_EQ(plat::test::Boxes().size(), quiet ? 0u : 1u);
    }
    EXPECT_EQ(plat::test::Boxes().back().text, u"Unable to load font 'none.ttf 18'...");
}

TEST(GdiText, DrawsInTheColoursGiven) {
    Canvas canvas(60, 30);
    SetTextColorARGB(canvas.dc, 0xFF102030);
    EXPECT_EQ(SetTextColor(canvas.dc, 0), 0x302010u);
    SetBkColorARGB(canvas.dc, 0xFF0000FF);
    SetBkTransparent(canvas.dc, false);
    EXPECT_TRUE(DrawStringClipped(canvas.dc, 0, 0, {3, 4, 5, 6}, "    "));
    EXPECT_EQ(canvas.At(3, 4), 0x001F);
    EXPECT_EQ(canvas.Drawn().right, 6);
    EXPECT_EQ(canvas.Drawn().bottom, 7);

    EXPECT_TRUE(DrawTextInRect(canvas.dc, "    ", {0, 0, 59, 29}, {10, 10, 12, 12}, DT_SINGLELINE));
    EXPECT_EQ(canvas.Drawn().right, 13);
    EXPECT_TRUE(DrawString(canvas.dc, 40, 0, "    "));  // the clip rectangle is gone
    EXPECT_GT(canvas.Drawn().right, 50);
}
