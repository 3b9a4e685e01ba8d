#include "widgets/widget_interface.h"

#include <algorithm>
#include <vector>

#include "base/errors.h"
#include "framework/display.h"
#include "imaging/blit.h"
#include "shell/mouse_task.h"
#include "shell/task_list.h"
#include "widgets/interface_template.h"
#include "widgets/toolkit.h"

namespace {

constexpr int32_t kPriority = 105;
constexpr int32_t kDisplayLayer = 150;
constexpr uint32_t kSeeThrough = 0xFF00FF;

// The widget belongs to the tree of that root.
bool IsInTree(CWidgetObjet* widget, const CWidgetObjet* root) {
    return widget && root && widget->GetRoot() == root;
}

// A page of a tab is an interface, too. One that names itself would never end.
class CTemplateNesting {
public:
    explicit CTemplateNesting(const CStr& path)
        : isNew(std::find(openPaths.begin(), openPaths.end(), path) == openPaths.end()) {
        openPaths.push_back(path);
    }
    ~CTemplateNesting() { openPaths.pop_back(); }
    CTemplateNesting(const CTemplateNesting&) = delete;
    CTemplateNesting& operator=(const CTemplateNesting&) = delete;

    const bool isNew;

private:
    inline static std::vector<CStr> openPaths;
};

}  // namespace

CWidgetInterface::CWidgetInterface(const char* templateName, int32_t resolution, CSndBank* soundBank)
    : CGameTask(templateName, -1, kPriority, kDisplayLayer),
      templateName(templateName),
      soundBank(soundBank),
      resolution(resolution) {}

CWidgetInterface::~CWidgetInterface() {
    if (IsInTree(g_BulleWidget, root.get())) {
        HideTooltip();
    }
    if (IsInTree(g_HoverWidget, root.get())) {
        HideRolloverWidget();
    }
    root.reset();
    if (modal) {
        SetMouseBusy(false);
        modalResult = 1;
        modalDone = true;
    }
}

// ---- Showing ----

void CWidgetInterface::Show() {
    modal = false;
    AddGameTask(this, false, false, true);
}

int32_t CWidgetInterface::DoModal() {
    modal = true;
    HideTooltip();
    AddGameTask(this, false, true, true);
    HideRolloverWidget();
    return modalResult;
}

void CWidgetInterface::Close() {
    RemoveGameTask(this);
}

void CWidgetInterface::Finish(uint8_t result) {
    modalResult = result;
    modalDone = true;
}

void CWidgetInterface::ShowHoverCursor(int32_t cursor, int32_t entered) {
    if (!entered) {
        SetMouseCursor(kCursorNormal);
    } else if (cursor >= kCursorBusy) {
        SetMouseCursor(cursor);
    }
}

void CWidgetInterface::SetActive(bool on) {
    if (on != hidden) {
        return;
    }
    if (on) {
        suspended = hidden = false;
        input.lockCount--;
        UpdateHover();
        HideTooltip();
    } else {
        ResetHover();
        suspended = hidden = true;
        input.lockCount++;
    }
}

void HideRolloverWidget() {
    if (g_HoverWidget) {
        g_HoverWidget->OnMouseLeave();
    }
}

void HideTooltip() {
    HideShownBulle();
}

// ---- Building ----

bool CWidgetInterface::Init() {
    if (resolution != -1) {
        SetInterfaceResolution(resolution);
    }
    if (root) {
        OnInit();
    } else {
        Build();
    }
    if (resolution != -1) {
        SetInterfaceResolution(-1);
    }
    HideRolloverWidget();
    UpdateHover();
    return true;
}

void CWidgetInterface::Build() {
    root = std::make_unique<CWidgetObjet>(soundBank);
    Parse(templateName.text);
    size = {g_InterfaceWidth, g_InterfaceHeight};
    root->SetTarget(this);
    OnInit();
    const CMouseTask* mouse = FindMouseTask();
    if (!isVirtual && modal && mouse) {
        SetMouseBusy(!root->Contains({mouse->x, mouse->y}));
    }
}

bool CWidgetInterface::Parse(const char* name) {
    const CStr path = g_InterfaceRoot + "Int" + name + g_TemplateExtension;
    const CTemplateNesting nesting(path);
    InterfaceTemplate content;
    if (!nesting.isNew) {
        RaiseWarning("CWidgetInterface::Parse - Template dans lui-même (nom:%s) !", path.text);
        return true;
    }
    if (!ReadInterfaceTemplate(path.text, content)) {
        RaiseWarning("CWidgetInterface::Parse - Template non trouvé (nom:%s) !", path.text);
        return true;
    }
    isVirtual = content.isVirtual;
    for (TemplateSection& section : content.sections) {
        if (section.type) {
            BuildWidget(*section.type, section.line);
        } else {
            root->Parse(section.line);
        }
    }
    root->LoadSprites();
    return true;
}

