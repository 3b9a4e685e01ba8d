#include "panorama/warp.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

#include "framework/display.h"
#include "imaging/tga.h"
#include "platform/testing.h"
#include "sample/writers/byte_writer.h"
#include "support/compass_room.h"
#include "support/damage.h"
#include "support/near.h"

namespace {

constexpr int kWidth = 192;
constexpr int kHeight = 144;

// The plain pixels behind a header, coded as runs of 128 different ones.
std::string InRuns(const std::string& tga) {
    constexpr size_t kHeaderBytes = 18, kRunBytes = 256;
    std::string coded = tga.substr(0, kHeaderBytes);
    for (size_t at = kHeaderBytes; at < tga.size(); at += kRunBytes) {
        coded += '\x7F' + tga.substr(at, kRunBytes);
    }
    return coded;
}

// Our rasterizer draws the panorama into an image; no display is open.
class Warp : public testing::Test {
protected:
    Warp() {
        g_SoftwareWarp = true;
        g_Software3D = false;
        g_ScreenWidth = kWidth;
        g_ScreenHeight = kHeight;
        g_ScreenPixelFormat.SetFromCode(kFormatR5G6B5);
        AimCamera(camera, kWidth, kHeight, {1, 0.4f, 1});
        view.Create(kWidth, kHeight, g_ScreenPixelFormat);
    }

    std::unique_ptr<CWarp> MakeWarp(bool keepsViews) {
        return std::make_unique<CWarp>("First\\", "Second\\", CPixelFormat().SetFromCode(kFormatZ32), keepsViews, true,
                                       nullptr);
    }

    void WriteSixPictures(const std::string& name, const CVector3& origin) {
        room.origin = origin;
        for (size_t face = 0; face < 6; ++face) {
            std::string tga = WriteFaceTga(room.faces[face]);
            tga[2] = "\0\1\2\3\x0A\x0B"[face];  // one that nobody knows stands for plain pixels
            files.Write("First/" + name + kPanoramaEndings[face] + ".tga",
                        tga[2] == kTrueColourRuns ? InRuns(tga) : tga);
            files.Write("First/" + name + kPanoramaEndings[face] + ".zbf", WriteFaceZbf(room.faces[face], origin));
        }
    }

    void WritePacked(const std::string& path, const CVector3& origin, DepthPacking packing = DepthPacking::Blocks) {
        room.origin = origin;
        files.Write(path + ".vxm", WritePackedPanorama(room, packing));
    }

    // The room is shown, and its depths are right.
    void ExpectRoom(CWarp& warp) {
        warp.Draw(camera, view);
        ASSERT_FALSE(warp.Draw(camera, view));
        EXPECT_LT(WorstCompassError(camera, view), 1.2f);

        CImage depths;
        depths.Create(kWidth, kHeight, CPixelFormat().SetFromCode(kFormatZ32));
        warp.ObjectRegion().AddRect({0, kHeight - 1, kWidth - 1, 0});
        warp.DrawDepthPass(camera, depths);
        float worst = 0;
        for (int y = 0; y < kHeight; ++y) {
            for (int x = 0; x < kWidth; ++x) {
                const float shown = static_cast<float>(depths.RowAs<uint32_t>(y)[x]) / 2147483648.0f;
                worst = std::max(worst, std::fabs(shown - CompassDepth(DirectionAt(camera, x, y))));
            }
        }
        EXPECT_LT(worst, 0.01f);
    }

    CVector3 CameraPlace() const { return camera.Frame.GetPosition(g_RootFrame); }

