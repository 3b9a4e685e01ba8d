// One interface that holds every type of widget, to be tried with the mouse and the keyboard. "Leave" asks, then ends.

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>

#include "framework/app.h"
#include "framework/display.h"
#include "sample/generator/pictures/pictures.h"
#include "sample/writers/spr_writer.h"
#include "shell/bulle_task.h"
#include "shell/input_router.h"
#include "shell/mouse_task.h"
#include "shell/task_list.h"
#include "tests/support/program.h"
#include "widgets/message_box.h"
#include "widgets/widget_bitmap.h"
#include "widgets/widget_hyper.h"
#include "widgets/widget_listbox.h"
#include "widgets/widget_statique.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr uint32_t kTextColour = 0xFFC9D8E3;

constexpr const char* kCatalog = R"(VASK_CATALOG
1 "Every widget of the toolkit"
2 "Begin the tale"
3 "Not today"
4 "Leave"
5 "Ends this program, once you have said yes."
6 "Shadows at dusk"
7 "Day"
8 "Night"
9 "The stone stood here before the village, and the village will not outlast it. Who sleeps in its shade wakes up with the names of all who ever slept there. Some say the names are a gift; the miller says they are a list. On the longest night the people of both sides carry lamps to the hill, count each other twice, and go home without a word."
10 "The lamps are out; the mill stands still."
11 "The moon has the road for itself."
500 "Do you want to leave the village?"
503 "Yes"
504 "No"
)";

constexpr const char* kTemplate = R"(
MAIN ecran 0 0 800 600 BITMAPS soir
STATIQUE TITRE 10 30 10 740 40 TEXTE 1 255 222 150 Times_New_Roman 30 0 0 0 0 0 1 1 1 0 1 0 2

BOUTON DEBUT 20 30 60 240 36 TEXTE 2 201 216 227 Times_New_Roman 22 0 0 0 0 0 1 1 1 0 COLORAPP 255 222 150
    BITMAPS grand grandp grandd ROLLOVER 104
BOUTON JAMAIS 21 30 102 240 36 TEXTE 3 103 88 64 Times_New_Roman 22 0 0 0 0 0 1 1 1 0 BITMAPS grand grandp grandd
BOUTON PARTIR 22 30 144 240 36 TEXTE 4 201 216 227 Times_New_Roman 22 0 0 0 0 0 1 1 1 0 COLORAPP 255 222 150
    BITMAPS grand grandp grandd ROLLOVER 104 BULLE 5 0 0 0 0 0 0 0 0 1 1 0 0 1 1 0 0 0 0 0 0

COMMUTATEUR OMBRE 30 30 192 30 30 BITMAPS vide videp vided BITMAPS2 coche cochep coched ROLLOVER 104
STATIQUE LOMBRE 31 68 192 200 30 TEXTE 6 201 216 227 Times_New_Roman 20 0 0 0 0 0 1 1 1 0 0 0 2
COMMUTATEUR UN 32 0 0 30 30 BITMAPS creux creuxp creux BITMAPS2 rond rond rond ROLLOVER 104
COMMUTATEUR DEUX 33 0 0 30 30 BITMAPS creux creuxp creux BITMAPS2 rond rond rond ROLLOVER 104
COMMUTATEUR TROIS 34 0 0 30 30 BITMAPS creux creuxp creux BITMAPS2 rond rond rond ROLLOVER 104
GROUPECOMMUTATEURS CHOIX 35 30 230 240 36 COMMUTATEURS 3 2 UN DEUX TROIS

BOUTON MOINS 40 0 0 16 20 BITMAPS gauche gauchep 0 ROLLOVER 104
BOUTON PLUS 41 0 0 16 20 BITMAPS droite droitep 0 ROLLOVER 104
SLIDER REGLE 42 46 282 160 20 PARAMS 1 10 4 2 1 1 BITMAPS rail pouce CURSORZONE 400 200
    BOUTONHAUT MOINS 1 BOUTONBAS PLUS 1
