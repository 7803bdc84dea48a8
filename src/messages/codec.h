#pragma once
#include <stdexcept>

#include "messages/record.h"

// Reads the fields of a record. The length of a counted field is the last integer field before it.
class FieldReader {
public:
    explicit FieldReader(NetReadBuffer& buffer) : in(buffer) {}

    template <class T>
    void operator()(const char*, T& value) {
        Read(value);
        if constexpr (std::is_integral_v<T>) count = static_cast<i64>(value);
    }
    template <class T, std::size_t N>
    void operator()(const char*, std::array<T, N>& values) {
        if constexpr (std::is_arithmetic_v<T>) {
            std::memcpy(values.data(), in.Take(sizeof values), sizeof values);
        } else {
            for (T& value : values) Read(value);
        }
    }
    template <class T>
    void operator()(const char*, std::vector<T>& values) {
        values.clear();
        if (count <= 0) return;
        // `Take` throws when the message has too few bytes, before any memory is allocated.
        const u8* at = in.Take(count * static_cast<i64>(sizeof(T)));
        values.resize(count);
        std::memcpy(values.data(), at, count * sizeof(T));
    }
    template <class T>
    void operator()(const char*, std::vector<std::shared_ptr<T>>& values) {
        // Each element must read some bytes. Then a false count from the sender ends in an exception at the end of
        // the message, not in a list that fills the memory.
        static_assert(sizeof(T) > sizeof(MsgData), "elements without fields would cause an endless loop");
        values.clear();
        for (i64 i = 0; i < count; ++i) Read(values.emplace_back());
    }
    template <class List>
    requires(List::kOnWire > 0) void operator()(const char*, List& values) {
        values.resize(List::kOnWire);
        for (auto& value : values) Read(value);
    }

private:
    template <class T>
    void Read(T& value) {
        value = in.Read<T>();
    }
    template <class T>
    void Read(std::shared_ptr<T>& value) {
        value = std::make_shared<T>();
        value->unpack(in);
    }

    NetReadBuffer& in;
    i64 count = 0;
};

// Writes the fields of a record. Of a counted list it writes as many elements as the count field says, but byte
// data is always written completely.
class FieldWriter {
public:
    explicit FieldWriter(NetWriteBuffer& buffer) : out(buffer) {}

    template <class T>
    void operator()(const char*, const T& value) {
        Write(value);
        if constexpr (std::is_integral_v<T>) count = static_cast<i64>(value);
    }
    template <class T, std::size_t N>
    void operator()(const char*, const std::array<T, N>& values) {
        for (const T& value : values) WriteSlot(value);
    }
    void operator()(const char*, const std::vector<u8>& run) { out.WriteBytes(run); }
    template <class T>
    void operator()(const char*, const std::vector<T>& values) {
        for (i64 i = 0; i < count; ++i) Write(values.at(i));
    }
    template <class List>
    requires(List::kOnWire > 0) void operator()(const char*, const List& values) {
        for (std::size_t i = 0; i < List::kOnWire; ++i)
            WriteSlot(i < values.size() ? values[i] : typename List::value_type());
    }

private:
    template <class T>
    void Write(const T& value) {
        out.Write(value);
    }
    template <class T>
    void Write(const std::shared_ptr<T>& value) {
        if (!value) throw std::invalid_argument("a list of the message contains a null element");
        value->pack(out);
    }
    template <class T>
    void WriteSlot(const T& value) {
        Write(value);
    }
    template <class T>
    void WriteSlot(const std::shared_ptr<T>& value) {
        value ? value->pack(out) : T().pack(out);
    }

    NetWriteBuffer& out;
    i64 count = 0;
};

#define DEFINE_RECORD(Name, ...)                                                    \
    void Name::pack(NetWriteBuffer& out) const { fields(*this, FieldWriter(out)); } \
    void Name::unpack(NetReadBuffer& in) { fields(*this, FieldReader(in)); }