// It joins the root first: its coordinates count from there, and its line may name other widgets.
void CWidgetInterface::BuildWidget(const WidgetType& type, CTemplateLine& line) {
    CWidgetObjet* widget = type.make(soundBank);
    root->AddChild(widget);
    widget->Parse(line);
    widget->LoadSprites();
    widget->RestartAnimation();
}

// ---- Every frame ----

int32_t CWidgetInterface::Run() {
    CWidgetObjet::SetTickFlags(!inputLocked, !inputLocked);
    root->Tick();
    return OnFrame();
}

bool CWidgetInterface::Draw() {
    DrawTo(&g_BackBuffer);
    return true;
}

void CWidgetInterface::DrawTo(CImageBase* target) {
    if (isVirtual) {
        return;
    }
    if (!surface) {
        surface = std::make_unique<CDirectDrawSurface>();
        surface->Initialize(static_cast<uint32_t>(size.cx), static_cast<uint32_t>(size.cy), g_ScreenPixelFormat,
                            g_BackBuffer.flags & ~kImageLocked);
    }
    if (root->NeedsDrawing(kImagePass)) {
        CImageLock lock(*surface, kImageWrite);
        root->DrawTree(surface.get(), nullptr, kImagePass);
    }
    if (root->NeedsDrawing(kTextPass)) {
        const HDC dc = surface->GetDC();
        root->DrawTree(nullptr, dc, kTextPass);
        surface->ReleaseDC(dc);
    }
    CRect shown;
    if (target && shown.Intersect(GetRect().Moved(offset.x, offset.y),
                                  CRect(0, 0, g_InterfaceWidth - 1, g_InterfaceHeight - 1))) {
        BlitTransparent16(*target, shown, *surface, shown.Moved(-offset.x, -offset.y), kSeeThrough);
    }
}

void CWidgetInterface::ClearSurface() {
    if (surface) {
        surface->Clear(CColor());
    }
}

void CWidgetInterface::Redraw() {
    ClearSurface();
    root->InvalidateAll();
}

// ---- Input ----

void CWidgetInterface::LockInput(bool locked) {
    SetMouseBusy(locked);
    inputLocked = locked;
}

void CWidgetInterface::ResetHover() {
    const POINT place = root->GetMousePosition();
    MouseMove(place.x, place.y, 0);
}

void CWidgetInterface::UpdateHover() {
    if (const CMouseTask* mouse = FindMouseTask()) {
        MouseMove(mouse->x, mouse->y, 0);
    }
}

bool CWidgetInterface::KeyUp(uint32_t key, char character, uint32_t modifiers) {
    return !inputLocked && root->OnKeyUp(key, character, modifiers);
}

bool CWidgetInterface::KeyDown(uint32_t key, char character, uint32_t modifiers) {
    return !inputLocked && root->OnKeyDown(key, character, modifiers);
}

bool CWidgetInterface::LButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    return !inputLocked && root->OnLButtonDown(x, y, modifiers);
}

bool CWidgetInterface::MButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    return !inputLocked && root->OnMButtonDown(x, y, modifiers);
}

bool CWidgetInterface::RButtonDown(int32_t x, int32_t y, uint32_t modifiers) {
    return !inputLocked && root->OnRButtonDown(x, y, modifiers);
}

bool CWidgetInterface::LButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    return !inputLocked && root->OnLButtonUp(x, y, modifiers);
}

bool CWidgetInterface::MButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    return !inputLocked && root->OnMButtonUp(x, y, modifiers);
}

bool CWidgetInterface::RButtonUp(int32_t x, int32_t y, uint32_t modifiers) {
    return !inputLocked && root->OnRButtonUp(x, y, modifiers);
}

// Outside a modal interface the cursor is busy.
bool CWidgetInterface::MouseMove(int32_t x, int32_t y, uint32_t modifiers) {
    if (inputLocked) {
        return false;
    }
    const CMouseTask* mouse = modal ? FindMouseTask() : nullptr;
    const bool wasBusy = mouse && mouse->busy;
    const bool taken = root->OnMouseMove(x, y, modifiers);
    if (mouse && root->IsMouseInside() == wasBusy) {
        SetMouseBusy(!wasBusy);
    }
    return taken;
}
