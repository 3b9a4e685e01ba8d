#pragma once

#include <cstdint>
#include <optional>

class CDeclarations;
struct ScriptState;

// Copies of the game header's variables $PUB0 to $PUB4, for the quest task to read.
class CPublicVariables {
public:
    static constexpr uint32_t kCount = 5;

    // Of two names for one slot the later holds.
    void Bind(const CDeclarations& gameHeader);
    void Publish(const ScriptState& state);
    // 0 for a slot that the header does not declare.
    int32_t Value(uint32_t slot) const { return slots[slot].value; }

private:
    struct Slot {
        std::optional<uint32_t> variable;
        int32_t value = 0;
    };

    Slot slots[kCount];
};
