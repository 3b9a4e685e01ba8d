// The last pages that a reader has seen, to go back and forward in.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

struct FichePage {
    int32_t fiche;
    int32_t page;

    bool operator==(const FichePage&) const = default;
};

class CHistory {
public:
    enum Direction { kBack = -1, kForward = 1 };

    // Forgets what lay ahead. The page that it stands on is not recorded again.
    void Record(FichePage place);
    // Goes to the nearest page whose fiche is open to the reader; stays, and answers nothing, when there is none.
    std::optional<FichePage> Go(Direction direction, const std::function<bool(int32_t fiche)>& isOpen);

    bool HasOlder() const { return cursor > 0; }
    bool HasNewer() const { return cursor + 1 < places.size(); }
    size_t GetCount() const { return places.size(); }

private:
    std::vector<FichePage> places;  // the oldest first
    size_t cursor = 0;
};
