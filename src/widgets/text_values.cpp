#include "widgets/text_values.h"

#include "widgets/template_line.h"

TextFlags ReadTextFlags(CTemplateLine& line) {
    TextFlags flags;
    for (bool* flag : {&flags.fontFile, &flags.bold, &flags.italic, &flags.underline, &flags.strikeOut, &flags.smooth,
                       &flags.quiet, &flags.shadow, &flags.outline}) {
        *flag = line.Flag();
    }
    return flags;
}

TextValues ReadTextValues(CTemplateLine& line, TextValueList list) {
    TextValues values;
    values.textId = line.Number();
    values.colour = line.Colour();
    values.face = line.Text();
    values.height = line.Number();
    values.flags = ReadTextFlags(line);
    switch (list) {
        case TextValueList::kCaption:
            break;
        case TextValueList::kEdit:
            values.alignment = line.Number();
            values.margin = 10;
            break;
        case TextValueList::kMultiLine:
            values.alignment = line.Number();
            values.multiLine = true;
            values.margin = line.Number();
            break;
        case TextValueList::kFull:
            values.alignment = line.Number();
            values.multiLine = line.Flag();
            values.margin = line.Number();
            break;
    }
    return values;
}

TextDrawParams MakeTextParams(const CWStr& text, POINT position, const CStr& face, int32_t height,
                              const TextFlags& flags) {
    return {.id = 1,
            .text = text.text,
            .position = position,
            .face = face.text,
            .fontHeight = height,
            .fontResource = flags.fontFile,
            .bold = flags.bold,
            .italic = flags.italic,
            .underline = flags.underline,
            .strikeout = flags.strikeOut,
            .antialiased = flags.smooth,
            .quiet = flags.quiet};
}
