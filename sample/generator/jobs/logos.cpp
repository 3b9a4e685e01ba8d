// The two films at the start.
#include "sample/generator/install/job.h"
#include "sample/generator/music/pieces.h"
#include "sample/generator/pictures/pictures.h"

void RunJob(const CInstallation& installation) {
    const std::vector<Film> films = PaintFilms();
    installation.Write("Movies/LogoC.vxm", WriteFilm(installation, films[0], PlayStoneLogo));
    installation.Write("Movies/LogoD.vxm", WriteFilm(installation, films[1], PlayBellLogo));
}
