#include "script/quest_callbacks.h"

#include <algorithm>

void CQuestCallbacks::Add(QuestCallback callback) {
    const auto place = std::ranges::upper_bound(callbacks, callback.priority, std::greater(), &QuestCallback::priority);
    callbacks.insert(place, std::move(callback));
}

bool CQuestCallbacks::Run(const QuestInfo& info) {
    for (auto callback = callbacks.begin(); callback != callbacks.end();) {
        const bool isMeant = callback->quest == QuestCallback::kAnyQuest || callback->quest == info.quest;
        if (isMeant && !callback->call(info)) {
            return false;
        }
        callback = isMeant && !callback->keep ? callbacks.erase(callback) : callback + 1;
    }
    return true;
}
