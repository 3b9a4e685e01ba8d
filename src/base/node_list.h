// The owning list that most objects of the system live in: nodes with a name, an id and a key.
#pragma once

#include <cstdint>
#include <memory>

class CNode {
public:
    CNode* prev = nullptr;
    CNode* next = nullptr;
    char* name;  // a copy of its own, or null
    int32_t id;
    int32_t key;
    uint32_t flags = 0;  // their meaning belongs to the derived class

    CNode(int32_t id, int32_t key) : CNode(nullptr, id, key) {}
    CNode(const char* name, int32_t id, int32_t key);
    CNode(const CNode&) = delete;
    CNode& operator=(const CNode&) = delete;
    virtual ~CNode();

    // A plain CNode with the same name, id, key and flags, in no list. The caller owns it.
    virtual CNode* Clone() const;
};

// Deletes the nodes it still holds. A node is in one list at a time.
class CNodeList {
public:
    CNode* head = nullptr;
    CNode* tail = nullptr;
    int32_t count = 0;

    CNodeList() = default;
    CNodeList(const CNodeList&) = delete;
    CNodeList& operator=(const CNodeList&) = delete;
    virtual ~CNodeList();
    virtual void DeleteAll();

    // Takes the node over, in front of `before` or at the end. Returns its index.
    int32_t Insert(CNode* node, CNode* before = nullptr);
    // Gives the node back to the caller. Returns how many stay.
    int32_t Remove(CNode* node);
    // The last node, given back to the caller, or null.
    CNode* PopBack();
    // Moves all nodes of `other` in front of `before` or to the end.
    void Splice(CNodeList& other, CNode* before = nullptr);

    // Each search starts behind `after`, or at the head, and gives null when nothing matches.
    // Without `wholeName` a node matches whose name begins with `name`. Only ASCII letters have a case.
    CNode* FindByName(const char* name, const CNode* after = nullptr, bool ignoreCase = false,
                      bool wholeName = true) const;
    CNode* FindById(int32_t id, const CNode* after = nullptr) const;
    CNode* FindByNameAndId(const char* name, int32_t id, const CNode* after = nullptr, bool ignoreCase = false,
                           bool wholeName = true) const;
    CNode* FindByKey(int32_t key, const CNode* after = nullptr) const;
    CNode* FindByKey16(uint32_t value, const CNode* after = nullptr) const;  // by the key's low 16 bits

    // Inserting in front of this node keeps the list in descending key order, equal keys in order of arrival.
    CNode* FindFirstBelow(int32_t key, const CNode* after = nullptr) const;
    // Gives the node its new key and its new place in that order. Returns the old key.
    int32_t SetKey(CNode* node, int32_t key);

private:
    template <typename Matches>
    CNode* Find(const CNode* after, Matches matches) const;
};

// The nodes from `first` on, each as a T. The node at hand may leave the list or die during its turn; the next may not.
template <class T>
class CNodeRange {
public:
    class Iterator {
    public:
        explicit Iterator(CNode* node) : node(node), next(node ? node->next : nullptr) {}
        T& operator*() const { return *static_cast<T*>(node); }
        Iterator& operator++() { return *this = Iterator(next); }
        bool operator==(const Iterator& other) const { return node == other.node; }

    private:
        CNode* node;
        CNode* next;
    };

    explicit CNodeRange(CNode* first) : first(first) {}
    Iterator begin() const { return Iterator(first); }
    Iterator end() const { return Iterator(nullptr); }

private:
    CNode* first;
};

// for (CSprite& sprite : Each<CSprite>(list))
template <class T = CNode>
CNodeRange<T> Each(const CNodeList& list) {
    return CNodeRange<T>(list.head);
}

// A list whose nodes are all of the class T: nobody casts, and who owns a node shows at the call.
template <class T>
class CNodeListOf : public CNodeList {
public:
    // Takes the node over, in front of `before` or at the end.
    template <class Derived>
    Derived& Add(std::unique_ptr<Derived> node, T* before = nullptr) {
        Insert(static_cast<T*>(node.get()), before);
        return *node.release();
    }
    std::unique_ptr<T> Take(T& node) {
        Remove(&node);
        return std::unique_ptr<T>(&node);
    }
    void Delete(T& node) { Take(node); }

    bool IsEmpty() const { return head == nullptr; }
    T* First() const { return static_cast<T*>(head); }
    T* Last() const { return static_cast<T*>(tail); }
    static T* Next(const T& node) { return static_cast<T*>(node.next); }

    T* FindById(int32_t id, const T* after = nullptr) const { return static_cast<T*>(CNodeList::FindById(id, after)); }
    T* FindByKey(int32_t key, const T* after = nullptr) const {
        return static_cast<T*>(CNodeList::FindByKey(key, after));
    }
    T* FindByName(const char* name, const T* after = nullptr, bool ignoreCase = false, bool wholeName = true) const {
        return static_cast<T*>(CNodeList::FindByName(name, after, ignoreCase, wholeName));
    }
    T* FindFirstBelow(int32_t key) const { return static_cast<T*>(CNodeList::FindFirstBelow(key)); }
    template <class Matches>
    T* FindIf(Matches matches) const {
        for (T& node : *this) {
            if (matches(node)) {
                return &node;
            }
        }
        return nullptr;
    }

    typename CNodeRange<T>::Iterator begin() const { return Each<T>(*this).begin(); }
    typename CNodeRange<T>::Iterator end() const { return Each<T>(*this).end(); }
};
