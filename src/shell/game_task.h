// The base of everything that the player sees: screens, menus, the cursor, the quest itself.
#pragma once

#include <cstdint>

#include "base/node_list.h"

class CGameTask;

// What Run says about the rest of the frame. Any other value carries on.
enum TaskResult : int32_t {
    kTaskQuit = -1,     // ends the program
    kTaskEndsPass = 0,  // no further task runs in this frame
    kTaskContinue = 1,
    kTaskFinished = 2,  // the task leaves the list; a modal loop takes it as kTaskContinue
};

// The modifiers of an input event, each set while its key or button is down.
enum InputModifier : uint32_t {
    kLeftShift = 0x01,
    kRightShift = 0x02,
    kLeftAlt = 0x04,
    kRightAlt = 0x08,
    kLeftControl = 0x10,
    kRightControl = 0x20,
    kLeftButton = 0x40,  // the buttons only with mouse moves
    kMiddleButton = 0x80,
    kRightButton = 0x100,
};

// How input reaches a task: the listeners stand in a list of their own, by priority, from the task's construction to
// its end.
class CTaskInputListener : public CNode {
public:
    CTaskInputListener(CGameTask* owner, const char* name, int32_t id, int32_t priority, int32_t layer);
    ~CTaskInputListener() override;

    // Both tell whether the task took the event.
    virtual bool OnKey(uint32_t sub, uint32_t key, char character, uint32_t modifiers);
    virtual bool OnMouse(uint32_t type, uint32_t sub, int32_t x, int32_t y, uint32_t modifiers);

    CGameTask* owner;
    bool enabled = false;  // while the task is added
    int32_t layer;
    int32_t lockCount = 0;  // input is ignored while it is 1 or more

private:
    bool IsShutOut() const;
};

class CGameTask : public CNode {
public:
    // The node's key is the priority. With id -1 the task takes the next free one.
    CGameTask(const char* name, int32_t id, int32_t priority, int32_t layer);
    // Leaves every list that still holds the task.
    ~CGameTask() override;

    virtual bool Init() = 0;
    virtual int32_t Run() = 0;  // a TaskResult
    virtual bool Draw() = 0;    // false ends the frame's drawing

    // Input; true keeps the event from the tasks of lower priority. Of a key they get its index in framework/keys.h,
    // its character and the modifiers; of the mouse x, y and the modifiers.
    virtual bool KeyUp(uint32_t, char, uint32_t) { return false; }
    virtual bool KeyDown(uint32_t, char, uint32_t) { return false; }
    virtual bool LButtonDown(int32_t, int32_t, uint32_t) { return false; }
    virtual bool MButtonDown(int32_t, int32_t, uint32_t) { return false; }
    virtual bool RButtonDown(int32_t, int32_t, uint32_t) { return false; }
    virtual bool LButtonUp(int32_t, int32_t, uint32_t) { return false; }
    virtual bool MButtonUp(int32_t, int32_t, uint32_t) { return false; }
    virtual bool RButtonUp(int32_t, int32_t, uint32_t) { return false; }
    virtual bool MouseMove(int32_t, int32_t, uint32_t) { return false; }

    // The window, or the task before a modal one, came to the front or left it.
    virtual bool Activate(bool /*active*/) { return false; }

    bool suspended = false;       // Run is not called
    bool hidden = false;          // Draw is not called
    bool runsUnderModal = false;  // keeps running, and hearing input, while a modal task runs
    bool ownedByList = false;     // deleted when it finishes and at the end of the program
    bool modalDone = false;       // set by a modal task to end its loop
    uint8_t modalResult = 0;
    bool currentModal = false;
    CTaskInputListener input;
    bool inModalLoop = false;
};
