#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class CEntite;
class CFXAutonome;
class CFXPlayer;
class CFXWaiter;

// The objects of one effect id, or its one effect on a character. The first says how far the whole has come.
class CFXInstance {
public:
    explicit CFXInstance(int32_t id);
    ~CFXInstance();

    // Only the first; the others start when a program calls them.
    void Start();
    void Stop();
    void Pause();
    void Resume();
    void Update(double seconds);
    bool IsFinished() const;
    bool GetArea(int32_t& area) const;

    // Hangs its objects on the frame, or only puts them there. Nothing happens when the entity has no such frame.
    void Link(CEntite& entity, const std::string& frameName, bool link);
    void Unlink();

    void AddWaiter(std::unique_ptr<CFXWaiter> waiter);
    bool RemoveWaiter(int32_t waiterId);
    // Appends those whose time has come, the highest key first. Those that are not to be kept leave the instance.
    void TakeDueWaiters(std::vector<std::shared_ptr<CFXWaiter>>& due);

    const int32_t id;
    std::vector<std::unique_ptr<CFXPlayer>> players;
    std::vector<CFXAutonome*> objects;  // the same, of a free effect

private:
    std::vector<std::shared_ptr<CFXWaiter>> waiters;
};
