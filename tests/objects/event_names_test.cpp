#include "objects/event_names.h"

#include <gtest/gtest.h>

#include <utility>

#include "base/node_list.h"
#include "platform/testing.h"
#include "support/damage.h"

namespace {

TEST(EventNames, DamageToOneLineCostsAWarningAndNoOtherLine) {
    const plat::test::Sandbox sandbox;
    ForEachDamage(std::string("EVENT 13 \"talk\""), [&](const std::string& line) {
        sandbox.Write("Events.cfg", "SCRIPT_EVENTS\nevent 1 \"forward\" // a walk\n" + line + "\nEVENT 5 \"run\"\n");
        CNodeList names;
        ReadEventNames("Events.cfg", names);
        std::vector<int32_t> codes;
        for (const CNode& event : Each<CNode>(names)) {
            codes.push_back(event.id);
        }
        const size_t warnings = std::exchange(plat::test::Boxes(), {}).size();
        ASSERT_EQ(codes.size() + warnings, line.empty() ? 2u : 3u);
        EXPECT_EQ(std::pair(codes.front(), codes.back()), std::pair(1, 5));
    });
}

}  // namespace
