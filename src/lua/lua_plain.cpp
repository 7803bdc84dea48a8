// The operators of vectors, quaternions and colours in scripts.
#include "engine/services/text.h"
#include "lua/lua_boxes.h"

using engine::ClassData;
using engine::Color;
using engine::Quat;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

namespace lua {
namespace {

template <class T>
T Need(lua_State* L, int index) {
    if (T* value = PlainAt<T>(L, index)) return *value;
    return ToValue(L, index).As<T>();  // throws an error that names the expected type
}
float NeedNumber(lua_State* L, int index) { return ToValue(L, index).As<float>(); }

template <class T>
int Push(lua_State* L, const T& value) {
    PushPlain(L, value);
    return 1;
}
template <class T>
int Add(lua_State* L) {
    return Push<T>(L, Need<T>(L, 1) + Need<T>(L, 2));
}
template <class T>
int Subtract(lua_State* L) {
    return Push<T>(L, Need<T>(L, 1) - Need<T>(L, 2));
}
template <class T>
int Multiply(lua_State* L) {
    if (lua_type(L, 1) == LUA_TNUMBER) return Push<T>(L, Need<T>(L, 2) * NeedNumber(L, 1));
    return Push<T>(L, Need<T>(L, 1) * NeedNumber(L, 2));
}
template <class T>
int Divide(lua_State* L) {
    return Push<T>(L, Need<T>(L, 1) / NeedNumber(L, 2));
}
template <class T>
int Negate(lua_State* L) {
    return Push<T>(L, -Need<T>(L, 1));
}
int Turn(lua_State* L) {  // a quaternion rotates a vector, or is combined with another one
    Quat turn = Need<Quat>(L, 1);
    if (Vec3* v = PlainAt<Vec3>(L, 2)) return Push<Vec3>(L, turn * *v);
    return Push<Quat>(L, turn * Need<Quat>(L, 2));
}
template <class T>
int Equal(lua_State* L) {
    T *a = PlainAt<T>(L, 1), *b = PlainAt<T>(L, 2);
    lua_pushboolean(L, a && b && *a == *b);
    return 1;
}
template <class T>
int Describe(lua_State* L) {
    T value = Need<T>(L, 1);
    constexpr std::size_t kCount = sizeof(T) / sizeof(float);
    float numbers[kCount];
    if constexpr (std::is_same_v<T, Quat>)
        numbers[0] = value.x, numbers[1] = value.y, numbers[2] = value.z, numbers[3] = value.w;
    else
        std::memcpy(numbers, &value, sizeof value);
    std::string text = "(";
    for (std::size_t i = 0; i < kCount; ++i) text += (i ? ", " : "") + engine::ToText(numbers[i]);
    text += ")";
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

template <class T>
void AddPlainOperators(lua_State* L) {
    SetFunction(L, "__eq", &Native<Equal<T>>);
    SetFunction(L, "__tostring", &Native<Describe<T>>);
    lua_pushnil(L);
    lua_setfield(L, -2, "__gc");
    if constexpr (std::is_same_v<T, Quat>) {
        SetFunction(L, "__mul", &Native<Turn>);
    } else if constexpr (!std::is_same_v<T, Color>) {
        SetFunction(L, "__add", &Native<Add<T>>);
        SetFunction(L, "__sub", &Native<Subtract<T>>);
        SetFunction(L, "__mul", &Native<Multiply<T>>);
        SetFunction(L, "__div", &Native<Divide<T>>);
        SetFunction(L, "__unm", &Native<Negate<T>>);
    }
}

}  // namespace

void AddOperators(lua_State* L, const ClassData& data) {
    if (*data.type == typeid(Vec2)) AddPlainOperators<Vec2>(L);
    if (*data.type == typeid(Vec3)) AddPlainOperators<Vec3>(L);
    if (*data.type == typeid(Vec4)) AddPlainOperators<Vec4>(L);
    if (*data.type == typeid(Quat)) AddPlainOperators<Quat>(L);
    if (*data.type == typeid(Color)) AddPlainOperators<Color>(L);
}

}  // namespace lua
