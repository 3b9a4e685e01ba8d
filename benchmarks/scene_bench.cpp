// The vertex pipeline beside a bare loop that only multiplies the same positions by a matrix.
#include "benchmarks/ratio.h"

#include <cmath>
#include <cstdio>
#include <numbers>
#include <vector>

#include "base/cpu_info.h"
#include "sample/writers/db_writer.h"
#include "scene/vertex_pipeline.h"

namespace {

constexpr int kAround = 100;
constexpr int kRows = 100;  // 10,000 positions

// A closed round body, as characters are: half of its faces look away.
CMeshDef MakeBody() {
    CMeshDef mesh;
    mesh.materials = {"skin"};
    for (int row = 0; row < kRows; ++row) {
        const float height = (static_cast<float>(row) + 0.5f) / kRows * std::numbers::pi_v<float>;
        for (int i = 0; i < kAround; ++i) {
            const float angle = static_cast<float>(i) / kAround * 2 * std::numbers::pi_v<float>;
            mesh.positions.push_back(
                {std::sin(height) * std::cos(angle), std::sin(height) * std::sin(angle), std::cos(height)});
        }
    }
    const auto at = [](int row, int i) { return static_cast<uint16_t>(row * kAround + i % kAround); };
    for (int row = 0; row + 1 < kRows; ++row) {
        for (int i = 0; i < kAround; ++i) {
            const uint16_t quad[] = {at(row, i), at(row + 1, i), at(row + 1, i + 1), at(row, i + 1)};
            for (const int corner : {0, 1, 2, 0, 2, 3}) {
                mesh.cornerPositions.push_back(quad[corner]);
                mesh.cornerNormals.push_back(mesh.positions[quad[corner]]);
            }
        }
    }
    mesh.faceMaterials.assign(mesh.cornerPositions.size() / 3, 0);
    FinishMesh(mesh);
    return mesh;
}

}  // namespace

int main() {
    CMeshInstance mesh;
    mesh.Build(MakeBody(), kMeshDrawing);

    CCamera camera;
    camera.SetCenter(320, 240);
    camera.SetWindow(0, 479, 639, 0);
    CFrame inside(g_RootFrame, {0, 0, 4}, CQuaternion({1, 1, 0}, 0.5f), 1);
    // Half of it is beyond the right edge.
    CFrame crossing(g_RootFrame, {3, 0, 4}, CQuaternion({1, 1, 0}, 0.5f), 1);

    CLight ambient;
    ambient.Ambient = {0.2f, 0.2f, 0.2f, 1};
    CLight lamps[2];
    for (CLight& lamp : lamps) {
        lamp.Flags = kLightPoint | kLightRange;
        lamp.Diffuse = {0.5f, 0.5f, 0.4f, 0};
        lamp.L1 = 2;
        lamp.L2 = 10;
    }
    lamps[0].Frame.SetPosition(g_RootFrame, {3, -2, 0});
    lamps[1].Frame.SetPosition(g_RootFrame, {-3, -2, 2});
    const CMaterial material;

    CVertexPipeline pipeline(2048, 2048, 16);
    pipeline.Materials = {&material};
    for (const CLight* light : {&ambient, &lamps[0], &lamps[1]}) {
        pipeline.AddLight(light);
    }

    const RelativePlacement toCamera = RelativeTransform(camera.Frame, inside, RelativeKind::kPlacement);
    std::vector<CVector3> turned(mesh.PositionCount);
    const auto bareLoop = [&] {
        for (uint32_t i = 0; i < mesh.PositionCount; ++i) {
            turned[i] = toCamera.matrix * mesh.Positions[i];
        }
    };
    const uint32_t features = g_CpuFeatures;
    const auto run = [&](bool vector, const CFrame& frame, bool lit) {
        return [&, vector, lit] {
            g_CpuFeatures = vector ? features | kCpuSse : features & ~kCpuSse;
            pipeline.Transform(camera, frame, mesh);
            if (lit) {
                pipeline.PrepareLights(camera, frame, mesh, 0);
                pipeline.LightVertices(mesh, 0);
            }
        };
    };
    CRatioBench bench;
    bench.Add("vertices: vector form", 5, run(true, inside, false), "matrix only", bareLoop);
    bench.Add("vertices: vector form, at the edge", 5, run(true, crossing, false), "matrix only", bareLoop);
    bench.Add("vertices: plain form", 15, run(false, inside, false), "matrix only", bareLoop);
    bench.Add("vertices: plain form, at the edge", 15, run(false, crossing, false), "matrix only", bareLoop);
    bench.Add("vertices: with three lights", 50, run(true, inside, true), "matrix only", bareLoop);
    return bench.Run();
}
