// The pictures of a widget: its sprites, border, patterns and their animation, and how the tree is drawn.
#include <algorithm>
#include <vector>

#include "base/debug_trace.h"
#include "base/errors.h"
#include "base/win_file.h"
#include "imaging/pixels16.h"
#include "widgets/widget_objet.h"

namespace {

// To a sprite, a rectangle of one column would mean the whole image.
CRect SpriteClip(CRect area) {
    area.right += area.left == area.right ? 1 : 0;
    return area;
}

void DrawSpriteAt(CSprite* sprite, CImageBase& image, const CRect& area, int32_t x, int32_t y) {
    if (sprite) {
        sprite->noPosition = false;
        sprite->x = x;
        sprite->y = y;
        sprite->clip = SpriteClip(area);
        sprite->Draw(image, kCurrentFrame);
    }
}

// Calls visit(i) for each tile i from 1 to count, side by side from `start`, that meets the range from `first` to
// `last`.
template <class Visit>
void ForEachTile(int32_t start, int32_t tile, int32_t count, int32_t first, int32_t last, Visit visit) {
    const int32_t begin = std::max(1, (first - start) / tile);
    const int32_t end = std::min(count, (last - start) / tile);
    for (int32_t i = begin; i <= end; ++i) {
        visit(i);
    }
}

}  // namespace

// ---- Drawing the tree ----

void CWidgetObjet::Invalidate() {
    for (CWidgetObjet* widget = this; widget && widget->visible; widget = widget->parent) {
        if (widget->dirty[kImagePass] && widget->dirty[kTextPass]) {
            return;
        }
        widget->dirty[kImagePass] = widget->dirty[kTextPass] = true;
    }
}

void CWidgetObjet::InvalidateAll() {
    fullRedraw[kImagePass] = fullRedraw[kTextPass] = true;
    Invalidate();
}

// The background goes over the whole place of a child that is drawn again. Whoever shares that place is drawn again,
// too.
void CWidgetObjet::SpreadDirtyChildren() {
    std::vector<CWidgetObjet*> dirtyChildren;
    std::vector<CWidgetObjet*> cleanChildren;
    for (CWidgetObjet& child : Children()) {
        (child.dirty[kImagePass] ? dirtyChildren : cleanChildren).push_back(&child);
    }
    for (size_t i = 0; i < dirtyChildren.size(); ++i) {
        const CWidgetObjet* changed = dirtyChildren[i];
        std::erase_if(cleanChildren, [&](CWidgetObjet* child) {
            CRect common;
            const bool shares = child->visible && (common.Intersect(changed->bounds, child->bounds) ||
                                                   common.Intersect(changed->drawnBounds, child->bounds));
            if (shares) {
                child->dirty[kImagePass] = child->dirty[kTextPass] = true;
                dirtyChildren.push_back(child);
            }
            return shares;
        });
    }
}

void CWidgetObjet::DrawTree(CImageBase* image, HDC dc, DrawPass pass) {
    if (fullRedraw[pass]) {
        for (CWidgetObjet& child : Children()) {
            DeleteIfMarked(&child);
        }
        DrawBackground(image, pass, rect);
        Draw(image, dc, pass);
        fullRedraw[pass] = false;
    } else if (dirty[pass]) {
        if (pass == kImagePass) {
            SpreadDirtyChildren();
        }
        for (CWidgetObjet& child : Children()) {
            if (child.dirty[pass]) {
                DrawBackground(image, pass, child.bounds);
                if (child.drawnBounds != child.bounds) {
                    DrawBackground(image, pass, child.drawnBounds);
                }
            }
            DeleteIfMarked(&child);
        }
        for (CWidgetObjet& child : Children()) {
            if (child.dirty[pass]) {
                child.Draw(image, dc, pass);
            }
        }
    }
    dirty[pass] = false;
}

void CWidgetObjet::Draw(CImageBase* image, HDC dc, DrawPass pass) {
    if (pass == kImagePass) {
        drawnBounds = visible ? bounds : kNowhere;
    }
    if (visible) {
        if (pass == kImagePass) {
            DrawSprites(*image);
            DrawBorder(*image);
        } else if (textDraw) {
            textDraw->Draw(dc);
        }
        DrawExtra(image, dc, pass);
        for (CWidgetObjet& child : Children()) {
            child.Draw(image, dc, pass);
        }
    }
    dirty[pass] = false;  // last: drawing may set it
}

void CWidgetObjet::DrawExtra(CImageBase*, HDC, DrawPass) {}

void CWidgetObjet::DrawBackground(CImageBase* image, DrawPass pass, const CRect& area) {
    if (pass != kImagePass) {
        return;
    }
    if (tileSize > 0) {
        DrawPatterns(*image, area);
    } else if (bitmapSprite) {
        bitmapSprite->clip = SpriteClip(area);
        DrawSprites(*image);
    }
}

