#include "widgets/widget_hyper.h"

#include <utility>

#include "shell/mouse_task.h"
#include "widgets/widget_bouton.h"

namespace {

constexpr int32_t kFirstLinkId = 900000;  // of the link buttons, by the links' indexes

size_t FindOccurrence(std::u16string_view text, std::u16string_view words, size_t from, int32_t occurrence) {
    size_t start = words.empty() ? text.npos : text.find(words, from);
    for (; occurrence > 0 && start != text.npos; --occurrence) {
        start = text.find(words, start + 1);
    }
    return start;
}

}  // namespace

// ---- Text and links ----

void CWidgetStatiqueMultiHyper::Init(const char16_t* newText, const TextValues& values, const char* bitmap,
                                     const HyperLinkStyle& newStyle) {
    SetLinkStyle(newStyle);
    CWidgetStatiqueMulti::Init(newText, values, bitmap);
}

void CWidgetStatiqueMultiHyper::SetLinkStyle(const HyperLinkStyle& newStyle) {
    linkStyle = newStyle;
    if (!linkStyle.transparent) {
        SetTextBackground(linkStyle.background);
    }
    CreateLinkButtons();
}

void CWidgetStatiqueMultiHyper::SetHyperText(const char16_t* newText,
                                             const std::vector<HyperLinkDescriptor>& descriptors) {
    SetLinks(descriptors);
    SetText(newText);
}

void CWidgetStatiqueMultiHyper::SetLinks(const std::vector<HyperLinkDescriptor>& descriptors) {
    DeleteLinkButtons();
    links.clear();
    for (size_t i = 0; i < descriptors.size(); ++i) {
        if (descriptors[i].active) {
            links.push_back({static_cast<int32_t>(i), descriptors[i], {}});
        }
    }
}

HyperLinkTarget CWidgetStatiqueMultiHyper::GetLinkTarget(int32_t index) const {
    for (const Link& link : links) {
        if (link.index == index) {
            return link.descriptor.target;
        }
    }
    return {};
}

void CWidgetStatiqueMultiHyper::RebuildText() {
    CWidgetStatiqueMulti::RebuildText();
    if (CWidgetTextSprite* sprite = GetTextSprite()) {
        sprite->Layout(nullptr, true);  // words joined by '#' stay on one line
    }
    CreateLinkButtons();
}

void CWidgetStatiqueMultiHyper::Retire(CWidgetObjet* follower) {
    if (follower == g_HoverWidget) {
        follower->OnMouseLeave();
    }
    RemoveChild(follower);
    retired.emplace_back(follower);
    Invalidate();
}

void CWidgetStatiqueMultiHyper::DeleteLinkButtons() {
    for (Link& link : links) {
        if (CWidgetObjet* button = std::exchange(link.button.widget, nullptr)) {
            Retire(button);
        }
    }
}

void CWidgetStatiqueMultiHyper::CreateLinkButtons() {
    DeleteLinkButtons();
    CWidgetTextSprite* sprite = GetTextSprite();
    if (!sprite) {
        return;
    }
    // Matches are counted in the whole text, so that it does not matter where the lines break.
    const std::u16string_view shown = sprite->text.text;
    size_t from = 0;
    for (Link& link : links) {
        const std::u16string_view words = link.descriptor.text.text;
        const size_t start = FindOccurrence(shown, words, from, link.descriptor.occurrence);
        if (start == shown.npos) {
            continue;
        }
        from = start + words.size();
        if (CRect place; sprite->LocateText(place, start, words.size())) {
            CreateLinkButton(link, place);
        }
    }
}

