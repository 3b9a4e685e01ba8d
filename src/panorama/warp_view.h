// One panorama: where its files are, what is kept of them in memory, and how they get into the shared faces.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/node_list.h"
#include "movie/vxm_dll.h"
#include "panorama/cube_camera.h"
#include "panorama/depth_codec.h"
#include "panorama/occlusion_map.h"

// The endings of the faces' file names, in the order of PanoramaFace.
constexpr const char* kFaceSuffixes[kFaceCount] = {"ft", "bk", "up", "dn", "lf", "rt"};

// What a depth file begins with.
struct ZbfHeader {
    CVector3 origin;  // of the camera that took the panorama, in the world
    float unused1[3] = {};
    uint32_t unused2 = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};
static_assert(sizeof(ZbfHeader) == 36);

// One coded picture of a packed panorama.
class CWarpChunk {
public:
    explicit CWarpChunk(std::vector<uint8_t> data) : Data(std::move(data)) {}
    virtual ~CWarpChunk() = default;
    virtual bool IsZB3() const { return false; }

    std::vector<uint8_t> Data;
};

// The faces that a panorama is loaded into. All views share them.
struct LoadedFaces {
    std::array<CImage, kFaceCount> colours;
    std::array<CImage, kFaceCount> depths;
    std::array<COcclusionMap, kFaceCount> occlusion;
};

class CWarpView : public CNode {
public:
    enum {
        kEmpty,
        kPacked,  // the packed pictures are in memory
        kLoaded,  // the faces hold this panorama; of all views only the current one can be so
    };

    // Both folders end in a separator. Colours are in the screen's format of this moment.
    CWarpView(const char* name, LoadedFaces& faces, const std::string& firstFolder, const std::string& secondFolder);

    // Brings the panorama into the faces. False when a picture ends too early; missing files end the program.
    bool LoadPanorama();

    bool LoadFaces();
    bool LoadTexture(int face);
    bool LoadZBuff(int face);
    bool LoadPacked();
    bool DecodePacked();

    // The faces are about to hold another panorama, or do so already.
    void LeaveFaces() { State = ColourChunks[0] ? kPacked : kEmpty; }

    int State = kEmpty;
    CVector3 Origin;
    std::array<std::unique_ptr<CWarpChunk>, kFaceCount> ColourChunks;
    std::array<std::unique_ptr<CWarpChunk>, kFaceCount> DepthChunks;

private:
    std::string FacePath(int face, const char* extension) const;
    void ReadGroup(int face, class CByteReader& group);
    void DecodeColours(int face);
    void DecodeDepths(int face);

    LoadedFaces& faces;
    std::string firstFolder;
    std::string secondFolder;
    CPixelFormat screenFormat;
    VxmDecoderHolder decoder;  // made for the first packed picture
};
