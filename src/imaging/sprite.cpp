#include "imaging/sprite.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <string>

#include "base/clock.h"

namespace {

// Where and how a sprite meets the image, as the module wants it. A clip rectangle may be larger than the image: the
// module knows no image size.
SprDestination DestinationOf(const CImageBase& image, const CRect& clip) {
    CRect area(0, 0, -1, -1);
    if (clip.left == clip.right) {
        area = image.Bounds();
    } else {
        area.Intersect(clip, image.Bounds());
    }
    return {image.pixels, image.pitch, area.top, area.bottom, area.left, area.right};
}

// What lies in memory of each file. An interface has many managers that show the same buttons.
std::weak_ptr<uint8_t[]>& LoadedBody(const CStr& path) {
    static std::map<std::string, std::weak_ptr<uint8_t[]>> bodies;
    return bodies[path.text];
}

}  // namespace

bool CSpriteFile::Load(const char* folder) {
    if (body) {
        return true;
    }
    const CStr path = CStr(folder) + name + ".spr";
    std::weak_ptr<uint8_t[]>& loaded = LoadedBody(path);
    body = loaded.lock();
    uint32_t size = 0;
    if (body || !GetFileSizeByName(path.text, size)) {
        return body != nullptr;
    }
    body = std::make_unique<uint8_t[]>(size);
    ReadThroughThisFile();
    if (LoadSpriteFile(path.text, body.get()) != kSpriteOk) {
        body.reset();
    }
    loaded = body;
    return body != nullptr;
}

int CSpriteFile::GetFrameCount() const {
    return body ? Spr_GetNb(body.get()) : 0;
}

SIZE CSpriteFile::GetFrameSize(int frame) const {
    int32_t size[2] = {};
    if (body) {
        Spr_Gett(body.get(), frame, size);
    }
    return {size[0], size[1]};
}

CSpriteBase::CSpriteBase(CSpriteFile* file, const char* name, int id) : CNode(name, id, 0), file(file) {
    ++file->useCount;
}

CSpriteBase::~CSpriteBase() {
    --file->useCount;
}

void CSpriteBase::GetZone(CRect& zone, const CImageBase&, int) {
    zone = {};
}

bool CSpriteBase::Load(const char* folder) {
    return file->Load(folder);
}

void CSpriteBase::Draw(CImageBase&, int) {}

void CSprite::GetZone(CRect& zone, const CImageBase& image, int wanted) {
    int32_t edges[4] = {};
    Spr_Getz(file->body.get(), DestinationOf(image, clip), noPosition ? kSprNoPosition : x,
             noPosition ? kSprNoPosition : y, wanted == kCurrentFrame ? frame : wanted, edges);
    zone = CRect(edges[0], edges[1], edges[2], edges[3]);
}

void CSprite::Draw(CImageBase& image, int wanted) {
    Spr_Aff(file->body.get(), DestinationOf(image, clip), noPosition ? kSprNoPosition : x,
            noPosition ? kSprNoPosition : y, wanted == kCurrentFrame ? frame : wanted);
    Animate();
}

void CSprite::Animate() {
    const int count = file->GetFrameCount();
    if (framesPerSecond != 0) {
        if (lastTime == -1.0) {
            lastTime = 0;
            startTime = CClock::Seconds();
        }
        const double time = CClock::Seconds() - startTime + timeOffset;
        const double position = framePosition + (time - lastTime) * framesPerSecond;
        lastTime = time;
        const double wrapped = count > 0 ? std::fmod(position, count) : 0;
        framePosition = static_cast<float>(wrapped < 0 ? wrapped + count : wrapped);
        // Just below 0 the sum rounds up to the count itself.
        frame = std::clamp(static_cast<int>(framePosition), 0, std::max(count - 1, 0));
        return;
    }
    frame += step;
    if (frame >= 0 && frame < count) {
        return;
    }
    if (count == 0 || (pingPong && count < 2)) {
        frame = 0;
    } else if (pingPong) {
        step = frame < 0 ? 1 : -1;
        frame = frame < 0 ? 1 : count - 2;
    } else {
        frame = (frame % count + count) % count;
    }
}

CSpriteManager::CSpriteManager(const char* folder, const CPixelFormat& screenFormat)
    : folder(folder), screenFormat(screenFormat) {}

CSpriteManager::~CSpriteManager() {
    sprites.DeleteAll();  // they count themselves out of their files
    files.DeleteAll();
}

CSprite* CSpriteManager::CreateSprite(const char* name, int id, const char* from) {
    auto* file = static_cast<CSpriteFile*>(files.FindByName(name, nullptr, true));
    if (!file) {
        file = new CSpriteFile(name, screenFormat, id);
        files.Insert(file);
    }
    auto sprite = std::make_unique<CSprite>(file, name, id);
    if (!sprite->Load(from ? from : folder.text)) {
        sprite.reset();
        DeleteUnused(file);
        return nullptr;
    }
    sprite->clip = clip;
    sprite->flags = 1;
    sprites.Insert(sprite.get());
    return sprite.release();
}

bool CSpriteManager::RemoveSprite(int id) {
    auto* sprite = static_cast<CSprite*>(sprites.FindById(id));
    DeleteSprite(sprite);
    return sprite != nullptr;
}

void CSpriteManager::DeleteSprite(CSprite* sprite) {
    if (!sprite) {
        return;
    }
    if (cursor == sprite) {  // an iteration goes on behind it
        cursor = static_cast<CSprite*>(sprite->prev);
    }
    CSpriteFile* file = sprite->file;
    sprites.Remove(sprite);
    delete sprite;
    DeleteUnused(file);
}

void CSpriteManager::DeleteUnused(CSpriteFile* file) {
    if (file->useCount == 0) {
        files.Remove(file);
        delete file;
    }
}

void CSpriteManager::SetClipRect(const CRect& rect) {
    clip = rect;
    for (CSprite& sprite : Each<CSprite>(sprites)) {
        sprite.clip = rect;
    }
}

CSprite* CSpriteManager::FirstSprite() {
    return cursor = static_cast<CSprite*>(sprites.head);
}

CSprite* CSpriteManager::NextSprite() {
    return cursor = static_cast<CSprite*>(cursor ? cursor->next : sprites.head);
}

void CSpriteManager::DrawAll(CImageBase& image) {
    for (CSprite& sprite : Each<CSprite>(sprites)) {
        if (sprite.flags) {
            sprite.Draw(image, kCurrentFrame);
        }
    }
}
