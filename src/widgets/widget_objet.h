// The base of every widget: a rectangle of the interface with children, a text, sprites and a tooltip.
//
// A widget owns its children. Rectangles are absolute, in pixels of the interface, all four edges included.
//
// One class in four files: widget_objet.cpp has the tree, places, states, input and keywords, widget_decor.cpp sprites
// and drawing, widget_text.cpp the text, widget_sound.cpp the sounds.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>

#include "base/node_list.h"
#include "base/rect.h"
#include "base/str.h"
#include "imaging/sprite.h"
#include "imaging/text_box.h"
#include "widgets/bulle.h"
#include "widgets/template_line.h"
#include "widgets/text_values.h"
#include "widgets/toolkit.h"
#include "widgets/widget_listener.h"

class CSndBank;
class CSndInstance;

// An interface is drawn twice: its pictures into the locked surface, then its texts through a device context.
enum DrawPass : bool { kTextPass = false, kImagePass = true };

class CWidgetObjet : public CWidgetListener, public CNode {
public:
    explicit CWidgetObjet(CSndBank* soundBank);  // null: silent
    ~CWidgetObjet() override;

    // ---- What the types of widgets override ----

    virtual void SetEnabled(bool on);
    virtual void UpdatePosition();  // after a move of the whole tree below this widget

    // Input comes to every widget that is visible and enabled, moves to all. True keeps it from the others.
    virtual bool OnKeyUp(uint32_t key, char character, uint32_t modifiers);
    virtual bool OnKeyDown(uint32_t key, char character, uint32_t modifiers);
    virtual bool OnLButtonDown(int32_t x, int32_t y, uint32_t modifiers);
    virtual bool OnMButtonDown(int32_t x, int32_t y, uint32_t modifiers);
    virtual bool OnRButtonDown(int32_t x, int32_t y, uint32_t modifiers);
    virtual bool OnLButtonUp(int32_t x, int32_t y, uint32_t modifiers);
    virtual bool OnMButtonUp(int32_t x, int32_t y, uint32_t modifiers);
    virtual bool OnRButtonUp(int32_t x, int32_t y, uint32_t modifiers);
    virtual bool OnMouseMove(int32_t x, int32_t y, uint32_t modifiers);

    // Over the widget's own picture and text, under its children. The image is null in the text pass, the context in
    // the other.
    virtual void DrawExtra(CImageBase* image, HDC dc, DrawPass pass);

    // A type reads its line so:
    //     ParseHeader(line);
    //     while (NextKeyword(line)) {
    //         if (line.Is("BITMAPS")) { ... }
    //     }
    // The base reads the line of the root: name, x, y, width, height, then BITMAPS and PATTERNS.
    virtual bool Parse(CTemplateLine& line);
    virtual void LoadSprites();  // once, after Parse
    virtual void Tick();         // in every frame
    virtual void Layout();
    virtual void SetFocus();
    virtual void KillFocus();
    virtual void RebuildText();

    // ---- The tree ----

    // x and y count from the parent, if there is one.
    void Create(const char* name, int32_t id, int32_t x, int32_t y, int32_t width, int32_t height);
    void AddChild(CWidgetObjet* widget);     // takes it from its old parent
    void RemoveChild(CWidgetObjet* widget);  // gives it back to the caller
    void DeleteChild(CWidgetObjet* widget);
    // For a widget whose own code is still running: hidden now, deleted by the root's next drawing or with its parent.
    void DeleteLater();
    void MarkForDeletion();
    bool IsMarkedForDeletion() const { return deletionPending; }
    bool DeleteIfMarked(CWidgetObjet* child);

    int32_t GetId() const { return id; }
    CNodeList& GetChildren() { return children; }
    CWidgetObjet* GetParent() const { return parent; }
    CWidgetObjet* GetRoot();
    bool IsRoot() const { return !parent; }
    // The first match, this widget included, parents before their children; null without one. Names match exactly.
    CWidgetObjet* FindById(int32_t wanted);
    CWidgetObjet* FindByName(const char* wanted);

    // for (CWidgetObjet& child : Children()): the child of the moment may leave the list or be deleted.
    CNodeRange<CWidgetObjet> Children() const { return Each<CWidgetObjet>(children); }

    // ---- Place and size ----

