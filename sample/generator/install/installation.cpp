#include "sample/generator/install/installation.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

#include "platform/crt.h"
#include "platform/png.h"
#include "sample/writers/spr_writer.h"
#include "sample/writers/tgp_writer.h"

namespace fs = std::filesystem;

CInstallation::CInstallation(const fs::path& root, const fs::path& lookFolder) : root(root), lookFolder(lookFolder) {}

void CInstallation::CopyData(const fs::path& folder) const {
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file()) {
            continue;
        }
        std::ostringstream bytes;
        bytes << std::ifstream(entry.path(), std::ios::binary).rdbuf();
        const bool isCatalog = entry.path().extension() == ".cat";
        Write(entry.path().lexically_relative(folder).string(), isCatalog ? WideText(bytes.str()) : bytes.str());
    }
}

void CInstallation::Write(const std::string& name, std::string_view bytes) const {
    const fs::path path = root / name;
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    if (!file.flush()) {
        throw std::runtime_error("cannot write " + path.string());
    }
}

void CInstallation::WriteSprite(const std::string& folder, const Frames& frames) const {
    std::vector<SprFrame> sprite;
    for (const CCanvas& picture : frames.pictures) {
        sprite.push_back({picture.width, picture.height, picture.Argb(), frames.x, frames.y});
    }
    Write(folder + '/' + frames.name + ".spr", WriteSpr(sprite));
    WriteLook(frames.name, frames.pictures);
}

void CInstallation::WriteScreen(const std::string& name, const CCanvas& picture) const {
    Write(name + ".tgp", WriteTgp(picture.width, picture.height, picture.Rgb16()));
    WriteLook(fs::path(name).filename().string() + std::to_string(picture.width), {picture});
}

void CInstallation::WriteLook(const std::string& name, const std::vector<CCanvas>& pictures) const {
    if (lookFolder.empty()) {
        return;
    }
    // Up to ten of them side by side, on the colour of the evening sky.
    const size_t step = (pictures.size() + 9) / 10;
    const int count = static_cast<int>((pictures.size() + step - 1) / step);
    CCanvas sheet(pictures[0].width * count, pictures[0].height);
    sheet.Paint([](float, float, Texel& texel) { texel.Lay({0.42f, 0.33f, 0.45f}, 1.0f); });
    for (int i = 0; i < count; ++i) {
        sheet.Lay(pictures[i * step], i * pictures[0].width, 0);
    }
    std::vector<uint32_t> pixels = sheet.Argb();
    for (uint32_t& pixel : pixels) {
        pixel &= 0xFFFFFF;
    }
    fs::create_directories(lookFolder);
    plat::WritePng((lookFolder / (name + ".png")).string(), sheet.width, sheet.height, pixels);
}

std::string WideText(std::string_view text) {
    std::string wide = "\xFF\xFE";
    text.remove_prefix(text.starts_with(plat::kUtf8Mark) ? plat::kUtf8Mark.size() : 0);
    const auto put = [&](uint32_t unit) {
        wide += static_cast<char>(unit);
        wide += static_cast<char>(unit >> 8);
    };
    for (size_t i = 0; i < text.size();) {
        const auto first = static_cast<uint8_t>(text[i++]);
        const int more = first < 0xC0 ? 0 : first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
        uint32_t letter = more ? first & (0x3F >> more) : first;
        for (int k = 0; k < more && i < text.size(); ++k) {
            letter = letter << 6 | (static_cast<uint8_t>(text[i++]) & 0x3F);
        }
        if (letter > 0xFFFF) {
            put(0xD800 + ((letter - 0x10000) >> 10));
            letter = 0xDC00 + ((letter - 0x10000) & 0x3FF);
        }
        put(letter);
    }
    return wide;
}
