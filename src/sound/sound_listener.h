// The listener follows the camera.
#pragma once

class CFrame;

// Looks along the frame's z axis, with its -y axis up. False without 3D sound.
bool UpdateSoundListener(const CFrame* frame, bool commit);