    const CRect& GetRect() const { return rect; }
    void SetRect(const CRect& newRect) { rect = newRect; }
    POINT GetPosition() const { return {rect.left, rect.top}; }
    void SetPosition(POINT position);  // of the rectangle alone
    int32_t GetWidth() const { return rect.right - rect.left + 1; }
    int32_t GetHeight() const { return rect.bottom - rect.top + 1; }
    void SetWidth(int32_t width) { rect.right = rect.left + width - 1; }
    void SetHeight(int32_t height) { rect.bottom = rect.top + height - 1; }
    POINT GetCenter() const { return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2}; }
    CRect GetAdjustedRect(int32_t left, int32_t top, int32_t right, int32_t bottom) const;
    bool Contains(POINT point) const;
    const CRect& GetBounds() const { return bounds; }  // with the border and the children
    void UpdateBounds();

    void MoveBy(int32_t dx, int32_t dy);      // without the children
    void MoveTreeBy(int32_t dx, int32_t dy);  // with them
    // Brings the top left corner, or the centre, to the point; the children go along.
    void MoveTo(POINT point, bool centred);
    void MoveToRootRelative(POINT point, bool centred);
    // Of a widget with patterns the inner size: a frame of one tile is added on every side.
    void SetSize(int32_t width, int32_t height);

    static POINT ToLocal(POINT point, const CWidgetObjet* widget);
    static POINT ToAbsolute(POINT point, const CWidgetObjet* widget);
    POINT GetMousePosition() const { return mousePosition; }
    POINT GetMousePositionInParent() const { return ToLocal(mousePosition, parent); }
    bool IsMouseInside() const { return mouseInside; }

    // ---- States ----

    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }
    void SetVisible(bool on);  // with the children
    void SetVisibleFlag(bool on) { visible = on; }
    bool IsVisible() const { return visible; }
    bool IsEnabled() const { return enabled; }
    bool HasFocus() const;
    void ForceFocus();  // keeps the focus until ReleaseFocus
    void ReleaseFocus();

    // Switches tooltips and hover events of all widgets, for the ticks to come.
    static void SetTickFlags(bool tooltips, bool hover);

    // ---- Drawing ----

    void Invalidate();     // this widget is drawn again in the next frame
    void InvalidateAll();  // on the root: everything is
    void SetDirty(DrawPass pass, bool on) { dirty[pass] = on; }
    bool IsDirty(DrawPass pass) const { return dirty[pass]; }
    bool NeedsDrawing(DrawPass pass) const { return fullRedraw[pass] || dirty[pass]; }  // of the root
    // Of the root: draws what has changed.
    void DrawTree(CImageBase* image, HDC dc, DrawPass pass);
    void Draw(CImageBase* image, HDC dc, DrawPass pass);
    void DrawBackground(CImageBase* image, DrawPass pass, const CRect& area);

    // ---- Text ----

    void SetTextStyle(const TextValues& values);
    void SetText(const char16_t* newText);
    bool SetTextId(int32_t textId);  // false, and no change, for an id without a text
    void SetNumber(int32_t value);   // shows on a widget that has a text
    const CWStr& GetText() const { return text; }
    int32_t GetNumber() const;
    // The setters tell whether something changed.
    bool SetTextColor(uint32_t colour);
    bool SetTextBackground(uint32_t colour);
    bool SetFontSize(int32_t size);
    void SetTextScroll(int32_t pixels);
    int32_t GetTextScroll() const { return textScroll; }
    void SaveTextColor() { savedTextColour = style.colour; }
    void RestoreTextColor() { SetTextColor(savedTextColour); }
    std::unique_ptr<CTextDraw> CreateTextDraw(const CWStr& shown) const;
    std::unique_ptr<CWidgetTextSprite> CreateTextSprite(const CWStr& shown) const;
    CTextDraw* GetTextDraw() const { return textDraw.get(); }
    CWidgetTextSprite* GetTextSprite() const;  // null unless the text has several lines
    void PlaceText();
    void MoveText(int32_t dx, int32_t dy);

    // ---- Sprites and decoration ----

    // A name of at most one character is no sprite: null. A file that is in neither folder is a fatal error, unless
    // spritesOptional. Without a folder the resolution's is used. A widget without a size takes that of its first
    // sprite.
    CSprite* AddSprite(const char* sprite, int32_t spriteId, bool pingPong = false, bool centred = false,
                       int32_t step = 0, const char* folder = nullptr, const char* fallbackFolder = nullptr);
    bool ShowSprite(CSprite* sprite, bool on);  // false without a sprite
    // Shows the one and, only if it exists, hides the other.
    void SwapSprites(CSprite* shown, CSprite* hidden);
    void ShowAllSprites(bool on);
    void ShowOnly(std::initializer_list<CSprite*> shown);  // nulls are passed over
    bool PlaceSprite(CSprite* sprite, int32_t x, int32_t y, bool centred);
    void MoveSprites(int32_t dx, int32_t dy);
    void RemoveSprite(CSprite* sprite) { sprites->DeleteSprite(sprite); }
    static SIZE GetSpriteSize(const CSprite* sprite);
    void DrawSprites(CImageBase& image) { sprites->DrawAll(image); }
    CSprite* LoadBitmap(const char* bitmap);
    void SetBorder(bool on, uint32_t colour, int32_t width);
    int32_t GetTileSize() const { return tileSize; }  // of the patterns; 0 without them

    // ---- Animation, hover and tooltip ----

    void SetRollover(bool on);         // animates always
    void SetRolloverEnabled(bool on);  // animates while the pointer is over the widget
    void SetAnimSpeed(float framesPerSecond);
    void SetAnimating(bool on);
    void RestartAnimation();                 // for sprites that came after ANIMS was read
    void SetCursor(bool on, int32_t shape);  // hover events, and the cursor that they carry
    void OnMouseEnter();
    void OnMouseLeave();

    void SetBulle(int32_t textId, const char16_t* newText, const BulleStyle& style) {
        bulle.Set(textId, newText, style);
    }
    void SetBulleText(int32_t textId, const char16_t* newText) { bulle.SetText(textId, newText); }
    int32_t GetBulleTextId() const { return bulle.GetTextId(); }
    void UpdateBulle() { bulle.Update(); }
    void ShowBulle() { bulle.Show(); }
    static void HideBulle() { CBulle::Hide(); }

    // ---- Sounds ----

    // Null when there is no such sound, or no sound at all. Each of the others takes a null.
    CSndInstance* CreateSound(const char* sound, int32_t volume);
    void PlaySound(CSndInstance* sound);
    void DeleteSound(CSndInstance* sound);

    // The type's line may hold BORDER, BULLE, ROLLOVER and ANIMS: true when the word was one of them.
    bool ParseCommonKeyword(CTemplateLine& line);

    bool tooltipAllowed = true;
    bool tooltipWhenDisabled = false;
    bool countsInParentBounds = true;
    bool spritesOptional = false;  // a sprite that does not load is left out

