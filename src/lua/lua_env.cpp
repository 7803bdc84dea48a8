#include "lua/lua_env.h"

#include "engine/services/log.h"
#include "lua/lua_env_state.h"

using engine::Value;

std::uint32_t lua::Slot::living = 0;

namespace lua {

Environment* current = nullptr;

void Close(Environment* env) {
    env->disposed = false;
    lua_close(env->main);
    delete env;
}

// ---- slots ------------------------------------------------------------------------------------------------

int TakeSlot(lua_State* L) {
    Environment& env = Of(L);
    int slot;
    auto& reusable = env.freeSlots.empty() ? env.droppedSlots : env.freeSlots;
    if (reusable.empty()) {
        slot = ++env.nextSlot;
    } else {
        slot = reusable.back();
        reusable.pop_back();
    }
    lua_rawseti(L, LUA_REGISTRYINDEX, slot);
    return slot;
}

static void Drop(const Slot& slot) {
    if (slot.Alive()) current->droppedSlots.push_back(slot.index);
}
TableRef::~TableRef() { Drop(slot); }
FunctionRef::~FunctionRef() {
    if (!slot.Alive()) return;
    if (auto it = current->functions.find(identity); it != current->functions.end() && it->second.expired())
        current->functions.erase(it);
    Drop(slot);
}

// ---- errors and calls -------------------------------------------------------------------------------------

namespace {

// Runs where the error happened: keeps the call stack and turns any error value into text.
int OnError(lua_State* L) {
    if (lua_type(L, 1) != LUA_TSTRING) luaL_tolstring(L, 1, nullptr);
    luaL_traceback(L, L, nullptr, 1);
    const char* trace = lua_tostring(L, -1);
    Of(L).trace = trace ? trace : "";
    lua_pop(L, 1);
    return 1;
}

std::string TextAt(lua_State* L, int index) {
    std::size_t length = 0;
    const char* text = lua_type(L, index) == LUA_TSTRING ? lua_tolstring(L, index, &length) : nullptr;
    return text ? std::string(text, length) : "unknown error";
}

// Errors outside every protected call: an exhausted memory, a finalizer of the scripts.
int OnPanic(lua_State* L) { throw ScriptError(TextAt(L, -1), {}); }

}  // namespace

// `handler` is the index of `OnError`.
static void CallWithHandler(Environment& env, int arguments, int results, int handler) {
    lua_State* L = env.state;
    if (lua_pcall(L, arguments, results, handler) == LUA_OK) return;
    env.state = L;
    std::string message = TextAt(L, -1);
    lua_pop(L, 1);
    throw ScriptError(message, std::exchange(env.trace, {}), std::exchange(env.usedDestroyed, false));
}

void ProtectedCall(Environment& env, int arguments, int results) {
    lua_State* L = env.state;
    int handler = lua_gettop(L) - arguments;
    lua_pushcfunction(L, &OnError);
    lua_insert(L, handler);
    try {
        CallWithHandler(env, arguments, results, handler);
    } catch (const ScriptError&) {
        lua_remove(L, handler);
        throw;
    }
    lua_remove(L, handler);
}

void PushError(lua_State* L, const std::exception& error) {
    auto* ofScript = dynamic_cast<const ScriptError*>(&error);
    if (ofScript)  // has its place already
        lua_pushliteral(L, "");
    else
        luaL_where(L, 1);
    lua_pushstring(L, error.what());
    lua_concat(L, 2);
    Of(L).usedDestroyed =
        ofScript ? ofScript->destroyedObject : dynamic_cast<const engine::DestroyedObject*>(&error) != nullptr;
}

Call::Call(const Slot& function) {
    lua_State* L = current->state;
    state_ = L;
    top_ = lua_gettop(L);
    if (!lua_checkstack(L, 24)) throw ScriptError("stack overflow", {});
    ++current->depth;  // the environment outlives this object
    lua_pushcfunction(L, &OnError);
    PushSlot(L, function.index);
}

Call::~Call() {
    auto* L = static_cast<lua_State*>(state_);
    Environment& env = Of(L);
    lua_settop(L, top_);
    if (--env.depth == 0 && env.disposed) Close(&env);
}

void Call::Run(int results) {
    CallWithHandler(Of(static_cast<lua_State*>(state_)), arguments_, results, top_ + 1);
}

static lua_State* S(void* state) { return static_cast<lua_State*>(state); }
void Call::PushBool(bool v) { lua_pushboolean(S(state_), v), ++arguments_; }
void Call::PushInteger(std::int64_t v) { lua_pushinteger(S(state_), v), ++arguments_; }
void Call::PushNumber(double v) { lua_pushnumber(S(state_), v), ++arguments_; }
void Call::PushText(std::string_view v) { lua_pushlstring(S(state_), v.data(), v.size()), ++arguments_; }
void Call::PushValue(const Value& v) {
    lua_checkstack(S(state_), 24);
    lua::PushValue(S(state_), v), ++arguments_;
}
Value Call::ResultValue() { return ToValue(S(state_), -1); }

// What is read from the scripts as a number may be a text that holds one.
static bool NumberAt(lua_State* L, int index, std::int64_t& out) {
    int fits = 0;
    out = lua_tointegerx(L, index, &fits);
    if (fits) return true;
    double number = lua_tonumberx(L, index, &fits);
    if (fits) out = engine::TruncToInt64(number);
    return fits;
}
bool Call::ResultBool() {
    lua_State* L = S(state_);
    if (lua_isnil(L, -1)) return false;
    if (!lua_isboolean(L, -1)) engine::ThrowTypeError("result: bool", ToValue(L, -1));
    return lua_toboolean(L, -1);
}
std::int64_t Call::ResultInteger() {
    std::int64_t number = 0;
    if (!NumberAt(S(state_), -1, number) && !lua_isnil(S(state_), -1))
        engine::ThrowTypeError("result: integer", ToValue(S(state_), -1));
    return number;
}
double Call::ResultNumber() {
    int fits = 0;
    double number = lua_tonumberx(S(state_), -1, &fits);
    if (!fits && !lua_isnil(S(state_), -1)) engine::ThrowTypeError("result: number", ToValue(S(state_), -1));
    return number;
}

Value FunctionRef::Call(const Value* args, std::size_t count) {
    if (!Alive()) return {};
    lua::Call call(slot);
    lua_State* L = current->state;
    if (!lua_checkstack(L, int(count) + 24)) throw ScriptError("stack overflow", {});
    for (std::size_t i = 0; i < count; ++i) call.Push(args[i]);
    call.Run(1);
    return call.Result<Value>();
}

// ---- tables -----------------------------------------------------------------------------------------------

namespace {

void PushKey(lua_State* L, const LuaKey& key) {
    if (key.isNumber)
        lua_pushinteger(L, key.number);
    else
        lua_pushlstring(L, key.text.data(), key.text.size());
}

int GetField(lua_State* L) { return lua_gettable(L, 1), 1; }
int SetField(lua_State* L) { return lua_settable(L, 1), 0; }

// The key on top becomes the field of the table below it; metamethods may run.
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
// Pops key and value.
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
    [[noreturn]] void Wrong(const LuaKey& key, const char* wanted) {
        try {
            engine::ThrowTypeError(wanted, ToValue(L, -1));
        } catch (const engine::TypeError& error) {
            ThrowBadField(key, error);
        }
    }
    int type;
};

std::string NameOf(const LuaKey& key) {
    return key.isNumber ? "[" + std::to_string(key.number) + "]" : std::string(key.text);
}

}  // namespace

