// Opens Lua's standard libraries for the scripts, without the functions that access files or native code, and
// replaces some functions by our own.
#include "engine/services/log.h"
#include "lua/lua_env_state.h"

namespace lua {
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

// Replaces `load`. Always sets the mode to text, because precompiled code can crash the interpreter.
int LoadText(lua_State* L) {
    if (lua_gettop(L) < 3) lua_settop(L, 3);
    lua_pushliteral(L, "t");
    lua_replace(L, 3);
    return lua_tocfunction(L, lua_upvalueindex(1))(L);
}

// Calls the finalizer of a script's table. Lua's garbage collector must not do that itself: it may run at any
// time, also inside native code, where an error of the finalizer would surface. So each table with a finalizer has
// a guard. The guard is collected together with the table, and calls the `__gc` function that its metatable has at
// that time.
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
    const bool before = Of(L).usedDestroyed;  // restored below: it may belong to an error in progress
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
    // Removes `__gc` while the metatable is set. Then Lua doesn't register the table for finalization, and only
    // the guard calls the finalizer.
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

// Finds a module for `require`: tries the loaders in the order in which they were added.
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

// Wraps `pcall` and similar functions. After a script has caught an error, `usedDestroyed` is reset, so that it
// doesn't apply to the script's next error.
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

// Replaces a global function by `wrapper`, whose upvalue is the old function.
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

}  // namespace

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

    // `require` keeps using the original `package` table. So remove its fields one by one instead of replacing
    // the table with `KeepOnly`.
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

}  // namespace lua
