#include "sample/generator/pictures/pictures.h"

std::vector<CCanvas> PaintLoop(int count, int width, int height,
                               const std::function<void(CCanvas&, float time)>& paint) {
    std::vector<CCanvas> pictures(count, CCanvas(width, height));
    InParallel(count, [&](int i) { paint(pictures[i], static_cast<float>(i) / static_cast<float>(count)); });
    return pictures;
}
