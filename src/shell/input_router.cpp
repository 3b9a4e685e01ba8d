#include "shell/input_router.h"

#include <iterator>

#include "framework/input.h"
#include "shell/task_list.h"
#include "shell/task_lists.h"

namespace {

// By priority, highest first. The listeners belong to their tasks; never freed, like the lists of the tasks.
CNodeListOf<CTaskInputListener>& Listeners() {
    static auto& listeners = *new CNodeListOf<CTaskInputListener>;
    return listeners;
}

uint32_t GetButtonModifiers() {
    const struct { uint32_t button, modifier; } buttons[] = {{1, kLeftButton}, {2, kRightButton}, {4, kMiddleButton}};
    uint32_t modifiers = 0;
    for (const auto& entry : buttons) {
        modifiers |= g_MouseButtons & entry.button ? entry.modifier : 0;
    }
    return modifiers;
}

void OnKey(uint32_t sub) {
    DispatchInput(kInputKey, sub, static_cast<int32_t>(g_KeyIndexTable[g_LastKey]), GetKeyChar(), GetModifiers());
}

void OnKeyReleased() {
    OnKey(kInputRelease);
}

void OnKeyPressed() {
    OnKey(kInputPress);
}

// The fourth button is nobody's.
void OnMouseButton(uint32_t sub) {
    const uint32_t types[] = {0, kInputLeftButton, kInputRightButton, 0, kInputMiddleButton};
    const uint32_t type = g_MouseChangedButton < std::size(types) ? types[g_MouseChangedButton] : 0;
    if (type) {
        DispatchInput(type, sub, g_MouseX, g_MouseY, GetModifiers());
    }
}

void OnMouseButtonDown() {
    OnMouseButton(kInputPress);
}

void OnMouseButtonUp() {
    OnMouseButton(kInputRelease);
}

void OnMouseMoved() {
    DispatchInput(kInputMouseMove, 0, g_MouseX, g_MouseY, GetModifiers() | GetButtonModifiers());
}

}  // namespace

CTaskInputListener::CTaskInputListener(CGameTask* owner, const char* name, int32_t id, int32_t priority, int32_t layer)
    : CNode(name, id, priority), owner(owner), layer(layer) {
    Listeners().Insert(this, Listeners().FindFirstBelow(priority));
}

CTaskInputListener::~CTaskInputListener() {
    Listeners().Remove(this);
}

bool CTaskInputListener::IsShutOut() const {
    // A modal task that has had its answer takes no second one.
    const bool answered = owner->currentModal && owner->modalDone;
    return !enabled || answered || lockCount >= 1 ||
           (IsModalTaskRunning() && !owner->runsUnderModal && !owner->currentModal);
}

bool CTaskInputListener::OnKey(uint32_t sub, uint32_t key, char character, uint32_t modifiers) {
    if (IsShutOut()) {
        return false;
    }
    return sub == kInputRelease ? owner->KeyUp(key, character, modifiers) : owner->KeyDown(key, character, modifiers);
}

bool CTaskInputListener::OnMouse(uint32_t type, uint32_t sub, int32_t x, int32_t y, uint32_t modifiers) {
    if (IsShutOut()) {
        return false;
    }
    const bool release = sub == kInputRelease;
    switch (type) {
        case kInputLeftButton:
            return release ? owner->LButtonUp(x, y, modifiers) : owner->LButtonDown(x, y, modifiers);
        case kInputRightButton:
            return release ? owner->RButtonUp(x, y, modifiers) : owner->RButtonDown(x, y, modifiers);
        case kInputMiddleButton:
            return release ? owner->MButtonUp(x, y, modifiers) : owner->MButtonDown(x, y, modifiers);
        case kInputMouseMove:
            return owner->MouseMove(x, y, modifiers);
        default:
            return false;
    }
}

void InstallInputCallbacks(float speed) {
    g_OnKeyUp = OnKeyReleased;
    g_OnKeyDown = OnKeyPressed;
    g_OnMouseDown = OnMouseButtonDown;
    g_OnMouseUp = OnMouseButtonUp;
    g_OnMouseMove = OnMouseMoved;
    g_MouseSpeed = {speed, speed};
}

POINT GetMousePosition() {
    return {g_MouseX, g_MouseY};
}

uint32_t GetModifiers() {
    const struct {
        uint32_t key, modifier;
    } keys[] = {{Key::leftShift, kLeftShift}, {Key::rightShift, kRightShift},   {Key::leftAlt, kLeftAlt},
                {Key::rightAlt, kRightAlt},   {Key::leftControl, kLeftControl}, {Key::rightControl, kRightControl}};
    uint32_t modifiers = 0;
    for (const auto& entry : keys) {
        modifiers |= g_KeyState[g_KeyCodeTable[entry.key]] ? entry.modifier : 0;
    }
    return modifiers;
}

bool DispatchInput(uint32_t type, uint32_t sub, int32_t a, int32_t b, uint32_t c) {
    if (g_InputSuspended) {
        return true;
    }
    // A task may make or delete others while it hears the event, so the next one is looked up afterwards.
    for (CTaskInputListener* listener = Listeners().First(); listener; listener = Listeners().Next(*listener)) {
        const bool taken = type == kInputKey ? listener->OnKey(sub, static_cast<uint32_t>(a), static_cast<char>(b), c)
                                             : listener->OnMouse(type, sub, a, b, c);
        if (taken) {
            return true;
        }
    }
    return false;
}
