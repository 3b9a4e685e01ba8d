// The two films at the start.
#include "sample/generator/install/job.h"
#include "sample/generator/music/pieces.h"
#include "sample/generator/pictures/pictures.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/vxm_writer.h"

namespace {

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

}  // namespace

void RunJob(const CInstallation& installation) {
    const std::vector<Film> films = PaintFilms();
    WriteFilm(installation, films[0], PlayStoneLogo);
    WriteFilm(installation, films[1], PlayBellLogo);
}
