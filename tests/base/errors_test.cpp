#include "base/errors.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/testing.h"
#include "platform/user.h"

namespace {

TEST(Errors, AnErrorCarriesItsMessage) {
    try {
        RaiseError(1, "Script %s:\nErreur de syntaxe ligne #%u...", "x.snr", 12u);
        FAIL() << "returned";
    } catch (const std::domain_error& error) {
        EXPECT_STREQ(error.what(), "Script x.snr:\nErreur de syntaxe ligne #12...");
    }
}

TEST(Errors, AWarningMayBeRaisedAgainAsAnError) {
    const std::string longName(3000, 'n');
    RaiseWarning("%s", longName.c_str());
    try {
        RaiseError(1, "%s!", g_ErrorText.text);
    } catch (const std::domain_error& error) {
        EXPECT_EQ(error.what(), longName + "!");
    }
}

TEST(Errors, BoxesShowTheTextAndReturnTheButton) {
    plat::test::Boxes().clear();
    RaiseWarning("Unable to open %s", "a%d.txt");
    ErrorBox("%d", 7);
    plat::test::Answer(2);
    EXPECT_EQ(WarningBoxW(u"Insert disc %d", 2), 2);

    const auto& boxes = plat::test::Boxes();
    ASSERT_EQ(boxes.size(), 3u);
    EXPECT_EQ(boxes[0].text, u"Unable to open a%d.txt");
    EXPECT_EQ(boxes[0].title, u"Warning");
    EXPECT_EQ(boxes[0].style, MB_OK | MB_ICONWARNING);
    EXPECT_EQ(boxes[1].title, u"Error");
    EXPECT_EQ(boxes[1].style, MB_OK | MB_ICONERROR);
    EXPECT_EQ(boxes[2].text, u"Insert disc 2");
    EXPECT_EQ(boxes[2].style, MB_OKCANCEL | MB_ICONWARNING);
}

TEST(Errors, TheDisplayMakesWayForABox) {
    static int prepared = 0;
    g_MessageBoxHost.prepare = [] { ++prepared; };
    ErrorBoxW(u"text");
    RaiseWarning("text");
    EXPECT_EQ(prepared, 2);
}

}  // namespace