STATIQUE VALEUR 43 226 276 44 32 TEXTE 0 255 222 150 Times_New_Roman 22 0 0 0 0 0 1 1 1 0 2 0 2

EDIT NOM 50 30 322 240 32 TEXTE 0 255 255 255 Times_New_Roman 20 0 0 0 0 0 1 1 0 0 0 PARAMS 1 18
    CURSOR 255 222 150 20 BORDER 103 88 64 1
BITMAP IMAGE 51 54 374 192 144 BORDER 103 88 64 2

SLIDER LISTBAR 60 0 0 16 200 PARAMS 1 2 1 1 0 1 BITMAPS railv pouce CURSORZONE 200 400
LISTBOX LISTE 61 300 60 210 200 FORMATLIGNE 6 4 0 28 2 COLONNES 0 130 SELECTION 255 200 80 PARAMS 1 ASCENSEUR LISTBAR
    BORDER 103 88 64 1
SLIDER TEXTBAR 62 0 0 16 200 PARAMS 1 2 1 1 0 1 BITMAPS railv pouce CURSORZONE 200 400
STATIQUEMULTI CONTE 63 300 290 210 200 TEXTE 9 201 216 227 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 0 4 PARAMS 0 1
    ASCENSEUR TEXTBAR BORDER 103 88 64 1

STATIQUEMULTIHYPER LIENS 70 556 60 214 200 TEXTE 0 201 216 227 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 0 4
    BORDER 103 88 64 1
STATIQUE CIBLE 71 556 262 214 26 TEXTE 0 255 222 150 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 1 0 2

COMMUTATEUR JOUR 80 0 0 100 26 TEXTE 7 201 216 227 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 BITMAPS onglet 0 0
    BITMAPS2 ongletv 0 0 ROLLOVER 104
COMMUTATEUR NUIT 81 0 0 100 26 TEXTE 8 201 216 227 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 BITMAPS onglet 0 0
    BITMAPS2 ongletv 0 0 ROLLOVER 104
GROUPECOMMUTATEURS ONGLETS 82 0 0 214 26 COMMUTATEURS 2 2 JOUR NUIT
TAB PAGES 83 556 330 214 160 COMMUTATEURS ONGLETS PAGE 1 Jour PAGE 2 Nuit PARAMS 1 BORDER 103 88 64 1
END
)";

constexpr const char* kPages[][2] = {
    {"IntJour.txt", R"(MAIN page 0 0 1 1
STATIQUE BLASON 90 75 20 64 64 BITMAPS MM021
STATIQUE MOT 91 10 95 194 60 TEXTE 10 201 216 227 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 1 1 2
END)"},
    {"IntNuit.txt", R"(MAIN page 0 0 1 1
STATIQUE BLASON 92 75 20 64 64 BITMAPS MM020
STATIQUE MOT 93 10 95 194 60 TEXTE 11 201 216 227 Times_New_Roman 18 0 0 0 0 0 1 1 1 0 1 1 2
END)"},
    {"IntBoite.txt", R"(MAIN boite 200 200 320 96 PATTERNS coin1 coin2 coin3 coin4 bord1 bord2 bord3 bord4 tuile
STATIQUE ICONE 1 0 0 32 32 BITMAPS question
STATIQUE MESSAGE 2 0 0 320 60 TEXTE 0 201 216 227 Times_New_Roman 20 0 0 0 0 0 1 1 1 0 0 1 0
BOUTON OUI 3 0 0 64 36 BITMAPS oui ouip 0 BULLE 503 0 0 0 0 0 0 0 0 1 1 0 0 1 1 0 0 0 0 0 0
BOUTON NON 4 0 0 64 36 BITMAPS non nonp 0 BULLE 504 0 0 0 0 0 0 0 0 1 1 0 0 1 1 0 0 0 0 0 0
END)"},
};

uint32_t Shade(uint32_t rgb, double light) {
    uint32_t argb = 0xFF000000;
    for (int shift = 0; shift < 24; shift += 8) {
        argb |= static_cast<uint32_t>(std::clamp((rgb >> shift & 0xFF) * light, 0.0, 255.0)) << shift;
    }
    return argb;
}