protected:
    void ParseHeader(CTemplateLine& line);  // name, id, x, y, width, height
    bool NextKeyword(CTemplateLine& line);  // reads the common keywords on the way; false at the end

    // Makes the widget of that name a child of this one. Null, and no change, when there is none of that type or when
    // this widget stands below it.
    template <class Widget>
    Widget* Adopt(const char* wanted) {
        auto* found = *wanted ? dynamic_cast<Widget*>(GetRoot()->FindByName(wanted)) : nullptr;
        if (!found || found->IsAbove(this)) {
            return nullptr;
        }
        AddChild(found);
        return found;
    }

    // Where scroll bars and spin controls stand: outside, against the right edge.
    void PlaceAtRightEdge(CWidgetObjet* widget) const;

    // Null for the text: it has none. The text counts when the values name none of the catalog.
    void SetTextAndStyle(const char16_t* newText, const TextValues& values);

    CSndBank* const soundBank;
    std::unique_ptr<CSpriteManager> sprites;
    TextValues style;
    bool hasText = false;
    // Clips a text of several lines in place of the rectangle.
    bool hasTextClip = false;
    CRect textClip;

private:
    static constexpr CRect kNowhere{0, 0, -1, -1};

    // The nine sprites of a frame that fits any size.
    enum Pattern { kTopLeft, kTopRight, kBottomRight, kBottomLeft, kLeft, kTop, kRight, kBottom, kCentre, kPatterns };

    bool TakesInput() const { return enabled && visible; }
    bool IsAbove(const CWidgetObjet* widget) const;  // or the same
    template <class Event, class... Values>
    bool PassOn(Event event, Values... values);
    void UpdateHover();
    void SpreadDirtyChildren();
    int32_t GetBorderRings() const;
    void DrawBorder(CImageBase& image) const;
    void DrawPatterns(CImageBase& image, const CRect& area);
    void SetPatternSize(int32_t width, int32_t height);
    CRect TextBox() const;  // of several lines

    CWidgetObjet* parent = nullptr;
    CNodeList children;
    CRect rect;
    CRect bounds;
    CRect drawnBounds = kNowhere;  // where it stands in the picture
    POINT mousePosition{0, 0};
    bool mouseInside = false;
    bool visible = true;
    bool enabled = true;
    bool deletionPending = false;
    bool dirty[2] = {true, true};       // by DrawPass
    bool fullRedraw[2] = {true, true};  // of the root

    std::unique_ptr<CTextDraw> textDraw;  // a CWidgetTextSprite when the style says several lines
    CWStr text;
    bool textTransparent = true;
    uint32_t textBackground = 0;
    uint32_t savedTextColour = 0;
    int32_t textScroll = 0;
    SIZE textSize{0, 0};

    CStr bitmapName;
    CSprite* bitmapSprite = nullptr;
    bool hasBorder = false;
    uint32_t borderColour = 0;
    int32_t borderWidth = 1;
    bool hasPatterns = false;
    CStr patternNames[kPatterns];
    CSprite* patternSprites[kPatterns] = {};
    int32_t patternColumns = 0;
    int32_t patternRows = 0;
    int32_t tileSize = 0;

    bool animating = false;
    bool animateAlways = false;
    bool animateOnHover = false;
    float animSpeed = 0;
    bool hasHover = false;
    int32_t hoverCursor = -1;

    CBulle bulle{*this};
};

// Of all interfaces together; null when there is none.
extern CWidgetObjet* g_HoverWidget;  // has reported that the pointer entered
extern CWidgetObjet* g_FocusWidget;
