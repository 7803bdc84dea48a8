// Makes native classes available as globals of the scripts.
#include "engine/services/text.h"
#include "lua/lua_boxes.h"

using engine::ClassData;

namespace lua {
namespace {

const char kClassMark = 0;  // its address is the key of the `ClassData` in the metatable of a class's global

int ReadStatic(lua_State* L) {
    lua_pushvalue(L, 2);
    int type = lua_rawget(L, lua_upvalueindex(1));
    if (type == LUA_TLIGHTUSERDATA) {
        const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
        return PushResults(L, engine::GetField(nullptr, *member.rows.front()));
    }
    if (type == LUA_TUSERDATA) return PushResults(L, FromUserdata(L, -1));
    // A nested class. Like the others, its table is created at its first use.
    const ClassData* outer = ClassOfTable(L, 1);
    if (!outer || lua_type(L, 2) != LUA_TSTRING) return 1;
    const ClassData* nested = engine::Classes().Find(outer->name + "." + lua_tostring(L, 2));
    if (!nested) return 1;
    PushSlot(L, PublicTableOf(L, *nested));
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
    return 1;
}

int WriteStatic(lua_State* L) {
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA) {
        const ClassData* data = ClassOfTable(L, 1);
        throw engine::TypeError(engine::Format("{0} has no static field {1} that scripts can write",
                                               data ? data->name : "the class", luaL_tolstring(L, 2, nullptr)));
    }
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
    Write(nullptr, member, ToValue(L, 3));
    return 0;
}

int MakeObject(lua_State* L) {
    const ClassData* data = ClassOfTable(L, 1);
    if (!data) throw engine::TypeError("the called value isn't a class");
    Arguments args(L, 2);
    return PushResults(L, engine::Construct(*data, args.data(), args.size()));
}

// Pushes a field of the scripts' own metatable of `_G`. The real metatable is ours, because it finds native
// classes. The scripts' one is stored in its field "__metatable", which is also what `getmetatable(_G)` returns.
int MetafieldOfGlobals(lua_State* L, const char* name) {
    lua_getmetatable(L, 1);
    lua_getfield(L, -1, "__metatable");
    lua_pushstring(L, name);
    return lua_rawget(L, -2);
}

bool PushGlobalClass(lua_State* L) {
    if (lua_type(L, 2) != LUA_TSTRING) return false;
    std::string_view name = lua_tostring(L, 2);
    const ClassData* data = name.find('.') == name.npos ? engine::Classes().Find(name) : nullptr;
    if (!data || !data->forScripts) return false;
    PushSlot(L, PublicTableOf(L, *data));
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
    return true;
}

int FindGlobal(lua_State* L) {
    if (PushGlobalClass(L)) return 1;
    int type = MetafieldOfGlobals(L, "__index");
    if (type == LUA_TNIL) return 1;
    if (type == LUA_TFUNCTION) lua_pushvalue(L, 1);
    lua_pushvalue(L, 2);
    type == LUA_TFUNCTION ? lua_call(L, 2, 1) : void(lua_gettable(L, -2));
    return 1;
}

int AddGlobal(lua_State* L) {
    int type = MetafieldOfGlobals(L, "__newindex");
    if (type == LUA_TFUNCTION || type == LUA_TNIL) lua_pushvalue(L, 1);
    lua_pushvalue(L, 2);
    lua_pushvalue(L, 3);
    if (type == LUA_TNIL)
        lua_rawset(L, -3);
    else
        type == LUA_TFUNCTION ? lua_call(L, 3, 0) : lua_settable(L, -3);
    return 0;
}

// Creates the table of a class. It contains static methods and constant numbers directly. Its metatable finds
// static fields, whose values change, constants such as `Vector3.zero`, of which each read returns a new copy, and
// nested classes at their first use.
int MakePublicTable(lua_State* L, const ClassData& data) {
    lua_newtable(L);
    int table = lua_gettop(L);
    lua_newtable(L);
    AddMembers(L, data, true);
    int statics = lua_gettop(L);
    for (auto& [name, value] : data.constants) {
        PushValue(L, value);
        lua_setfield(L, lua_isuserdata(L, -1) ? statics : table, name.c_str());
    }
    for (lua_pushnil(L); lua_next(L, statics); lua_pop(L, 1)) {
        if (!lua_isfunction(L, -1)) continue;
        lua_pushvalue(L, -2);
        lua_pushvalue(L, -2);
        lua_rawset(L, table);
    }
    lua_newtable(L);
    lua_pushlightuserdata(L, const_cast<ClassData*>(&data));
    lua_rawsetp(L, -2, &kClassMark);
    SetClosure(L, "__index", &Native<ReadStatic>, statics);
    SetClosure(L, "__newindex", &Native<WriteStatic>, statics);
    SetFunction(L, "__call", &Native<MakeObject>);
    lua_pushstring(L, data.name.c_str());
    lua_setfield(L, -2, "__name");
    Seal(L);
    lua_setmetatable(L, table);
    lua_pop(L, 1);
    return TakeSlot(L);
}

}  // namespace

int PublicTableOf(lua_State* L, const ClassData& data) {
    int& slot = Of(L).classes[&data].publicTable;
    if (!slot) {
        luaL_checkstack(L, 24, nullptr);
        slot = MakePublicTable(L, data);
    }
    return slot;
}

const ClassData* ClassOfTable(lua_State* L, int index) {
    if (!lua_getmetatable(L, index)) return nullptr;
    lua_rawgetp(L, -1, &kClassMark);
    auto* data = static_cast<const ClassData*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return data;
}

void PrepareGlobals(lua_State* L) {
    lua_pushglobaltable(L);
    lua_newtable(L);
    SetFunction(L, "__index", &Native<FindGlobal>);
    SetFunction(L, "__newindex", &Native<AddGlobal>);
    lua_newtable(L);
    lua_setfield(L, -2, "__metatable");
    lua_setmetatable(L, -2);
    lua_pop(L, 1);
}

int SetMetatableOfGlobals(lua_State* L) {
    lua_settop(L, 2);
    lua_getmetatable(L, 1);
    if (lua_isnil(L, 2))
        lua_newtable(L);
    else
        lua_pushvalue(L, 2);
    lua_setfield(L, -2, "__metatable");
    lua_settop(L, 1);
    return 1;
}

}  // namespace lua