// ---- Sprites ----

void CWidgetObjet::LoadSprites() {
    if (!hasPatterns) {
        LoadBitmap(bitmapName.text);
        return;
    }
    for (int i = 0; i < kPatterns; ++i) {
        patternSprites[i] = AddSprite(patternNames[i].text, i + 1);
    }
    ShowAllSprites(false);  // only the background draws them
    if (GetWidth() >= 1 && GetHeight() >= 1) {
        SetSize(GetWidth(), GetHeight());
    }
}

CSprite* CWidgetObjet::AddSprite(const char* sprite, int32_t spriteId, bool pingPong, bool centred, int32_t step,
                                 const char* folder, const char* fallbackFolder) {
    if (!sprite || !sprite[0] || !sprite[1]) {
        return nullptr;
    }
    CSprite* added = sprites->CreateSprite(sprite, spriteId, folder);
    if (!added && fallbackFolder) {
        added = sprites->CreateSprite(sprite, spriteId, fallbackFolder);
    }
    if (!added && spritesOptional) {
        DebugTrace << "Sprite " << sprite << " of widget " << id << " is missing\n";
        return nullptr;
    }
    if (!added) {
        for (const char* from : {folder ? folder : sprites->folder.text, fallbackFolder}) {
            const CStr path = CStr(from) + sprite + ".spr";
            if (from && FileExists(path.text)) {
                RaiseError(1, "%s", UnknownFormMessage(path.text).c_str());
            }
        }
        RaiseError(1, "CWidgetObjet::AddSprite : Sprite non trouvé (nom:%s;id_widget:%d;id:%d) !", sprite, id,
                   spriteId);
    }
    if (added->file->GetFrameCount() > 0) {
        added->pingPong = pingPong;
        added->step = pingPong || animating ? 1 : step;
        added->framesPerSecond = animSpeed;
    }
    const SIZE size = GetSpriteSize(added);
    if (GetWidth() <= 0) {
        SetWidth(size.cx);
    }
    if (GetHeight() <= 0) {
        SetHeight(size.cy);
    }
    const POINT place = centred ? GetCenter() : GetPosition();
    PlaceSprite(added, place.x, place.y, centred);
    ShowSprite(added, true);
    return added;
}

bool CWidgetObjet::ShowSprite(CSprite* sprite, bool on) {
    if (!sprite) {
        return false;
    }
    if ((sprite->flags != 0) != on) {
        Invalidate();
        sprite->flags = on ? 1 : 0;
    }
    return true;
}

void CWidgetObjet::SwapSprites(CSprite* shown, CSprite* hidden) {
    if (ShowSprite(shown, true)) {
        ShowSprite(hidden, false);
    }
}

void CWidgetObjet::ShowAllSprites(bool on) {
    for (CSprite* sprite = sprites->FirstSprite(); sprite; sprite = sprites->NextSprite()) {
        sprite->flags = on ? 1 : 0;
    }
}

void CWidgetObjet::ShowOnly(std::initializer_list<CSprite*> shown) {
    ShowAllSprites(false);
    for (CSprite* sprite : shown) {
        ShowSprite(sprite, true);
    }
}

bool CWidgetObjet::PlaceSprite(CSprite* sprite, int32_t x, int32_t y, bool centred) {
    if (!sprite) {
        return false;
    }
    if (centred) {
        const SIZE size = GetSpriteSize(sprite);
        x -= size.cx / 2;
        y -= size.cy / 2;
    }
    if (sprite->noPosition || sprite->x != x || sprite->y != y) {
        sprite->noPosition = false;
        sprite->x = x;
        sprite->y = y;
        sprite->clip = SpriteClip(rect);
        Invalidate();
    }
    return true;
}

void CWidgetObjet::MoveSprites(int32_t dx, int32_t dy) {
    for (CSprite* sprite = sprites->FirstSprite(); sprite; sprite = sprites->NextSprite()) {
        PlaceSprite(sprite, sprite->x + dx, sprite->y + dy, false);
    }
}

SIZE CWidgetObjet::GetSpriteSize(const CSprite* sprite) {
    return sprite ? sprite->file->GetFrameSize(sprite->frame) : SIZE{0, 0};
}

CSprite* CWidgetObjet::LoadBitmap(const char* bitmap) {
    const CStr newName = bitmap;  // it may be the name that is replaced
    RemoveSprite(bitmapSprite);
    bitmapName = newName;
    bitmapSprite = AddSprite(bitmapName.text, 0);
    return bitmapSprite;
}

// ---- Size, border and patterns ----

