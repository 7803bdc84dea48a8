#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "lua/lua_env.h"

class LuaBehaviour;

// Owns the client's only Lua environment. Creates it on first use, runs the entry script and collects garbage. The
// environment is destroyed after the manager and the last script component.
class LuaMgr : public engine::Component {
public:
    static LuaMgr* Instance();
    static LuaEnv* GetLuaEnv();  // null before the manager wakes and after `DisposeLua`
    static bool IsLuaBin();      // true when scripts are loaded from "Bin/", in scrambled form
    static bool IsLuaInit();     // true when the scripts have finished their preparations for entering the game
    static void SetIsLuaInit(bool value);

    static void AddLua(LuaBehaviour* lua);
    static void RemoveLua(LuaBehaviour* lua);
    static std::vector<engine::Value> DoString(const std::string& text);
    static std::optional<std::string> CustomLoader(const std::string& module);
    static void DisposeLua();

    // Runs the entry script, unless it has already run without an error. Call it again after an update, which may
    // have brought missing scripts.
    static void Begin();

    void OnWake() override;
    void OnTick() override;
    void OnRemove() override;

    static constexpr double GCInterval = 1;  // seconds of game time
};

// Returns the text of a script, or nullopt when the asset is missing. All scripts are loaded through this
// function.
std::optional<std::string> LoadScript(const std::string& path);
