// Everything of the 2D layer in one window: a picture, a sprite under the mouse, texts, and a fade once Escape is hit.
// Under a script it also checks what the player sees, and ends with code 1 when that is wrong.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>

#include "framework/app.h"
#include "framework/display.h"
#include "framework/input.h"
#include "framework/scheduler.h"
#include "imaging/blit.h"
#include "imaging/picture_file.h"
#include "imaging/screen_fader.h"
#include "imaging/sprite.h"
#include "imaging/text_box.h"
#include "imaging/tga.h"
#include "platform/gdi.h"
#include "platform/testing.h"
#include "sample/writers/spr_writer.h"
#include "tests/support/program.h"

namespace {

constexpr int kWidth = 640;
constexpr int kHeight = 480;
constexpr int kBallRadius = 20;
constexpr uint32_t kBallColour = 0xE02020;
constexpr uint32_t kMagenta = 0xFF00FF;
constexpr CRect kCaption(120, 400, 519, 439);

uint32_t Mix(uint32_t from, uint32_t to, double part) {
    uint32_t mixed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int a = from >> shift & 0xFF;
        const int b = to >> shift & 0xFF;
        mixed |= static_cast<uint32_t>(std::lround(a + (b - a) * part)) << shift;
    }
    return mixed;
}

// An evening: the sky, the sun and two ranges of hills.
uint32_t PictureColour(int x, int y) {
    const double farHills = 300 + 25 * std::sin(x / 70.0) + 10 * std::sin(x / 23.0);
    const double nearHills = 370 + 30 * std::sin(x / 110.0 + 2);
    if (y > nearHills) {
        return Mix(0x1E3A24, 0x0C1810, (y - nearHills) / 140);
    }
    if (y > farHills) {
        return Mix(0x4A5A78, 0x34445C, (y - farHills) / 120);
    }
    return std::hypot(x - 480, y - 190) < 36 ? 0xFFF0C0 : Mix(0x203C78, 0xF0A868, y / 330.0);
}

void WritePicture(const std::filesystem::path& file) {
    CImage picture;
    picture.Create(kWidth, kHeight, CPixelFormat().SetFromCode(kFormatA8R8G8B8));
    picture.LockAccess(kImageWrite, 0);
    for (int y = 0; y < kHeight; ++y) {
        for (int x = 0; x < kWidth; ++x) {
            picture.RowAs<uint32_t>(y)[x] = 0xFF000000 | PictureColour(x, y);
        }
    }
    picture.UnlockAccess();
    std::ofstream stream(file, std::ios::binary);
    WriteTga(stream, picture);
}

// A ball with a soft edge, its middle at the sprite's position.
void WriteBall(const std::filesystem::path& file) {
    SprFrame ball{2 * kBallRadius + 1, 2 * kBallRadius + 1, {}, -kBallRadius, -kBallRadius};
    for (int y = -kBallRadius; y <= kBallRadius; ++y) {
        for (int x = -kBallRadius; x <= kBallRadius; ++x) {
            const double coverage = std::clamp(kBallRadius - std::hypot(x, y), 0.0, 1.0);
            ball.argb.push_back(static_cast<uint32_t>(std::lround(coverage * 255)) << 24 | kBallColour);
        }
    }
    std::ofstream(file, std::ios::binary) << WriteSpr({ball});
}

std::unique_ptr<CWidgetTextSprite> MakeText(const char16_t* text, int height, uint32_t colour, const CRect& box) {
    TextDrawParams params;
    params.text = text;
    params.face = "arial";
    params.fontHeight = height;
    params.antialiased = true;
    auto made = std::make_unique<CWidgetTextSprite>(params);
    made->textColor = colour;
    made->shadow = true;
    made->format = DT_CENTER | DT_WORDBREAK;
    made->SetBox(box.left, box.right - box.left, nullptr, box.top);
    return made;
}

// Compares a few places of the screen with what they have to be.
class Checks {
public:
    bool failed = false;

    void Frame(const CSprite& ball) {
        const plat::test::Picture shown = plat::test::Shown();
        const auto at = [&](int x, int y) { return shown.rgb[static_cast<size_t>(y) * shown.w + x]; };
        Expect(shown.w == kWidth && shown.h == kHeight, "the size of the screen");
        Expect(IsNear(at(20, 20), PictureColour(20, 20)), "the sky");
        Expect(IsNear(at(480, 190), PictureColour(480, 190)), "the sun");
        Expect(IsNear(at(ball.x, ball.y), kBallColour), "the ball under the mouse");
        const bool isOverText = ball.y < 200;
        for (int i = -kBallRadius; i <= kBallRadius && !isOverText; ++i) {
            const int beyond = kBallRadius + 1;
            Expect(IsNear(at(ball.x + i, ball.y - beyond), PictureColour(ball.x + i, ball.y - beyond)) &&
                       IsNear(at(ball.x + beyond, ball.y + i), PictureColour(ball.x + beyond, ball.y + i)),
                   "the picture around the ball");
        }
        int letters = 0;
        for (int y = kCaption.top; y <= kCaption.bottom; ++y) {
            for (int x = kCaption.left; x <= kCaption.right; ++x) {
                const int red = at(x, y) >> 16, green = at(x, y) >> 8 & 0xFF, blue = at(x, y) & 0xFF;
                letters += green > 200;
                Expect(std::min(red, blue) < green + 40, "a caption without pink edges");
            }
        }
        Expect(letters > 200, "the caption's letters");
    }

