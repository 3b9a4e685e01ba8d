// Sprites: instances of `.spr` files, each with its own position, clip rectangle and animation, and their manager.
#pragma once

#include "base/node_list.h"
#include "base/rect.h"
#include "base/str.h"
#include "imaging/image.h"
#include "imaging/sprite_lib.h"

// A frame number for Draw and GetZone: the sprite's current frame.
constexpr int kCurrentFrame = 0x0FFFFFFE;

class CSpriteFile : public SprLib {
public:
    using SprLib::SprLib;

    // Reads folder + name + ".spr", once.
    bool Load(const char* folder) override;
    int GetFrameCount() const;
    SIZE GetFrameSize(int frame) const;
};

// A sprite without a picture. Its node's flag word is the visible flag.
class CSpriteBase : public CNode {
public:
    CSpriteBase(CSpriteFile* file, const char* name, int id);
    ~CSpriteBase() override;
    CSpriteBase(const CSpriteBase&) = delete;
    CSpriteBase& operator=(const CSpriteBase&) = delete;

    virtual void GetZone(CRect& zone, const CImageBase& image, int frame);
    virtual bool Load(const char* folder);
    virtual void Draw(CImageBase& image, int frame);

    CSpriteFile* file;       // not owned; counts this sprite as a user
    CRect clip{0, 0, 0, 0};  // left = right: the whole image
    int frame = 0;
    int step = 0;
    bool pingPong = false;
    float framesPerSecond = 0;  // 0: one step each draw
    float framePosition = 0;
    double startTime = 0;
    double timeOffset = 0;
    double lastTime = -1.0;  // -1: timing has not started
    int x = 0;
    int y = 0;
    bool noPosition = true;  // each frame stands at its own place
};

// The image given to GetZone and Draw is locked by the caller.
class CSprite : public CSpriteBase {
public:
    using CSpriteBase::CSpriteBase;

    // The rectangle that the frame covers in the image.
    void GetZone(CRect& zone, const CImageBase& image, int frame) override;
    // Draws, then animates.
    void Draw(CImageBase& image, int frame) override;
    void Animate();
};

// Owns sprites and their files; sprites of one name share a file.
class CSpriteManager {
public:
    // `folder` ends with its separator.
    CSpriteManager(const char* folder, const CPixelFormat& screenFormat);
    ~CSpriteManager();
    CSpriteManager(const CSpriteManager&) = delete;
    CSpriteManager& operator=(const CSpriteManager&) = delete;

    // Null when the file does not load. Without a folder the manager's own is used.
    CSprite* CreateSprite(const char* name, int id, const char* folder = nullptr);
    bool RemoveSprite(int id);
    void DeleteSprite(CSprite* sprite);
    // For every sprite, present and future.
    void SetClipRect(const CRect& rect);

    // for (CSprite* s = m.FirstSprite(); s; s = m.NextSprite())
    CSprite* FirstSprite();
    CSprite* NextSprite();

    // Every visible sprite, later ones over earlier ones.
    void DrawAll(CImageBase& image);

    CNodeList files;
    CNodeList sprites;
    CStr folder;
    CPixelFormat screenFormat;
    CRect clip{0, 0, 0, 0};
    CSprite* cursor = nullptr;

private:
    void DeleteUnused(CSpriteFile* file);
};
