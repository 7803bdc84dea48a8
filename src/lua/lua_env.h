#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "lua/lua_handle.h"

namespace lua {
struct Environment;
}

// A Lua 5.3 environment. Scripts can't access files, native libraries or precompiled code. Native classes are
// global tables, which are created at their first use. At most one environment exists at a time. Once it is
// destroyed, its handles do nothing.
class LuaEnv {
public:
    LuaEnv();
    ~LuaEnv();  // during a script call, the state is closed when that call has returned
    LuaEnv(const LuaEnv&) = delete;
    LuaEnv& operator=(const LuaEnv&) = delete;

    // A function that returns the text of a module for `require`, or nothing when it doesn't find the module.
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddLoader(Loader loader);

    // Logs each member that scripts read although the object's class has none of this name. The result is still
    // nil.
    void TellUnknownMembers();

    LuaTable Globals() const;
    // Runs a script text and returns its results. With `environment`, the script uses that table in place of the
    // global one.
    std::vector<engine::Value> Run(std::string_view text, const std::string& chunkName,
                                   const LuaTable& environment = {});

    void ReleaseDropped();  // frees the values whose native handles have been destroyed
    // Runs the garbage collector as if `kilobytes` had been allocated. Returns true when a cycle is complete.
    bool CollectStep(int kilobytes);

private:
    lua::Environment* environment_;
};

// Runs a script function in steps. Each step ends at the next `coroutine.yield(x)`.
class LuaRoutine {
public:
    explicit LuaRoutine(const LuaFunction& function);
    // Runs the next step and returns the yielded value, or nothing when the function has returned.
    std::optional<engine::Value> Step();

private:
    std::shared_ptr<lua::TableRef> thread_;
};
