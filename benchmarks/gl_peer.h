// The peer of our rasterizers: the same triangles through OpenGL ES, drawn in software by Mesa. It needs no display.
#pragma once

#include <cstdint>
#include <vector>

// In screen space, as our own vertices are: pixels from the top left, z from 0 (near) to 1, and w as 1/w.
struct PeerVertex {
    float x, y, z, rhw;
    uint8_t red, green, blue, alpha;  // multiplies the texture
    float u, v;
};

class CGlPeer {
public:
    static constexpr int kAllCores = -1;

    // Draws into 5-6-5 pixels with a 24-bit depth buffer. With 0 threads, all work is done by the caller's own.
    // Ends the program, with a word why, when there is no OpenGL.
    CGlPeer(int width, int height, int threads = kAllCores);
    CGlPeer(const CGlPeer&) = delete;
    CGlPeer& operator=(const CGlPeer&) = delete;

    // A 5-6-5 texture; coordinates beyond its edge stay at the edge.
    unsigned AddTexture(int width, int height, const uint16_t* texels, bool linear);

    void Clear();
    void Draw(unsigned texture, const std::vector<PeerVertex>& triangles, bool depthTest, bool shaded = true);
    void Finish();  // returns when everything is drawn

    std::vector<uint16_t> Read();  // the picture, top row first

private:
    void MakeCurrent() const;

    int width, height;
    void* display;
    void* context;
    unsigned shadedProgram, plainProgram;
};
