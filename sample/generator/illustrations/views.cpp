#include "sample/generator/illustrations/views.h"

#include "sample/generator/carving/both_sizes.h"
#include "sample/generator/outdoors/brennock.h"

CViews::CViews() : place(scenery::OutdoorPlace("VIEWS", {{-7.5f, -22.5f}, {11, -5}})), painter(place.scenery) {}

CCanvas CViews::Paint(const Sight& sight, int width, int height) const {
    scenery::Window window =
        scenery::Window::Towards(sight.eye, sight.target, width / kMasterDots, height / kMasterDots);
    window.focus = sight.zoom * static_cast<float>(window.width);
    return painter.Paint(window).picture.Scaled(width, height);
}
