#include "fx/fx_instance.h"

#include <algorithm>

#include "framework/callback_node.h"
#include "fx/fx_autonome.h"

CFXInstance::CFXInstance(int32_t id) : id(id) {}

CFXInstance::~CFXInstance() = default;

void CFXInstance::Start() {
    for (const auto& waiter : waiters) {
        waiter->fired = false;
    }
    for (const auto& player : players) {
        player->Rewind();
    }
    if (!players.empty()) {
        players.front()->Start();
    }
}

void CFXInstance::Stop() {
    std::ranges::for_each(players, &CFXPlayer::Stop);
}

void CFXInstance::Pause() {
    std::ranges::for_each(players, &CFXPlayer::Pause);
}

void CFXInstance::Resume() {
    std::ranges::for_each(players, &CFXPlayer::Resume);
}

void CFXInstance::Update(double seconds) {
    for (const auto& player : players) {
        player->Update(seconds);
    }
}

bool CFXInstance::IsFinished() const {
    return players.empty() || players.front()->IsFinished();
}

bool CFXInstance::GetArea(int32_t& area) const {
    const CEntite* entity = players.empty() ? nullptr : players.front()->Entity();
    if (entity) {
        area = entity->area;
    }
    return entity != nullptr;
}

void CFXInstance::Link(CEntite& entity, const std::string& frameName, bool link) {
    for (CFXAutonome* object : objects) {
        object->MoveToFrame(entity, frameName, link);
    }
}

void CFXInstance::Unlink() {
    std::ranges::for_each(objects, &CFXAutonome::Unlink);
}

void CFXInstance::AddWaiter(std::unique_ptr<CFXWaiter> waiter) {
    const auto below = std::ranges::find_if(waiters, [&](const auto& other) { return other->key < waiter->key; });
    waiters.insert(below, std::move(waiter));
}

bool CFXInstance::RemoveWaiter(int32_t waiterId) {
    const auto found = std::ranges::find_if(waiters, [=](const auto& waiter) { return waiter->id == waiterId; });
    if (found == waiters.end()) {
        return false;
    }
    waiters.erase(found);
    return true;
}

void CFXInstance::TakeDueWaiters(std::vector<std::shared_ptr<CFXWaiter>>& due) {
    for (const auto& waiter : waiters) {
        // With nothing to play, no time would ever come.
        const bool isDue =
            waiter->delay < 0.0 || players.empty() ? IsFinished() : waiter->delay < players.front()->Elapsed();
        if (isDue && !waiter->fired) {
            waiter->fired = true;
            due.push_back(waiter);
        }
    }
    std::erase_if(waiters, [](const auto& waiter) { return waiter->fired && !waiter->keep; });
}
