#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "lua/lua_env.h"

class LuaBehaviour;

// Owns the client's one Lua environment: makes it when first needed, runs the entry script, collects a little each
// second, and disposes it once the last script component is gone.
class LuaMgr : public engine::Component {
public:
    static LuaMgr* Instance();
    static LuaEnv* GetLuaEnv();  // null before the manager woke and after disposal
    static bool IsLuaBin();      // scripts are read from "Bin/", scrambled
    static bool IsLuaInit();     // the scripts' enter-game stage has ended
    static void SetIsLuaInit(bool value);

    static void AddLua(LuaBehaviour* lua);
    static void RemoveLua(LuaBehaviour* lua);
    static std::vector<engine::Value> DoString(const std::string& text);
    static std::optional<std::string> CustomLoader(const std::string& module);
    static void DisposeLua();

    // Runs the entry script, unless it has run to its end: what was missing then may be there now.
    static void Begin();

    void OnWake() override;
    void OnTick() override;
    void OnRemove() override;

    static constexpr double GCInterval = 1;  // seconds of game time
};

// The text of a script, none when there is no such asset. Every script comes through here.
std::optional<std::string> LoadScript(const std::string& path);
