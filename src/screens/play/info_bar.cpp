#include "screens/play/info_bar.h"

#include <algorithm>

#include "base/clock.h"
#include "framework/display.h"
#include "screens/play/bar_item.h"
#include "widgets/widget_objet.h"

namespace {

constexpr int32_t kPriority = 100;
constexpr int32_t kDisplayLayer = 30150;  // over every interface, under the cursor

constexpr double kDuration = 4;  // seconds
constexpr double kExtension = 2;
constexpr float kArrowFramesPerSecond = 15;
constexpr const char* kPagePictures[kBarPageCount] = {"ItemsObj", "ItemsDia", "ItemsDst"};

constexpr int32_t kMargin = 10;
constexpr POINT kItemInSupport = {8, 7};

// In pixels; the columns count from the margin.
struct RowLayout {
    int32_t step = 0;
    int32_t arrowX = 0;
    int32_t pageX = 0;
};

RowLayout GetRowLayout() {
    switch (g_InterfaceWidth) {
        case 640:
            return {60, 120, 180};
        case 800:
            return {74, 130, 180};
        default:
            return {};
    }
}

int32_t TopAround(int32_t middle, const CSprite* sprite) {
    return middle - CWidgetObjet::GetSpriteSize(sprite).cy / 2;
}

void DrawAt(CSprite* sprite, int32_t x, int32_t y) {
    if (sprite) {
        sprite->noPosition = false;
        sprite->x = x;
        sprite->y = y;
        sprite->Draw(g_BackBuffer, kCurrentFrame);
    }
}

}  // namespace

CInfoBar::CInfoBar() : CGameTask("InfoBar", -1, kPriority, kDisplayLayer) {}

CInfoBar::~CInfoBar() = default;

bool CInfoBar::Init() {
    sprites = std::make_unique<CSpriteManager>(g_ResolutionFolder.text, g_ScreenPixelFormat);
    support = CreateSprite("Support");
    return true;
}

CSprite* CInfoBar::CreateSprite(const char* sprite) {
    return sprites->CreateSprite(sprite, 0);
}

void CInfoBar::AddNotice(int32_t page, const char* itemSprite) {
    if (!IsBarPage(page)) {
        return;
    }
    if (const auto row = std::ranges::find(notices, page, &Notice::page); row != notices.end()) {
        sprites->DeleteSprite(row->item);
        row->item = CreateSprite(itemSprite);
        row->end += kExtension;
        return;
    }
    CSprite* arrow = CreateSprite("Fleche");
    if (arrow) {
        arrow->step = 1;
        arrow->framesPerSecond = kArrowFramesPerSecond;
    }
    notices.push_back({.page = page,
                       .end = CClock::Seconds() + kDuration,
                       .item = CreateSprite(itemSprite),
                       .arrow = arrow,
                       .pagePicture = CreateSprite(kPagePictures[page])});
}

int32_t CInfoBar::Run() {
    std::erase_if(notices, [this](const Notice& notice) {
        if (CClock::Seconds() <= notice.end) {
            return false;
        }
        for (CSprite* sprite : {notice.item, notice.arrow, notice.pagePicture}) {
            sprites->DeleteSprite(sprite);
        }
        return true;
    });
    return kTaskContinue;
}

bool CInfoBar::Draw() {
    if (notices.empty()) {
        return true;
    }
    const RowLayout layout = GetRowLayout();
    const CImageLock lock(g_BackBuffer, kImageWrite);
    int32_t middle = kMargin + layout.step / 2;
    for (const Notice& notice : notices) {
        const int32_t top = TopAround(middle, support ? support : notice.item);
        DrawAt(support, kMargin, top);
        DrawAt(notice.item, kMargin + kItemInSupport.x, top + kItemInSupport.y);
        DrawAt(notice.arrow, kMargin + layout.arrowX, TopAround(middle, notice.arrow));
        DrawAt(notice.pagePicture, kMargin + layout.pageX, TopAround(middle, notice.pagePicture));
        middle += layout.step;
    }
    return true;
}
