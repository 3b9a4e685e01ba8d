#include "panorama/cube_camera.h"

CCubeCamera::CCubeCamera(int faceSize) {
    constexpr float kFieldOfView = 1.5747104f;  // a focal length of 255 for 512 pixels
    constexpr struct {
        CVector3 direction, up;
    } kFaces[kFaceCount] = {{{0, 0, 1}, {0, -1, 0}}, {{0, 0, -1}, {0, -1, 0}}, {{0, -1, 0}, {0, 0, -1}},
                            {{0, 1, 0}, {0, 0, 1}},  {{-1, 0, 0}, {0, -1, 0}}, {{1, 0, 0}, {0, -1, 0}}};
    for (int face = 0; face < kFaceCount; ++face) {
        orientations[face] = CQuaternion::LookAt(kFaces[face].direction, kFaces[face].up);
    }
    const float centre = static_cast<float>(faceSize) / 2;
    camera.SetCenter(centre, centre);
    camera.SetWindow(0, faceSize - 1, faceSize - 1, 0);
    camera.SetFieldOfView(kFieldOfView, faceSize, faceSize, 1, 1);
    camera.SetNear(1);
}

const CCamera& CCubeCamera::GetFaceCamera(int face) {
    if (face != currentFace) {
        camera.Frame.SetOrientation(g_RootFrame, orientations[face]);
        currentFace = face;
    }
    return camera;
}

CPixelFormat& ZbfPixelFormat(CPixelFormat& format) {
    return format.SetFromCode(kFormatD32);
}
