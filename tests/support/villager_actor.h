// A villager of the sample adventure, the ferryman, alive: his mesh on his bones, walking on the spot.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "imaging/image.h"
#include "sample/generator/cast/people/moves.h"
#include "sample/generator/cast/people/people.h"
#include "sample/generator/cast/workshop/atlas.h"
#include "sample/generator/cast/workshop/model_files.h"
#include "scene/key_tracks.h"
#include "scene/scene_tree.h"
#include "tests/support/scene_file.h"

constexpr int kVillagerTextureSize = 256;

class VillagerActor {
public:
    // His feet stand at the frame's origin; he looks along -z.
    explicit VillagerActor(CFrame* place) {
        const CModel model = Dunnic();
        CSceneDatabase scene;
        LoadScene(scene, WriteModelFile(model, "dunnic"));
        nodes = std::make_unique<CSceneTree>(scene, place);
        Bones = nodes->Bones();
        const SceneNode* body = nodes->Find("corps");
        Mesh.Build(scene.meshes[body->MeshName], kMeshDrawing);
        BindMeshToSkeleton(Mesh, body->Frame, Bones);
        steps[kLeft] = TracksOf(model, "walk_walk_left");
        steps[kRight] = TracksOf(model, "walk_walk_right");
    }

    // Two steps take 30 frames.
    void Walk(float frame) {
        const float way = Fraction(frame / kStepFrames);
        for (const CKeyTracks& track : steps[static_cast<int>(frame / kStepFrames) % 2]) {
            SampleKeyTracks(track, 1 + way * static_cast<float>(track.FrameCount - 1), nodes->Find(track.Name)->Frame,
                            0);
        }
    }

    // Into an image of kVillagerTextureSize and 16 bits a pixel.
    static void PaintTexture(CImageBase& texture) {
        const std::vector<uint32_t> pixels = CAtlas(Dunnic()).Painted(kVillagerTextureSize).Argb();
        const CImageLock lock(texture, kImageWrite);
        for (int y = 0; y < kVillagerTextureSize; ++y) {
            std::transform(pixels.begin() + y * kVillagerTextureSize, pixels.begin() + (y + 1) * kVillagerTextureSize,
                           texture.RowAs<uint16_t>(y),
                           [&](uint32_t colour) { return static_cast<uint16_t>(texture.format.PackColor(colour)); });
        }
    }

    CMeshInstance Mesh;
    Skeleton Bones;

private:
    static constexpr float kStepFrames = 15;

    // The way ahead is left out: whoever places the villager moves him.
    static std::vector<CKeyTracks> TracksOf(const CModel& model, const char* moveName) {
        const Moves moves = GaitMoves();
        CSceneDatabase scene;
        LoadScene(scene, WriteMoveFile(model.rig, model.kind, *std::ranges::find(moves, moveName, &Move::name)));
        std::vector<CKeyTracks> tracks;
        for (const auto& [name, animation] : scene.animations) {
            if (name != model.rig[kRoot].name) {
                BuildKeyTracks(animation, tracks.emplace_back());
            }
        }
        return tracks;
    }

    std::unique_ptr<CSceneTree> nodes;
    std::vector<CKeyTracks> steps[2];
};
