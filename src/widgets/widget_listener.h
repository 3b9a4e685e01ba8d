// What widgets report, and to whom: an event climbs from its widget through the parents to the screen.
#pragma once

#include <cstdint>

class CWidgetObjet;

// Each with its param and extra. Positions count from the top left corner of the widget's parent.
enum WidgetEvent : int32_t {
    kEventHover = 0,          // the widget's hover cursor; 1 = the pointer entered, 0 = it left
    kEventCommand = 1,        // a button was clicked: x, y
    kEventCancelKey = 2,      // released on the focused button
    kEventValidateKey = 3,    // released on the focused button
    kEventValue = 4,          // a slider: the new value
    kEventTextChanged = 5,    // an edit field
    kEventEditCancelled = 6,  // an edit field gave up the focus
    kEventEditValidated = 7,  // an edit field gave up the focus
    kEventSwitched = 8,       // a switch changed its state: x, y
    kEventLineSelected = 9,   // a list: the line
    kEventTabRequested = 11,  // the page shown, -1 = none; the page asked for. True accepts the change.
    kEventLink = 12,          // a hypertext link: its two target values
};

class CWidgetListener {
public:
    CWidgetListener() = default;
    CWidgetListener(const CWidgetListener&) = delete;
    CWidgetListener& operator=(const CWidgetListener&) = delete;
    virtual ~CWidgetListener() = default;

    // Passes the event on; true when nobody is there to answer.
    virtual bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) {
        return target ? target->OnEvent(source, type, param, extra) : true;
    }

    void SetTarget(CWidgetListener* listener) { target = listener; }
    CWidgetListener* GetTarget() const { return target; }

private:
    CWidgetListener* target = nullptr;  // stands above in the tree and outlives this one
};
