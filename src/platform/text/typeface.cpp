#include "platform/text/typeface.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_DRIVER_H
#include FT_FREETYPE_H
#include FT_MODULE_H
#include FT_SYNTHESIS_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <cmath>
#include <map>

#include "platform/ascii.h"
#include "platform/blend16.h"

namespace plat {
namespace {

struct FontFile {
    std::string path;
    std::string name;
    std::vector<std::string> families;  // one for each font in the file
    int uses = 1;
};

struct FontFace {
    std::string path;
    int index = 0;
};

struct Library {
    FT_Library freetype = nullptr;
    std::map<TypefaceKey, std::shared_ptr<Typeface>> faces;
    std::vector<FontFile> files;
    int rendered = 0;

    Library() {
        FT_Init_FreeType(&freetype);
        // Hints that also move stems onto whole columns: small letters stay sharp, and none falls apart over the key
        // colour. The library's default leaves stems between columns.
        FT_UInt version = TT_INTERPRETER_VERSION_35;
        FT_Property_Set(freetype, "truetype", "interpreter-version", &version);
    }
};

Library& Fonts() {
    static Library& library = *new Library;
    return library;
}

FontFace FindAdded(const std::string& name) {
    for (const FontFile& file : Fonts().files) {
        if (EqualNoCase(file.name, name)) {
            return {file.path, 0};
        }
        for (size_t i = 0; i < file.families.size(); ++i) {
            if (EqualNoCase(file.families[i], name)) {
                return {file.path, static_cast<int>(i)};
            }
        }
    }
    return {};
}

FontFace FindInstalled(const TypefaceKey& key) {
    FcPattern* wanted = FcPatternCreate();
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(key.name.c_str()));
    FcPatternAddInteger(wanted, FC_WEIGHT, key.bold ? FC_WEIGHT_BOLD : FC_WEIGHT_NORMAL);
    FcPatternAddInteger(wanted, FC_SLANT, key.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);

    FontFace found;
    FcResult result = FcResultNoMatch;
    if (FcPattern* match = FcFontMatch(nullptr, wanted, &result)) {
        FcChar8* path = nullptr;
        if (FcPatternGetString(match, FC_FILE, 0, &path) == FcResultMatch) {
            found.path = reinterpret_cast<const char*>(path);
            FcPatternGetInteger(match, FC_INDEX, 0, &found.index);
        }
        FcPatternDestroy(match);
    }
    FcPatternDestroy(wanted);
    return found;
}

int Scaled(FT_Long units, int pixelsPerEm, FT_UShort unitsPerEm) {
    return static_cast<int>(std::lround(static_cast<double>(units) * pixelsPerEm / unitsPerEm));
}

}  // namespace

std::shared_ptr<Typeface> Typeface::Find(const TypefaceKey& key) {
    Library& fonts = Fonts();
    const auto known = fonts.faces.find(key);
    if (known != fonts.faces.end()) {
        return known->second;
    }
    FontFace found = FindAdded(key.name);
    if (found.path.empty()) {
        found = FindInstalled(key);
    }
    FT_Face face = nullptr;
    if (found.path.empty() || FT_New_Face(fonts.freetype, found.path.c_str(), found.index, &face) != 0) {
        return nullptr;
    }
    return fonts.faces[key] = std::shared_ptr<Typeface>(new Typeface(face, key));
}

Typeface::Typeface(FT_Face face, const TypefaceKey& key)
    : height(key.height),
      face(face),
      antialiased(key.antialiased),
      embolden(key.bold && !(face->style_flags & FT_STYLE_FLAG_BOLD)),
      slant(key.italic && !(face->style_flags & FT_STYLE_FLAG_ITALIC)) {
    // The cell is the font's own ascent and descent; the em is what remains of the height for it.
    FT_Long ascent = face->ascender;
    FT_Long descent = -face->descender;
    const auto* os2 = static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    if (os2 && os2->usWinAscent + os2->usWinDescent > 0) {
        ascent = os2->usWinAscent;
        descent = os2->usWinDescent;
    }
    const FT_UShort unitsPerEm = std::max<FT_UShort>(face->units_per_EM, 1);
    const double cell = std::max<double>(ascent + descent, 1);
    const int pixelsPerEm = std::max(1, static_cast<int>(std::lround(1.0 * height * unitsPerEm / cell)));
    FT_Set_Pixel_Sizes(face, 0, pixelsPerEm);
    // A pixel that rounding leaves over goes to the top, where the accents of capitals need it.
    baseline = std::max(Scaled(ascent, pixelsPerEm, unitsPerEm), height - Scaled(descent, pixelsPerEm, unitsPerEm));

    const int thickness = std::max(1, Scaled(face->underline_thickness, pixelsPerEm, unitsPerEm));
    underline = {std::min(baseline - Scaled(face->underline_position, pixelsPerEm, unitsPerEm), height - thickness),
                 thickness};
    const FT_Long middle = os2 ? os2->yStrikeoutPosition : ascent / 3;
    strikeout = {baseline - Scaled(middle, pixelsPerEm, unitsPerEm), thickness};
}

