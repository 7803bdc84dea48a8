#pragma once
#include <cstring>

#include "engine/services/text.h"
#include "lua/lua_env_state.h"

// What native objects, records, lists and plain values are in the scripts' hands, for the files that make and read
// them.
namespace lua {

// All rows of one name.
struct Member {
    const engine::ClassData* owner;  // the class whose objects have it
    std::vector<const engine::Row*> rows;
};

// Every userdata of ours starts like this; scripts can make none themselves. `None` after its finalizer ran:
// a script's own finalizer may still get hold of it.
enum class Kind : std::uint8_t { None, Object, Shared, View, Vec2, Vec3, Vec4, Quat, Color };
struct Box {
    Kind kind;
    const engine::ClassData* type = nullptr;  // not of views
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
constexpr Kind kKindOf = Kind::None;
template <>
constexpr Kind kKindOf<engine::Vec2> = Kind::Vec2;
template <>
constexpr Kind kKindOf<engine::Vec3> = Kind::Vec3;
template <>
constexpr Kind kKindOf<engine::Vec4> = Kind::Vec4;
template <>
constexpr Kind kKindOf<engine::Quat> = Kind::Quat;
template <>
constexpr Kind kKindOf<engine::Color> = Kind::Color;

inline Box* BoxAt(lua_State* L, int index) {
    return lua_type(L, index) == LUA_TUSERDATA ? static_cast<Box*>(lua_touserdata(L, index)) : nullptr;
}
template <class T>
T* PlainAt(lua_State* L, int index) {
    Box* box = BoxAt(L, index);
    return box && box->kind == kKindOf<T> ? &static_cast<PlainBox<T>*>(box)->value : nullptr;
}

int DropBox(lua_State* L);  // the finalizer of all of them

// The arguments of one call, converted; few of them need no memory of their own.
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

// Pushes what a member of the first argument gave; a list keeps its owner.
int PushOwned(lua_State* L, engine::Value& result);
// Sets a field or property, also a static one.
void Write(void* self, const engine::Row& row, const engine::Value& value);

// Adds a class's members to the table on top: methods as functions, fields and properties as light userdata.
void AddMembers(lua_State* L, const engine::ClassData& data, bool isStatic);
// Adds what scripts can do with vectors and the like to the metatable on top.
void AddOperators(lua_State* L, const engine::ClassData& data);
void PrepareLists(lua_State* L);    // the metatables of lists and maps
void PrepareGlobals(lua_State* L);  // native classes, found when first used

// Sets a field of the table on top to a closure over the table at `upvalue`.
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
