#include "screens/databases/page_builder.h"

#include "screens/databases/int_bd.h"
#include "screens/databases/markup.h"
#include "shell/mouse_task.h"
#include "widgets/widget_bouton.h"
#include "widgets/widget_statique.h"

namespace {

constexpr uint32_t kFirstBulletId = 500000;  // plus the block's
constexpr const char* kBulletSprite = "maind";
constexpr const char16_t* kLockedLine = u"..........\n";

}  // namespace

HyperLinkStyle MakeLinkStyle(bool underline) {
    return {.colour = 0xFFBF0022, .pressedColour = 0xFF833483, .visitedColour = 0xFFFF5050, .underline = underline};
}

CWStr CPageBuilder::GetText(const CBDBlocTexte& block) const {
    CWStr text;
    catalog.GetString(block.id, text);
    return text;
}

void CPageBuilder::Add(CWidgetObjet* widget) {
    base.AddWidget(widget);
    made.push_back(widget);
}

// ---- Blocks in their own places ----

void CPageBuilder::PlaceTexts(const CBDPage& page, const TextLook& look) {
    for (const CBDBlocTexte& block : page.texts) {
        if (block.state.active) {
            PlaceText(block, look);
        }
    }
}

void CPageBuilder::PlaceText(const CBDBlocTexte& block, const TextLook& look) {
    const FicheText text = ParseFicheMarkup(GetText(block).text, [this](FichePage target) {
        const CBDFiche* fiche = base.FindFiche(target.fiche);
        return LinkState{base.IsFicheActive(target.fiche), fiche && fiche->IsPageViewed(target.page)};
    });
    if (look.hideDeadLinks && text.HasOnlyDeadLinks()) {
        return;
    }
    TextValues values{.textId = 0,
                      .colour = block.colour,
                      .face = setup.fontName,
                      .height = setup.fontSize * block.fontPercent / 100,
                      .flags = block.flags,
                      .alignment = block.alignment};
    values.flags.smooth = !look.plain;
    values.flags.shadow &= !look.plain;
    values.flags.quiet = false;
    HyperLinkStyle links = MakeLinkStyle(look.underlineLinks);
    links.transparent = block.transparent;
    links.background = block.background;

    const CRect& place = block.rect;
    auto* widget = base.NewWidget<CWidgetStatiqueMultiHyper>(
        "Bloc_Texte", 0, place.left, place.top, place.right - place.left + 1, place.bottom - place.top + 1);
    widget->spritesOptional = true;
    widget->Init(u"", values, look.plain ? "" : block.bitmap.text, links);
    Add(widget);
    widget->SetHyperText(text.text.c_str(), text.links);
}

void CPageBuilder::PlacePictures(const CBDPage& page, const char* folder) {
    for (const CBDBlocImage& block : page.images) {
        auto* label = base.NewWidget<CWidgetStatique>("Bloc_Image", block.id, block.x, block.y,
                                                      block.icon ? block.width : 0, block.icon ? block.height : 0);
        label->spritesOptional = true;
        if (block.icon) {
            label->SetIcon(block.sprite.text, folder);
        } else {
            label->SetBitmap(block.sprite.text, folder);
        }
        Add(label);
    }
}

// ---- Blocks in one running text ----

void CPageBuilder::FlowTexts(const CBDPage& page, CWidgetObjet* title, CWidgetStatiqueMultiHyper* body,
                             bool bulletsEnabled) {
    if (title) {
        title->SetText(page.texts.empty() ? u"" : GetText(page.texts.front()).text);
    }
    if (!body) {
        return;
    }
    body->DeleteInlineWidgets();
    CWStr whole;
    POINT corner = body->GetPosition();  // of the next block
    for (size_t i = 1; i < page.texts.size(); ++i) {
        const CBDBlocTexte& block = page.texts[i];
        const bool isLast = i + 1 == page.texts.size();
        const CWStr text = GetText(block);
        const auto laidOut = body->CreateTextSprite(text);
        const int32_t lines = laidOut->GetLineCount();
        if (block.state.active) {
            whole += isLast ? text : text + u"\n";
        } else {
            for (int32_t line = 0; line < lines; ++line) {
                whole += kLockedLine;
            }
        }
        if (block.state.active && block.flags.bold) {
            body->AddInlineWidget(MakeBullet(block, corner.x, corner.y, bulletsEnabled));
        }
        whole += isLast ? u"" : u"\n";
        corner.y += (lines + 1) * laidOut->lineHeight;
    }
    body->SetText(whole.text);
}

CWidgetObjet* CPageBuilder::MakeBullet(const CBDBlocTexte& block, int32_t x, int32_t y, bool enabled) const {
    const auto id = static_cast<int32_t>(kFirstBulletId + static_cast<uint32_t>(block.id));
    auto* bullet = base.NewWidget<CWidgetBouton>("Puce_bouton", id, x, y, 0, 0);
    bullet->spritesOptional = true;
    bullet->Init(nullptr, {}, kBulletSprite, kBulletSprite, kBulletSprite);
    bullet->SetEnabled(enabled);
    bullet->SetCursor(true, kCursorHand);
    return bullet;
}
