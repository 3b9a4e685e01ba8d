#include "adventure/linker.h"

#include <gtest/gtest.h>

namespace {

constexpr int32_t kYard = 1;
constexpr int32_t kHall = 2;
using Ids = std::vector<int32_t>;

struct Linker : testing::Test {
    CAdvObject* Add(Scope scope, int32_t id, StoryPosition position, int32_t area = kYard) {
        return list.Add(std::make_unique<CAdvObject>(scope, id, area), position);
    }
    Ids In(int32_t area) const {
        Ids ids;
        for (const CAdvObject& object : list.In(area)) {
            ids.push_back(object.id);
        }
        return ids;
    }
    // An id tells its quest, its chapter and its turn; they arrive in no useful order.
    void AddTwoQuests() {
        Add(Scope::kChapter, 121, {1, 2});
        Add(Scope::kChapter, 211, {2, 1});
        Add(Scope::kChapter, 131, {1, 3});
        Add(Scope::kQuest, 201, {2, 1});
        Add(Scope::kGame, 1, {2, 1});
        Add(Scope::kQuest, 101, {1, 3});
        Add(Scope::kChapter, 122, {1, 2});
        Add(Scope::kQuest, 102, {1, 2});
        Add(Scope::kGame, 2, {1, 2});
    }

    CLinkerList<CAdvObject> list;
};

TEST_F(Linker, WalksTheGameThenEachQuestWithItsChapters) {
    EXPECT_EQ(In(kYard), Ids{});
    AddTwoQuests();
    EXPECT_EQ(In(kYard), (Ids{1, 2, 101, 102, 121, 122, 131, 201, 211}));
}

TEST_F(Linker, ClosingTakesExactlyWhatEnds) {
    const struct {
        Scope scope;
        StoryPosition position;
        Ids left;
    } steps[] = {
        {Scope::kChapter, {3, 2}, {1, 2, 101, 102, 121, 122, 131, 201, 211}},
        {Scope::kChapter, {1, 2}, {1, 2, 101, 102, 131, 201, 211}},
        {Scope::kQuest, {kNone, kNone}, {1, 2, 101, 102, 131, 201, 211}},
        {Scope::kQuest, {1, 9}, {1, 2, 201, 211}},
        {Scope::kGame, {1, 9}, {}},
    };
    AddTwoQuests();
    for (const auto& step : steps) {
        list.Close(step.scope, step.position);
        EXPECT_EQ(In(kYard), step.left);
    }
}

TEST_F(Linker, AnIdIsTakenOnlyWithinOneScopeOfOneArea) {
    const CAdvObject* ofChapter = Add(Scope::kChapter, 7, {1, 1});
    EXPECT_FALSE(Add(Scope::kChapter, 7, {1, 1}));
    EXPECT_FALSE(Add(static_cast<Scope>(3), 8, {1, 1}));
    const CAdvObject* ofQuest = Add(Scope::kQuest, 7, {1, 1});
    const CAdvObject* elsewhere = Add(Scope::kGame, 7, {1, 1}, kHall);
    ASSERT_TRUE(ofChapter && ofQuest && elsewhere);
    EXPECT_TRUE(Add(Scope::kChapter, 7, {1, 2}));

    EXPECT_EQ(list.Find(7), ofQuest);
    EXPECT_EQ(list.Find(Scope::kChapter, 7), ofChapter);
    EXPECT_EQ(list.Find(Scope::kGame, 7), elsewhere);
    EXPECT_EQ(list.FindInArea(7, kHall), elsewhere);
    EXPECT_FALSE(list.FindInArea(Scope::kQuest, 7, kHall));
}

TEST_F(Linker, AnObjectThatCannotMoveStaysWhereItIs) {
    CAdvObject* twin = Add(Scope::kQuest, 7, {1, 1});
    CAdvObject* single = Add(Scope::kQuest, 8, {1, 1});
    Add(Scope::kQuest, 7, {1, 1}, kHall);

    EXPECT_FALSE(list.Move(*twin, kHall, {1, 1}));
    EXPECT_TRUE(list.Move(*single, kHall, {1, 1}));

    EXPECT_EQ(In(kYard), Ids{7});
    EXPECT_EQ(In(kHall), (Ids{7, 8}));
    EXPECT_EQ(twin->area, kYard);
    EXPECT_EQ(single->area, kHall);
}

}  // namespace