    void Black() {
        const plat::test::Picture shown = plat::test::Shown();
        Expect(std::all_of(shown.rgb.begin(), shown.rgb.end(), [](uint32_t rgb) { return rgb == 0; }), "the dark end");
    }

private:
    // The screen has 5 or 6 bits a channel.
    static bool IsNear(uint32_t a, uint32_t b) {
        for (int shift = 0; shift < 24; shift += 8) {
            if (std::abs(static_cast<int>(a >> shift & 0xFF) - static_cast<int>(b >> shift & 0xFF)) > 8) {
                return false;
            }
        }
        return true;
    }

    void Expect(bool isRight, const char* what) {
        if (!isRight) {
            std::fprintf(stderr, "wrong: %s\n", what);
            failed = true;
        }
    }
};

class Show {
public:
    explicit Show(const std::string& folder) : sprites((folder + "/").c_str(), g_ScreenPixelFormat) {
        WritePicture(folder + "/evening.tga");
        WriteBall(folder + "/ball.spr");
        LoadPictureAs((folder + "/evening.tga").c_str(), g_ScreenPixelFormat, picture);
        ball = sprites.CreateSprite("ball", 1);
        ball->noPosition = false;

        paragraph = MakeText(
            u"Résolution inconnue ! Déjà le soleil se couche derrière les collines : où la forêt commence, "
            u"le chemin s'arrête.",
            22, 0xFFFFFFFF, CRect(160, 60, 480, 0));

        // As the game's interface draws: on a surface of its own, whose key colour is see-through.
        caption.Initialize(kCaption.right - kCaption.left + 1, kCaption.bottom - kCaption.top + 1, g_ScreenPixelFormat,
                           kSurfaceSystemMemory);
        caption.Clear(CColor(kMagenta));
        const HDC dc = caption.GetDC();
        MakeText(u"Échap : quitter", 28, 0xFFFFF0A0, CRect(0, 4, caption.width - 1, 0))->Draw(dc);
        caption.ReleaseDC(dc);

        fader.BuildTables(g_ScreenPixelFormat.GetCode() == kFormatR5G6B5);
        task.onTick = [this](CTask&) { Frame(); };
        task.Start();
    }

    void FadeOut() {
        if (!fading) {
            fading = true;
            lastPicture.Create(kWidth, kHeight, g_ScreenPixelFormat);
            CopyImage(lastPicture, g_BackBuffer);
            fader.StartFadeOut(700, false, 0);
        }
    }

    Checks checks;

private:
    void Frame() {
        if (!g_Screen.IsReady()) {
            return;
        }
        if (fading) {
            const bool goesOn = fader.Step(g_BackBuffer, lastPicture, nullptr);
            g_Screen.Flip();
            if (!goesOn) {
                checks.Black();
                CApplication().AppExit(checks.failed ? 1 : 0);
            }
            return;
        }
        CopyImage(g_BackBuffer, picture);
        BlitTransparent16(g_BackBuffer, kCaption, caption, caption.Bounds(), kMagenta);
        const HDC dc = ScreenGetDC();
        paragraph->Draw(dc);
        ScreenReleaseDC(dc);
        ball->x = g_MouseX;
        ball->y = g_MouseY;
        g_BackBuffer.LockAccess(kImageRead | kImageWrite, 0);
        sprites.DrawAll(g_BackBuffer);
        g_BackBuffer.UnlockAccess();
        g_Screen.Flip();
        if (IsScripted() && g_MouseX > kBallRadius && g_MouseY > kBallRadius) {
            checks.Frame(*ball);
        }
    }

    CTask task;
    CImage picture;
    CImage lastPicture;
    CSpriteManager sprites;
    CSprite* ball;
    std::unique_ptr<CWidgetTextSprite> paragraph;
    CDirectDrawSurface caption;
    CScreenFader fader;
    bool fading = false;
};

std::unique_ptr<Show> g_Show;

void Start(CApplication& app) {
    const std::string folder = MakeProgramFolder("show").string();
    const bool fullscreen = g_ArgCount > 1;  // any argument
    if (!ListDisplayDrivers() || !OpenDisplay("display", kWidth, kHeight, fullscreen, "Show", kDisplaySoftware)) {
        app.AppExit(1);
    }
    g_Show = std::make_unique<Show>(folder);
    g_OnKeyDown = [] {
        if (g_KeyIndexTable[g_LastKey] == Key::escape) {
            g_Show->FadeOut();
        }
    };
}

const bool g_Registered = [] {
    SetAppStartCallback(Start);
    SetAppExitCallback([](CApplication&) { g_Show.reset(); });
    SetAppErrorCallback(PrintErrorAndEnd);
    return true;
}();

}  // namespace
