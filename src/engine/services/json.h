#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/services/files.h"

namespace engine {

// A JSON value. Reading it as another type throws a std::runtime_error that names the expected one. Only numbers
// are converted.
class Json {
public:
    using Array = std::vector<Json>;
    using Object = std::vector<std::pair<std::string, Json>>;  // in the order of the file

    Json() = default;
    Json(bool value) : data_(value) {}
    Json(int value) : data_(std::int64_t(value)) {}
    Json(std::int64_t value) : data_(value) {}
    Json(double value) : data_(value) {}
    Json(const char* value) : data_(std::string(value)) {}
    Json(std::string value) : data_(std::move(value)) {}
    Json(Array items) : data_(std::move(items)) {}
    Json(Object fields) : data_(std::move(fields)) {}
    template <class T>
    Json(const std::vector<T>& items) : data_(Array(items.begin(), items.end())) {}

    // Accepts comments. Syntax errors name line and column. No error quotes the text, which may be secret.
    static Json Parse(std::string_view text);
    // Writes the members in alphabetical order, so that equal values make equal files. With an indent, each value
    // gets a line of its own. Invalid UTF-8 becomes U+FFFD.
    std::string Dump(int indent = -1) const;
    // The binary form (CBOR). Unlike `Dump`, it keeps texts that aren't valid UTF-8.
    static Json FromBinary(const Bytes& bytes);  // JSON null when the bytes are damaged
    Bytes ToBinary() const;

    template <class T>
    const T* If() const {
        return std::get_if<T>(&data_);
    }
    template <class T>
    T As() const;  // bool, int, std::int64_t, float, double, std::string, and vectors of them

    const Array& Items() const&;
    const Object& Fields() const&;
    void Items() const&& = delete;  // the references would outlive the value
    void Fields() const&& = delete;
    const Json* Find(std::string_view key) const;  // null for a missing key; the last one if it occurs twice
    const Json& At(std::string_view key) const;
    const Json& At(std::size_t index) const;
    template <class T>
    T Get(std::string_view key, T missing) const {
        const Json* value = Find(key);
        return value ? value->As<T>() : missing;
    }
    std::string Get(std::string_view key, const char* missing) const { return Get(key, std::string(missing)); }

private:
    friend struct JsonReader;
    std::variant<std::monostate, bool, std::int64_t, double, std::string, Array, Object> data_;
};

template <>
bool Json::As<bool>() const;
template <>
int Json::As<int>() const;
template <>
std::int64_t Json::As<std::int64_t>() const;
template <>
float Json::As<float>() const;
template <>
double Json::As<double>() const;
template <>
std::string Json::As<std::string>() const;

template <class T>
T Json::As() const {
    T list;
    for (const Json& item : Items()) list.push_back(item.As<typename T::value_type>());
    return list;
}

}  // namespace engine
