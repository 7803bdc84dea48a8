/*
 * Forwards calls to functions of the script table "Common". Each method keeps its script function
 * in a static local, which is created at the first call and serves all later ones. `Or` takes the
 * fallback result first and then the arguments.
 */
#include "core/common_tools.h"
#include "lua/script_fn.h"

void CommonTools::ShowAssetLoadInfo(const std::string& res, bool isScene) {
    static ScriptFn<void(std::string, bool)> show{"Common.ShowAssetLoadInfo"};
    show.Try(res, isScene);
}
int CommonTools::GetDefaultModelId(int actorType, int iParam) {
    static ScriptFn<int(int, int)> get{"Common.GetDefaultModelId"};
    // The fallback 0 looks the same to the caller as a 0 that the script returns.
    return get.Or(0, actorType, iParam);
}
std::optional<std::string> CommonTools::GetDefaultModelPath(int actorType) {
    static ScriptFn<std::optional<std::string>(int)> get{"Common.GetDefaultModelPath"};
    return get.Or(std::nullopt, actorType);
}
bool CommonTools::CanCollectByNumLimit(std::int64_t collectionServerId) {
    static ScriptFn<bool(std::int64_t)> can{"Common.CanCollectByNumLimit"};
    // Falls back to false, so nothing counts as collectable until the scripts define the function.
    return can.Or(false, collectionServerId);
}
std::optional<std::string> CommonTools::GetDebugTraceback() {
    static ScriptFn<std::optional<std::string>()> get{"Common.GetDebugTraceback"};
    return get.Or(std::nullopt);
}
std::optional<std::string> CommonTools::GetLuaGameEventName(int eventId) {
    static ScriptFn<std::optional<std::string>(int)> get{"Common.GetLuaGameEventName"};
    return get.Or(std::nullopt, eventId);
}
std::optional<std::string> CommonTools::GetMateName() {
    static ScriptFn<std::optional<std::string>()> get{"Common.GetMateName"};
    return get.Or(std::nullopt);
}