void CWidgetStatiqueMultiHyper::CreateLinkButton(Link& link, const CRect& place) {
    auto* button = new CWidgetBouton(soundBank);
    button->countsInParentBounds = false;
    AddChild(button);
    const POINT corner = ToLocal({place.left, place.top}, this);
    button->Create("Bouton Link", kFirstLinkId + link.index, corner.x, corner.y, place.right - place.left + 2,
                   place.bottom - place.top + 2);
    TextValues values = style;
    values.textId = 0;
    values.colour = link.descriptor.visited ? linkStyle.visitedColour : linkStyle.colour;
    values.flags.underline = linkStyle.underline;
    values.alignment = kAlignLeft;
    values.margin = 0;
    button->Init(link.descriptor.text.text, values);
    button->SetCursor(true, kCursorHand);
    button->SetPressedColor(linkStyle.pressedColour);
    link.button = {button, 0, IsInSight({place.left, place.top, place.left, place.top})};
    button->SetVisible(link.button.inSight);
}

bool CWidgetStatiqueMultiHyper::OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
    if (type == kEventCommand && source->GetId() >= kFirstLinkId) {
        const HyperLinkTarget target = GetLinkTarget(source->GetId() - kFirstLinkId);
        return CWidgetStatiqueMulti::OnEvent(this, kEventLink, target.first, target.second);
    }
    return CWidgetStatiqueMulti::OnEvent(source, type, param, extra);
}

// ---- What follows the text ----

template <class Visit>
void CWidgetStatiqueMultiHyper::ForEachFollower(Visit visit) {
    for (Link& link : links) {
        if (link.button.widget) {
            visit(link.button);
        }
    }
    for (Follower& bullet : bullets) {
        visit(bullet);
    }
}

// Both left corners lie inside. With a scroll bar, only whole lines of the text show.
bool CWidgetStatiqueMultiHyper::IsInSight(const CRect& place) const {
    return Contains({place.left, place.top}) && Contains({place.left, place.bottom}) &&
           (!hasTextClip || place.top <= textClip.bottom);
}

void CWidgetStatiqueMultiHyper::Tick() {
    retired.clear();
    CWidgetStatiqueMulti::Tick();
    // Showing this widget has shown all its children, also those that are scrolled out of it.
    ForEachFollower([](const Follower& follower) {
        if (!follower.inSight) {
            follower.widget->Hide();
        }
    });
}

void CWidgetStatiqueMultiHyper::ScrollToValue() {
    const int32_t before = GetTextScroll();
    CWidgetStatiqueMulti::ScrollToValue();
    const int32_t offset = before - GetTextScroll();
    if (offset != 0) {
        ForEachFollower([&](Follower& follower) { Follow(follower, offset); });
    }
}

void CWidgetStatiqueMultiHyper::Follow(Follower& follower, int32_t offset) const {
    const int32_t wanted = offset + follower.pendingOffset;
    follower.inSight = IsInSight(follower.widget->GetRect().Moved(0, wanted));
    follower.widget->SetVisible(follower.inSight);
    follower.pendingOffset = follower.inSight ? 0 : wanted;
    if (follower.inSight) {
        follower.widget->MoveTreeBy(0, wanted);
    }
}

void CWidgetStatiqueMultiHyper::AddInlineWidget(CWidgetObjet* widget) {
    bullets.push_back({widget, 0, IsInSight(widget->GetRect())});
    widget->countsInParentBounds = false;
    if (bulletSound.length > 0) {
        SetBulletSound(bulletSound.text, 100);
    }
    if (!bullets.back().inSight) {
        widget->Hide();
    }
    AddChild(widget);
}

void CWidgetStatiqueMultiHyper::DeleteInlineWidgets() {
    for (const Follower& bullet : std::exchange(bullets, {})) {
        Retire(bullet.widget);
    }
}

void CWidgetStatiqueMultiHyper::SetBulletSound(const char* sound, int32_t volume) {
    bulletSound = CStr(sound);
    for (const Follower& bullet : bullets) {
        if (auto* button = dynamic_cast<CWidgetBouton*>(bullet.widget)) {
            button->SetSound(bulletSound.text, volume);
        }
    }
}
