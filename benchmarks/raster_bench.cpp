// One thread of the software rasterizer beside software OpenGL: the same triangles, clearing included.
#include <cstdio>
#include <cstring>
#include <random>

#include "benchmarks/gl_peer.h"
#include "benchmarks/ratio.h"
#include "raster/span_modes.h"
#include "tests/support/raster_target.h"

namespace {

constexpr int kWidth = 640;
constexpr int kHeight = 480;
constexpr int kTextureSize = 256;

using Triangles = std::vector<PeerVertex>;

// z is 1/w: larger is nearer.
PeerVertex Corner(float x, float y, float z, float u, float v) {
    return {x, y, 1 - z, z, 255, 255, 255, 255, u, v};
}

Triangles SmallTriangles() {
    std::mt19937 random(7);
    const auto within = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    Triangles triangles;
    for (int i = 0; i < 4000; i++) {
        const float x = within(0, kWidth - 40);
        const float y = within(0, kHeight - 40);
        const float z = within(0.2f, 0.9f);
        const float u = within(0, 0.88f);
        triangles.push_back(Corner(x + within(0, 8), y + within(0, 8), z, u, 0));
        triangles.push_back(Corner(x + within(28, 40), y + within(0, 16), z * 0.98f, u + 0.12f, 0));
        triangles.push_back(Corner(x + within(4, 30), y + within(28, 40), z * 1.02f, u, 0.12f));
    }
    return triangles;
}

// Each nearer than the one before, so that every pixel is drawn.
Triangles FullScreenLayers() {
    Triangles triangles;
    for (int i = 0; i < 20; i++) {
        const float z = 0.3f + 0.02f * static_cast<float>(i);
        const PeerVertex corners[] = {Corner(0, 0, z, 0, 0), Corner(kWidth, 0, z * 1.3f, 1, 0),
                                      Corner(kWidth, kHeight, z * 1.3f, 1, 1), Corner(0, kHeight, z, 0, 1)};
        for (const int corner : {0, 1, 2, 0, 2, 3}) {
            triangles.push_back(corners[corner]);
        }
    }
    return triangles;
}

class Screen : public RasterTarget {
public:
    Screen() : RasterTarget(kWidth, kHeight, g_CpuFeatures) {
        FillTexture(texture, kTextureSize, kTextureSize, kFormatR5G6B5, [](int x, int y) {
            return static_cast<uint16_t>((x / 8) << 11 | (y / 4) << 5 | 16);  // smooth: neighbours hardly differ
        });
        raster.SetTexture(&texture);
    }

    void DrawFrame(const Triangles& triangles) {
        std::memset(colours.pixels, 0, colours.RowStride() * kHeight);
        std::memset(depths.pixels, 0, depths.RowStride() * kHeight);
        raster.SelectMode(kZi32Texture16.perspective);
        for (size_t i = 0; i < triangles.size(); i += 3) {
            for (size_t k = 0; k < 3; k++) {
                const PeerVertex& vertex = triangles[i + k];
                g_Raster.VertexArray[k] = Vertex(vertex.x, vertex.y, vertex.rhw, vertex.u, vertex.v);
            }
            g_Raster.VertexEnd = g_Raster.VertexArray + 3;
            g_Raster.ScanConverterPtr();
        }
    }

    CImage texture;
};

// One thread of OpenGL, or all.
struct Peer {
    const char* name;
    const char* suffix;
    CGlPeer gl;
    unsigned texture;

    Peer(const char* name, const char* suffix, int threads, const CImage& image)
        : name(name),
          suffix(suffix),
          gl(kWidth, kHeight, threads),
          texture(gl.AddTexture(kTextureSize, kTextureSize, image.RowAs<uint16_t>(0), false)) {}

    void DrawFrame(const Triangles& triangles) {
        gl.Clear();
        gl.Draw(texture, triangles, true, false);
        gl.Finish();
    }
};

// The peer must draw the same picture, or its time says nothing.
void CompareCoverage(Screen& screen, Peer& peer, const Triangles& triangles) {
    screen.DrawFrame(triangles);
    peer.DrawFrame(triangles);
    const std::vector<uint16_t> theirs = peer.gl.Read();
    int covered = 0;
    int different = 0;
    for (int i = 0; i < kWidth * kHeight; i++) {
        const bool ours = screen.colours.RowAs<uint16_t>(0)[i] != 0;
        covered += ours;
        different += ours != (theirs[i] != 0);
    }
    if (different > covered / 1000) {
        std::fprintf(stderr, "The pictures differ: %d of %d pixels\n", different, covered);
        std::exit(1);
    }
}

}  // namespace

int main() {
    Screen screen;
    Peer alone("OpenGL, 1 thread", "", 0, screen.texture);
    Peer together("OpenGL, all", ", against all cores", CGlPeer::kAllCores, screen.texture);
    const struct {
        const char* name;
        Triangles triangles;
        double wanted, wantedOfAll;  // against one thread and against all cores
    } scenes[] = {{"4,000 small triangles", SmallTriangles(), 1 / 2.5, 1},
                  {"20 full-screen layers", FullScreenLayers(), 1 / 3.5, 0}};
    CRatioBench bench;
    for (const auto& scene : scenes) {
        for (Peer* peer : {&alone, &together}) {
            CompareCoverage(screen, *peer, scene.triangles);
            bench.Add(
                std::string(scene.name) + peer->suffix, peer == &alone ? scene.wanted : scene.wantedOfAll,
                [&] { screen.DrawFrame(scene.triangles); }, peer->name,
                [&scene, peer] { peer->DrawFrame(scene.triangles); });
        }
    }
    return bench.Run();
}
