// Writes files as the game expects them in its installation.
#pragma once

#include <filesystem>
#include <string_view>

#include "sample/generator/paint/frames.h"

// All functions throw std::runtime_error when a file cannot be written.
class CInstallation {
public:
    // `lookFolder`: where every picture also goes as PNG; empty = nowhere.
    CInstallation(const std::filesystem::path& root, const std::filesystem::path& lookFolder);

    // Everything below the folder, as it is; catalogs become UTF-16, the only form that knows all letters.
    void CopyData(const std::filesystem::path& folder) const;

    // Names are relative to the installation.
    void Write(const std::string& name, std::string_view bytes) const;
    void WriteSprite(const std::string& folder, const Frames& frames) const;
    void WriteScreen(const std::string& name, const CCanvas& picture) const;
    // For people only.
    bool WantsLooks() const { return !lookFolder.empty(); }
    void WriteLook(const std::string& name, const std::vector<CCanvas>& pictures) const;

private:
    std::filesystem::path root;
    std::filesystem::path lookFolder;
};

// UTF-8 text as UTF-16 with its mark, lowest byte first.
std::string WideText(std::string_view text);
