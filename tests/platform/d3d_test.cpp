#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>
#include <random>
#include <vector>

#include "platform/d3d.h"
#include "platform/ddraw.h"
#include "platform/device3d/d3d_raster.h"

namespace {

using plat::raster::Vertex;

constexpr int kSize = 64;
constexpr D3DCOLOR kWhite = 0xFFFFFFFF;
constexpr uint16_t kBlack16 = 0, kWhite16 = 0xFFFF, kRed16 = 0xF800, kGreen16 = 0x7E0, kBlue16 = 0x1F;

Vertex At(float x, float y, D3DCOLOR color = kWhite, float z = 0.5f, float u = 0, float v = 0, float rhw = 1) {
    return {x, y, z, rhw, color, 0, u, v, 0, 0};
}

class Device3D : public testing::Test {
protected:
    Device3D() {
        DirectDrawCreate(nullptr, &directDraw, nullptr);
        directDraw->QueryInterface(IID_IDirect3D3, reinterpret_cast<void**>(&direct3D));
        target = CreateSurface(kSize, kSize, DDSCAPS_OFFSCREENPLAIN | DDSCAPS_3DDEVICE);
        depth = CreateSurface(kSize, kSize, DDSCAPS_ZBUFFER);
        target->AddAttachedSurface(depth);
        direct3D->CreateDevice(IID_IDirect3DHALDevice, target, &device, nullptr);
        direct3D->CreateViewport(&viewport, nullptr);
        device->AddViewport(viewport);
        device->SetCurrentViewport(viewport);
        SetViewport(0, 0, kSize, kSize);
        device->SetRenderState(D3DRENDERSTATE_CULLMODE, D3DCULL_NONE);
        Clear();
    }
    ~Device3D() override {
        viewport->Release();
        device->Release();
        depth->Release();
        target->Release();
        direct3D->Release();
        directDraw->Release();
    }

    IDirectDrawSurface* CreateSurface(int width, int height, DWORD caps) {
        DDSURFACEDESC2 description = {};
        description.dwSize = sizeof(description);
        description.dwFlags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT;
        description.dwWidth = width;
        description.dwHeight = height;
        description.ddsCaps.dwCaps = caps;
        IDirectDrawSurface* surface = nullptr;
        EXPECT_EQ(directDraw->CreateSurface(&description, &surface, nullptr), DD_OK);
        return surface;
    }

    // A texture of these 5-6-5 texels, bound to the device.
    IDirectDrawSurface* BindTexture(int width, int height, const std::vector<uint16_t>& texels) {
        IDirectDrawSurface* surface = CreateSurface(width, height, DDSCAPS_TEXTURE);
        DDSURFACEDESC2 locked = {};
        surface->Lock(nullptr, &locked, 0, nullptr);
        std::memcpy(locked.lpSurface, texels.data(), texels.size() * 2);
        surface->Unlock(nullptr);
        IDirect3DTexture2* texture = nullptr;
        surface->QueryInterface(IID_IDirect3DTexture2, reinterpret_cast<void**>(&texture));
        device->SetTexture(0, texture);
        texture->Release();
        return surface;
    }

    void SetViewport(DWORD x, DWORD y, DWORD width, DWORD height) {
        D3DVIEWPORT2 area = {sizeof(D3DVIEWPORT2), x, y, width, height, -1, 1, 2, 2, 0, 1};
        viewport->SetViewport2(&area);
    }

    void Clear(D3DCOLOR color = 0, float z = 1) {
        D3DRECT all = {0, 0, kSize + 1, kSize + 1};
        viewport->Clear2(1, &all, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, color, z, 0);
    }

    void Draw(std::vector<Vertex> vertices) {
        EXPECT_EQ(device->DrawPrimitive(D3DPT_TRIANGLELIST, D3DFVF_SCREENVERTEX, vertices.data(),
                                        static_cast<DWORD>(vertices.size()), 24),
                  D3D_OK);
    }

    // Two triangles over a rectangle; (u, v) run from 0 to 1.
    void DrawBox(float left, float top, float right, float bottom, D3DCOLOR color = kWhite, float z = 0.5f,
                 float most = 1) {
        const Vertex a = At(left, top, color, z, 0, 0), b = At(right, top, color, z, most, 0);
        const Vertex c = At(right, bottom, color, z, most, most), d = At(left, bottom, color, z, 0, most);
        Draw({a, b, c, a, c, d});
    }

    static std::vector<uint16_t> Read(IDirectDrawSurface* surface) {
        DDSURFACEDESC2 locked = {};
        surface->Lock(nullptr, &locked, 0, nullptr);
        const auto* first = static_cast<const uint16_t*>(locked.lpSurface);
        std::vector<uint16_t> pixels(first, first + locked.dwWidth * locked.dwHeight);
        surface->Unlock(nullptr);
        return pixels;
    }
    std::vector<uint16_t> Pixels() { return Read(target); }
    uint16_t Pixel(int x, int y) { return Pixels()[y * kSize + x]; }

