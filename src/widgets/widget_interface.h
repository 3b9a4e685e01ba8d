// A screen made of widgets: built from a template, run as a game task, drawn into a surface of its own.
//
// A screen derives from it, finds and fills its widgets in OnInit, works in OnFrame and hears them in OnEvent.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "base/str.h"
#include "framework/surface.h"
#include "shell/game_task.h"
#include "widgets/widget_listener.h"
#include "widgets/widget_objet.h"

class CWidgetBouton;
class CWidgetStatique;
class CWidgetStatiqueMultiHyper;
struct WidgetType;

class CWidgetInterface : public CGameTask, public CWidgetListener {
public:
    // Reads the template named "Int" + name, for an interface of that width; -1: the current one. Its widgets make
    // their sounds in the given bank, or in one of its own.
    explicit CWidgetInterface(const char* templateName, int32_t resolution = -1, CSndBank* soundBank = nullptr);
    ~CWidgetInterface() override;

    void Show();              // beside the other tasks; the caller keeps the object
    int32_t DoModal();        // returns modalResult once modalDone is set
    void Close();             // the caller keeps the object
    void SetActive(bool on);  // a shown interface sleeps, unseen, and wakes up again

    // ---- What a screen overrides ----

    virtual void OnInit() {}                             // the widgets stand; again with each Show or DoModal
    virtual int32_t OnFrame() { return kTaskContinue; }  // a TaskResult
    virtual void DrawTo(CImageBase* target);             // null: only its own surface

    // ---- Its widgets ----

    CWidgetObjet* GetRoot() const { return root.get(); }
    CWidgetObjet* FindWidget(int32_t id) const { return root->FindById(id); }
    CWidgetObjet* FindWidgetByName(const char* name) const { return root->FindByName(name); }
    // Null also for a widget of another type.
    template <class Widget>
    Widget* Find(int32_t id) const {
        return dynamic_cast<Widget*>(FindWidget(id));
    }
    CNodeList& GetWidgets() const { return root->GetChildren(); }
    void AddWidget(CWidgetObjet* widget) { root->AddChild(widget); }
    void LoadBitmap(const char* name) { root->LoadBitmap(name); }

    // Makes a widget in code. The caller calls its Init, and adds it with AddWidget or to another widget.
    template <class Widget>
    Widget* NewWidget(const char* name, int32_t id, int32_t x, int32_t y, int32_t width, int32_t height) const {
        auto* widget = new Widget(soundBank);
        widget->Create(name, id, x, y, width, height);
        return widget;
    }
    // The same with the set-up for the type's Init.
    template <class Widget, class... SetUp>
    Widget* CreateWidget(const char* name, int32_t id, int32_t x, int32_t y, int32_t width, int32_t height,
                         SetUp&&... setUp) const {
        auto* widget = NewWidget<Widget>(name, id, x, y, width, height);
        widget->Init(std::forward<SetUp>(setUp)...);
        return widget;
    }
    template <class... Values>
    CWidgetStatique* CreateStatique(Values&&... values) const {
        return CreateWidget<CWidgetStatique>(std::forward<Values>(values)...);
    }
    template <class... Values>
    CWidgetBouton* CreateBouton(Values&&... values) const {
        return CreateWidget<CWidgetBouton>(std::forward<Values>(values)...);
    }
    template <class... Values>
    CWidgetStatiqueMultiHyper* CreateStatiqueMultiHyper(Values&&... values) const {
        return CreateWidget<CWidgetStatiqueMultiHyper>(std::forward<Values>(values)...);
    }

    // ---- Its place and surface ----

    const CRect& GetRect() const { return root->GetRect(); }
    int32_t GetWidth() const { return root->GetWidth(); }
    int32_t GetHeight() const { return root->GetHeight(); }
    POINT GetPosition() const { return root->GetPosition(); }
    void SetPosition(POINT point, bool centred) { root->MoveTo(point, centred); }
    void SetSize(int32_t width, int32_t height) { root->SetSize(width, height); }
    int32_t GetTileSize() const { return root->GetTileSize(); }
    void SetOffset(POINT newOffset) { offset = newOffset; }  // from its place in the interface to that on the screen

    void DrawRoot(CImageBase* image, HDC dc, DrawPass pass) { root->DrawTree(image, dc, pass); }
    void ClearSurface();
    void Redraw();  // all of it, in the next frame

    // ---- Input ----

    void LockInput(bool locked);  // with the busy cursor
    void SetInputLocked(bool locked) { inputLocked = locked; }
    void ResetHover();   // as if the pointer had moved to where the widgets saw it last
    void UpdateHover();  // as if it had moved to where it is

    // ---- As a task ----

    bool Init() override;
    int32_t Run() override;
    bool Draw() override;
    bool KeyUp(uint32_t key, char character, uint32_t modifiers) override;
    bool KeyDown(uint32_t key, char character, uint32_t modifiers) override;
    bool LButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool MButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool RButtonDown(int32_t x, int32_t y, uint32_t modifiers) override;
    bool LButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool MButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool RButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool MouseMove(int32_t x, int32_t y, uint32_t modifiers) override;
    bool Activate(bool active) override;

protected:
    void Finish(uint8_t result);  // ends DoModal
    // For hover events: the cursor takes the widget's shape while the pointer is over it.
    static void ShowHoverCursor(int32_t cursor, int32_t entered);

private:
    bool Parse(const char* templateName);
    void Build();
    void BuildWidget(const WidgetType& type, CTemplateLine& line);

    std::unique_ptr<CWidgetObjet> root;  // from the first Init on
    CStr templateName;
    SIZE size{0, 0};                              // of the interface resolution that it was built for
    std::unique_ptr<CDirectDrawSurface> surface;  // from the first drawing on: the pages of tabs never draw
    bool isOpaque = false;                        // no pixel of the surface lets the screen through
    bool inputLocked = false;
    bool modal = false;
    bool isVirtual = false;  // has no surface and draws nothing
    POINT offset{0, 0};
    std::unique_ptr<CSndBank> ownSoundBank;
    CSndBank* soundBank;  // null without sound
    int32_t resolution;
};

void HideRolloverWidget();  // the hovered widget, if any, is left
void HideTooltip();
