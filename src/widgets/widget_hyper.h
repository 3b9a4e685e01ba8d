// A long text whose words can be links: a button lies over the words of each.
#pragma once

#include <vector>

#include "widgets/widget_multi.h"

class CWidgetBouton;

struct HyperLinkTarget {
    int32_t first = 0;
    int32_t second = 0;
};

// A link as screens hand it over.
struct HyperLinkDescriptor {
    bool visited = false;
    bool active = true;  // an inactive one gets no link, but counts in the indexes
    HyperLinkTarget target;
    CWStr text;
    int32_t occurrence = 0;  // which match of the text behind the previous link; from 0
};

struct HyperLinkStyle {
    uint32_t colour = 0;  // 0xAARRGGBB
    uint32_t pressedColour = 0;
    uint32_t visitedColour = 0;
    bool underline = true;
    bool transparent = true;
    uint32_t background = 0;  // unless transparent
};

class CWidgetStatiqueMultiHyper : public CWidgetStatiqueMulti {
public:
    using CWidgetStatiqueMulti::CWidgetStatiqueMulti;

    void Init(const char16_t* newText, const TextValues& values, const char* bitmap, const HyperLinkStyle& links);
    void SetLinkStyle(const HyperLinkStyle& newStyle);

    void SetHyperText(const char16_t* newText, const std::vector<HyperLinkDescriptor>& descriptors);
    void SetLinks(const std::vector<HyperLinkDescriptor>& descriptors);
    HyperLinkTarget GetLinkTarget(int32_t index) const;

    // A button beside the text that scrolls along.
    void AddInlineWidget(CWidgetObjet* widget);
    void DeleteInlineWidgets();
    void SetBulletSound(const char* sound, int32_t volume);

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override;
    void Tick() override;
    void RebuildText() override;

protected:
    void ScrollToValue() override;

private:
    // A widget that follows the text. While it is out of sight, its moves wait.
    struct Follower {
        CWidgetObjet* widget = nullptr;
        int32_t pendingOffset = 0;
        bool inSight = false;
    };
    struct Link {
        int32_t index;
        HyperLinkDescriptor descriptor;
        Follower button;
    };

    template <class Visit>
    void ForEachFollower(Visit visit);
    bool IsInSight(const CRect& place) const;
    void Follow(Follower& follower, int32_t offset) const;
    void Retire(CWidgetObjet* follower);
    void DeleteLinkButtons();
    void CreateLinkButtons();
    void CreateLinkButton(Link& link, const CRect& place);

    std::vector<Link> links;
    std::vector<Follower> bullets;
    // A click on a follower may change the text while the follower is still at work: it dies in the next frame.
    std::vector<std::unique_ptr<CWidgetObjet>> retired;
    HyperLinkStyle linkStyle;
    CStr bulletSound;
};
