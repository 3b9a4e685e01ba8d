#include "sample/generator/cast/contact_sheets.h"

#include "sample/generator/cast/people/body.h"

namespace {

CCanvas Picture(const Sitter& sitter, const Pose& pose, int width, int height, const Shot& shot) {
    CStudio studio(width, height, shot);
    studio.Draw(sitter, pose);
    return studio.Picture();
}

bool IsPerson(const Sitter& sitter) {
    return sitter.rig.size() == BodyRig().size();
}

}  // namespace

std::vector<CCanvas> PaintViews(const Sitter& sitter) {
    const Pose pose = IsPerson(sitter) ? PoseOf({}) : Pose();
    std::vector<CCanvas> views;
    for (const float turn : {0.0f, 35.0f, 90.0f, 160.0f}) {
        Shot shot = WholeShot(sitter);
        shot.turn = turn;
        views.push_back(Picture(sitter, pose, 240, 300, shot));
    }
    if (IsPerson(sitter)) {
        views.push_back(Picture(sitter, pose, 240, 300, {.target = {0, 0, 1.5f}, .height = 0.62f, .turn = 15}));
    }
    return views;
}

std::vector<CCanvas> PaintMove(const Sitter& sitter, const Move& move) {
    constexpr int kMoments = 10;
    std::vector<CCanvas> moments;
    for (int moment = 0; moment < kMoments; ++moment) {
        const Pose pose = move.pose(static_cast<float>(move.frames * moment) / (kMoments - 1));
        Shot shot = WholeShot(sitter);
        shot.target = shot.target + pose[kRoot].position;
        shot.turn = 55;
        moments.push_back(Picture(sitter, pose, 160, 200, shot));
    }
    return moments;
}
