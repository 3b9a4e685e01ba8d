// What the game's screens have in common beyond their widgets.
#pragma once

#include <cstdint>
#include <initializer_list>

#include "base/str.h"
#include "widgets/widget_interface.h"

constexpr uint32_t kTextColour = 0xFFC9D8E3;
constexpr uint32_t kDisabledTextColour = 0xFF675840;

// One line of text in a list that a screen fills, without its width.
struct CellFormat {
    int32_t height;
    int32_t fontSize;
};

class CScreenInterface : public CWidgetInterface {
public:
    using CWidgetInterface::CWidgetInterface;

    // What DoModal returns for a screen with only one way out. The others name their own results.
    static constexpr uint8_t kDone = 1;

    // The screen's template for the interface's resolution: "Acce" is "Acce6" or "Acce8".
    static CStr TemplateName(const char* screen);

    // False, and so the program's end, without a template: nobody could leave that screen.
    bool Init() override;
    // Hover events choose the cursor; a screen hands on here what it does not answer itself.
    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;

protected:
    // The screens are laid out for two widths, 640 and 800. Any other one ends the program.
    static bool IsNarrow();

    // The cursor is a hand over these widgets. A template may lack some of them.
    void UseHand(std::initializer_list<int32_t> ids) const;
    void UseHand(std::initializer_list<const char*> names) const;

    // Passes over a widget that the template lacks, or that is so already.
    static void Enable(CWidgetObjet* widget, bool on);

    CWidgetStatique* CreateCell(int32_t id, int32_t width, const CellFormat& format, const CWStr& text,
                                bool italic = false) const;

    // Puts the catalog's question to the player: yes or no.
    static bool Ask(int32_t textId);
};

// Empty for an id that the catalog lacks.
CWStr GetCatalogText(int32_t textId);
