// How the owner of an interpreter hears that a quest begins or ends.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

struct QuestInfo {
    int32_t quest;
    bool paladin;
    int32_t volume;  // the disc that the quest's header asks for
};

struct QuestCallback {
    static constexpr int32_t kAnyQuest = -1;

    std::function<bool(const QuestInfo&)> call;  // false refuses: the load, or the run step, fails
    int32_t priority = 0;                        // the highest is called first; equals in order of arrival
    int32_t quest = kAnyQuest;
    bool keep = true;  // otherwise it is dropped once it has agreed
};

class CQuestCallbacks {
public:
    void Add(QuestCallback callback);
    // False at the first refusal. A callback must not add another.
    bool Run(const QuestInfo& info);

private:
    std::vector<QuestCallback> callbacks;
};
