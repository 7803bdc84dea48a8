/*
 * Finds readable names for the types of script values, mainly for type errors. TypeName gives the
 * general kind, and ThrowTypeError replaces it with the actual class where the value holds an
 * object.
 */
#include "engine/value.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/text.h"

namespace engine {

Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

const char* Value::TypeName() const {
    // The order must follow the alternatives of Data; the assertion below checks only their
    // number.
    constexpr const char* kNames[] = {"nil",   "bool",     "integer", "number", "text", "Vector2", "Vector3",
                                      "Vector4", "Quaternion", "Color",   "object", "object", "list",  "table",
                                      "function", "several values"};
    static_assert(std::size(kNames) == std::variant_size_v<Data>);
    return kNames[data.index()];
}

void ThrowTypeError(std::string_view wanted, const Value& given) {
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
    // The result is allocated with malloc and must be freed. On failure it is null, which free
    // accepts, and the raw name is used.
    char* text = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = status == 0 ? text : type.name();
    std::free(text);
    constexpr std::string_view kOwn = "engine::";
    if (name.starts_with(kOwn)) name.erase(0, kOwn.size());
    return name;
}

}  // namespace engine
