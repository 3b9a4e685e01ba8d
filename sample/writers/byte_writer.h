// Builds a binary file field by field, little end first: what CByteReader reads.
#pragma once

#include <string>
#include <string_view>
#include <type_traits>

class CByteWriter {
public:
    template <typename T>
    void Put(const T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
    }
    void PutText(std::string_view text) { bytes.append(text); }

    const std::string& Bytes() const { return bytes; }

private:
    std::string bytes;
};
