#include "script/lua_behaviour.h"

#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "lua/script_fn.h"
#include "script/lua_mgr.h"

namespace {

std::string ChunkName(std::string path) {
    std::replace(path.begin(), path.end(), '/', '.');
    for (std::size_t at; (at = path.find(".lua")) != path.npos;) path.erase(at, 4);
    return "@Lua." + path;
}

void CallIfSet(const LuaFunction& function) {
    if (function) function.Call();
}

}  // namespace

LuaTable LuaBehaviour::InitLua() {
    m_Init = true;
    if (engine::Trim(LuaPath).empty()) return {};
    std::string path = (LuaMgr::IsLuaBin() ? "Bin/" : "") + LuaPath;
    std::replace(path.begin(), path.end(), '\\', '/');
    std::optional<std::string> text = LoadScript(path);
    if (!text) {
        LogMgr::LogWarning("luaScript is null. Path:{0}", LuaPath);
        return {};
    }

    LuaTable globals = ScriptGlobals();
    LuaEnv* env = LuaMgr::GetLuaEnv();
    if (!env) return {};  // the client is shutting down
    scriptEnv = LuaTable::New();
    LuaTable fallback = LuaTable::New();
    fallback.Set("__index", globals);
    scriptEnv.SetMetatable(fallback);
    scriptEnv.Set("self", this);
    for (const auto& injection : Injections) {
        if (!injection || !injection->value) continue;
        std::string_view name = engine::Trim(injection->name);
        scriptEnv.Set(name.empty() ? injection->value->name : std::string(name), injection->value);
    }
    env->Run(*text, ChunkName(path), scriptEnv);
    m_Read = true;

    luaOnWake = scriptEnv.Get<LuaFunction>("OnWake");
    luaOnBegin = scriptEnv.Get<LuaFunction>("OnBegin");
    luaOnTick = scriptEnv.Get<LuaFunction>("OnTick");
    luaOnActivate = scriptEnv.Get<LuaFunction>("OnActivate");
    luaOnDeactivate = scriptEnv.Get<LuaFunction>("OnDeactivate");
    luaOnRemove = scriptEnv.Get<LuaFunction>("OnRemove");
    m_Index = CurIndex++;
    LuaMgr::AddLua(this);
    return scriptEnv;
}

LuaTable LuaBehaviour::GetEnvTable() {
    if (m_Init) return scriptEnv;
    OnWake();
    // The engine makes the first calls, such as OnActivate, only for an active object. Activate it for a moment.
    if (object() && !object()->ActiveSelf()) {
        object()->SetActive(true);
        object()->SetActive(false);
    }
    return scriptEnv;
}

std::string LuaBehaviour::GetPath() const {
    std::string path = object()->name;
    for (engine::Node* above = node()->Parent(); above; above = above->Parent()) path = above->Name() + "." + path;
    return path;
}

void LuaBehaviour::ScrollCellIndex(int idx) {
    if (mCellCallBack.Alive()) mCellCallBack(object(), idx);
}

void LuaBehaviour::OnWake() {
    if (m_Init) return;
    InitLua();
    CallIfSet(luaOnWake);
}
void LuaBehaviour::OnBegin() { CallIfSet(luaOnBegin); }
void LuaBehaviour::OnTick() { CallIfSet(luaOnTick); }
void LuaBehaviour::OnActivate() { CallIfSet(luaOnActivate); }
void LuaBehaviour::OnDeactivate() { CallIfSet(luaOnDeactivate); }

void LuaBehaviour::OnRemove() {
    engine::Guard("OnRemove of " + LuaPath, [&] { CallIfSet(luaOnRemove); });
    Release();
}

// Releases the script here, too: `OnRemove` isn't called if the object was never active.
LuaBehaviour::~LuaBehaviour() { Release(); }

void LuaBehaviour::Release() {
    luaOnWake = luaOnBegin = luaOnTick = luaOnActivate = luaOnDeactivate = luaOnRemove = {};
    scriptEnv = {};
    Injections.clear();
    mCellCallBack = {};
    LuaMgr::RemoveLua(this);
}