    IDirectDraw* directDraw = nullptr;
    IDirect3D3* direct3D = nullptr;
    IDirectDrawSurface* target = nullptr;
    IDirectDrawSurface* depth = nullptr;
    IDirect3DDevice3* device = nullptr;
    IDirect3DViewport3* viewport = nullptr;
};

}  // namespace

TEST_F(Device3D, NeighboursLeaveNoGapAndDrawNoPixelTwice) {
    // Fans around a wandering middle tile the whole screen; each pixel gets one step of blue from each fan.
    device->SetRenderState(D3DRENDERSTATE_ALPHABLENDENABLE, 1);
    device->SetRenderState(D3DRENDERSTATE_DESTBLEND, D3DBLEND_ONE);
    device->SetRenderState(D3DRENDERSTATE_ZENABLE, 0);
    std::mt19937 random(1);
    std::uniform_int_distribution<int> place(-8, 8 * kSize + 8);
    constexpr int kFans = 25;
    for (int fan = 0; fan < kFans; ++fan) {
        const float far = fan % 3 == 0 ? 3e6f : 2.0f * kSize;
        const Vertex middle = At(place(random) / 8.0f, place(random) / 8.0f, 0xFF000009);
        const Vertex corners[] = {At(-far, -far, 0xFF000009), At(kSize / 2.0f, -far, 0xFF000009),
                                  At(far, -far, 0xFF000009),  At(far, far, 0xFF000009),
                                  At(-far, far, 0xFF000009),  At(-far, -far, 0xFF000009)};
        for (int i = 0; i < 5; ++i) {
            Draw({corners[i], middle, corners[i + 1]});
        }
    }
    for (const uint16_t pixel : Pixels()) {
        ASSERT_EQ(pixel, kFans);
    }
}

TEST_F(Device3D, PixelsBelongToTheTriangleThatHoldsTheirMiddle) {
    // A middle on the left or upper edge is left out, one on the right or lower edge drawn.
    DrawBox(2.5f, 3.5f, 5.5f, 6.5f);
    std::vector<std::pair<int, int>> drawn;
    const std::vector<uint16_t> pixels = Pixels();
    for (int i = 0; i < kSize * kSize; ++i) {
        if (pixels[i]) {
            drawn.emplace_back(i % kSize, i / kSize);
        }
    }
    EXPECT_EQ(drawn, (std::vector<std::pair<int, int>>{
                         {3, 4}, {4, 4}, {5, 4}, {3, 5}, {4, 5}, {5, 5}, {3, 6}, {4, 6}, {5, 6}}));
}

TEST_F(Device3D, DrawsOnlyInsideTheViewport) {
    SetViewport(10, 20, 5, 5);
    DrawBox(-1e7f, -1e7f, 1e7f, 1e7f);
    const std::vector<uint16_t> pixels = Pixels();
    EXPECT_EQ(std::count(pixels.begin(), pixels.end(), kWhite16), 25);
    EXPECT_EQ(pixels[20 * kSize + 10], kWhite16);
    EXPECT_EQ(pixels[24 * kSize + 14], kWhite16);
}

TEST_F(Device3D, DropsTrianglesThatAreNowhere) {
    const float nan = std::numeric_limits<float>::quiet_NaN(), infinite = std::numeric_limits<float>::infinity();
    for (const float bad : {nan, infinite, -infinite}) {
        Draw({At(0, 0), At(bad, 0), At(60, 60)});
        Draw({At(0, 0), At(60, bad), At(60, 60)});
        Draw({At(0, 0), At(60, 0, kWhite, bad), At(60, 60)});
    }
    Draw({At(0, 0), At(30, 30), At(60, 60)});
    const std::vector<uint16_t> pixels = Pixels();
    EXPECT_EQ(std::count(pixels.begin(), pixels.end(), kBlack16), kSize * kSize);
}

TEST_F(Device3D, NearerPixelsHideFartherOnes) {
    DrawBox(0, 0, 40, 40, 0xFFFF0000, 0.5f);
    DrawBox(20, 20, 60, 60, 0xFF00FF00, 0.75f);
    DrawBox(30, 0, 40, 10, 0xFF0000FF, 0.25f);
    EXPECT_EQ(Pixel(25, 25), kRed16);
    EXPECT_EQ(Pixel(50, 50), kGreen16);
    EXPECT_EQ(Pixel(35, 5), kBlue16);
    // The panorama writes the same numbers into the locked buffer.
    const std::vector<uint16_t> depths = Read(depth);
    EXPECT_EQ(depths[25 * kSize + 25], 0x8000);
    EXPECT_EQ(depths[50 * kSize + 50], 0xC000);
    EXPECT_EQ(depths[62 * kSize + 62], 0xFFFF);

    device->SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, 0);
    DrawBox(0, 0, 64, 64, 0xFFFFFFFF, 0.125f);
    EXPECT_EQ(Read(depth), depths);
    EXPECT_EQ(Pixel(25, 25), kWhite16);
}