// A plate with a lit edge; a sunken one is lit from the other side. `mark` lays a shape on it, from 0 to 1.
template <class Mark>
std::string Plate(int width, int height, uint32_t rgb, bool raised, Mark mark) {
    SprFrame plate{width, height, {}};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const int edge = std::min({x, y, width - 1 - x, height - 1 - y});
            const bool isLit = (std::min(x, y) == edge) == raised;
            const double light = edge == 0 ? 0.3 : edge == 1 ? (isLit ? 1.5 : 0.6) : 1.1 - 0.25 * y / height;
            plate.argb.push_back(mark(x, y) ? 0xFFFFDE96 : Shade(rgb, light));
        }
    }
    return WriteSpr({plate});
}

std::string Plate(int width, int height, uint32_t rgb, bool raised) {
    return Plate(width, height, rgb, raised, [](int, int) { return false; });
}

std::string Arrow(bool left, bool raised) {
    return Plate(16, 20, 0x4A4034, raised, [left](int x, int y) {
        const int along = left ? x - 4 : 11 - x;
        return along >= 0 && along < 8 && std::abs(2 * y - 19) <= 2 * along;
    });
}

// The sky after sunset.
std::string Evening() {
    SprFrame sky{kWidth, kHeight, {}};
    for (int y = 0; y < kHeight; ++y) {
        for (int x = 0; x < kWidth; ++x) {
            const double glow = std::exp(-std::hypot((x - 560) / 420.0, (y - 640) / 260.0));
            sky.argb.push_back(Shade(0x1C2A44, 0.9 - 0.4 * y / kHeight) + Shade(0x58301C, glow) - 0xFF000000);
        }
    }
    return WriteSpr({sky});
}

void WriteFiles(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder / "800X600");
    const auto write = [&](const std::string& name, const std::string& bytes) {
        std::ofstream(folder / name, std::ios::binary) << bytes;
    };
    const auto writeSprites = [&](const std::string& to, const std::vector<Frames>& sprites) {
        for (const Frames& sprite : sprites) {
            std::vector<SprFrame> frames;
            for (const CCanvas& picture : sprite.pictures) {
                frames.push_back({picture.width, picture.height, picture.Argb(), sprite.x, sprite.y});
            }
            write(to + sprite.name + ".spr", WriteSpr(frames));
        }
    };
    write("texts.cat", kCatalog);
    write("IntTout.txt", kTemplate);
    for (const auto& [name, content] : kPages) {
        write(name, content);
    }
    writeSprites("800X600/", PaintFrame());
    writeSprites("800X600/", PaintButtons());
    writeSprites("800X600/", PaintEmblems());
    writeSprites("", PaintCursors());
    const std::pair<std::string, std::string> plates[] = {
        {"soir", Evening()},
        {"rail", Plate(160, 8, 0x2A2620, false)},
        {"railv", Plate(10, 200, 0x2A2620, false)},
        {"pouce", Plate(16, 20, 0x8A7048, true)},
        {"gauche", Arrow(true, true)},
        {"gauchep", Arrow(true, false)},
        {"droite", Arrow(false, true)},
        {"droitep", Arrow(false, false)},
        {"onglet", Plate(100, 26, 0x3A342C, true)},
        {"ongletv", Plate(100, 26, 0x6A5638, true)},
    };
    for (const auto& [name, sprite] : plates) {
        write("800X600/" + name + ".spr", sprite);
    }
}

class CEveryWidget : public CWidgetInterface {
public:
    CEveryWidget() : CWidgetInterface("Tout") {}

    void OnInit() override {
        FindWidget(21)->SetEnabled(false);
        FillList();
        PaintPicture();
        const HyperLinkStyle links = {.colour = 0xFFE0A040, .pressedColour = 0xFFFFFFFF, .visitedColour = 0xFF9A7AB0};
        auto* page = Find<CWidgetStatiqueMultiHyper>(70);
        page->SetLinkStyle(links);
        page->SetHyperText(
            u"Behind the#mill a path leads to the old#stone. It is older than the mill, and older than the#chapel "
            u"that was built to look away from it.",
            {{.target = {1, 1}, .text = u"the mill"},
             {.target = {2, 1}, .text = u"old stone"},
             {.visited = true, .target = {3, 1}, .text = u"the chapel"}});
        FindWidget(43)->SetNumber(4);
    }

