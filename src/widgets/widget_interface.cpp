#include "widgets/widget_interface.h"

#include <algorithm>
#include <cstring>
#include <vector>

#include "base/debug_trace.h"
#include "base/errors.h"
#include "framework/display.h"
#include "imaging/blit.h"
#include "shell/mouse_task.h"
#include "shell/task_list.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"
#include "widgets/ending_sounds.h"
#include "widgets/interface_template.h"
#include "widgets/toolkit.h"
#include "widgets/widget_tab.h"

namespace {

constexpr int32_t kPriority = 105;
constexpr int32_t kDisplayLayer = 150;

// The widget belongs to the tree of that root.
bool IsInTree(CWidgetObjet* widget, const CWidgetObjet* root) {
    return widget && root && widget->GetRoot() == root;
}

bool HasSeeThrough(CImageBase& image, const CRect& area) {
    const CImageLock lock(image, kImageRead);
    const auto key = static_cast<uint16_t>(image.format.PackColor(kSeeThrough));
    CRect inside;
    if (!inside.Intersect(area, image.Bounds())) {
        return false;
    }
    for (int32_t y = inside.top; y <= inside.bottom; ++y) {
        const uint16_t* row = image.RowAs<uint16_t>(y);
        uint16_t found = 0;
        for (int32_t x = inside.left; x <= inside.right; ++x) {
            found |= row[x] == key;
        }
        if (found) {
            return true;
        }
    }
    return false;
}

// What BlitTransparent16 does with a picture that has no hole, in half the time.
void CopyOpaque(CImageBase& target, const CRect& to, CImageBase& source, const CRect& from) {
    const int32_t dx = from.left - to.left;
    const int32_t dy = from.top - to.top;
    CRect area;
    if (!area.Intersect(to, target.Bounds()) || !area.Intersect(area, source.Bounds().Moved(-dx, -dy))) {
        return;
    }
    const CImageLock targetLock(target, kImageWrite);
    const CImageLock sourceLock(source, kImageRead);
    for (int32_t y = area.top; y <= area.bottom; ++y) {
        std::memcpy(target.RowAs<uint16_t>(y) + area.left, source.RowAs<uint16_t>(y + dy) + area.left + dx,
                    static_cast<size_t>(area.right - area.left + 1) * sizeof(uint16_t));
    }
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
      resolution(resolution) {
    if (!soundBank && g_SoundEnabled) {
        ownSoundBank = std::make_unique<CSndBank>((g_InterfaceRoot + "Sounds\\").text);
        this->soundBank = ownSoundBank.get();
    }
}

CWidgetInterface::~CWidgetInterface() {
    if (IsInTree(g_BulleWidget, root.get())) {
        HideTooltip();
    }
    if (IsInTree(g_HoverWidget, root.get())) {
        HideRolloverWidget();
    }
    root.reset();
    if (ownSoundBank) {
        LetSoundsEnd(std::move(ownSoundBank));
    }
    if (modal) {
        SetMouseBusy(false);
        modalResult = 1;
        modalDone = true;
    }
}

// ---- Showing ----

void CWidgetInterface::Show() {
    modal = false;
    if (!LendGameTask(*this)) {
        QuitGame(1);
    }
}

int32_t CWidgetInterface::DoModal() {
    DebugTrace << "Interface " << templateName.text << " opens\n";
    modal = true;
    HideTooltip();
    if (!RunModal(*this)) {
        QuitGame(1);
    }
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
    } else {
        ResetHover();
        suspended = hidden = true;
        input.lockCount++;
    }
    HideTooltip();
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
    for (CWidgetObjet& widget : root->Children()) {
        if (auto* tab = dynamic_cast<CWidgetTab*>(&widget)) {
            tab->ReportFirstPage();
        }
    }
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
    HideLeftBulle();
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
    const bool hasChanged = root->NeedsDrawing(kImagePass) || root->NeedsDrawing(kTextPass);
    if (root->NeedsDrawing(kImagePass)) {
        const CImageLock lock(*surface, kImageWrite);
        root->DrawTree(surface.get(), nullptr, kImagePass);
    }
    if (root->NeedsDrawing(kTextPass)) {
        const HDC dc = surface->GetDC();
        root->DrawTree(nullptr, dc, kTextPass);
        surface->ReleaseDC(dc);
    }
    if (hasChanged) {
        isOpaque = !HasSeeThrough(*surface, GetRect());
    }
    CRect shown;
    if (!target || !shown.Intersect(GetRect().Moved(offset.x, offset.y),
                                    CRect(0, 0, g_InterfaceWidth - 1, g_InterfaceHeight - 1))) {
        return;
    }
    const CRect from = shown.Moved(-offset.x, -offset.y);
    if (isOpaque) {
        CopyOpaque(*target, shown, *surface, from);
    } else {
        BlitTransparent16(*target, shown, *surface, from, kSeeThrough);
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

// The pointer has moved on while a box stood over this interface.
bool CWidgetInterface::Activate(bool active) {
    if (active && root && !hidden) {
        UpdateHover();
    }
    return false;
}
