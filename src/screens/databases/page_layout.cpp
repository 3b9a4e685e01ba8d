#include "screens/databases/page_layout.h"

#include <algorithm>

#include "screens/databases/fiche.h"
#include "widgets/template_reader.h"

namespace {

constexpr bool kAfterLabel = true;
constexpr uint32_t kMaxPixels = 10000;
constexpr uint32_t kMaxFontPercent = 2000;

int32_t ReadAtMost(CTemplateReader& reader, uint32_t most) {
    return static_cast<int32_t>(std::min(static_cast<uint32_t>(reader.ReadInt(kAfterLabel)), most));
}

uint32_t ReadColour(CTemplateReader& reader) {
    uint32_t colour = 0xFF;
    for (int channel = 0; channel < 3; ++channel) {
        colour = colour << 8 | static_cast<uint32_t>(ReadAtMost(reader, 255));
    }
    return colour;
}

CRect ReadRect(CTemplateReader& reader) {
    const int32_t left = ReadAtMost(reader, kMaxPixels);
    const int32_t top = ReadAtMost(reader, kMaxPixels);
    const int32_t width = ReadAtMost(reader, kMaxPixels);
    const int32_t height = ReadAtMost(reader, kMaxPixels);
    return {left, top, left + width - 1, top + height - 1};
}

TextAlignment ReadAlignment(CTemplateReader& reader) {
    constexpr TextAlignment kAlignments[3][3] = {{kAlignLeft, kAlignMiddleLeft, kAlignBottomLeft},
                                                 {kAlignCentre, kAlignMiddleCentre, kAlignBottomCentre},
                                                 {kAlignRight, kAlignMiddleRight, kAlignBottomRight}};
    const auto readPlace = [&](const char* first, const char* last) {
        const CStr word = reader.ReadString(kAfterLabel);
        return word == first ? 0 : word == last ? 2 : 1;
    };
    const int across = readPlace("Gauche", "Droite");
    return kAlignments[across][readPlace("Haut", "Bas")];
}

CBDBlocTexte ReadBlocTexte(CTemplateReader& reader, int32_t id) {
    CBDBlocTexte block;
    block.id = id;
    block.transparent = reader.ReadBool(kAfterLabel);
    block.fontPercent = ReadAtMost(reader, kMaxFontPercent);
    block.flags.bold = reader.ReadBool(kAfterLabel);
    block.flags.italic = reader.ReadBool(kAfterLabel);
    block.flags.underline = reader.ReadBool(kAfterLabel);
    block.flags.strikeOut = reader.ReadBool(kAfterLabel);
    reader.ReadBool(kAfterLabel);  // without a meaning
    block.flags.shadow = reader.ReadBool(kAfterLabel);
    block.colour = ReadColour(reader);
    block.background = ReadColour(reader);
    block.rect = ReadRect(reader);
    block.alignment = ReadAlignment(reader);
    block.state.active = reader.ReadBool(kAfterLabel);
    if (const CStr bitmap = reader.ReadString(kAfterLabel); bitmap != "Null") {
        block.bitmap = bitmap;
    }
    return block;
}

CBDBlocImage ReadBlocImage(CTemplateReader& reader, int32_t id) {
    return {.id = id,
            .sprite = reader.ReadString(kAfterLabel),
            .x = ReadAtMost(reader, kMaxPixels),
            .y = ReadAtMost(reader, kMaxPixels),
            .icon = reader.ReadBool(kAfterLabel),
            .width = ReadAtMost(reader, kMaxPixels),
            .height = ReadAtMost(reader, kMaxPixels)};
}

}  // namespace

void ParsePageLayout(const char* path, CBDFiche& fiche) {
    CTemplateReader reader(path);
    while (!reader.endReached) {
        const CStr keyword = reader.ReadString();
        if (keyword.length <= 1) {
            continue;
        }
        const int32_t id = reader.ReadInt();
        CBDPage& page = fiche.NeedPage(reader.ReadInt(kAfterLabel));
        if (keyword == "BLOC_TEXTE") {
            page.texts.push_back(ReadBlocTexte(reader, id));
        } else {
            page.images.push_back(ReadBlocImage(reader, id));
        }
    }
}
