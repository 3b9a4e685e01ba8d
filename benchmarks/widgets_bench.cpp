// An interface with 200 widgets: what a frame costs in which nothing happens, and how long it takes to open.
#include <cstring>
#include <string>
#include <vector>

#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "platform/testing.h"
#include "sample/writers/spr_writer.h"
#include "widgets/widget_interface.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr int kColumns = 10;
constexpr int kRows = 20;
constexpr int kCellWidth = kWidth / kColumns;
constexpr int kCellHeight = kHeight / kRows;
constexpr double kFrame = 0.016;  // seconds that a display shows one picture

std::string Picture(int width, int height, uint32_t argb) {
    return WriteSpr({{width, height, std::vector<uint32_t>(static_cast<size_t>(width) * height, argb)}});
}

// Buttons, switches and labels in turn. The names of the pictures begin with `set`.
std::string Template(const std::string& set) {
    std::string text = "MAIN ecran 0 0 800 600 BITMAPS " + set + "fond\n";
    for (int i = 0; i < kColumns * kRows; ++i) {
        const char* const types[] = {"BOUTON", "COMMUTATEUR", "STATIQUE", "BOUTON"};
        const std::string looks = " BITMAPS " + set + "leve " + set + "appuye " + set + "eteint";
        const std::string number = std::to_string(i);
        text += std::string(types[i % 4]) + " W" + number + " " + std::to_string(1000 + i) + " " +
                std::to_string(i % kColumns * kCellWidth) + " " + std::to_string(i / kColumns * kCellHeight) +
                " 76 26 TEXTE 1 201 216 227 arial 16 0 0 0 0 0 1 1 1 0 1 0 2" + looks +
                " ROLLOVER 104 BULLE 1 0 0 0 0 0 0 0 0 0 1 0 0 1 1 0 0 0 0 0 0\n";
    }
    return text + "END\n";
}

}  // namespace

int main() {
    const plat::test::Sandbox sandbox;
    sandbox.Write("texts.cat", "VASK_CATALOG\n1 \"Nouveau\"\n");
    // What opens must not find the pictures of the other interface in memory.
    for (const std::string set : {"a", "b"}) {
        sandbox.Write("Int" + set + ".txt", Template(set));
        sandbox.Write("800X600/" + set + "fond.spr", Picture(kWidth, kHeight, 0xFF203040));
        for (const char* name : {"leve", "appuye", "eteint"}) {
            sandbox.Write("800X600/" + set + name + ".spr", Picture(76, 26, 0xFF405060));
        }
    }
    if (!ListDisplayDrivers() || !OpenDisplay("display", kWidth, kHeight, false, "Brennock", kDisplaySoftware)) {
        return 1;
    }
    InitWidgetToolkit("", ".txt", "", "texts.cat", "arial", 12);

    CWidgetInterface screen("a");
    screen.Init();
    screen.Run();
    screen.Draw();
    std::vector<uint16_t> from(size_t{kWidth} * kHeight);
    std::vector<uint16_t> to(from.size());

    CRatioBench bench;
    bench.Add(
        "idle frame of 200 widgets", 5,
        [&] {
            screen.Run();
            screen.Draw();
            g_Screen.Flip();
        },
        "memcpy", [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); });
    bench.Add(
        "opening 200 widgets", 1,
        [&] {
            CWidgetInterface opened("b");
            opened.Init();
            opened.Run();
            opened.Draw();
        },
        "a frame", kFrame);
    return bench.Run();
}
