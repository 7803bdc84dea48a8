#pragma once
#include <lua5.3/lua.hpp>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/class.h"
#include "lua/lua_env.h"

// What the files of the Lua binding share. Nobody else includes this header, nor Lua's own.
//
// Lua's errors are C++ exceptions that are no std::exception: they pass through native frames and run their
// destructors. The other way round nothing may pass: `Native` turns every std::exception into a Lua error.
namespace lua {

// What a native class looks like to the scripts: places in the registry.
struct ClassTables {
    int metatable = 0;    // of the objects
    int publicTable = 0;  // the global of the class's name
};
struct Member;  // lua_boxes.h

struct Environment {
    lua_State* main = nullptr;
    lua_State* state = nullptr;  // the coroutine that runs now
    std::uint32_t number = 0;
    int depth = 0;               // calls into the scripts in progress
    bool disposed = false;       // close when the last of them has returned
    std::string trace;           // of the last error
    bool usedDestroyed = false;  // the error on its way here came from the use of a destroyed object

    int nextSlot = 0;
    std::vector<int> freeSlots, droppedSlots;  // dropped ones still hold their value
    std::unordered_map<const void*, std::weak_ptr<FunctionRef>> functions;
    std::vector<LuaEnv::Loader> loaders;
    std::set<std::pair<const void*, std::string>> wrongFields;  // seen already, by table and key
    std::set<std::string> faults;                               // told already
    int placesSought = 0;                                       // of faults, each among all tables

    int objects = 0;     // weak table: native address -> its userdata
    int finalizers = 0;  // table that wants a finalizer -> what calls it
    int listMetatable = 0, mapMetatable = 0;
    std::unordered_map<const engine::ClassData*, ClassTables> classes;
    std::vector<std::unique_ptr<Member>> members;

    Environment();
    ~Environment();
};
extern Environment* current;  // null when none lives
inline Environment& Of(lua_State* L) { return **static_cast<Environment**>(lua_getextraspace(L)); }

void Close(Environment* env);

// One visit of native code: room for what it pushes, and afterwards the stack as it was, whatever happened in
// between. An environment that is disposed from inside a visit closes after the outermost.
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

// Pops the value on top into a slot, and back.
int TakeSlot(lua_State* L);
inline void PushSlot(lua_State* L, int slot) { lua_rawgeti(L, LUA_REGISTRYINDEX, slot); }
// lua_pcall that throws ScriptError. The arguments and the function are gone in both cases.
void ProtectedCall(Environment& env, int arguments, int results);

engine::Value ToValue(lua_State* L, int index);
void PushValue(lua_State* L, const engine::Value& value);
int PushResults(lua_State* L, const engine::Value& value);  // several results of one call; their number

// The text there, such as an error's.
std::string TextAt(lua_State* L, int index);
// The text of an error that was raised on this thread. One that is no text gets the place in its stead, not its
// address: the same error is the same line.
std::string ErrorAt(lua_State* L, int index);
// A number, or a text that holds one.
bool NumberAt(lua_State* L, int index, std::int64_t& out);

void OpenLibraries(lua_State* L);
void PrepareObjects(lua_State* L);  // the weak table, the metatables of lists and maps, the lazy globals
engine::Value FromUserdata(lua_State* L, int index);
void PushObject(lua_State* L, const engine::ObjectValue& object);
void PushShared(lua_State* L, const engine::SharedValue& shared);
void PushView(lua_State* L, const std::shared_ptr<engine::View>& view);
template <class T>
void PushPlain(lua_State* L, const T& value);  // vectors, quaternions, colours
// Slots of a class's tables, made when first used.
int MetatableOf(lua_State* L, const engine::ClassData& data);
int PublicTableOf(lua_State* L, const engine::ClassData& data);
const engine::ClassData* ClassOfTable(lua_State* L, int index);  // when the table is a class's global
int SetMetatableOfGlobals(lua_State* L);                         // `setmetatable(_G, metatable)`

// Leaves the error's text, after the script's line, for lua_error.
void PushError(lua_State* L, const std::exception& error);

// A native function as scripts call it.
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
