#include "sample/generator/reel/film.h"

#include "sample/generator/install/installation.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/vxm_writer.h"

std::string WriteFilm(const CInstallation& installation, const Film& film, CMix (*play)(float seconds)) {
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
    return writer.Finish(WriteApc(play(seconds).Stereo(0.8f), kSampleRate, true), kPicturesPerSecond);
}
