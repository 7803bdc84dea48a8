// Lets native code read and write tables of the scripts.
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "lua/lua_env_state.h"

using engine::Value;

namespace lua {
namespace {

void PushKey(lua_State* L, const LuaKey& key) {
    if (key.isNumber)
        lua_pushinteger(L, key.number);
    else
        lua_pushlstring(L, key.text.data(), key.text.size());
}

int GetField(lua_State* L) { return lua_gettable(L, 1), 1; }
int SetField(lua_State* L) { return lua_settable(L, 1), 0; }

// Replaces the key on top of the stack by that field of the table below it. Metamethods may run.
int GetTable(lua_State* L) {
    lua_pushvalue(L, -1);
    if (lua_rawget(L, -3) == LUA_TNIL && lua_getmetatable(L, -3)) {
        lua_pop(L, 2);
        lua_pushcfunction(L, &GetField);
        lua_pushvalue(L, -3);
        lua_pushvalue(L, -3);
        ProtectedCall(Of(L), 2, 1);
    }
    lua_remove(L, -2);
    return lua_type(L, -1);
}
// Sets a field of a table. Pops the value and the key, which are on top of the table.
void SetTable(lua_State* L) {
    lua_pushcfunction(L, &SetField);
    lua_pushvalue(L, -4);
    lua_pushvalue(L, -4);
    lua_pushvalue(L, -4);
    ProtectedCall(Of(L), 3, 0);
    lua_pop(L, 2);
}

struct Field : StackGuard {
    Field(const Slot& table, const LuaKey& key) : StackGuard(current->state) {
        PushSlot(L, table.index);
        PushKey(L, key);
        type = lua_rawget(L, -2);
        if (type == LUA_TNIL && lua_getmetatable(L, -2)) {
            lua_pop(L, 2);
            PushKey(L, key);
            type = GetTable(L);
        }
    }
    bool Refuse(const Slot& table, const LuaKey& key, const char* wanted) {
        const char* text = type == LUA_TSTRING ? lua_tostring(L, -1) : nullptr;
        const std::string got = text ? engine::Format("\"{0}\"", text) : "a " + std::string(luaL_typename(L, -1));
        TellWrongField(table, key, engine::Format("{0} expected, got {1}", wanted, got));
        return false;
    }
    int type;
};

std::string NameOf(const LuaKey& key) {
    return key.isNumber ? "[" + std::to_string(key.number) + "]" : std::string(key.text);
}

// Finds the table on top of the stack, for error messages. Returns "t_model[201]." for a row of a table that a
// script file returned, "Common." for a global table, and "" when it isn't found.
std::string PlaceOfRow(lua_State* L) {
    StackGuard guard(L);
    const int row = lua_gettop(L);
    lua_getfield(L, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
    lua_pushglobaltable(L);
    if (lua_rawequal(L, -1, row)) return {};
    lua_pop(L, 1);
    for (lua_pushnil(L); lua_next(L, row + 1); lua_pop(L, 1)) {
        if (!lua_istable(L, -1) || lua_type(L, -2) != LUA_TSTRING) continue;
        for (lua_pushnil(L); lua_next(L, row + 3); lua_pop(L, 1)) {
            if (!lua_rawequal(L, -1, row)) continue;
            std::string_view file = lua_tostring(L, row + 2);
            file = file == "_G" ? "" : file.substr(file.rfind('/') + 1);
            const bool isNumber = lua_isinteger(L, -2);
            if (!isNumber && lua_type(L, -2) != LUA_TSTRING) continue;
            const LuaKey key = isNumber ? LuaKey(lua_tointeger(L, -2)) : LuaKey(lua_tostring(L, -2));
            return engine::Format(isNumber || file.empty() ? "{0}{1}." : "{0}.{1}.", file, NameOf(key));
        }
    }
    return {};
}

}  // namespace

void ThrowMissing(const LuaKey& key) {
    throw engine::TypeError(engine::Format("field {0} is missing", NameOf(key)));
}
void TellWrongField(const Slot& table, const LuaKey& key, std::string_view why) {
    const std::string name = NameOf(key);
    StackGuard guard(current->state);
    PushSlot(guard.L, table.index);
    constexpr std::size_t kMost = 10000;  // limits the memory: each new table may add an entry
    if (current->wrongFields.size() > kMost) current->wrongFields.clear();
    if (!current->wrongFields.emplace(lua_topointer(guard.L, -1), name).second) return;
    constexpr int kMostPlaces = 100;
    const std::string place = ++current->placesSought <= kMostPlaces ? PlaceOfRow(guard.L) : "";
    const std::string fault = engine::Format("{0}{1}: {2}. It counts as missing", place, name, why);
    if (current->faults.insert(fault).second) engine::LogError(fault);
}

bool Fetch(const Slot& table, const LuaKey& key, bool& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    if (field.type != LUA_TBOOLEAN) return field.Refuse(table, key, "bool");
    out = lua_toboolean(field.L, -1);
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, std::int64_t& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    if (!NumberAt(field.L, -1, out)) return field.Refuse(table, key, "integer");
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, double& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    int fits = 0;
    double number = lua_tonumberx(field.L, -1, &fits);
    if (!fits) return field.Refuse(table, key, "number");
    out = number;
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, std::string& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    if (field.type != LUA_TSTRING && field.type != LUA_TNUMBER) return field.Refuse(table, key, "text");
    std::size_t length = 0;
    const char* text = lua_tolstring(field.L, -1, &length);
    out.assign(text, length);
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, Value& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    out = ToValue(field.L, -1);
    return true;
}

Value FetchPath(const Slot& table, std::string_view path) {
    StackGuard guard(current->state);
    lua_State* L = guard.L;
    PushSlot(L, table.index);
    for (std::size_t at = 0; at <= path.size();) {
        if (!lua_istable(L, -1)) return {};
        std::size_t end = std::min(path.find('.', at), path.size());
        lua_pushlstring(L, path.data() + at, end - at);
        GetTable(L);
        lua_remove(L, -2);
        at = end + 1;
    }
    return ToValue(L, -1);
}

void Store(const Slot& table, const LuaKey& key, const Value& value) {
    StackGuard guard(current->state);
    PushSlot(guard.L, table.index);
    PushKey(guard.L, key);
    PushValue(guard.L, value);
    SetTable(guard.L);
}

Value TableRef::Get(const Value& key) {
    if (!Alive() || key.IsNone()) return {};
    StackGuard guard(current->state);
    PushSlot(guard.L, slot.index);
    PushValue(guard.L, key);
    GetTable(guard.L);
    return ToValue(guard.L, -1);
}

void TableRef::Set(const Value& key, const Value& value) {
    if (!Alive()) return;
    StackGuard guard(current->state);
    PushSlot(guard.L, slot.index);
    PushValue(guard.L, key);
    PushValue(guard.L, value);
    SetTable(guard.L);
}

std::size_t TableRef::Count() {
    if (!Alive()) return 0;
    StackGuard guard(current->state);
    PushSlot(guard.L, slot.index);
    return lua_rawlen(guard.L, -1);
}

// Copies all items first, because the callback may change the table.
void TableRef::Each(const std::function<void(const Value&, const Value&)>& fn) {
    if (!Alive()) return;
    std::vector<std::pair<Value, Value>> items;
    {
        StackGuard guard(current->state);
        lua_State* L = guard.L;
        PushSlot(L, slot.index);
        for (lua_pushnil(L); lua_next(L, -2); lua_pop(L, 1)) items.emplace_back(ToValue(L, -2), ToValue(L, -1));
    }
    for (auto& [key, value] : items) fn(key, value);
}

std::shared_ptr<TableRef> NewTable() {
    if (!current) return nullptr;
    StackGuard guard(current->state);
    lua_newtable(guard.L);
    return std::make_shared<TableRef>(Slot{TakeSlot(guard.L), current->number});
}

void SetMetatable(const Slot& table, const Slot& metatable) {
    StackGuard guard(current->state);
    PushSlot(guard.L, table.index);
    PushSlot(guard.L, metatable.index);
    lua_setmetatable(guard.L, -2);
}

bool Same(const Slot& a, const Slot& b) {
    StackGuard guard(current->state);
    PushSlot(guard.L, a.index);
    PushSlot(guard.L, b.index);
    return lua_rawequal(guard.L, -1, -2);
}

}  // namespace lua