void CWidgetObjet::SetSize(int32_t width, int32_t height) {
    if (hasPatterns && patternSprites[kTopLeft]) {
        SetPatternSize(width, height);
    } else {
        SetWidth(width);
        SetHeight(height);
    }
    for (CSprite* sprite = sprites->FirstSprite(); sprite; sprite = sprites->NextSprite()) {
        sprite->clip = SpriteClip(rect);
    }
    UpdateBounds();
    Invalidate();
}

void CWidgetObjet::SetPatternSize(int32_t width, int32_t height) {
    tileSize = std::max<int32_t>(GetSpriteSize(patternSprites[kTopLeft]).cy, 1);
    patternRows = (height + tileSize - 1) / tileSize;
    patternColumns = (width + tileSize - 1) / tileSize;
    const int32_t left = rect.left - (patternColumns * tileSize - width) / 2;
    const int32_t top = rect.top - (patternRows * tileSize - height) / 2;
    rect = CRect(left - tileSize, top - tileSize, left + (patternColumns + 1) * tileSize - 1,
                 top + (patternRows + 1) * tileSize - 1);
}

void CWidgetObjet::DrawPatterns(CImageBase& image, const CRect& area) {
    const int32_t right = rect.left + tileSize * (patternColumns + 1);
    const int32_t bottom = rect.top + tileSize * (patternRows + 1);
    const auto draw = [&](Pattern pattern, int32_t x, int32_t y) {
        DrawSpriteAt(patternSprites[pattern], image, area, x, y);
    };
    const auto forEachColumn = [&](auto visit) {
        ForEachTile(rect.left, tileSize, patternColumns, area.left, area.right,
                    [&](int32_t i) { visit(rect.left + i * tileSize); });
    };
    const auto forEachRow = [&](auto visit) {
        ForEachTile(rect.top, tileSize, patternRows, area.top, area.bottom,
                    [&](int32_t i) { visit(rect.top + i * tileSize); });
    };
    draw(kTopLeft, rect.left, rect.top);
    draw(kTopRight, right, rect.top);
    draw(kBottomRight, right, bottom);
    draw(kBottomLeft, rect.left, bottom);
    forEachRow([&](int32_t y) {
        draw(kLeft, rect.left, y);
        draw(kRight, right, y);
        forEachColumn([&](int32_t x) { draw(kCentre, x, y); });
    });
    forEachColumn([&](int32_t x) {
        draw(kTop, x, rect.top);
        draw(kBottom, x, bottom);
    });
}

void CWidgetObjet::SetBorder(bool on, uint32_t colour, int32_t width) {
    hasBorder = on;
    borderColour = colour;
    borderWidth = width;
    UpdateBounds();
    Invalidate();
}

int32_t CWidgetObjet::GetBorderRings() const {
    return hasBorder ? std::min(borderWidth, std::max(g_InterfaceWidth, g_InterfaceHeight)) : 0;
}

// The first ring lies on the edge of the rectangle, the others around it.
void CWidgetObjet::DrawBorder(CImageBase& image) const {
    for (int32_t i = 0; i < GetBorderRings(); ++i) {
        const CRect ring = GetAdjustedRect(-i, -i, i, i);
        if (ring.top != ring.bottom) {
            DrawVLine16(image, borderColour, ring.top, ring.bottom, ring.left);
            DrawVLine16(image, borderColour, ring.top, ring.bottom, ring.right);
        }
        if (ring.left != ring.right) {
            DrawHLine16(image, borderColour, ring.left, ring.right, ring.top);
            DrawHLine16(image, borderColour, ring.left, ring.right, ring.bottom);
        }
    }
}

// ---- Animation ----

void CWidgetObjet::SetRollover(bool on) {
    animateAlways = on;
    SetAnimating(on);
}

void CWidgetObjet::SetRolloverEnabled(bool on) {
    animateOnHover = on;
}

void CWidgetObjet::SetAnimSpeed(float framesPerSecond) {
    animSpeed = framesPerSecond;
    for (CSprite* sprite = sprites->FirstSprite(); sprite; sprite = sprites->NextSprite()) {
        sprite->framePosition = 0;
        sprite->framesPerSecond = framesPerSecond;
        if (framesPerSecond == 0) {
            sprite->lastTime = -1.0;
        }
    }
}

void CWidgetObjet::SetAnimating(bool on) {
    if (animating == on) {
        return;
    }
    bool changed = false;
    for (CSprite* sprite = sprites->FirstSprite(); sprite; sprite = sprites->NextSprite()) {
        if (sprite->file->GetFrameCount() >= 1) {
            sprite->step = on ? 1 : 0;
            changed = true;
        }
    }
    animating = on && changed;
}

void CWidgetObjet::RestartAnimation() {
    if (animSpeed != 0) {
        SetAnimSpeed(animSpeed);
    }
    SetAnimating(animateAlways);
}
