#include "lua/lua_env.h"

#include "engine/services/text.h"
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

std::string TextAt(lua_State* L, int index) {
    std::size_t length = 0;
    const char* text = lua_type(L, index) == LUA_TSTRING ? lua_tolstring(L, index, &length) : nullptr;
    return text ? std::string(text, length) : "unknown error";
}

std::string ErrorAt(lua_State* L, int index) {
    if (lua_type(L, index) == LUA_TSTRING) return TextAt(L, index);
    if (lua_isnumber(L, index)) return lua_tostring(L, index);
    index = lua_absindex(L, index);
    std::string text;
    if (luaL_getmetafield(L, index, "__tostring") != LUA_TNIL) {
        lua_pop(L, 1);
        text = luaL_tolstring(L, index, nullptr);
        lua_pop(L, 1);
    } else {
        text = engine::Format("an error that is a {0}", luaL_typename(L, index));
    }
    return PlaceInScript(L) + text;
}

std::string PlaceInScript(lua_State* L) {
    lua_Debug place;
    for (int level = 0; lua_getstack(L, level, &place); ++level) {
        lua_getinfo(L, "Sl", &place);
        if (place.currentline > 0) return engine::Format("{0}:{1}: ", place.short_src, place.currentline);
    }
    return "";
}

namespace {

// Lua calls this before the stack unwinds: it stores the call stack and converts the error value to text.
int OnError(lua_State* L) {
    if (lua_type(L, 1) != LUA_TSTRING) lua_pushstring(L, ErrorAt(L, 1).c_str());
    luaL_traceback(L, L, nullptr, 1);
    const char* trace = lua_tostring(L, -1);
    Of(L).trace = trace ? trace : "";
    lua_pop(L, 1);
    return 1;
}

// Called for errors outside of protected calls, such as exhausted memory.
int OnPanic(lua_State* L) { throw ScriptError(TextAt(L, -1), {}); }

}  // namespace

// Calls the function on the stack and throws its error as a ScriptError. `handler` is the stack index of
// `OnError`.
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
    // The text of a script's error usually has file and line already.
    lua_pushstring(L, ((ofScript ? "" : PlaceInScript(L)) + error.what()).c_str());
    Of(L).usedDestroyed =
        ofScript ? ofScript->destroyedObject : dynamic_cast<const engine::DestroyedObject*>(&error) != nullptr;
}

Call::Call(const Slot& function) {
    lua_State* L = current->state;
    state_ = L;
    top_ = lua_gettop(L);
    if (!lua_checkstack(L, 24)) throw ScriptError("stack overflow", {});
    ++current->depth;  // keeps the environment from closing during this call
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

bool NumberAt(lua_State* L, int index, std::int64_t& out) {
    int fits = 0;
    if (const auto integer = lua_tointegerx(L, index, &fits); fits) {
        out = integer;
        return true;
    }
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

}  // namespace lua

// ---- the environment --------------------------------------------------------------------------------------

LuaEnv::LuaEnv() {
    if (lua::current) throw std::logic_error("a Lua environment already exists");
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

void LuaEnv::TellUnknownMembers() { environment_->tellsUnknownMembers = true; }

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

bool LuaEnv::CollectStep(int kilobytes) {
    lua::StackGuard guard(environment_->state);  // needed, because finalizers of the scripts run here
    return lua_gc(guard.L, LUA_GCSTEP, kilobytes) == 1;
}

// ---- routines ---------------------------------------------------------------------------------------------

// Stores the coroutine in a new table, because handles can hold only tables and functions.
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
        std::string message = lua::ErrorAt(thread, -1);
        luaL_traceback(L, thread, nullptr, 0);
        std::string trace = lua::TextAt(L, -1);
        thread_.reset();
        throw ScriptError(message, trace, std::exchange(env.usedDestroyed, false));
    }
    Value yielded = lua_gettop(thread) ? lua::ToValue(thread, 1) : Value();
    lua_settop(thread, 0);
    return yielded;
}
