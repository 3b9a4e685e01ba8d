// The world of the sample adventure without its story, for tests, benchmarks and programs to look at.
#pragma once

#include <cstdint>
#include <string>

#include "world/eng.h"

// `installation` has no slash at its end.
inline WorldSetup SampleWorldSetup(const std::string& installation) {
    const auto folder = [&](const char* name) { return CStr((installation + '/' + name + '/').c_str()); };
    return {.decorScriptFolder = folder("Decor"),
            .moduleFolder = folder("Decor/Modules"),
            .dataModuleFolder = folder("Decor/Modules"),
            .objectsFolder = folder("Objets"),
            .panoramaFolder = folder("Warps"),
            .dataPanoramaFolder = folder("Warps"),
            .eventFile = "Events.cfg"};
}

// As Decor/Q000.sdc and Objets/Entite.cfg have them.
namespace sample {

enum Area : int32_t { kVillage = 1, kShore, kHall, kChapel, kCottage };
enum Person : int32_t { kOsk = 424, kWennet, kEbbrit = 430, kCorm, kMarrel, kTavi, kNib, kDunnic };
enum Effect : int32_t { kFire = 1, kBlush = 3, kFlame };

constexpr int32_t kHandLantern = 726;
constexpr int32_t kHearthBox = 31;  // in the hall

}  // namespace sample
