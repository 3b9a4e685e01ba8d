#include "base/value.h"

CValues::CValues(const Value* values, const char* letters) {
    for (; *letters; ++letters, ++values) {
        items.push_back(*letters == 's' ? Item{0, values->s} : Item{values->u, {}});
    }
}