    const plat::test::Sandbox files;
    PaintedPanorama room = PaintCompassRoom();
    CCamera camera;
    CImage view;
};

constexpr CVector3 kHere{1, 2, 3};
constexpr CVector3 kThere{4, 5, 6};

TEST_F(Warp, ShowsPanoramasOfEveryKind) {
    WriteSixPictures("pictures", kHere);
    WritePacked("First/blocks", kHere);
    WritePacked("Second/grid", kHere, DepthPacking::Grid);
    for (const int screen : {kFormatR5G6B5, kFormatR5G5B5}) {
        g_ScreenPixelFormat.SetFromCode(screen);
        view.Create(kWidth, kHeight, g_ScreenPixelFormat);
        const auto warp = MakeWarp(true);
        EXPECT_FALSE(warp->Draw(camera, view)) << "nothing to draw yet";
        for (const char* name : {"pictures", "blocks", "grid"}) {
            SCOPED_TRACE(name);
            camera.Frame.SetPosition(g_RootFrame, {});
            ASSERT_TRUE(warp->SetPanorama(name, camera));
            EXPECT_TRUE(IsNear(CameraPlace(), kHere));
            EXPECT_TRUE(warp->Draw(camera, view)) << "the first time the faces are only filled";
            ExpectRoom(*warp);
        }
    }
}

TEST_F(Warp, KeepsViewsOrReadsThemAgain) {
    const auto loads = [this](CWarp& warp, const char* name) {
        try {
            return warp.SetPanorama(name, camera);
        } catch (const std::domain_error&) {
            return false;
        }
    };
    for (const bool keeps : {true, false}) {
        SCOPED_TRACE(keeps);
        WritePacked("First/packed", kHere);
        WriteSixPictures("pictures", kThere);
        const auto warp = MakeWarp(keeps);
        ASSERT_TRUE(loads(*warp, "packed"));
        ASSERT_TRUE(loads(*warp, "pictures"));
        EXPECT_EQ(warp->Views().count, keeps ? 2 : 0);
        warp->Draw(camera, view);

        ASSERT_TRUE(loads(*warp, "PICTURES")) << "the current one again";
        EXPECT_EQ(warp->Draw(camera, view), !keeps) << "only a view that was read anew fills the faces";

        WritePacked("First/packed", kThere);  // another place now
        ASSERT_TRUE(loads(*warp, "packed"));
        EXPECT_TRUE(IsNear(CameraPlace(), keeps ? kHere : kThere));
        WriteSixPictures("pictures", kHere);  // pictures are read again in any case
        ASSERT_TRUE(loads(*warp, "pictures"));
        EXPECT_TRUE(IsNear(CameraPlace(), kHere));

        warp->ForgetPanoramas();
        EXPECT_EQ(warp->Views().count, 0);
        EXPECT_FALSE(warp->Draw(camera, view));
    }
}

TEST_F(Warp, SaysWhatIsWrongAndKeepsTheOldView) {
    const std::string tga = WriteFaceTga(room.faces[4]);
    const std::string zbf = WriteFaceZbf(room.faces[4], kThere);
    std::string smallTga = tga;
    smallTga[13] = 1;  // 256 pixels wide
    std::string tallZbf = zbf;
    tallZbf[33] = 4;  // 1024 pixels high
    const struct {
        const char* file;
        std::string content;
        std::string message;  // none: SetPanorama is false
    } kCases[] = {
        {"newlf.tga", "", "CWarp::LoadTexture (First\\newlf.tga):\nRead Error..."},
        {"newlf.tga", smallTga, "CWarp::LoadTexture (First\\newlf.tga):\nles tga ne sont pas dans la bonne taille..."},
        {"newlf.tga", tga.substr(0, 9000), ""},
        {"newlf.zbf", zbf.substr(0, 30), "CWarp::LoadZBuff (First\\newlf.zbf):\nRead Error..."},
        {"newlf.zbf", tallZbf, "CWarp::LoadZBuff (First\\newlf.zbf):\nRead Error..."},
    };
    for (const bool oldIsPacked : {true, false}) {
        oldIsPacked ? WritePacked("First/old", kHere) : WriteSixPictures("older", kHere);
        const auto warp = MakeWarp(oldIsPacked);
        ASSERT_TRUE(warp->SetPanorama(oldIsPacked ? "old" : "older", camera));
        const auto expectFailure = [&](const std::string& message) {
            SCOPED_TRACE(message);
            std::string said;
            try {
                EXPECT_FALSE(warp->SetPanorama("new", camera));
            } catch (const std::domain_error& error) {
                said = error.what();
            }
            EXPECT_EQ(said, message);
            EXPECT_TRUE(IsNear(CameraPlace(), kHere));
            warp->RestoreFaces();
            ExpectRoom(*warp);
        };
        expectFailure("CWarp::LoadTexture (First\\newft.tga):\nFile not found...");
        const PaintedPanorama good = room;
        for (PaintedFace& face : room.faces) {  // what is read before the damage must not stay
            std::fill(face.colours.begin(), face.colours.end(), uint16_t{0});
            std::fill(face.depths.begin(), face.depths.end(), 0.9f);
        }
        WriteSixPictures("new", kThere);
        for (const auto& c : kCases) {
            const std::string path = std::string("First/") + c.file;
            const std::string whole = files.Read(path);
            files.Write(path, c.content);
            expectFailure(c.message);
            files.Write(path, whole);
        }
        room = good;
        files.Write("First/newft.tga", "");
        std::remove((files.Folder() + "/First/newft.tga").c_str());
    }
}

TEST_F(Warp, MissingDepthsAreFarAway) {
    WriteSixPictures("short", kHere);
    const std::string zbf = WriteFaceZbf(room.faces[kFaceFront], kHere);
    files.Write("First/shortft.zbf", zbf.substr(0, zbf.size() / 2));
    const auto warp = MakeWarp(false);
    std::fill_n(warp->WorkingDepth(kFaceFront).RowAs<uint32_t>(0), kFaceSize * kFaceSize, 7u);
    ASSERT_TRUE(warp->SetPanorama("short", camera));
    warp->RestoreFaces();
    EXPECT_NE(warp->WorkingDepth(kFaceFront).RowAs<uint32_t>(0)[0], 0u);
    EXPECT_EQ(warp->WorkingDepth(kFaceFront).RowAs<uint32_t>(kFaceSize - 1)[0], 0u);
}

// The panorama by software, the 3D objects by the device: both keep to the same part of the screen.
TEST_F(Warp, ItsViewportCutsObjectsOfTheDeviceToo) {
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "", kDisplaySoftwareWarp));
    const ViewportRect middle = {100, 379, 639, 0};
    const CWarp warp("", "", CPixelFormat().SetFromCode(kFormatZ32), false, false, &middle);
    CD3DVertexBatch batch;
    batch.BeginPolygon();
    for (const auto& [x, y] : {std::pair{-10.0f, -10.0f}, {2000.0f, -10.0f}, {-10.0f, 2000.0f}}) {
        batch.SetDiffuse({1, 1, 1, 1});
        batch.AddVertex(x, y, 0.5f, 1);
    }
    g_D3DDevice->BeginScene();
    g_D3DDevice->SetTextureStageState(0, D3DTSS_COLOROP, D3DTOP_SELECTARG2);
    batch.Flush();
    g_D3DDevice->EndScene();
    const CImageLock lock(g_BackBuffer, kImageRead);
    for (const int row : {99, 100, 379, 380}) {
        EXPECT_EQ(g_BackBuffer.RowAs<uint16_t>(row)[320] != 0, row >= 100 && row < 380) << row;
    }
}

