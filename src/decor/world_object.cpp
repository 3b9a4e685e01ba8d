#include "decor/world_object.h"

#include <charconv>
#include <string_view>

CWorldNode::CWorldNode(const CWorldNode& other) : CNode(other.name, other.id, other.key) {
    flags = other.flags;
}

CWorldNode* CWorldNode::Clone() const {
    return new CWorldNode(*this);
}

CWorldObject* CWorldObject::Clone() const {
    return new CWorldObject(*this);
}

CEntiteBase* CEntiteBase::Clone() const {
    return new CEntiteBase(*this);
}

int32_t NumberInName(const char* name) {
    const std::string_view text = name;
    int32_t number = 0;
    if (!text.empty()) {
        std::from_chars(text.data() + 1, text.data() + text.size(), number);
    }
    return number;
}
