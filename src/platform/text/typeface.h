// The letters of one face in one size: rendered once, then kept.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct FT_FaceRec_;

namespace plat {

struct Glyph {
    bool loaded = false;
    int advance = 0;  // pixels to the next letter's origin
    int left = 0;     // from the origin to the bitmap's first column
    int top = 0;      // from the top of the cell to its first row
    int width = 0;
    int height = 0;
    std::vector<uint8_t> coverage;  // width x height, 0 to kFullCoverage
};

struct TypefaceKey {
    std::string name;  // family, or file of an added font
    int height = 0;    // of the character cell
    bool bold = false;
    bool italic = false;
    bool antialiased = false;
    auto operator<=>(const TypefaceKey&) const = default;
};

// A horizontal bar under or through a text, in pixels from the top of the cell.
struct TextBar {
    int top = 0;
    int thickness = 1;
};

class Typeface {
public:
    // The face that comes nearest to the key. Null only when the machine has no font at all.
    static std::shared_ptr<Typeface> Find(const TypefaceKey& key);
    ~Typeface();
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;

    const Glyph& Get(char16_t character);

    const int height;
    TextBar underline;
    TextBar strikeout;

private:
    using Page = std::array<Glyph, 256>;

    Typeface(FT_FaceRec_* face, const TypefaceKey& key);
    void Render(char16_t character, Glyph& glyph);

    FT_FaceRec_* face;
    bool antialiased;
    bool embolden;
    bool slant;
    int baseline = 0;  // from the top of the cell
    std::array<std::unique_ptr<Page>, 256> pages;
};

// Font files of the program's own, found by their path or by the family they hold. Adding twice needs removing twice.
int AddFontFile(const std::string& hostPath, const std::string& name);  // number of fonts in it, 0 = none
bool RemoveFontFile(const std::string& name);

// How many letters have been rendered since the program started.
int RenderedGlyphs();

}  // namespace plat
