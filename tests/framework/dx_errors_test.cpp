#include "framework/dx_errors.h"

#include <gtest/gtest.h>

#include "base/orvex.h"
#include "platform/directx_errors.h"

TEST(DirectXErrors, NameTheErrorAndThePlace) {
    const struct {
        void (*raise)(const char* context, HRESULT code);
        HRESULT code;
        const char* text;
    } cases[] = {
        {RaiseDirectDrawError, DDERR_SURFACEBUSY, "Direct Draw (DDERR_SURFACEBUSY) : here\n"},
        {RaiseDirectDrawError, D3DERR_NOVIEWPORTS, "Direct Draw (D3DERR_NOVIEWPORTS) : here\n"},
        {RaiseDirectDrawError, 65536, ""},
        {RaiseDirectInputError, DIERR_INPUTLOST, "Direct Input (DIERR_INPUTLOST) : here\n"},
        {RaiseDirectInputError, static_cast<HRESULT>(0x80070005), "Direct Input (DIERR_HANDLEEXISTS) : here\n"},
    };
    for (const auto& c : cases) {
        try {
            c.raise("here", c.code);
            FAIL();
        } catch (const Orvex::CDirectXException& error) {
            EXPECT_STREQ(error.what(), c.text);
            EXPECT_EQ(error.code, c.code);
        }
    }
}
