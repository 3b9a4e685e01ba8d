// The sample's villager, alive: its mesh on its bones, walking on the spot.
#pragma once

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "imaging/image.h"
#include "sample/generator/villager.h"
#include "scene/key_tracks.h"
#include "scene/scene_tree.h"
#include "tests/support/scene_file.h"

class VillagerActor {
public:
    // Its feet stand at the frame's origin.
    explicit VillagerActor(CFrame* place) {
        CSceneDatabase model;
        LoadScene(model, WriteVillagerModel());
        nodes = std::make_unique<CSceneTree>(model, place);
        Bones = nodes->Bones();
        const SceneNode* body = nodes->Find("corps");
        Mesh.Build(model.meshes[body->MeshName], kMeshDrawing);
        BindMeshToSkeleton(Mesh, body->Frame, Bones);

        CSceneDatabase walk;
        LoadScene(walk, WriteVillagerMove(VillagerMove::Walk));
        for (const auto& [name, animation] : walk.animations) {
            // The way ahead is left out: whoever places the villager moves it.
            if (name != "_REPERE") {
                BuildKeyTracks(animation, tracks.emplace_back());
            }
        }
    }

    // Two steps take 30 frames.
    void Walk(float frame) {
        for (const CKeyTracks& track : tracks) {
            SampleKeyTracks(track, 1 + std::fmod(frame, 30.0f), nodes->Find(track.Name)->Frame, 0);
        }
    }

    // Into an image of kVillagerTextureSize and 16 bits a pixel.
    static void PaintTexture(CImageBase& texture) {
        const std::vector<uint32_t> pixels = PaintVillagerTexture();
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
    std::unique_ptr<CSceneTree> nodes;
    std::vector<CKeyTracks> tracks;
};
