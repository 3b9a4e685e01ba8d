#include "base/node_list.h"

#include <string_view>

#include "base/str.h"

CNode::CNode(const char* name, int32_t id, int32_t key) : name(NewText(name)), id(id), key(key) {}

CNode::~CNode() {
    delete[] name;
}

CNode* CNode::Clone() const {
    CNode* copy = new CNode(name, id, key);
    copy->flags = flags;
    return copy;
}

CNodeList::~CNodeList() {
    CNodeList::DeleteAll();
}

// A node's destructor may take others out of this list, so no neighbour is remembered across it.
void CNodeList::DeleteAll() {
    while (CNode* node = head) {
        Remove(node);
        delete node;
    }
}

int32_t CNodeList::Insert(CNode* node, CNode* before) {
    node->prev = before ? before->prev : tail;
    node->next = before;
    (node->prev ? node->prev->next : head) = node;
    (before ? before->prev : tail) = node;
    const int32_t last = count++;
    if (!before) {
        return last;
    }
    int32_t index = 0;
    for (const CNode* earlier = node->prev; earlier; earlier = earlier->prev) {
        ++index;
    }
    return index;
}

int32_t CNodeList::Remove(CNode* node) {
    (node->prev ? node->prev->next : head) = node->next;
    (node->next ? node->next->prev : tail) = node->prev;
    node->prev = nullptr;
    node->next = nullptr;
    return --count;
}

CNode* CNodeList::PopBack() {
    CNode* node = tail;
    if (node) {
        Remove(node);
    }
    return node;
}

void CNodeList::Splice(CNodeList& other, CNode* before) {
    if (!other.head || &other == this) {
        return;
    }
    CNode* previous = before ? before->prev : tail;
    other.head->prev = previous;
    other.tail->next = before;
    (previous ? previous->next : head) = other.head;
    (before ? before->prev : tail) = other.tail;
    count += other.count;
    other.head = nullptr;
    other.tail = nullptr;
    other.count = 0;
}

template <typename Matches>
CNode* CNodeList::Find(const CNode* after, Matches matches) const {
    for (CNode* node = after ? after->next : head; node; node = node->next) {
        if (matches(*node)) {
            return node;
        }
    }
    return nullptr;
}

CNode* CNodeList::FindByName(const char* name, const CNode* after, bool ignoreCase, bool wholeName) const {
    const std::string_view wanted(name);
    return Find(after, [=](const CNode& node) {
        if (!node.name) {
            return false;
        }
        std::string_view candidate(node.name);
        if (!wholeName) {
            candidate = candidate.substr(0, wanted.size());
        }
        return ignoreCase ? EqualIgnoringCase(candidate, wanted) : candidate == wanted;
    });
}

CNode* CNodeList::FindById(int32_t id, const CNode* after) const {
    return Find(after, [=](const CNode& node) { return node.id == id; });
}

CNode* CNodeList::FindByNameAndId(const char* name, int32_t id, const CNode* after, bool ignoreCase,
                                  bool wholeName) const {
    CNode* node = FindByName(name, after, ignoreCase, wholeName);
    while (node && node->id != id) {
        node = FindByName(name, node, ignoreCase, wholeName);
    }
    return node;
}

CNode* CNodeList::FindByKey(int32_t key, const CNode* after) const {
    return Find(after, [=](const CNode& node) { return node.key == key; });
}

CNode* CNodeList::FindByKey16(uint32_t value, const CNode* after) const {
    return Find(after, [=](const CNode& node) { return (static_cast<uint32_t>(node.key) & 0xFFFF) == value; });
}

CNode* CNodeList::FindFirstBelow(int32_t key, const CNode* after) const {
    return Find(after, [=](const CNode& node) { return node.key < key; });
}

int32_t CNodeList::SetKey(CNode* node, int32_t key) {
    const int32_t oldKey = node->key;
    if (key != oldKey) {
        Remove(node);
        node->key = key;
        Insert(node, FindFirstBelow(key));
    }
    return oldKey;
}
