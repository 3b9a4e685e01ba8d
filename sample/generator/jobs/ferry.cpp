// The film after the opening, and the two of the happy end.
#include "sample/generator/ferry/ferry_films.h"
#include "sample/generator/install/job.h"

void RunJob(const CInstallation& installation) {
    const std::string intro = WriteFilm(installation, FerryLost(), PlayFerryLost);
    for (const std::string language : {"english", "french"}) {
        installation.Write("Locale/" + language + "/Movies/intro.vxm", intro);
    }
    installation.Write("Movies/Duel_C.vxm", WriteFilm(installation, FerryHome(Beacon::Stone), PlayStoneCall));
    installation.Write("Movies/Duel_P.vxm", WriteFilm(installation, FerryHome(Beacon::Bell), PlayBellCall));
}
