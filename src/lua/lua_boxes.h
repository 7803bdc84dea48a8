#pragma once
#include <cstring>

#include "engine/services/text.h"
#include "lua/lua_env_state.h"

// The userdata through which scripts hold native objects, records, lists and plain values. Only the files that
// create and read them include this header.
namespace lua {

// All members of a class that have the same name, such as the overloads of a method.
struct Member {
    const engine::ClassData* owner;  // the class whose objects have this member
    std::vector<const engine::Row*> rows;
};

// The start of each userdata that scripts get. They can't create userdata themselves. The kind becomes `None`
// after the finalizer, because a finalizer of the scripts may still access the userdata later.
enum class Kind : std::uint8_t { None, Object, Shared, View, Vec2, Vec3, Vec4, Quat, Color };
struct Box {
    Kind kind;
    const engine::ClassData* type = nullptr;  // null for lists and maps
};
struct ObjectBox : Box {
    engine::ObjectValue value;
};
struct SharedBox : Box {
    engine::SharedValue value;
};
struct ViewBox : Box {
    std::shared_ptr<engine::View> view;
};
template <class T>
struct PlainBox : Box {
    T value;
};

template <class T>
inline constexpr Kind kKindOf = Kind::None;
template <>
inline constexpr Kind kKindOf<engine::Vec2> = Kind::Vec2;
template <>
inline constexpr Kind kKindOf<engine::Vec3> = Kind::Vec3;
template <>
inline constexpr Kind kKindOf<engine::Vec4> = Kind::Vec4;
template <>
inline constexpr Kind kKindOf<engine::Quat> = Kind::Quat;
template <>
inline constexpr Kind kKindOf<engine::Color> = Kind::Color;

inline Box* BoxAt(lua_State* L, int index) {
    return lua_type(L, index) == LUA_TUSERDATA ? static_cast<Box*>(lua_touserdata(L, index)) : nullptr;
}
template <class T>
T* PlainAt(lua_State* L, int index) {
    Box* box = BoxAt(L, index);
    return box && box->kind == kKindOf<T> ? &static_cast<PlainBox<T>*>(box)->value : nullptr;
}

int DropBox(lua_State* L);  // the finalizer of all boxes except those of plain values

// The converted arguments of one call. Up to 8 are stored in place, without an allocation.
class Arguments {
public:
    Arguments(lua_State* L, int first) {
        int wanted = lua_gettop(L) - first + 1;
        if (wanted > kInline) {
            many_.reserve(std::size_t(wanted));
            for (int i = 0; i < wanted; ++i) many_.push_back(ToValue(L, first + i));
            return;
        }
        try {
            for (; count_ < wanted; ++count_) new (&few_[count_]) engine::Value(ToValue(L, first + count_));
        } catch (...) {
            Clear();
            throw;
        }
    }
    ~Arguments() { Clear(); }
    Arguments(const Arguments&) = delete;
    Arguments& operator=(const Arguments&) = delete;
    const engine::Value* data() const { return many_.empty() ? few_ : many_.data(); }
    std::size_t size() const { return many_.empty() ? std::size_t(count_) : many_.size(); }

private:
    void Clear() {
        while (count_ > 0) few_[--count_].~Value();
    }
    static constexpr int kInline = 8;
    int count_ = 0;
    union {
        engine::Value few_[kInline];
    };
    std::vector<engine::Value> many_;
};

// Pushes the result of a member of the first argument. A list in the result keeps that argument alive when it is a
// record, and becomes invalid with it when it is a scene object.
int PushOwned(lua_State* L, engine::Value& result);
// Sets a field or property. For a static one, `self` is null.
void Write(void* self, const Member& member, const engine::Value& value);

// Adds a class's members to the table on top: methods as functions, fields and properties as light userdata.
void AddMembers(lua_State* L, const engine::ClassData& data, bool isStatic);
// Adds the operators of vectors, quaternions and colours to the metatable on top of the stack. Does nothing for
// other classes.
void AddOperators(lua_State* L, const engine::ClassData& data);
void PrepareLists(lua_State* L);    // the metatables of lists and maps
void PrepareGlobals(lua_State* L);  // lets scripts find native classes as globals

// Sets a field of the table on top of the stack to a function whose upvalue is the table at the index `upvalue`.
inline void SetClosure(lua_State* L, const char* name, lua_CFunction function, int upvalue) {
    lua_pushvalue(L, upvalue);
    lua_pushcclosure(L, function, 1);
    lua_setfield(L, -2, name);
}
inline void SetFunction(lua_State* L, const char* name, lua_CFunction function) {
    lua_pushcfunction(L, function);
    lua_setfield(L, -2, name);
}
inline void Seal(lua_State* L) {
    lua_pushboolean(L, false);
    lua_setfield(L, -2, "__metatable");
}

}  // namespace lua
