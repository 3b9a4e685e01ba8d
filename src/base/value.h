// The values read from a script line or a save.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

// As the parsers write it. Their callers get CValues.
union Value {
    int32_t i;
    uint32_t u;
    char* s;  // a text, owned by whoever holds the value
};

// The values of one line, counted from 0. A text read as a number is 0, a number read as a text is empty.
class CValues {
public:
    CValues() = default;
    // Copies one value for each letter; 's' stands for a text.
    CValues(const Value* values, const char* letters);

    size_t Count() const { return items.size(); }
    int32_t Int(size_t index) const { return static_cast<int32_t>(UInt(index)); }
    uint32_t UInt(size_t index) const { return items.at(index).number; }
    bool Bool(size_t index) const { return UInt(index) != 0; }
    const char* Text(size_t index) const { return items.at(index).text.c_str(); }

private:
    struct Item {
        uint32_t number = 0;
        std::string text;
    };
    std::vector<Item> items;
};
