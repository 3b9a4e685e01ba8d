// The notices in the top left corner: an item, an arrow, and the page of the game bar that it went to.
#pragma once

#include <memory>
#include <vector>

#include "shell/game_task.h"

class CSprite;
class CSpriteManager;

class CInfoBar : public CGameTask {
public:
    CInfoBar();
    ~CInfoBar() override;

    // A row for four seconds. A page that has a row shows the new picture there, and two seconds longer. Pictures that
    // are missing are left out.
    void AddNotice(int32_t page, const char* itemSprite);

    bool Init() override;
    int32_t Run() override;
    bool Draw() override;

private:
    struct Notice {
        int32_t page;
        double end;  // seconds
        CSprite* item;
        CSprite* arrow;
        CSprite* pagePicture;
    };

    CSprite* CreateSprite(const char* sprite);

    std::unique_ptr<CSpriteManager> sprites;
    CSprite* support = nullptr;
    std::vector<Notice> notices;  // from the top down
};
