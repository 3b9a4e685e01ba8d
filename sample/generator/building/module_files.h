// The files from which the game knows a place.
#pragma once

#include "sample/generator/building/place.h"
#include "sample/generator/install/installation.h"

namespace scenery {

// Its scene, its shade mask and a panorama for each camera.
//
// With SKETCH set in the environment no panorama is painted: only each camera's first view, small, with a post on every
// box. They go with the pictures that are there to be looked at.
void InstallPlace(const CInstallation& installation, const Place& place);

// The picture that shows while the game enters an area.
void InstallAreaPicture(const CInstallation& installation, const std::string& name, const Place& place,
                        const Camera& view);

}  // namespace scenery