void ThrowMissing(const LuaKey& key) {
    throw engine::TypeError(engine::Format("field {0} is missing", NameOf(key)));
}
void ThrowBadField(const LuaKey& key, const engine::TypeError& error) {
    throw engine::TypeError(engine::Format("field {0}: {1}", NameOf(key), error.what()));
}

bool Fetch(const Slot& table, const LuaKey& key, bool& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    if (field.type != LUA_TBOOLEAN) field.Wrong(key, "bool");
    out = lua_toboolean(field.L, -1);
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, std::int64_t& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    if (!NumberAt(field.L, -1, out)) field.Wrong(key, "integer");
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, double& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    int fits = 0;
    double number = lua_tonumberx(field.L, -1, &fits);
    if (!fits) field.Wrong(key, "number");
    out = number;
    return true;
}
bool Fetch(const Slot& table, const LuaKey& key, std::string& out) {
    Field field(table, key);
    if (field.type == LUA_TNIL) return false;
    if (field.type != LUA_TSTRING && field.type != LUA_TNUMBER) field.Wrong(key, "text");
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

// Over a snapshot of the keys: the callback may change the table.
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

// ---- values -----------------------------------------------------------------------------------------------

namespace {

// A native callback in the scripts' hands is a function that holds a userdata with the callback.
using HeldFunction = std::shared_ptr<engine::ScriptFunction>;
constexpr const char* kHeldFunction = "native callback";

int CallHeldFunction(lua_State* L) {
    // The callback may let go of its own function.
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
    // The same callback is the same function while scripts hold it.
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
                value.data = data->name;  // native methods that want a class take its name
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
            throw engine::TypeError(engine::Format("a {0} can't be handed over", luaL_typename(L, index)));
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

// ---- what scripts may use ---------------------------------------------------------------------------------

namespace {

int Print(lua_State* L) {
    std::string line;
    for (int i = 1, n = lua_gettop(L); i <= n; ++i) {
        std::size_t length = 0;
        const char* text = luaL_tolstring(L, i, &length);
        if (i > 1) line += '\t';
        line.append(text, length);
        lua_pop(L, 1);
    }
    engine::LogInfo(line);
    return 0;
}

// Precompiled chunks can break the interpreter: texts only, whatever mode the script asks for.
int LoadText(lua_State* L) {
    if (lua_gettop(L) < 3) lua_settop(L, 3);
    lua_pushliteral(L, "t");
    lua_replace(L, 3);
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// The collector may run at any moment, also inside native code, and an error of a finalizer would come out there.
// So it never calls the scripts' finalizers itself: each table that wants one has a guard, which dies with it and
// calls what its metatable names by then.
int RunFinalizer(lua_State* L) {
    lua_getuservalue(L, 1);
    PushSlot(L, Of(L).finalizers);
    lua_pushvalue(L, -2);
    lua_pushnil(L);
    lua_rawset(L, -3);
    lua_pop(L, 1);
    if (!lua_getmetatable(L, -1)) return 0;
    lua_pushliteral(L, "__gc");
    if (lua_rawget(L, -2) != LUA_TFUNCTION) return 0;
    lua_pushvalue(L, 2);
    const bool before = Of(L).usedDestroyed;  // another error may be on its way
    if (lua_pcall(L, 1, 0, 0) != LUA_OK) engine::LogError("finalizer: " + TextAt(L, -1));
    Of(L).usedDestroyed = before;
    return 0;
}
void GuardTable(lua_State* L, int table) {
    PushSlot(L, Of(L).finalizers);
    lua_pushvalue(L, table);
    if (lua_rawget(L, -2) == LUA_TNIL) {
        lua_pushvalue(L, table);
        lua_newuserdata(L, 0);
        lua_pushvalue(L, table);
        lua_setuservalue(L, -2);
        if (luaL_newmetatable(L, "finalizer")) {
            lua_pushcfunction(L, &RunFinalizer);
            lua_setfield(L, -2, "__gc");
        }
        lua_setmetatable(L, -2);
        lua_rawset(L, -4);
    }
    lua_pop(L, 2);
}

int SetScriptMetatable(lua_State* L) {
    luaL_checktype(L, 1, LUA_TTABLE);
    if (!lua_isnoneornil(L, 2)) luaL_checktype(L, 2, LUA_TTABLE);
    lua_settop(L, 2);
    lua_pushglobaltable(L);
    if (lua_rawequal(L, 1, -1)) return SetMetatableOfGlobals(L);
    if (luaL_getmetafield(L, 1, "__metatable") != LUA_TNIL)
        return luaL_error(L, "cannot change a protected metatable");
    lua_settop(L, 2);
    lua_pushliteral(L, "__gc");
    if (lua_isnil(L, 2) || lua_rawget(L, 2) == LUA_TNIL) {
        lua_settop(L, 2);
        lua_setmetatable(L, 1);
        return 1;
    }
    // The collector leaves a table alone whose metatable has no finalizer at this moment.
    int finalizer = lua_gettop(L);
    lua_pushliteral(L, "__gc");
    lua_pushvalue(L, finalizer);
    lua_pushliteral(L, "__gc");
    lua_pushnil(L);
    lua_rawset(L, 2);
    lua_pushvalue(L, 2);
    lua_setmetatable(L, 1);
    lua_rawset(L, 2);
    GuardTable(L, 1);
    lua_settop(L, 1);
    return 1;
}

// `require` asks the loaders in order.
int SearchModule(lua_State* L) {
    std::string module = luaL_checkstring(L, 1);
    Environment& env = Of(L);
    for (std::size_t i = 0; i < env.loaders.size(); ++i) {
        LuaEnv::Loader loader = env.loaders[i];
        std::optional<std::string> text = loader(module);
        if (!text) continue;
        if (luaL_loadbufferx(L, text->data(), text->size(), ("@" + module).c_str(), "t") != LUA_OK)
            throw ScriptError(engine::Format("module {0}: {1}", module, TextAt(L, -1)), {});
        lua_pushstring(L, module.c_str());
        return 2;
    }
    lua_pushfstring(L, "\n\tno script '%s'", module.c_str());
    return 1;
}

// `pcall` and the like: an error that a script has caught is over. What it raises next is its own.
int FinishCatching(lua_State* L, int, lua_KContext) {
    if (!lua_toboolean(L, 1)) Of(L).usedDestroyed = false;
    return lua_gettop(L);
}
int Catching(lua_State* L) {
    const int arguments = lua_gettop(L);
    lua_pushvalue(L, lua_upvalueindex(1));
    lua_insert(L, 1);
    lua_callk(L, arguments, LUA_MULTRET, 0, &FinishCatching);
    return FinishCatching(L, LUA_OK, 0);
}

// Replaces the global by a function of ours that holds the old one.
void Wrap(lua_State* L, const char* name, lua_CFunction wrapper) {
    lua_getglobal(L, name);
    lua_pushcclosure(L, wrapper, 1);
    lua_setglobal(L, name);
}

void KeepOnly(lua_State* L, const char* library, std::initializer_list<const char*> names) {
    lua_getglobal(L, library);
    lua_newtable(L);
    for (const char* name : names) {
        lua_getfield(L, -2, name);
        lua_setfield(L, -2, name);
    }
    lua_pushvalue(L, -1);
    lua_setglobal(L, library);
    lua_getfield(L, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
    lua_insert(L, -2);
    lua_setfield(L, -2, library);
    lua_pop(L, 2);
}

void OpenLibraries(lua_State* L) {
    constexpr luaL_Reg kLibraries[] = {{"_G", luaopen_base},
                                       {LUA_LOADLIBNAME, luaopen_package},
                                       {LUA_COLIBNAME, luaopen_coroutine},
                                       {LUA_TABLIBNAME, luaopen_table},
                                       {LUA_OSLIBNAME, luaopen_os},
                                       {LUA_STRLIBNAME, luaopen_string},
                                       {LUA_MATHLIBNAME, luaopen_math},
                                       {LUA_UTF8LIBNAME, luaopen_utf8},
                                       {LUA_DBLIBNAME, luaopen_debug}};
    for (const luaL_Reg& library : kLibraries) {
        luaL_requiref(L, library.name, library.func, 1);
        lua_pop(L, 1);
    }
    KeepOnly(L, LUA_OSLIBNAME, {"clock", "date", "difftime", "time"});
    KeepOnly(L, LUA_DBLIBNAME, {"traceback"});
    for (const char* name : {"dofile", "loadfile"}) {
        lua_pushnil(L);
        lua_setglobal(L, name);
    }
    Wrap(L, "load", &LoadText);
    Wrap(L, "pcall", &Catching);
    Wrap(L, "xpcall", &Catching);
    lua_getglobal(L, LUA_COLIBNAME);
    lua_getfield(L, -1, "resume");
    lua_pushcclosure(L, &Catching, 1);
    lua_setfield(L, -2, "resume");
    lua_pop(L, 1);
    lua_register(L, "setmetatable", &SetScriptMetatable);
    lua_register(L, "print", &Native<Print>);

    // `require` keeps the table it was made with, hence no KeepOnly here.
    lua_getglobal(L, LUA_LOADLIBNAME);
    for (const char* name : {"loadlib", "searchpath", "cpath", "path", "config"}) {
        lua_pushnil(L);
        lua_setfield(L, -2, name);
    }
    lua_getfield(L, -1, "searchers");
    lua_newtable(L);
    lua_rawgeti(L, -2, 1);  // package.preload
    lua_rawseti(L, -2, 1);
    lua_pushcfunction(L, &Native<SearchModule>);
    lua_rawseti(L, -2, 2);
    lua_setfield(L, -3, "searchers");
    lua_pop(L, 2);
}

}  // namespace

}  // namespace lua

// ---- the environment --------------------------------------------------------------------------------------

LuaEnv::LuaEnv() {
    if (lua::current) throw std::logic_error("a Lua environment lives already");
    static std::uint32_t numbers = 0;
    auto env = std::make_unique<lua::Environment>();
    lua_State* L = luaL_newstate();
    if (!L) throw std::bad_alloc();
    lua_atpanic(L, &lua::OnPanic);
    *static_cast<lua::Environment**>(lua_getextraspace(L)) = env.get();
    env->main = env->state = L;
    env->number = ++numbers;
    env->nextSlot = LUA_RIDX_LAST;
    lua_newtable(L);
    lua_newtable(L);
    lua_pushliteral(L, "k");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    env->finalizers = lua::TakeSlot(L);
    lua::OpenLibraries(L);
    lua::PrepareObjects(L);
    environment_ = lua::current = env.release();
    lua::Slot::living = environment_->number;
}

LuaEnv::~LuaEnv() {
    lua::Slot::living = 0;
    lua::current = nullptr;
    environment_->disposed = true;
    if (environment_->depth == 0) lua::Close(environment_);
}

void LuaEnv::AddLoader(Loader loader) { environment_->loaders.push_back(std::move(loader)); }

LuaTable LuaEnv::Globals() const {
    lua::Environment& env = *environment_;
    lua::StackGuard guard(env.state);
    lua_pushglobaltable(guard.L);
    return std::make_shared<lua::TableRef>(lua::Slot{lua::TakeSlot(guard.L), env.number});
}

std::vector<Value> LuaEnv::Run(std::string_view text, const std::string& chunkName, const LuaTable& environment) {
    lua::Environment& env = *environment_;
    lua::StackGuard guard(env.state);
    lua_State* L = guard.L;
    if (luaL_loadbufferx(L, text.data(), text.size(), chunkName.c_str(), "t") != LUA_OK)
        throw ScriptError(lua::TextAt(L, -1), {});
    if (environment) {
        lua::PushSlot(L, environment.Held()->slot.index);
        lua_setupvalue(L, -2, 1);
    }
    lua::ProtectedCall(env, 0, LUA_MULTRET);
    std::vector<Value> results;
    for (int i = guard.top + 1, n = lua_gettop(L); i <= n; ++i) results.push_back(lua::ToValue(L, i));
    return results;
}

void LuaEnv::ReleaseDropped() {
    lua::Environment& env = *environment_;
    for (int slot : env.droppedSlots) {
        lua_pushnil(env.state);
        lua_rawseti(env.state, LUA_REGISTRYINDEX, slot);
    }
    env.freeSlots.insert(env.freeSlots.end(), env.droppedSlots.begin(), env.droppedSlots.end());
    env.droppedSlots.clear();
}

void LuaEnv::CollectStep(int kilobytes) {
    lua::StackGuard guard(environment_->state);  // finalizers of the scripts run here
    lua_gc(guard.L, LUA_GCSTEP, kilobytes);
}
int LuaEnv::MemoryInUse() const { return lua_gc(environment_->state, LUA_GCCOUNT, 0); }

// ---- routines ---------------------------------------------------------------------------------------------

// The coroutine lies in a table of its own, the only thing that handles hold besides functions.
LuaRoutine::LuaRoutine(const LuaFunction& function) {
    if (!function) return;
    lua::StackGuard guard(lua::current->state);
    lua_State* L = guard.L;
    lua_newtable(L);
    lua_State* thread = lua_newthread(L);
    lua::PushSlot(L, function.Held()->slot.index);
    lua_xmove(L, thread, 1);
    lua_rawseti(L, -2, 1);
    thread_ = std::make_shared<lua::TableRef>(lua::Slot{lua::TakeSlot(L), lua::current->number});
}

std::optional<Value> LuaRoutine::Step() {
    if (!thread_ || !thread_->Alive()) return std::nullopt;
    lua::Environment& env = *lua::current;
    lua::StackGuard guard(env.state);
    lua_State* L = guard.L;
    lua::PushSlot(L, thread_->slot.index);
    lua_rawgeti(L, -1, 1);
    lua_State* thread = lua_tothread(L, -1);
    int status = lua_resume(thread, L, 0);
    env.state = L;
    if (status == LUA_OK) {
        thread_.reset();
        return std::nullopt;
    }
    if (status != LUA_YIELD) {
        std::string message = lua::TextAt(thread, -1);
        luaL_traceback(L, thread, nullptr, 0);
        std::string trace = lua::TextAt(L, -1);
        thread_.reset();
        throw ScriptError(message, trace, std::exchange(env.usedDestroyed, false));
    }
    Value yielded = lua_gettop(thread) ? lua::ToValue(thread, 1) : Value();
    lua_settop(thread, 0);
    return yielded;
}