Typeface::~Typeface() {
    FT_Done_Face(face);
}

const Glyph& Typeface::Get(char16_t character) {
    std::unique_ptr<Page>& page = pages[character >> 8];
    if (!page) {
        page = std::make_unique<Page>();
    }
    Glyph& glyph = (*page)[character & 0xFF];
    if (!glyph.loaded) {
        Render(character, glyph);
    }
    return glyph;
}

void Typeface::Render(char16_t character, Glyph& glyph) {
    ++Fonts().rendered;
    glyph.loaded = true;
    // One set of flags for measuring and drawing, or the two disagree by some pixels a word.
    const FT_Int32 target = antialiased ? FT_LOAD_TARGET_NORMAL : FT_LOAD_TARGET_MONO;
    if (FT_Load_Char(face, character, target | FT_LOAD_NO_BITMAP) != 0) {
        return;
    }
    FT_GlyphSlot slot = face->glyph;
    if (embolden) {
        FT_GlyphSlot_Embolden(slot);
    }
    if (slant) {
        FT_GlyphSlot_Oblique(slot);
    }
    glyph.advance = static_cast<int>((slot->advance.x + 32) >> 6);
    if (FT_Render_Glyph(slot, antialiased ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO) != 0) {
        return;
    }
    const FT_Bitmap& bitmap = slot->bitmap;
    glyph.left = slot->bitmap_left;
    glyph.top = baseline - slot->bitmap_top;
    glyph.width = static_cast<int>(bitmap.width);
    glyph.height = static_cast<int>(bitmap.rows);
    glyph.coverage.resize(size_t{bitmap.width} * bitmap.rows);
    uint8_t* to = glyph.coverage.data();
    for (unsigned row = 0; row < bitmap.rows; ++row) {
        const uint8_t* from = bitmap.buffer + static_cast<ptrdiff_t>(row) * bitmap.pitch;
        for (unsigned x = 0; x < bitmap.width; ++x) {
            *to++ = antialiased ? CoverageOf(from[x]) : (from[x >> 3] >> (7 - (x & 7)) & 1) * kFullCoverage;
        }
    }
}

int AddFontFile(const std::string& hostPath, const std::string& name) {
    Library& fonts = Fonts();
    for (FontFile& file : fonts.files) {
        if (EqualNoCase(file.name, name)) {
            ++file.uses;
            return static_cast<int>(file.families.size());
        }
    }
    FontFile added{hostPath, name, {}};
    FT_Face face = nullptr;
    for (FT_Long i = 0, count = 1; i < count && FT_New_Face(fonts.freetype, hostPath.c_str(), i, &face) == 0; ++i) {
        count = face->num_faces;
        added.families.emplace_back(face->family_name ? face->family_name : "");
        FT_Done_Face(face);
    }
    if (added.families.empty()) {
        return 0;
    }
    fonts.files.push_back(std::move(added));
    fonts.faces.clear();  // a name may mean another face now; fonts in use keep theirs
    return static_cast<int>(fonts.files.back().families.size());
}

bool RemoveFontFile(const std::string& name) {
    Library& fonts = Fonts();
    const auto file = std::ranges::find_if(fonts.files, [&](const FontFile& f) { return EqualNoCase(f.name, name); });
    if (file == fonts.files.end()) {
        return false;
    }
    if (--file->uses == 0) {
        fonts.files.erase(file);
        fonts.faces.clear();
    }
    return true;
}

int RenderedGlyphs() {
    return Fonts().rendered;
}

}  // namespace plat
