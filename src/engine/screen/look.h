#pragma once
#include <bit>
#include <cstring>

#include "engine/screen/frame_data.h"
#include "engine/screen/json_text.h"

namespace engine {

// Takes the same calls as a `JsonText`, but only adds up the values. This is much faster, and another sum means
// that the text would be another one.
class LookSum {
public:
    template <class T>
    requires std::is_arithmetic_v<T> LookSum& Add(std::string_view key, T value) {
        AddWord(FirstLetters(key));
        AddWord(std::bit_cast<std::uint64_t>(double(value)));
        return *this;
    }
    LookSum& Add(std::string_view key, const char* value) { return Add(key, std::string_view(value)); }
    LookSum& Add(std::string_view key, std::string_view value) {
        return Add(key, std::hash<std::string_view>()(value) >> 11);
    }
    LookSum& Add(std::string_view key, std::initializer_list<float> values) {
        return AddList(key, values.begin(), values.size());
    }
    template <class T>
    LookSum& AddList(std::string_view key, const T* values, std::size_t count) {
        Add(key, count);
        for (std::size_t i = 0; i < count; ++i) AddWord(std::bit_cast<std::uint64_t>(double(values[i])));
        return *this;
    }
    template <class T>
    LookSum& AddList(std::string_view key, const std::vector<T>& values) {
        return AddList(key, values.data(), values.size());
    }
    LookSum& AddRaw(std::string_view key, std::string_view json) { return Add(key, json); }
    std::uint64_t sum() const { return sum_; }

private:
    static std::uint64_t FirstLetters(std::string_view key) {
        std::uint64_t word = 0;
        std::memcpy(&word, key.data(), std::min(key.size(), sizeof word));
        return word;
    }
    void AddWord(std::uint64_t word) {
        sum_ = (sum_ ^ word) * 0x9e3779b97f4a7c15u;
        sum_ ^= sum_ >> 32;
    }
    std::uint64_t sum_ = 1;
};

// How an item looks. `describe` is called with a `LookSum`, and when the sum has changed, also with a `JsonText`:
//
//     look.Update([&](auto& text) { text.Add("kind", "light").Add("strength", light.intensity); });
class Look {
public:
    template <class F>
    void Update(F&& describe) {
        LookSum sum;
        describe(sum);
        if (text_ && sum.sum() == sum_) return;
        sum_ = sum.sum();
        JsonText text;
        describe(text);
        text_ = text.Finish();
    }
    const LookText& text() const { return text_; }

private:
    std::uint64_t sum_ = 0;
    LookText text_;
};

}  // namespace engine
