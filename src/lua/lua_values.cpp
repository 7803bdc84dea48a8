// Converts values and functions between Lua and native code.
#include "engine/services/text.h"
#include "lua/lua_env_state.h"

using engine::Value;

namespace lua {
namespace {

// Scripts get a native callback as a Lua function. Its upvalue is a userdata that holds the callback.
using HeldFunction = std::shared_ptr<engine::ScriptFunction>;
constexpr const char* kHeldFunction = "native callback";

int CallHeldFunction(lua_State* L) {
    // Copies the pointer, because the callback may release itself.
    HeldFunction function = *static_cast<HeldFunction*>(lua_touserdata(L, lua_upvalueindex(1)));
    if (!function) return 0;
    std::vector<Value> args;
    for (int i = 1, n = lua_gettop(L); i <= n; ++i) args.push_back(ToValue(L, i));
    return PushResults(L, function->Call(args.data(), args.size()));
}
int DropHeldFunction(lua_State* L) {
    static_cast<HeldFunction*>(lua_touserdata(L, 1))->reset();
    return 0;
}

void PushFunction(lua_State* L, const HeldFunction& function) {
    if (auto* own = dynamic_cast<FunctionRef*>(function.get())) {
        if (own->slot.environment == Of(L).number && own->slot.Alive())
            PushSlot(L, own->slot.index);
        else
            lua_pushnil(L);
        return;
    }
    if (!function) return lua_pushnil(L);
    // Reuses the Lua function that scripts already hold for this callback, so that comparisons work.
    PushSlot(L, Of(L).objects);
    if (lua_rawgetp(L, -1, function.get()) == LUA_TFUNCTION) return lua_remove(L, -2);
    lua_pop(L, 1);
    new (lua_newuserdata(L, sizeof(HeldFunction))) HeldFunction(function);
    if (luaL_newmetatable(L, kHeldFunction)) {
        lua_pushcfunction(L, &Native<DropHeldFunction>);
        lua_setfield(L, -2, "__gc");
    }
    lua_setmetatable(L, -2);
    lua_pushcclosure(L, &Native<CallHeldFunction>, 1);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, -3, function.get());
    lua_remove(L, -2);
}

std::shared_ptr<FunctionRef> Reference(lua_State* L, int index) {
    Environment& env = Of(L);
    const void* identity = lua_topointer(L, index);
    auto& known = env.functions[identity];
    if (auto function = known.lock()) return function;
    lua_pushvalue(L, index);
    auto function = std::make_shared<FunctionRef>(Slot{TakeSlot(L), env.number}, identity);
    known = function;
    return function;
}

std::shared_ptr<engine::ScriptFunction> ToFunction(lua_State* L, int index) {
    if (lua_tocfunction(L, index) == &Native<CallHeldFunction>) {
        lua_getupvalue(L, index, 1);
        HeldFunction held = *static_cast<HeldFunction*>(lua_touserdata(L, -1));
        lua_pop(L, 1);
        return held;
    }
    return Reference(L, index);
}

}  // namespace

std::shared_ptr<FunctionRef> AsLua(const std::shared_ptr<engine::ScriptFunction>& function) {
    if (auto own = std::dynamic_pointer_cast<FunctionRef>(function)) return own;
    if (!current) return nullptr;
    StackGuard guard(current->state);
    PushFunction(guard.L, function);
    return lua_isfunction(guard.L, -1) ? Reference(guard.L, -1) : nullptr;
}

Value ToValue(lua_State* L, int index) {
    Value value;
    switch (lua_type(L, index)) {
        case LUA_TNONE:
        case LUA_TNIL:
            break;
        case LUA_TBOOLEAN:
            value.data = bool(lua_toboolean(L, index));
            break;
        case LUA_TNUMBER:
            if (lua_isinteger(L, index))
                value.data = std::int64_t(lua_tointeger(L, index));
            else
                value.data = double(lua_tonumber(L, index));
            break;
        case LUA_TSTRING: {
            std::size_t length = 0;
            const char* text = lua_tolstring(L, index, &length);
            value.data.emplace<std::string>(text, length);
            break;
        }
        case LUA_TTABLE:
            if (const engine::ClassData* data = ClassOfTable(L, index)) {
                value.data = data->name;  // scripts pass a class, native methods get its name
            } else {
                lua_pushvalue(L, index);
                Environment& env = Of(L);
                value.data = std::shared_ptr<engine::ScriptTable>(
                    std::make_shared<TableRef>(Slot{TakeSlot(L), env.number}));
            }
            break;
        case LUA_TFUNCTION:
            value.data = ToFunction(L, lua_absindex(L, index));
            break;
        case LUA_TUSERDATA:
            return FromUserdata(L, index);
        default:
            throw engine::TypeError(
                engine::Format("a {0} can't be passed to native code", luaL_typename(L, index)));
    }
    return value;
}

namespace {
struct Pusher {
    lua_State* L;
    void operator()(std::monostate) { lua_pushnil(L); }
    void operator()(bool v) { lua_pushboolean(L, v); }
    void operator()(std::int64_t v) { lua_pushinteger(L, v); }
    void operator()(double v) { lua_pushnumber(L, v); }
    void operator()(const std::string& v) { lua_pushlstring(L, v.data(), v.size()); }
    void operator()(const engine::ObjectValue& v) { PushObject(L, v); }
    void operator()(const engine::SharedValue& v) { PushShared(L, v); }
    void operator()(const std::shared_ptr<engine::View>& v) { PushView(L, v); }
    void operator()(const std::shared_ptr<engine::ScriptTable>& v) {
        auto* own = dynamic_cast<TableRef*>(v.get());
        if (own && own->slot.environment == Of(L).number && own->slot.Alive())
            PushSlot(L, own->slot.index);
        else
            lua_pushnil(L);
    }
    void operator()(const HeldFunction& v) { PushFunction(L, v); }
    void operator()(const std::shared_ptr<engine::ManyValues>& v) {
        if (v->items.empty())
            lua_pushnil(L);
        else
            PushValue(L, v->items.front());
    }
    template <class T>
    void operator()(const T& v) {
        PushPlain(L, v);
    }
};
}  // namespace

void PushValue(lua_State* L, const Value& value) { std::visit(Pusher{L}, value.data); }

int PushResults(lua_State* L, const Value& value) {
    auto* many = value.If<std::shared_ptr<engine::ManyValues>>();
    if (!many) {
        PushValue(L, value);
        return 1;
    }
    luaL_checkstack(L, int((*many)->items.size()) + 24, nullptr);
    for (const Value& item : (*many)->items) PushValue(L, item);
    return int((*many)->items.size());
}

}  // namespace lua
