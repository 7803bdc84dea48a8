#pragma once
#include <array>
#include <functional>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "sample_servers/game_server.h"

namespace kit {

// Provides the random values for records.
class Chance {
public:
    virtual ~Chance() = default;
    std::mt19937 random;

    int Below(int end) { return int(random() % unsigned(end)); }
    template <class List>
    auto& OneOf(List&& list) {
        return list[std::size_t(Below(int(std::size(list))))];
    }
    virtual i64 Number(std::string_view field) = 0;
    virtual double Real(std::string_view field) { return double(Number(field)); }
    virtual std::string Text() = 0;
    virtual int Length() { return Below(4); }  // the length of a list
};

// Fills a record with random values. The number before a list is set to the list's length.
struct RecordFiller {
    Chance& chance;
    std::function<void(int)> count = {};

    template <class Record>
    void Fill(Record& record) {
        Record::fields(record, RecordFiller{chance});
    }
    template <class T>
    requires std::is_arithmetic_v<T>
    void operator()(const char* name, T& number) {
        Fill(number, name);
        count = [&number](int size) { number = static_cast<T>(size); };
    }
    template <std::size_t size>
    void operator()(const char*, std::array<u8, size>& text) {
        const std::string letters = chance.Text();
        text.fill(chance.Below(4) ? 0 : 'x');
        std::copy_n(letters.begin(), std::min(letters.size(), size), text.begin());
    }
    void operator()(const char*, std::vector<u8>& text) {
        const std::string letters = chance.Text();
        text.assign(letters.begin(), letters.end());
        count(int(text.size()));
    }
    template <class T, std::size_t size>
    void operator()(const char* name, std::array<T, size>& list) {
        for (T& element : list) Fill(element, name);
    }
    template <class T>
    void operator()(const char* name, std::vector<T>& list) {
        list.resize(std::size_t(chance.Length()));
        count(int(list.size()));
        for (T& element : list) Fill(element, name);
    }
    template <class List>
    requires(List::kOnWire > 0) void operator()(const char* name, List& list) {
        for (auto& element : list) Fill(element, name);
    }
    template <class T>
    void Fill(std::shared_ptr<T>& element, std::string_view = {}) {
        element = std::make_shared<T>();
        Fill(*element);
    }
    template <class T>
    requires std::is_arithmetic_v<T>
    void Fill(T& number, std::string_view name) {
        if constexpr (std::is_floating_point_v<T>)
            number = static_cast<T>(chance.Real(name));
        else
            number = static_cast<T>(chance.Number(name));
    }
};

template <class Record>
sample::Bytes RandomRecord(Chance& chance) {
    Record record;
    RecordFiller{chance}.Fill(record);
    return sample::Pack(record);
}

struct RandomMessage {
    i16 id;
    sample::Bytes (*make)(Chance&);
    const char* name;
};

}  // namespace kit
