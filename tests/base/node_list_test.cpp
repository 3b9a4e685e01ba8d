#include "base/node_list.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// The names from head to tail; checks the links back as well.
std::string Order(const CNodeList& list) {
    std::string forward;
    std::string backward;
    int32_t count = 0;
    for (const CNode* node = list.head; node; node = node->next, ++count) {
        forward += node->name;
    }
    for (const CNode* node = list.tail; node; node = node->prev) {
        backward.insert(0, node->name);
    }
    EXPECT_EQ(forward, backward);
    EXPECT_EQ(count, list.count);
    return forward;
}

TEST(NodeList, InsertsRemovesAndTellsTheIndex) {
    CNodeList list;
    CNode* b = new CNode("b", 0, 0);
    EXPECT_EQ(list.Insert(b), 0);
    EXPECT_EQ(list.Insert(new CNode("d", 0, 0)), 1);
    EXPECT_EQ(list.Insert(new CNode("a", 0, 0), b), 0);
    EXPECT_EQ(list.Insert(new CNode("c", 0, 0), list.tail), 2);
    EXPECT_EQ(Order(list), "abcd");
    EXPECT_EQ(list.Remove(b), 3);
    EXPECT_EQ(b->next, nullptr);
    EXPECT_EQ(b->prev, nullptr);
    delete b;
    CNode* last = list.PopBack();
    EXPECT_STREQ(last->name, "d");
    delete last;
    EXPECT_EQ(Order(list), "ac");
}

TEST(NodeList, SplicesWholeLists) {
    CNodeList list;
    CNodeList other;
    list.Splice(other);
    EXPECT_EQ(list.count, 0);
    other.Insert(new CNode("b", 0, 0));
    other.Insert(new CNode("c", 0, 0));
    list.Splice(other);
    EXPECT_EQ(Order(list), "bc");
    EXPECT_EQ(other.head, nullptr);
    other.Insert(new CNode("a", 0, 0));
    list.Splice(other, list.head);
    other.Insert(new CNode("x", 0, 0));
    list.Splice(other, list.tail);
    EXPECT_EQ(Order(list), "abxc");
}

TEST(NodeList, FindsByName) {
    CNodeList list;
    list.Insert(new CNode(nullptr, 9, 0));
    list.Insert(new CNode("abc", 1, 0));
    list.Insert(new CNode("", 2, 0));
    list.Insert(new CNode("ABC", 3, 0));
    const struct {
        const char* name;
        bool ignoreCase, wholeName;
        int32_t id;  // 0 when nothing matches
    } cases[] = {
        {"", false, false, 1},   {"", false, true, 2},    {"Ab", true, false, 1},   {"Ab", false, false, 0},
        {"AB", false, false, 3}, {"ABC", false, true, 3}, {"abcd", true, false, 0}, {"Abc", true, true, 1},
    };
    for (const auto& c : cases) {
        const CNode* found = list.FindByName(c.name, nullptr, c.ignoreCase, c.wholeName);
        EXPECT_EQ(found ? found->id : 0, c.id) << c.name << c.ignoreCase << c.wholeName;
    }
    const CNode* first = list.FindByName("abc", nullptr, true, true);
    EXPECT_EQ(list.FindByName("abc", first, true, true)->id, 3);
    EXPECT_EQ(list.FindByNameAndId("abc", 3, nullptr, true, true)->id, 3);
    EXPECT_EQ(list.FindByNameAndId("abc", 4, nullptr, true, true), nullptr);
}

TEST(NodeList, FindsByTheLowHalfOfTheKey) {
    CNodeList list;
    list.Insert(new CNode("a", 0, 5 * 65536 + 4660));
    EXPECT_EQ(list.FindByKey16(4660), list.head);
    EXPECT_EQ(list.FindByKey16(5 * 65536 + 4660), nullptr);
}

TEST(NodeList, KeepsDescendingKeysInOrderOfArrival) {
    CNodeList list;
    const auto add = [&](const char* name, int32_t key) {
        CNode* node = new CNode(name, 0, key);
        list.Insert(node, list.FindFirstBelow(key));
        return node;
    };
    add("c", 3);
    CNode* d = add("d", 3);
    CNode* a = add("a", 5);
    add("e", -1);
    EXPECT_EQ(Order(list), "acde");
    EXPECT_EQ(list.SetKey(d, 3), 3);
    EXPECT_EQ(Order(list), "acde");
    EXPECT_EQ(list.SetKey(a, 3), 5);
    EXPECT_EQ(Order(list), "cdae");
}

TEST(NodeList, ADyingNodeMayTakeItsNeighbourAlong) {
    struct CCarrier : CNode {
        CNodeList& list;
        explicit CCarrier(CNodeList& list) : CNode(0, 0), list(list) {}
        ~CCarrier() override {
            if (CNode* load = list.head) {
                list.Remove(load);
                delete load;
            }
        }
    };
    CNodeList list;
    list.Insert(new CCarrier(list));
    list.Insert(new CNode(0, 0));
    list.Insert(new CNode(0, 0));
    list.DeleteAll();
    EXPECT_EQ(list.count, 0);
    EXPECT_EQ(list.head, nullptr);
}

TEST(Node, ClonesToAPlainNode) {
    CNode node("name", 3, -4);
    node.flags = 0x80000001;
    CNodeList list;
    list.Insert(node.Clone());
    EXPECT_STREQ(list.head->name, "name");
    EXPECT_NE(list.head->name, node.name);
    EXPECT_EQ(list.head->id, 3);
    EXPECT_EQ(list.head->key, -4);
    EXPECT_EQ(list.head->flags, 0x80000001);
}

}  // namespace
