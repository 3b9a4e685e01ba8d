// Builds the sample adventure's installation: copies its texts and templates, and paints and plays all the rest.
//
//     sample_generator DATA INSTALLATION [PICTURES]
//
// With a third folder it also writes every picture there as PNG, to be looked at.
#include <cstdio>
#include <exception>
#include <filesystem>

#include "sample/generator/install/installation.h"
#include "sample/generator/music/pieces.h"
#include "sample/generator/panorama.h"
#include "sample/generator/pictures/pictures.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/vxm_writer.h"
#include "sample/writers/wav_writer.h"

namespace {

void WritePictures(const CInstallation& installation) {
    for (const auto& [folder, sprites] : {std::pair{"Interface/800X600", PaintFrame()},
                                          {"Interface/800X600", PaintButtons()},
                                          {"Interface/800X600", PaintEmblems()},
                                          {"Interface/800X600", PaintBackgrounds()},
                                          {"Interface", PaintCursors()}}) {
        for (const Frames& sprite : sprites) {
            installation.WriteSprite(folder, sprite);
        }
    }
    const CCanvas cover = PaintCover();
    installation.WriteScreen("Screens/800x600/Couv", cover);
    installation.WriteScreen("Screens/640x480/Couv", cover.Scaled(640, 480));
}

void WriteSounds(const CInstallation& installation) {
    installation.Write("Interface/Sounds/ACCUEIL1.APC", WriteApc(PlayHomeTune().Stereo(0.85f), kSampleRate, true));
    for (const Sound& sound : PlayInterfaceSounds()) {
        installation.Write("Interface/Sounds/" + sound.name + ".wav",
                           WriteWav(sound.mix.Mono(sound.peak), kSampleRate, 1));
    }
}

void WriteFilm(const CInstallation& installation, const Film& film, CMix (*play)(float seconds)) {
    std::vector<std::vector<uint16_t>> pictures(film.count);
    InParallel(film.count, [&](int i) {
        const CCanvas picture = film.paint(i);
        pictures[i] = picture.Rgb16();
        if (i % 11 == 0) {
            installation.WriteLook(film.name + '_' + std::to_string(i), {picture});
        }
    });
    CVxmWriter writer(800, 600);
    for (const std::vector<uint16_t>& picture : pictures) {
        writer.AddPicture(picture);
    }
    const float seconds = static_cast<float>(film.count) / kPicturesPerSecond;
    installation.Write("Movies/" + film.name + ".vxm",
                       writer.Finish(WriteApc(play(seconds).Stereo(0.8f), kSampleRate, true), kPicturesPerSecond));
}

// What the first camera of the module "M001" sees.
void WritePanorama(const CInstallation& installation) {
    const PaintedPanorama room = PaintRoomPanorama();
    for (size_t face = 0; face < room.faces.size(); ++face) {
        const std::string name = std::string("Warps/M00101") + kPanoramaEndings[face];
        installation.Write(name + ".tga", WriteFaceTga(room.faces[face]));
        installation.Write(name + ".zbf", WriteFaceZbf(room.faces[face], room.origin));
    }
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc < 3) {
        std::fprintf(stderr, "usage: %s DATA INSTALLATION [PICTURES]\n", argv[0]);
        return 2;
    }
    const CInstallation installation(argv[2], argc > 3 ? argv[3] : "");
    installation.CopyData(argv[1]);
    std::filesystem::create_directories(std::filesystem::path(argv[2]) / "Archive");  // for the players' games
    WritePictures(installation);
    WriteSounds(installation);
    WritePanorama(installation);
    const std::vector<Film> films = PaintFilms();
    WriteFilm(installation, films[0], PlayStoneLogo);
    WriteFilm(installation, films[1], PlayBellLogo);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
