/*
 * Declares which components, bag functions and text helpers scripts can use. `RegisterScript` is
 * the entry point, and the two `Describe` functions hold the member lists of the components that
 * it adds. A new member stays hidden from scripts until it is added to its list here.
 */
#include "engine/objects/class.h"
#include "script/bag_data_lua.h"
#include "script/localize_document.h"
#include "script/lua_behaviour.h"
#include "script/num_get_string.h"

void LuaBehaviour::Describe(engine::Class<LuaBehaviour>& c) {
    c.Name("LuaBehaviour").Base<engine::Component>();
    MEMBERS(c, Template, LuaPath, Injections);
    MEMBERS(c, Field, mCellCallBack);
    MEMBERS(c, Property, Index);
    MEMBERS(c, Method, GetPath, GetEnvTable, ScrollCellIndex);
}

void LocalizeDocument::Describe(engine::Class<LocalizeDocument>& c) {
    c.Name("LocalizeDocument").Base<engine::Component>();
    MEMBERS(c, Template, ID, Param);
    MEMBERS(c, StaticField, PARAM_SP_CHAR, mGetDocCall);
    c.Static("GetDoc", &LocalizeDocument::GetDoc, {std::string()});
}

void RegisterEngineForScripts(engine::Registry& registry);
void RegisterScript(engine::Registry& registry) {
    // The engine's types go first, ahead of the classes here whose base is `engine::Component`.
    RegisterEngineForScripts(registry);
    auto injectionObj = registry.Begin<InjectionObj>("InjectionObj");
    MEMBERS(injectionObj, Template, name, value);
    injectionObj.Constructor<>();
    registry.Add<LuaBehaviour>();
    registry.Add<LocalizeDocument>();
    auto bag = registry.Begin<BagDataLua>("BagDataLua");
    // `RegisterNetMsg` is left out, so scripts don't see it. The listed functions lead back into
    // the scripts' own bag model.
    MEMBERS(bag, Method, GetEquipName, GetChatDataItemInfoString, GetItemNumber, GetItemInfo, GetItemInfoByUID,
            GetEquipCurGroupNum, GetItemInfoCD, GetPotion, GetPropPotion, SendUseItemRequest, GetBuyPotionID);
    auto numGetString = registry.Begin<VRN_NumGetString>("VRN_NumGetString");
    MEMBERS(numGetString, Static, NumGetStr, LowercaseGetCap, Reversion_Str);
}
