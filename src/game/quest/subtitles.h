// The texts over the view: the line that is being spoken, and the word "Pause".
#pragma once

#include <cstdint>
#include <memory>

#include "base/str.h"

class CAEngine;
class CEng;
class CWidgetTextSprite;

class CSubtitles {
public:
    CSubtitles();
    ~CSubtitles();

    // Before the view is drawn, which darkens a plate for the line to stand on. With `barShows` it stands higher.
    void Update(const CAEngine& engine, bool barShows);
    // After the view. It takes the plate away again, which the views that are drawn for fades and saves must not have.
    void Draw(CEng& world) const;

private:
    std::unique_ptr<CWidgetTextSprite> sprite;  // null without a line
    CWStr shownText;                            // before the sprite has broken it into lines
    int32_t shownBottom = 0;
};

void DrawPauseText();