    int32_t OnFrame() override {
        if (std::exchange(asksToLeave, false) && CWidgetMessageBox("Boite", 500, kBoxQuestion | kBoxYesNo).DoModal()) {
            QuitGame(0);
        }
        return kTaskContinue;
    }

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override {
        if (type == kEventHover && (extra == 0 || param >= kCursorBusy)) {
            SetMouseCursor(extra == 0 ? kCursorNormal : param);
        } else if (type == kEventCommand && source->GetId() == 22) {
            asksToLeave = true;
        } else if (type == kEventValue && source->GetId() == 42) {
            FindWidget(43)->SetNumber(param);
        } else if (type == kEventLink) {
            const char16_t* const places[] = {u"To the mill", u"To the stone", u"To the chapel"};
            FindWidget(71)->SetText(places[param - 1]);
        }
        return true;
    }

private:
    void FillList() {
        TextValues values;
        values.colour = kTextColour;
        values.face = "Times New Roman";
        values.height = 20;
        values.alignment = kAlignLeft;
        values.flags.smooth = true;
        values.flags.shadow = true;
        auto* list = Find<CWidgetListBox>(61);
        const char16_t* const names[] = {u"Aveline", u"Brannoc", u"Corentin", u"Derrien", u"Enora",  u"Fanch",
                                         u"Gwenn",   u"Herve",   u"Iltud",    u"Jacut",   u"Kaourin"};
        for (const char16_t* name : names) {
            const int32_t line = list->AddLine();
            CWStr age;
            age.Format(u"%d", 19 + line * 7 % 50);
            list->SetCell(line, 0, CreateStatique("name", 100 + line, 0, 0, 125, 28, name, values));
            list->SetCell(line, 1, CreateStatique("age", 100 + line, 0, 0, 60, 28, age.text, values));
        }
        list->Select(2, false);
    }

    // A picture smaller than its widget, as a save's is.
    void PaintPicture() {
        CImage picture;
        picture.Create(96, 72, CPixelFormat().SetFromCode(kFormatX8R8G8B8));
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                const double hill = 50 + 8 * std::sin(x / 14.0);
                const double sun = std::hypot(x - 66, y - 40);
                picture.RowAs<uint32_t>(y)[x] = y > hill  ? Shade(0x1E2A1C, 1)
                                                : sun < 9 ? Shade(0xFFD890, 1)
                                                          : Shade(0xC07848, 0.4 + y / 90.0);
            }
        }
        Find<CWidgetBitmap>(51)->SetImage(picture);
    }

    bool asksToLeave = false;
};

void Start(CApplication& app) {
    const std::filesystem::path folder = MakeProgramFolder("widgets");
    WriteFiles(folder);
    if (!ListDisplayDrivers() || !OpenDisplay("display", kWidth, kHeight, false, "Widgets", kDisplaySoftware)) {
        app.AppExit(1);
    }
    InstallInputCallbacks(1);
    const std::string root = folder.string() + "/";
    InitWidgetToolkit(root.c_str(), ".txt", root.c_str(), (root + "texts.cat").c_str(), "Times New Roman", 18);
    AddVitalGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning);
    AddVitalGameTask(std::make_unique<CBulleTask>(), UnderModal::kKeepsRunning);
    AddVitalGameTask(std::make_unique<CEveryWidget>());
    g_FrameTask.onTick = GameFrameTick;
    g_FrameTask.Start();
}

const bool g_Registered = [] {
    SetAppStartCallback(Start);
    SetAppExitCallback([](CApplication&) {
        DeleteGameTasks();
        ShutdownWidgetToolkit();
    });
    SetAppErrorCallback(PrintErrorAndEnd);
    return true;
}();

}  // namespace
