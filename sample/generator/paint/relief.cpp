#include "sample/generator/paint/relief.h"

#include "sample/generator/paint/shapes.h"

CRelief::CRelief(CField field) : heights(std::move(field)), surroundings(Blurred(heights, 4.0f)) {}

CVector3 CRelief::Lit(int x, int y, const Material& material) const {
    const CVector3 toLight = CVector3(-0.45f, -0.62f, 0.64f).Normalized();
    const CVector3 halfway = (toLight + CVector3(0, 0, 1)).Normalized();
    const CVector3 normal =
        CVector3(heights.Near(x - 1, y) - heights.Near(x + 1, y), heights.Near(x, y - 1) - heights.Near(x, y + 1), 2.0f)
            .Normalized();
    const float hollow = std::max(0.0f, surroundings.At(x, y) - heights.At(x, y));
    const float open = 1.0f / (1.0f + 0.45f * hollow);
    const float light = std::max(0.0f, Dot(normal, toLight)) * open;
    const float glint = std::pow(std::max(0.0f, Dot(normal, halfway)), material.polish * 4.0f) * open;
    return Lerp(material.dark * open, material.bright, light) + material.glint * glint;
}
