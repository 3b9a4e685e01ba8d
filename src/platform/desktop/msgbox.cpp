#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <vector>

#include "platform/ascii.h"
#include "platform/crt.h"
#include "platform/desktop/host.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace {

struct BoxState {
    std::mutex mutex;
    std::vector<plat::test::Box> shown;
    std::deque<int> answers;
};

BoxState& State() {
    static BoxState& state = *new BoxState;
    return state;
}

constexpr UINT kButtonsMask = 0xF;

std::vector<int> Buttons(UINT style) {
    switch (style & kButtonsMask) {
        case MB_OKCANCEL:
            return {IDOK, IDCANCEL};
        case MB_YESNO:
            return {IDYES, IDNO};
        default:
            return {IDOK};
    }
}

// The answer that PLAT_MSGBOX names; the first button when the box does not have it; 0 when nothing is set.
int AnswerOfEnvironment(const std::vector<int>& buttons) {
    static constexpr struct {
        const char* name;
        int button;
    } answers[] = {{"ok", IDOK}, {"cancel", IDCANCEL}, {"yes", IDYES}, {"no", IDNO}};
    const char* wanted = getenv("PLAT_MSGBOX");
    if (!wanted || !*wanted) {
        return 0;
    }
    for (const auto& answer : answers) {
        if (plat::EqualNoCase(wanted, answer.name) &&
            std::find(buttons.begin(), buttons.end(), answer.button) != buttons.end()) {
            return answer.button;
        }
    }
    return buttons.front();
}

int QueuedAnswer() {
    const std::lock_guard lock(State().mutex);
    if (State().answers.empty()) {
        return 0;
    }
    const int answer = State().answers.front();
    State().answers.pop_front();
    return answer;
}

int Ask(const std::u16string& text, const std::u16string& title, UINT style) {
    const std::vector<int> buttons = Buttons(style);
    if (const int answer = QueuedAnswer()) {
        return answer;
    }
    if (const int answer = AnswerOfEnvironment(buttons)) {
        return answer;
    }
    if (const int answer = plat::host::ShowMessageBox(plat::Utf8(text), plat::Utf8(title), style)) {
        return answer;
    }
    fprintf(stderr, "%s: %s\n", plat::Utf8(title).c_str(), plat::Utf8(text).c_str());
    // Whoever has not read it has not done what it asks for either.
    return buttons.back() == IDCANCEL ? IDCANCEL : buttons.front();
}

int ShowBox(const std::u16string& text, const std::u16string& title, UINT style) {
    const int answer = Ask(text, title, style);
    const std::lock_guard lock(State().mutex);
    State().shown.push_back({title, text, style, answer});
    return answer;
}

}  // namespace

int MessageBoxA(HWND, const char* text, const char* title, UINT style) {
    return ShowBox(plat::ShownText(text ? text : ""), plat::ShownText(title ? title : "Error"), style);
}

int MessageBoxW(HWND, const char16_t* text, const char16_t* title, UINT style) {
    return ShowBox(text ? text : u"", title ? title : u"Error", style);
}

std::vector<plat::test::Box>& plat::test::Boxes() {
    return State().shown;
}

void plat::test::Answer(int button) {
    const std::lock_guard lock(State().mutex);
    State().answers.push_back(button);
}
