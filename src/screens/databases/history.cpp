#include "screens/databases/history.h"

namespace {

constexpr size_t kCapacity = 20;

}  // namespace

void CHistory::Record(FichePage place) {
    if (!places.empty()) {
        if (places[cursor] == place) {
            return;
        }
        places.resize(cursor + 1);
    }
    if (places.size() == kCapacity) {
        places.erase(places.begin());
    }
    cursor = places.size();
    places.push_back(place);
}

std::optional<FichePage> CHistory::Go(Direction direction, const std::function<bool(int32_t)>& isOpen) {
    const auto step = static_cast<size_t>(direction);  // back from the first place wraps round, out of the range
    for (size_t at = cursor + step; at < places.size(); at += step) {
        if (isOpen(places[at].fiche)) {
            cursor = at;
            return places[at];
        }
    }
    return std::nullopt;
}
