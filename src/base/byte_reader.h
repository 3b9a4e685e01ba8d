// Reads the fields of a binary file and never past its end.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <type_traits>

class CByteReader {
public:
    explicit CByteReader(std::span<const uint8_t> bytes) : bytes(bytes) {}

    // The next value as it lies in the file, little end first. Past the end it is zero, and Ok() is false from then on.
    template <typename T>
    T Read() {
        static_assert(std::is_trivially_copyable_v<T>);
        T value{};
        if (const std::span<const uint8_t> field = Take(sizeof(T)); !field.empty()) {
            std::memcpy(&value, field.data(), sizeof(T));
        }
        return value;
    }

    // The next `count` bytes; none when fewer are left, and Ok() is false from then on.
    std::span<const uint8_t> Take(size_t count) {
        if (count > Left()) {
            ok = false;
            position = bytes.size();
            return {};
        }
        position += count;
        return bytes.subspan(position - count, count);
    }

    void Seek(size_t newPosition) {
        ok = ok && newPosition <= bytes.size();
        position = std::min(newPosition, bytes.size());
    }

    size_t Position() const { return position; }
    size_t Left() const { return bytes.size() - position; }
    bool Ok() const { return ok; }

private:
    std::span<const uint8_t> bytes;
    size_t position = 0;
    bool ok = true;
};
