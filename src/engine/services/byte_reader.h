#pragma once
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

// Reads little-endian data that may be damaged. A read past the end throws std::out_of_range and leaves the
// position unchanged. The bytes belong to the caller and must outlive the reader.
class ByteReader {
public:
    ByteReader() = default;
    ByteReader(const void* data, std::size_t size) : data_(static_cast<const char*>(data)), size_(size) {}
    explicit ByteReader(std::string_view data) : ByteReader(data.data(), data.size()) {}

    template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) T Read() {
        static_assert(std::endian::native == std::endian::little);
        T value;
        std::memcpy(&value, Take(sizeof value), sizeof value);
        return value;
    }
    std::string_view ReadBytes(std::uint64_t count) {
        const char* from = Take(count);
        return {from, static_cast<std::size_t>(count)};
    }
    void Skip(std::uint64_t count) { Take(count); }
    void Seek(std::uint64_t position) {
        if (position > size_) Fail(position);
        position_ = static_cast<std::size_t>(position);
    }

    std::size_t Position() const { return position_; }
    std::size_t Size() const { return size_; }
    std::size_t Left() const { return size_ - position_; }

private:
    const char* Take(std::uint64_t count) {
        if (count > Left()) Fail(count);
        const char* from = data_ + position_;
        position_ += static_cast<std::size_t>(count);
        return from;
    }
    [[noreturn]] void Fail(std::uint64_t asked) const {
        throw std::out_of_range("the data ends too early: " + std::to_string(asked) + " bytes requested at " +
                                std::to_string(position_) + " of " + std::to_string(size_) + " bytes");
    }

    const char* data_ = "";
    std::size_t size_ = 0;
    std::size_t position_ = 0;
};

}  // namespace engine
