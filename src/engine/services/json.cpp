#include "engine/services/json.h"

#include <nlohmann/json.hpp>

#include "engine/services/math.h"
#include "engine/services/text.h"

namespace engine {

// Builds the value while the JSON library parses the text.
struct JsonReader {
    static constexpr std::size_t kMaxDepth = 1000;
    Json root;
    std::vector<Json*> open;  // the arrays and objects that contain the next value
    std::string error;

    Json& Put(Json value) {
        if (open.empty()) return root = std::move(value);
        if (auto* items = std::get_if<Json::Array>(&open.back()->data_))
            return items->emplace_back(std::move(value));
        return std::get<Json::Object>(open.back()->data_).back().second = std::move(value);
    }
    bool Open(Json empty) {
        open.push_back(&Put(std::move(empty)));
        if (open.size() > kMaxDepth) error = "the values are nested too deeply";
        return error.empty();
    }
    bool Close() {
        open.pop_back();
        return true;
    }

    // Callbacks of the JSON library. It stops when one returns false.
    bool null() { return Put({}), true; }
    bool boolean(bool value) { return Put(value), true; }
    bool number_integer(std::int64_t value) { return Put(value), true; }
    bool number_unsigned(std::uint64_t value) {
        return Put(value <= INT64_MAX ? Json(std::int64_t(value)) : Json(double(value))), true;
    }
    bool number_float(double value, const std::string&) { return Put(value), true; }
    bool string(std::string& value) { return Put(std::move(value)), true; }
    bool binary(std::vector<std::uint8_t>&) { return false; }
    bool start_array(std::size_t) { return Open(Json::Array()); }
    bool end_array() { return Close(); }
    bool start_object(std::size_t) { return Open(Json::Object()); }
    bool key(std::string& name) {
        std::get<Json::Object>(open.back()->data_).emplace_back(std::move(name), Json());
        return true;
    }
    bool end_object() { return Close(); }
    bool parse_error(std::size_t, const std::string&, const std::exception& thrown) {
        std::string_view text = thrown.what();
        text = text.substr(text.find("] ") + 2);  // without the library's error code
        // Cuts the quoted input: it may be secret, and errors are logged.
        for (const char* quote : {"; last read: ", " parsing '"}) text = text.substr(0, text.find(quote));
        error = text;
        return false;
    }
};

namespace {

nlohmann::json ToPackage(const Json& value) {
    if (auto* b = value.If<bool>()) return *b;
    if (auto* i = value.If<std::int64_t>()) return *i;
    if (auto* d = value.If<double>()) return *d;
    if (auto* text = value.If<std::string>()) return *text;
    if (auto* items = value.If<Json::Array>()) {
        auto list = nlohmann::json::array();
        for (const Json& item : *items) list.push_back(ToPackage(item));
        return list;
    }
    if (auto* fields = value.If<Json::Object>()) {
        auto object = nlohmann::json::object();
        for (auto& [key, field] : *fields) object[key] = ToPackage(field);
        return object;
    }
    return nullptr;
}

[[noreturn]] void Expected(std::string_view what) { throw std::runtime_error(Format("{0} expected", what)); }

template <class T>
const T& Expect(const Json& value, std::string_view what) {
    if (auto* fitting = value.If<T>()) return *fitting;
    Expected(what);
}

}  // namespace

Json Json::Parse(std::string_view text) {
    JsonReader reader;
    if (!nlohmann::json::sax_parse(text, &reader, nlohmann::json::input_format_t::json, true, true))
        throw std::runtime_error(reader.error);
    return std::move(reader.root);
}

std::string Json::Dump(int indent) const {
    return ToPackage(*this).dump(indent, ' ', false, nlohmann::json::error_handler_t::replace);
}

Json Json::FromBinary(const Bytes& bytes) {
    JsonReader reader;
    bool whole = nlohmann::json::sax_parse(bytes, &reader, nlohmann::json::input_format_t::cbor);
    return whole ? std::move(reader.root) : Json();
}

Bytes Json::ToBinary() const { return nlohmann::json::to_cbor(ToPackage(*this)); }

template <>
bool Json::As<bool>() const {
    return Expect<bool>(*this, "true or false");
}
template <>
std::int64_t Json::As<std::int64_t>() const {
    if (auto* d = If<double>()) return TruncToInt64(*d);
    return Expect<std::int64_t>(*this, "a number");
}
template <>
int Json::As<int>() const {
    return TruncToInt(As<double>());
}
template <>
double Json::As<double>() const {
    if (auto* i = If<std::int64_t>()) return double(*i);
    return Expect<double>(*this, "a number");
}
template <>
float Json::As<float>() const {
    return float(As<double>());
}
template <>
std::string Json::As<std::string>() const {
    return Expect<std::string>(*this, "a text");
}

const Json::Array& Json::Items() const& { return Expect<Array>(*this, "an array"); }
const Json::Object& Json::Fields() const& { return Expect<Object>(*this, "an object"); }

const Json* Json::Find(std::string_view key) const {
    const Object& fields = Fields();
    auto found = std::find_if(fields.rbegin(), fields.rend(), [&](auto& field) { return field.first == key; });
    return found == fields.rend() ? nullptr : &found->second;
}
const Json& Json::At(std::string_view key) const {
    if (auto* value = Find(key)) return *value;
    Expected(Format("\"{0}\"", key));
}
const Json& Json::At(std::size_t index) const {
    if (index < Items().size()) return Items()[index];
    Expected(Format("an array of at least {0} values", index + 1));
}

}  // namespace engine