TEST_F(Device3D, BlendsAndTestsAsItsStatesSay) {
    struct Case {
        const char* what;
        std::vector<std::pair<DWORD, DWORD>> states;
        D3DCOLOR under, color;
        int red, green, blue;  // of 31, 63, 31
    };
    const Case cases[] = {
        {"replaces", {}, 0xFFFFFF, 0x00FF0000, 31, 0, 0},
        {"adds", {{27, 1}, {19, 2}, {20, 2}}, 0x800000, 0xFF80FF00, 31, 63, 0},
        {"removes its colour", {{27, 1}, {19, 1}, {20, 4}}, 0xFFFFFF, 0xFFFF0000, 0, 63, 31},
        {"mixes by alpha", {{27, 1}, {19, 5}, {20, 6}}, 0x0000FF, 0x80FF0000, 16, 0, 15},
        {"is transparent", {{27, 1}, {19, 5}, {20, 6}}, 0x0000FF, 0x00FF0000, 0, 0, 31},
        {"passes the alpha test", {{15, 1}, {24, 0x80}, {25, 7}}, 0, 0x80FF0000, 31, 0, 0},
        {"fails the alpha test", {{15, 1}, {24, 0x81}, {25, 7}}, 0, 0x80FF0000, 0, 0, 0},
    };
    for (const Case& c : cases) {
        for (const DWORD state : {15, 27}) {
            device->SetRenderState(state, 0);
        }
        for (const auto& [state, value] : c.states) {
            device->SetRenderState(state, value);
        }
        Clear(c.under);
        DrawBox(0, 0, kSize, kSize, c.color);
        const uint16_t pixel = Pixel(7, 7);
        EXPECT_NEAR(pixel >> 11, c.red, 1) << c.what;
        EXPECT_NEAR(pixel >> 5 & 63, c.green, 1) << c.what;
        EXPECT_NEAR(pixel & 31, c.blue, 1) << c.what;
    }
}

TEST_F(Device3D, CullsByWinding) {
    const struct {
        DWORD cull;
        bool clockwise, counterClockwise;
    } cases[] = {{D3DCULL_NONE, true, true}, {D3DCULL_CCW, true, false}, {D3DCULL_CW, false, true}};
    for (const auto& c : cases) {
        Clear();
        device->SetRenderState(D3DRENDERSTATE_CULLMODE, c.cull);
        Draw({At(0, 0), At(20, 0), At(0, 20)});
        Draw({At(30, 0), At(30, 20), At(50, 0)});
        EXPECT_EQ(Pixel(3, 3) != 0, c.clockwise) << c.cull;
        EXPECT_EQ(Pixel(33, 3) != 0, c.counterClockwise) << c.cull;
    }
}

TEST_F(Device3D, ReadsTexturesByTheirAddressAndFilter) {
    IDirectDrawSurface* texture = BindTexture(2, 2, {kRed16, kGreen16, kBlue16, kWhite16});
    device->SetRenderState(D3DRENDERSTATE_ZENABLE, 0);
    // Twice the texture in each direction, 16 pixels a texel: what lies at the middle of the third texel of the first
    // row?
    const struct {
        DWORD address;
        uint16_t third;
    } cases[] = {{D3DTADDRESS_WRAP, kRed16}, {D3DTADDRESS_MIRROR, kGreen16}, {D3DTADDRESS_CLAMP, kGreen16}};
    for (const DWORD filter : {D3DTFILTER_POINT, D3DTFILTER_LINEAR}) {
        device->SetTextureStageState(0, D3DTSS_MAGFILTER, filter);
        for (const auto& c : cases) {
            device->SetTextureStageState(0, D3DTSS_ADDRESS, c.address);
            DrawBox(0.5f, 0.5f, 64.5f, 64.5f, kWhite, 0.5f, 2);
            EXPECT_EQ(Pixel(8, 8), kRed16) << c.address;
            EXPECT_EQ(Pixel(24, 8), kGreen16) << c.address;
            EXPECT_EQ(Pixel(40, 8), c.third) << c.address;
        }
    }
    // Half-way between two texels the filter mixes them.
    const uint16_t between = Pixel(16, 8);
    EXPECT_NEAR(between >> 11, 16, 1);
    EXPECT_NEAR(between >> 5 & 63, 32, 1);

    // A texture that changes is read anew; what was drawn before keeps its look.
    DrawBox(0, 0, 32, 64);
    DDBLTFX fill = {sizeof(DDBLTFX), kBlue16};
    texture->Blt(nullptr, nullptr, nullptr, DDBLT_COLORFILL, &fill);
    DrawBox(32, 0, 64, 64);
    EXPECT_EQ(Pixel(2, 2), kRed16);
    EXPECT_EQ(Pixel(34, 2), kBlue16);
    device->SetTexture(0, nullptr);
    texture->Release();
}

