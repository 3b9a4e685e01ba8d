#include "game/quest/subtitles.h"

#include "adventure/aengine.h"
#include "framework/display.h"
#include "imaging/text_box.h"
#include "platform/gdi.h"
#include "screens/screen_interface.h"
#include "shell/settings.h"
#include "world/eng.h"

namespace {

struct Layout {
    int32_t left, width;
    int32_t bottom, bottomOverBar;
};

constexpr Layout kNarrowLayout = {214, 406, 460, 362};
constexpr Layout kWideLayout = {226, 542, 574, 456};

constexpr int32_t kPlate = 0;
constexpr int32_t kPlateMargin = 8;
constexpr int32_t kPlateLevel = 128;

constexpr int32_t kPauseText = 301;
constexpr int32_t kPauseFontSize = 66;
constexpr uint32_t kPauseColour = 0xFFC8C800;

void DrawOnScreen(CTextDraw& text) {
    const HDC dc = ScreenGetDC();
    text.Draw(dc);
    ScreenReleaseDC(dc);
}

}  // namespace

CSubtitles::CSubtitles() = default;
CSubtitles::~CSubtitles() = default;

void CSubtitles::Update(const CAEngine& engine, bool barShows) {
    CWStr text;
    uint32_t colour = 0;
    if (!engine.GetSubtitle(text, colour)) {
        sprite.reset();
        return;
    }
    const Layout& layout = g_ScreenWidth == 640 ? kNarrowLayout : kWideLayout;
    const int32_t bottom = barShows ? layout.bottomOverBar : layout.bottom;
    if (!sprite || text != shownText || bottom != shownBottom) {
        shownText = text;
        shownBottom = bottom;
        const FontSetting& font = g_Settings.subtitlesFont;
        sprite = std::make_unique<CWidgetTextSprite>(
            TextDrawParams{.text = text.text, .face = font.name.text, .fontHeight = font.size800});
        sprite->outline = true;
        sprite->format = DT_CENTER | DT_WORDBREAK;
        sprite->SetBox(layout.left, layout.width, nullptr, -1, bottom);
    }
    const CRect& box = sprite->box;
    engine.World().AddScreenPlate(
        kPlate, {box.left - kPlateMargin, box.top - kPlateMargin, box.right + kPlateMargin, box.bottom + kPlateMargin},
        kPlateLevel);
    sprite->textColor = colour;
}

void CSubtitles::Draw(CEng& world) const {
    world.RemoveScreenPlate(kPlate);
    if (sprite) {
        DrawOnScreen(*sprite);
    }
}

void DrawPauseText() {
    const CWStr word = GetCatalogText(kPauseText);
    CTextDraw text(
        {.text = word.text, .face = g_Settings.subtitlesFont.name.text, .fontHeight = kPauseFontSize, .bold = true});
    text.textColor = kPauseColour;
    text.outline = true;
    SIZE size = {0, 0};
    text.Measure(size);
    text.x = (g_ScreenWidth - size.cx) / 2;
    text.y = (g_ScreenHeight - size.cy) / 2;
    DrawOnScreen(text);
}
