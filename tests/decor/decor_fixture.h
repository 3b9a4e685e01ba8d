// A decor manager over files that the test writes.
#pragma once

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "base/errors.h"
#include "decor/dec_man.h"
#include "platform/testing.h"
#include "support/decor_files.h"

class CTestDecor : public CDecMan {
public:
    explicit CTestDecor(const plat::test::Sandbox& sandbox) : CDecMan("", "first\\", "second\\"), sandbox(sandbox) {}

    // Each call is another quest.
    bool Load(const std::string& sections) {
        sandbox.Write(FormatText("Q%03d.sdc", ++quest), "SCRIPT_DECOR\n" + sections);
        return LoadArea(quest, false);
    }

    // Enters an interior zone whose only module, number 1, is "ROOM" with these lines.
    bool EnterRoom(const CModuleScene& scene, const std::string& lines) {
        sandbox.Write("first/ROOM.db", scene.File());
        return Load("SECTION ZINTER\nID 1\n[mod, 1]\nFILE \"ROOM\"\n" + lines + "\nSECTION END\n") && GotoArea(1);
    }

private:
    const plat::test::Sandbox& sandbox;
    int quest = 0;
};

// Somebody standing in a module.
inline CEntiteBase Visitor(int32_t module, FloorPoint at) {
    CEntiteBase visitor("visitor", 1, module);
    visitor.placement.SetPosition(g_RootFrame, {at.x, -1.0f, at.z});
    return visitor;
}

// The only warning since the last call, or how many there were instead.
inline std::string TakeWarning() {
    const size_t count = std::exchange(plat::test::Boxes(), {}).size();
    return count == 1 ? g_ErrorText.text : std::to_string(count) + " warnings";
}
constexpr const char* kNoWarning = "0 warnings";

template <class Step>
std::string ErrorOf(Step step) {
    try {
        step();
    } catch (const std::domain_error& error) {
        return error.what();
    }
    return "no error";
}
