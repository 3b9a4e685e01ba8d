// The cameras that took the six faces of a panorama.
#pragma once

#include "imaging/pixel_format.h"
#include "scene/camera.h"

// The faces in the order in which everything here counts them.
enum PanoramaFace { kFaceFront, kFaceBack, kFaceUp, kFaceDown, kFaceLeft, kFaceRight, kFaceCount };

// Pixels along the side of a face.
constexpr int kFaceSize = 512;

// One square camera that turns to the face asked for. The focal length is one texel less than a quarter turn needs, so
// that neighbouring faces overlap by a texel at their edges. A texel shows what the camera sees through its middle.
class CCubeCamera {
public:
    explicit CCubeCamera(int faceSize);

    // Valid until another face is asked for.
    const CCamera& GetFaceCamera(int face);

    CFrame& Frame() { return camera.Frame; }

private:
    CQuaternion orientations[kFaceCount];
    CCamera camera;
    int currentFace = -1;
};

// The format of stored depth pictures.
CPixelFormat& ZbfPixelFormat(CPixelFormat& format);