TEST_F(Device3D, TexturesAndColoursFollowThePerspective) {
    std::vector<uint16_t> ramp(32);
    for (int i = 0; i < 32; ++i) {
        ramp[i] = static_cast<uint16_t>(i);
    }
    IDirectDrawSurface* texture = BindTexture(32, 1, ramp);
    // The right end is three times as far: the middle of the screen shows a quarter of the way.
    const auto corner = [](float x, float y, float u, float rhw) {
        return At(x, y, u > 0 ? 0xFFFF0000 : 0xFF000000, 0.5f, u, 0, rhw);
    };
    const Vertex a = corner(0, 0, 0, 1), b = corner(64, 0, 1, 1 / 3.0f), c = corner(64, 64, 1, 1 / 3.0f),
                 d = corner(0, 64, 0, 1);
    device->SetTextureStageState(0, D3DTSS_COLOROP, D3DTOP_SELECTARG1);
    Draw({a, b, c, a, c, d});
    EXPECT_NEAR(Pixel(32, 20), 8, 1);
    device->SetTextureStageState(0, D3DTSS_COLOROP, D3DTOP_SELECTARG2);
    Draw({a, b, c, a, c, d});
    EXPECT_NEAR(Pixel(32, 20) >> 11, 8, 1);
    texture->Release();
}

// Every processor gives the same picture.
TEST(Rasterizer, DrawsTheSameWithAndWithoutVectorInstructions) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> place(-20, 90), part(0, 1), texel(-2, 3);
    std::vector<Vertex> vertices;
    for (int i = 0; i < 3 * 200; ++i) {
        vertices.push_back({place(random), place(random), part(random), 0.1f + part(random),
                            static_cast<D3DCOLOR>(random()), static_cast<D3DCOLOR>(random()), texel(random),
                            texel(random), 0, 0});
    }
    std::vector<uint16_t> noise(16 * 16);
    std::generate(noise.begin(), noise.end(), [&] { return static_cast<uint16_t>(random()); });
    DDPIXELFORMAT format = {
        sizeof(DDPIXELFORMAT), DDPF_RGB | DDPF_ALPHAPIXELS, 0, {16}, {0xF00}, {0xF0}, {0xF}, 0xF000};
    const plat::Texels texels = plat::ReadTexels(reinterpret_cast<uint8_t*>(noise.data()), 32, 16, 16, format, true);

    plat::raster::State state = {};
    state.clip = {0, 0, kSize, kSize};
    state.texels = &texels;
    state.color = {D3DTOP_MODULATE2X, true, false};
    state.alpha = {D3DTOP_MODULATE, true, false};
    state.zTest = state.zWrite = state.alphaTest = state.addSpecular = true;
    state.zFunction = D3DCMP_LESSEQUAL;
    state.alphaFunction = D3DCMP_GREATEREQUAL;
    state.alphaReference = 20;
    state.sourceBlend = D3DBLEND_SRCALPHA;
    state.targetBlend = D3DBLEND_INVSRCALPHA;
    state.magnifyLinear = true;
    state.cull = D3DCULL_NONE;

    std::array<std::vector<uint16_t>, 2> pictures;
    for (const bool portable : {false, true}) {
        std::vector<uint16_t> pixels(kSize * kSize), depths(kSize * kSize, 0xFFFF);
        std::vector<plat::raster::Draw> draws;
        for (const DWORD address : {D3DTADDRESS_WRAP, D3DTADDRESS_MIRROR}) {
            state.address = address;
            draws.push_back({state, draws.size() * 300, 300});
        }
        plat::raster::UsePortableCode(portable);
        plat::raster::DrawTriangles({kSize, reinterpret_cast<uint8_t*>(pixels.data()), kSize * 2, false,
                                     reinterpret_cast<uint8_t*>(depths.data()), kSize * 2},
                                    vertices, draws);
        plat::raster::UsePortableCode(false);
        pictures[portable] = pixels;
        pictures[portable].insert(pictures[portable].end(), depths.begin(), depths.end());
    }
    EXPECT_EQ(pictures[0], pictures[1]);
    EXPECT_GT(std::count_if(pictures[0].begin(), pictures[0].begin() + kSize * kSize, [](int p) { return p != 0; }),
              1000);
}
