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

// One Lua 5.3 environment. Scripts reach neither files nor native libraries nor precompiled code; native classes
// are global tables by their name, made when first used. At most one environment lives at a time; disposing it
// turns all handles inert.
class LuaEnv {
public:
    LuaEnv();
    ~LuaEnv();  // from inside a script call: the state is closed when that call has returned
    LuaEnv(const LuaEnv&) = delete;
    LuaEnv& operator=(const LuaEnv&) = delete;

    // What `require` asks for a module's text.
    using Loader = std::function<std::optional<std::string>(const std::string& module)>;
    void AddLoader(Loader loader);

    LuaTable Globals() const;
    // Runs a text as a chunk, its globals in `environment` when given, and returns its results.
    std::vector<engine::Value> Run(std::string_view text, const std::string& chunkName,
                                   const LuaTable& environment = {});

    void ReleaseDropped();            // lets go of what native handles held
    bool CollectStep(int kilobytes);  // as if so much had been allocated; true at the end of a round

private:
    lua::Environment* environment_;
};

// A script function that runs in steps, each up to its next `coroutine.yield(x)`.
class LuaRoutine {
public:
    explicit LuaRoutine(const LuaFunction& function);
    // Runs the next step: what it yielded, or nothing when the function has returned.
    std::optional<engine::Value> Step();

private:
    std::shared_ptr<lua::TableRef> thread_;
};
