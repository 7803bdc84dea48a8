#pragma once
#include <charconv>
#include <cmath>
#include <string>
#include <string_view>

#include "engine/services/json.h"
#include "engine/services/math.h"

namespace engine {

// Writes a JSON object piece by piece. Faster than building a `Json`, which matters because hundreds of objects
// may change in one frame:
//
//     JsonText text;
//     text.Add("kind", "box").Add("alpha", 0.5f).Add("color", {1, 0, 0});
//     LookText look = text.Finish();
class JsonText {
public:
    template <class T>
    requires std::is_arithmetic_v<T> JsonText& Add(std::string_view key, T value) {
        if constexpr (std::is_same_v<T, bool>) return AddRaw(key, value ? "true" : "false");
        Key(key);
        Number(double(value), std::is_same_v<T, double> ? 15 : 6);
        return *this;
    }
    JsonText& Add(std::string_view key, const char* value) { return Add(key, std::string_view(value)); }
    JsonText& Add(std::string_view key, std::string_view value) {
        return AddRaw(key, Json(std::string(value)).Dump());  // escapes it
    }
    JsonText& Add(std::string_view key, std::initializer_list<float> values) {
        return AddList(key, values.begin(), values.size());
    }
    template <class T>
    JsonText& AddList(std::string_view key, const T* values, std::size_t count) {
        Key(key);
        text_ += '[';
        for (std::size_t i = 0; i < count; ++i) {
            if (i) text_ += ',';
            Number(double(values[i]));
        }
        text_ += ']';
        return *this;
    }
    template <class T>
    JsonText& AddList(std::string_view key, const std::vector<T>& values) {
        return AddList(key, values.data(), values.size());
    }
    JsonText& AddRaw(std::string_view key, std::string_view json) {
        Key(key);
        text_ += json;
        return *this;
    }
    std::string Text() const { return text_ + '}'; }
    std::shared_ptr<const std::string> Finish() { return std::make_shared<const std::string>(Text()); }

private:
    void Key(std::string_view key) {
        if (text_.size() > 1) text_ += ',';
        text_ += '"';
        text_ += key;
        text_ += "\":";
    }
    void Number(double value, int mostDigits = 6) {
        if (!std::isfinite(value)) value = 0;  // JSON has no such numbers
        char digits[32];
        const std::int64_t whole = TruncToInt64(value);
        const auto end = double(whole) == value ? std::to_chars(digits, digits + sizeof digits, whole)
                                                : std::to_chars(digits, digits + sizeof digits, value,
                                                                std::chars_format::general, mostDigits);
        text_.append(digits, end.ptr);
    }
    std::string text_ = "{";
};

// Writes a JSON list. `write` returns the JSON of an item.
template <class Items, class F>
std::string JsonList(const Items& items, F&& write) {
    std::string list = "[";
    for (const auto& item : items) {
        if (list.size() > 1) list += ',';
        list += write(item);
    }
    return list + ']';
}

}  // namespace engine
