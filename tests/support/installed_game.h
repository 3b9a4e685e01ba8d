// The game as a player has it: an installation of its own, started as a program with a script of clicks and keys.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "platform/testing.h"
#include "support/sample_folder.h"

// What the player does from the first screen on. Widgets are named by their template and id.
class PlayerScript {
public:
    explicit PlayerScript(std::string interfaceFolder) : interfaceFolder(std::move(interfaceFolder)) {}

    PlayerScript& Click(const std::string& screen, const std::string& widget) {
        // The mouse moves two pixels a step.
        const Place place = FindWidget(screen, widget);
        Add("mouse " + std::to_string((place.x - mouse.x) / 2) + " " + std::to_string((place.y - mouse.y) / 2), 2);
        Add("button 0 tap", 6);
        mouse = place;
        return *this;
    }
    PlayerScript& Key(int code) { return Add("key " + std::to_string(code) + " tap", 6); }
    PlayerScript& Do(const std::string& command) { return Add(command, 1); }
    PlayerScript& CloseWindow() { return Do("close"); }
    PlayerScript& Wait(int frames) {
        frame += frames;
        return *this;
    }

    const std::string& Lines() const { return lines; }

private:
    struct Place {
        int x = 0, y = 0;
    };

    PlayerScript& Add(const std::string& command, int framesAfter) {
        lines += "frame " + std::to_string(frame) + " " + command + "\n";
        return Wait(framesAfter);
    }

    // Its centre, from the numbers behind its id.
    Place FindWidget(const std::string& screen, const std::string& widget) const {
        std::ifstream file(interfaceFolder + "/Int" + screen + ".txt");
        std::string word;
        while (file >> word && word != widget) {
        }
        int x = 0, y = 0, width = 0, height = 0;
        file >> x >> y >> width >> height;
        EXPECT_TRUE(file) << "No widget " << widget << " in " << screen;
        return {(x + width / 2) & ~1, (y + height / 2) & ~1};
    }

    const std::string interfaceFolder;
    std::string lines;
    Place mouse;
    int frame = 30;  // the first screen shows
};

class InstalledGame : public testing::Test {
protected:
    static constexpr int kEscape = 1;
    static constexpr int kReturn = 28;

    // Links to the sample adventure's files, without its films. Symbolic ones: /tmp may be a file system of its own.
    InstalledGame() {
        namespace fs = std::filesystem;
        for (const auto& entry : fs::recursive_directory_iterator(SampleFolder())) {
            const fs::path copy = folder / fs::relative(entry.path(), SampleFolder());
            fs::create_directories(entry.is_directory() ? copy : copy.parent_path());
            if (!entry.is_directory()) {
                fs::create_symlink(entry.path(), copy);
            }
        }
        fs::remove_all(folder / "Movies");
        box.Write("registry.txt",
                  "[HKLM\\software\\Microsoft\\windows\\CurrentVersion\\App Paths\\BRENNOCK.EXE]\nPath=\"" +
                      folder.string() + "\"\n[HKCU\\software\\Vask\\Brennock\\Options]\ndisplay size=dword:1\n");
    }

    PlayerScript Script() const { return PlayerScript(SampleFolder() + "/Interface"); }

    // Changes a file of the installation. It is a link, so a new one takes its place.
    void Replace(const std::string& file, const std::string& was, const std::string& is) {
        std::string content = box.Read("Brennock/" + file);
        const size_t at = content.find(was);
        ASSERT_NE(at, std::string::npos);
        std::filesystem::remove(folder / file);
        box.Write("Brennock/" + file, content.replace(at, was.size(), is));
    }

    // Returns the exit code.
    int Play(const PlayerScript& script, const std::string& environment = {}) {
        box.Write("script", script.Lines());
        const std::string command = "cd '" + folder.string() + "' && PLAT_DEBUG=1 PLAT_SCRIPT='" + box.Folder() +
                                    "/script' " + environment + " timeout 50 ./Brennock 2>'" + box.Folder() +
                                    "/output'";
        const int status = std::system(command.c_str());
        return status >> 8;
    }
    // What it said: message boxes as "Title: text", and the debug trace.
    std::string Output() const { return box.Read("output"); }
    std::string Registry() const { return box.Read("registry.txt"); }

    plat::test::Sandbox box;
    const std::filesystem::path folder = box.Folder() + "/Brennock";
};
