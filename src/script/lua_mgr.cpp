#include "script/lua_mgr.h"

#include <map>

#include "assets/package_cache.h"
#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"
#include "net/client.h"
#include "script/lua_behaviour.h"

namespace {

struct LuaState {
    std::unique_ptr<LuaEnv> env;
    double lastGCTime = 0;
    int toCollect = 0;        // kilobytes still to collect in this second
    bool canDispose = false;  // the manager is destroyed, but script components still exist
    bool hasBegun = false;    // the entry script has run without an error
    bool isLuaInit = false;
    std::map<int, LuaBehaviour*> objects;
};
LuaState state;

}  // namespace

LuaMgr* LuaMgr::Instance() { return CoreEntry::gLuaMgr().Get(); }
LuaEnv* LuaMgr::GetLuaEnv() { return state.env.get(); }
bool LuaMgr::IsLuaBin() { return CommonSetting::Instance()->GetBoolValue("IS_Lua"); }
bool LuaMgr::IsLuaInit() { return state.isLuaInit; }
void LuaMgr::SetIsLuaInit(bool value) { state.isLuaInit = value; }

LuaTable ScriptGlobals() {
    if (!state.env && !engine::Quitting()) LuaMgr::Instance();
    return state.env ? state.env->Globals() : LuaTable();
}

std::optional<std::string> LoadScript(const std::string& path) {
    // Doesn't use the loader component: the shutdown script may be loaded after "CoreRoot" is destroyed.
    auto asset = ABMgr::Instance()->Load<engine::TextAsset>(path);
    if (!asset) return std::nullopt;
    std::string text = asset->Text();
    if (LuaMgr::IsLuaBin())
        for (char& byte : text) byte = char(byte ^ CommonTools::luaKey);
    return std::string(engine::WithoutMark(text));
}

std::optional<std::string> LuaMgr::CustomLoader(const std::string& module) {
    return LoadScript((IsLuaBin() ? "Bin/" : "") + module + ".lua");
}

std::vector<engine::Value> LuaMgr::DoString(const std::string& text) {
    if (!state.env) throw engine::NullReference("there is no script environment");
    return state.env->Run(text, "chunk");
}

void LuaMgr::OnWake() {
    if (!state.env) {
        state.env = std::make_unique<LuaEnv>();
        state.env->AddLoader(&CustomLoader);
        if (LogMgr::isDebug()) state.env->TellUnknownMembers();
        engine::OnResetSingles([] { state = {}; });
    }
    Begin();
}

void LuaMgr::Begin() {
    if (!state.env || state.hasBegun) return;
    DoString("require 'Lua/main'");
    state.hasBegun = true;
}

void LuaMgr::OnTick() {
    if (!state.env) return;
    constexpr int kPerSecond = 5120;  // kilobytes
    if (engine::Clock::Now() - state.lastGCTime > GCInterval) {
        state.env->ReleaseDropped();
        state.lastGCTime = engine::Clock::Now();
        state.toCollect = kPerSecond;
    }
    // Collects a part in each frame, because collecting all at once would cause a noticeable pause.
    const int share = std::min(state.toCollect, 1 + engine::TruncToInt(kPerSecond * engine::Clock::Delta()));
    if (share > 0) state.toCollect = state.env->CollectStep(share) ? 0 : state.toCollect - share;
}

void LuaMgr::OnRemove() {
    if (state.objects.empty())
        DisposeLua();
    else
        state.canDispose = true;
}

void LuaMgr::AddLua(LuaBehaviour* lua) { state.objects[lua->Index()] = lua; }

void LuaMgr::RemoveLua(LuaBehaviour* lua) {
    auto it = state.objects.find(lua->Index());
    if (it != state.objects.end() && it->second == lua) state.objects.erase(it);
    if (!state.canDispose || !state.objects.empty()) return;
    state.canDispose = false;
    DisposeLua();
}

void LuaMgr::DisposeLua() {
    if (!state.env) return;
    NetClientThread::ClearLua();
    engine::Guard("Lua/Dispose", [] { DoString("require 'Lua/Dispose'"); });
    state.env.reset();
    state.hasBegun = false;
}
