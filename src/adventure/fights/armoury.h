// The weapons that fights keep ready.
#pragma once

#include <cstdint>
#include <map>

class CObjMan;

// Several fights may name one weapon: it stays in the world until the last of them has gone.
class CArmoury {
public:
    explicit CArmoury(CObjMan& objects) : objects(objects) {}

    // Loads it, switched off until a hand takes it. Both pass over kNone.
    void Reserve(int32_t weapon);
    void Release(int32_t weapon);

private:
    CObjMan& objects;
    std::map<int32_t, int> users;
};
