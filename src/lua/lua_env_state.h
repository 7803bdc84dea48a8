#pragma once
#include <lua5.3/lua.hpp>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/class.h"
#include "lua/lua_env.h"

// Declarations that the files of the Lua binding share. Other files must not include this header or Lua's own
// headers.
//
// Lua raises errors as C++ exceptions that aren't derived from std::exception. They pass through native functions
// and run their destructors. In the other direction no std::exception may pass through Lua: `Native` turns each
// into a Lua error.
namespace lua {

// The tables that represent a native class in the scripts, as their slots in the registry. 0: not created yet.
struct ClassTables {
    int metatable = 0;    // the metatable of the class's objects
    int publicTable = 0;  // the global table that has the class's name
};
struct Member;  // lua_boxes.h

struct Environment {
    lua_State* main = nullptr;
    lua_State* state = nullptr;  // the running coroutine, or the main thread
    std::uint32_t number = 0;
    int depth = 0;               // number of existing `StackGuard`s and `Call`s
    bool disposed = false;       // the `LuaEnv` is destroyed: close when `depth` reaches 0
    std::string trace;           // the call stack of the last error
    bool usedDestroyed = false;  // the current error was caused by the use of a destroyed object

    int nextSlot = 0;
    std::vector<int> freeSlots, droppedSlots;  // dropped slots hold their value until they are freed or reused
    std::unordered_map<const void*, std::weak_ptr<FunctionRef>> functions;
    std::vector<LuaEnv::Loader> loaders;
    std::set<std::pair<const void*, std::string>> wrongFields;  // already reported fields, by table and key
    std::set<std::string> faults;                               // fault texts that were logged already
    bool tellsUnknownMembers = false;
    int placesSought = 0;  // number of faults so far: only the first ones are searched for their place

    int objects = 0;     // slot of a weak table: native address -> its userdata or function
    int finalizers = 0;  // slot of a weak table: table with a finalizer -> the guard that calls it
    int listMetatable = 0, mapMetatable = 0;
    std::unordered_map<const engine::ClassData*, ClassTables> classes;
    std::vector<std::unique_ptr<Member>> members;

    Environment();
    ~Environment();
};
extern Environment* current;  // null when no environment exists
inline Environment& Of(lua_State* L) { return **static_cast<Environment**>(lua_getextraspace(L)); }

void Close(Environment* env);

// Reserves stack space for native code that works on the Lua stack, and restores the stack at the end, also after
// an exception. If the environment is destroyed meanwhile, it closes at the end of the outermost guard.
struct StackGuard {
    explicit StackGuard(lua_State* L) : L(L), top(lua_gettop(L)) {
        if (!lua_checkstack(L, 24)) throw ScriptError("stack overflow", {});
        ++Of(L).depth;
    }
    ~StackGuard() {
        lua_settop(L, top);
        Environment& env = Of(L);
        if (--env.depth == 0 && env.disposed) Close(&env);
    }
    StackGuard(const StackGuard&) = delete;
    StackGuard& operator=(const StackGuard&) = delete;
    lua_State* L;
    int top;
};

// `TakeSlot` pops the value on top of the stack and stores it in a free slot. `PushSlot` pushes the value of a
// slot.
int TakeSlot(lua_State* L);
inline void PushSlot(lua_State* L, int slot) { lua_rawgeti(L, LUA_REGISTRYINDEX, slot); }
// Like lua_pcall, but throws a ScriptError. Removes the function and its arguments from the stack, also after an
// error.
void ProtectedCall(Environment& env, int arguments, int results);

engine::Value ToValue(lua_State* L, int index);
void PushValue(lua_State* L, const engine::Value& value);
// Pushes all results of a call and returns their number.
int PushResults(lua_State* L, const engine::Value& value);

// The text at the index, or "unknown error" when there is no text.
std::string TextAt(lua_State* L, int index);
// The text of the error at the index. When the error is a table or another value without a text, its type and the
// script's line take the place of the value's address. So the same error always gives the same log line.
std::string ErrorAt(lua_State* L, int index);
// Returns "file:line: " of the innermost script function that is running; "" when there is none.
std::string PlaceInScript(lua_State* L);
// Reads a number, or a text that contains one. Otherwise returns false and leaves `out` unchanged.
bool NumberAt(lua_State* L, int index, std::int64_t& out);

void OpenLibraries(lua_State* L);
// Creates the table of known objects and the metatables, and makes native classes available.
void PrepareObjects(lua_State* L);
engine::Value FromUserdata(lua_State* L, int index);
void PushObject(lua_State* L, const engine::ObjectValue& object);
void PushShared(lua_State* L, const engine::SharedValue& shared);
void PushView(lua_State* L, const std::shared_ptr<engine::View>& view);
template <class T>
void PushPlain(lua_State* L, const T& value);  // vectors, quaternions, colours
// Return the slots of a class's tables. The first call creates the table.
int MetatableOf(lua_State* L, const engine::ClassData& data);
int PublicTableOf(lua_State* L, const engine::ClassData& data);
const engine::ClassData* ClassOfTable(lua_State* L, int index);  // the class that the table stands for, or null
int SetMetatableOfGlobals(lua_State* L);                         // implements `setmetatable(_G, metatable)`

// Pushes the text of the error, with the script's file and line before it, for lua_error.
void PushError(lua_State* L, const std::exception& error);

// Wraps a native function for Lua: its std::exceptions become Lua errors.
template <int (*Body)(lua_State*)>
int Native(lua_State* L) {
    Environment& env = Of(L);
    struct Running {
        Environment& env;
        lua_State* before;
        ~Running() { env.state = before; }
    } running{env, std::exchange(env.state, L)};
    try {
        return Body(L);
    } catch (const std::exception& error) {
        PushError(L, error);
    }
    return lua_error(L);
}

}  // namespace lua
