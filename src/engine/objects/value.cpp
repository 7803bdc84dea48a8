/*
 * Holds the out-of-line half of `Value`: the members that touch its variant, and the slow or
 * failing ends of the conversions. The inline converters in the header handle a value of the
 * expected type themselves and come here for the rest, such as a fraction for an integer parameter
 * or a number for a text. Values that can't be converted end in `ThrowTypeError`, which builds its
 * message from `TypeName` and `ShortTypeName`.
 */
#include "engine/objects/value.h"

#include <cxxabi.h>

#include <cmath>
#include <cstdlib>

#include "engine/services/text.h"

namespace engine {

Value::Value() = default;
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

template <class T>
void Value::Hold(T v) {
    data = std::move(v);
}
// `Hold` has its body only in this file, so a type newly added to `Data` also needs a line here.
// Without it, code that holds the type compiles but doesn't link.
template void Value::Hold(bool);
template void Value::Hold(std::int64_t);
template void Value::Hold(double);
template void Value::Hold(std::string);
template void Value::Hold(Vec2);
template void Value::Hold(Vec3);
template void Value::Hold(Vec4);
template void Value::Hold(Quat);
template void Value::Hold(Color);
template void Value::Hold(ObjectValue);
template void Value::Hold(SharedValue);
template void Value::Hold(std::shared_ptr<View>);
template void Value::Hold(std::shared_ptr<ScriptTable>);
template void Value::Hold(std::shared_ptr<ScriptFunction>);
template void Value::Hold(std::shared_ptr<ManyValues>);

const char* Value::TypeName() const {
    // The names stand in the order of the alternatives in `Data`, because `index()` selects them.
    // The assertion compares only the counts, so swapping two alternatives must be repeated here
    // by hand. Map views share the entry "list" with list views.
    constexpr const char* kNames[] = {"nil",     "bool",    "integer",    "number",        "text",   "Vector2",
                                      "Vector3", "Vector4", "Quaternion", "Color",         "object", "object",
                                      "list",    "table",   "function",   "several values"};
    static_assert(std::size(kNames) == std::variant_size_v<Data>);
    return kNames[data.index()];
}

std::int64_t IntegerRange::Cut(const Value& v) const {
    auto* d = v.If<double>();
    // An integer that arrives here already failed the range test in `From`, so anything but a
    // double is an error.
    if (!d || MatchLoosely(v) == Fit::No) ThrowTypeError("integer", v);
    return TruncToInt64(*d);
}

Fit IntegerRange::MatchLoosely(const Value& v) const {
    if (auto* i = v.If<std::int64_t>()) return *i >= low && *i <= high ? Fit::Loose : Fit::No;
    auto* d = v.If<double>();
    if (!d) return Fit::No;
    double whole = std::trunc(*d);
    // The fraction is cut before the comparison: for a high of 255, 255.9 passes as 255 and 256.0
    // fails. For 64 bits, `double(high)` already rounds up to 2^63, so `>=` is needed to keep 2^63
    // itself out.
    if (whole < double(low) || whole >= double(high) + 1) return Fit::No;
    return whole == *d ? Fit::Converts : Fit::Loose;
}

std::string TextFrom(const Value& v) {
    if (v.IsNone()) return {};
    if (auto* i = v.If<std::int64_t>()) return ToText(*i);
    if (auto* d = v.If<double>()) return ToText(*d);
    if (auto* s = v.If<std::string>()) return *s;
    ThrowTypeError("text", v);
}

void ThrowTypeError(std::string_view wanted, const Value& given) {
    // A number given for an integer has the right kind but the wrong size, so "integer expected,
    // got number" would mislead.
    if (wanted == "integer" && (given.If<std::int64_t>() || given.If<double>()))
        throw TypeError(Format("{0} is out of range", TextFrom(given)));
    std::string got = given.TypeName();
    if (auto* o = given.If<ObjectValue>()) {
        Object* object = o->ref.Get();
        got = object ? ShortTypeName(typeid(*object)) : "a destroyed object";
    } else if (auto* s = given.If<SharedValue>()) {
        Shared& shared = *s->ref;
        got = ShortTypeName(typeid(shared));
    }
    throw TypeError(Format("{0} expected, got {1}", wanted, got));
}

std::string ShortTypeName(const std::type_info& type) {
    int status = 0;
    // The returned buffer comes from malloc and belongs to the caller, hence `free`. On failure it
    // is null, which `free` accepts, and the raw name is used.
    char* text = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = status == 0 ? text : type.name();
    std::free(text);
    constexpr std::string_view kOwn = "engine::";
    // Only a prefix at the very start is cut; "engine::" inside template arguments stays.
    if (name.starts_with(kOwn)) name.erase(0, kOwn.size());
    return name;
}

}  // namespace engine
