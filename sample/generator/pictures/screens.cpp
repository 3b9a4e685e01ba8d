// The full pictures: the village at dusk with the game's name in gold over it.
#include "sample/generator/pictures/pictures.h"
#include "sample/generator/village/dressing.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;

CCanvas Village(const Eye& eye) {
    View view = PaintVillage(eye, kWidth, kHeight);
    DressVillage(view, eye);
    return view.picture;
}

void LayCentred(CCanvas& picture, const CCanvas& letters, int x, int y) {
    picture.Lay(letters, x - letters.width / 2, y - letters.height / 2);
}

// As if seen with the eyes half closed.
CCanvas Quiet(const CCanvas& picture) {
    CCanvas quiet = picture.Blurred(5.0f);
    quiet.Paint([](float, float y, Texel& texel) {
        const float grey = 0.30f * texel.colour.x + 0.55f * texel.colour.y + 0.15f * texel.colour.z;
        const CVector3 night = Lerp(texel.colour, CVector3(0.75f, 0.85f, 1.25f) * grey, 0.45f);
        texel.colour = night * Lerp(0.62f, 0.45f, y / kHeight);
    });
    return quiet;
}

Frames Menu(CCanvas picture, int x, int y) {
    LayPanel(picture, x, y, 19, 15);
    return {"fondmenu", {picture}};
}

}  // namespace

std::vector<Frames> PaintBackgrounds() {
    const CCanvas village = Village({{0.0f, 2.4f, 0.0f}});
    CCanvas title = village;
    LayCentred(title, GoldenLetters("brennock", 50.0f), kWidth / 2, 72);

    const CCanvas quiet = Quiet(village);
    CCanvas options = quiet;
    LayPanel(options, 96, 76, 38, 23);
    CCanvas lists = quiet;
    LayPanel(lists, 20, 124, 32, 22);
    LayPanel(lists, 544, 184, 14, 11);  // about the saved game's picture
    return {{"titre", {title}}, {"fond", {quiet}}, {"fondopt", {options}}, {"fondlist", {lists}}};
}

CCanvas PaintCover() {
    CCanvas cover = Village({{0.25f, 1.9f, 0.9f}, 0.0f, 1.25f, -0.19f});
    LayCentred(cover, GoldenLetters("brennock", 70.0f), kWidth / 2, 104);
    return cover;
}

std::vector<Frames> PaintWideMenus(const CCanvas& cover) {
    return {Menu(cover, 248, 204)};
}

std::vector<Frames> PaintNarrowMenus(const CCanvas& cover) {
    CCanvas lists = Quiet(Village({{0.0f, 2.4f, 0.0f}})).Scaled(640, 480);
    LayPanel(lists, 8, 112, 25, 18);
    LayPanel(lists, 408, 160, 14, 11);
    return {Menu(cover.Scaled(640, 480), 168, 160), {"fondlist", {lists}}};
}