// The groups of a packed file, with pictures of a few bytes.
TEST_F(Warp, DamagedPackedFilesAreReadToTheirEnd) {
    CByteWriter file;
    file.PutText(std::string(64, '\0'));
    for (int group = 0; group < 6; ++group) {
        if (group > 1) {
            file.Put(uint32_t{4});  // an empty one
            continue;
        }
        file.Put(uint32_t{4 + 12 + 12 + 48});
        for (const char* tag : {"IX", "??"}) {
            file.Put(uint32_t{11});  // read as 12
            file.PutText(tag);
            file.PutText({"\0\0\2\1\x34\x12", 6});
        }
        file.Put(uint32_t{45});
        file.PutText({"ZB\0\0\0", 5});
        file.PutText(std::string(39, '\1'));
    }
    LoadedFaces faces;
    const auto load = [&](const std::string& content) {
        files.Write("First/x.vxm", content);
        auto view = std::make_unique<CWarpView>("x", faces, "First\\", "Second\\");
        EXPECT_TRUE(view->LoadPacked());
        return view;
    };
    const auto whole = load(file.Bytes());
    for (int face = 0; face < kFaceCount; ++face) {
        const bool isThere = face == kFaceBack || face == kFaceDown;  // these two come first
        EXPECT_EQ(whole->ColourChunks[face] != nullptr, isThere) << face;
        EXPECT_EQ(whole->DepthChunks[face] != nullptr, isThere) << face;
    }
    ForEachDamage(file.Bytes(), load);
}

}  // namespace
