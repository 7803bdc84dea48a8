#include "engine/class.h"
#include "script/bag_data_lua.h"
#include "script/localize_document.h"
#include "script/lua_behaviour.h"
#include "script/num_get_string.h"
#include "start/lua_stages.h"

void LuaBehaviour::Describe(engine::Class<LuaBehaviour>& c) {
    c.Name("LuaBehaviour").Base<engine::Component>();
    MEMBERS(c, Template, LuaPath, Injections);
    MEMBERS(c, Field, mCellCallBack);
    MEMBERS(c, Property, Index);
    MEMBERS(c, Method, GetPath, GetEnvTable, ScrollCellIndex);
}

void VRN_UILuaInit::Describe(engine::Class<VRN_UILuaInit>& c) {
    c.Name("VRN_UILuaInit").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, ProgresXStart, ProgresXEnd, Progress, Thumber);
}

void VRN_UILuaEnter::Describe(engine::Class<VRN_UILuaEnter>& c) {
    c.Name("VRN_UILuaEnter").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, m_Fill, m_Thumb, m_MaxProgress);
}

void LuaInit::Describe(engine::Class<LuaInit>& c) {
    c.Name("LuaInit").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, InitUI);
}

void LuaEnter::Describe(engine::Class<LuaEnter>& c) {
    c.Name("LuaEnter").Base<engine::Component>();
    MEMBERS(c, Template, EnterUI);
    c.Field("m_Param", &LuaEnter::m_Param, engine::kTemplate);
    MEMBERS(c, Method, DoLoad, InitEnd);
}

void LocalizeDocument::Describe(engine::Class<LocalizeDocument>& c) {
    c.Name("LocalizeDocument").Base<engine::Component>();
    MEMBERS(c, Template, ID, Param);
    MEMBERS(c, StaticField, PARAM_SP_CHAR, mGetDocCall);
    c.Static("GetDoc", &LocalizeDocument::GetDoc, {std::string()});
}

void RegisterEngineForScripts(engine::Registry& registry);
void RegisterScript(engine::Registry& registry) {
    RegisterEngineForScripts(registry);
    auto injectionObj = registry.Begin<InjectionObj>("InjectionObj");
    MEMBERS(injectionObj, Template, name, value);
    injectionObj.Constructor<>();
    registry.Add<LuaBehaviour>();
    registry.Add<VRN_UILuaInit>();
    registry.Add<VRN_UILuaEnter>();
    registry.Add<LuaInit>();
    registry.Add<LuaEnter>();
    registry.Add<LocalizeDocument>();
    auto bag = registry.Begin<BagDataLua>("BagDataLua");
    MEMBERS(bag, Method, GetEquipName, GetChatDataItemInfoString, GetItemNumber, GetItemInfo, GetItemInfoByUID,
            GetEquipCurGroupNum, GetItemInfoCD, GetPotion, GetPropPotion, SendUseItemRequest, GetBuyPotionID);
    auto numGetString = registry.Begin<VRN_NumGetString>("VRN_NumGetString");
    MEMBERS(numGetString, Static, NumGetStr, LowercaseGetCap, Reversion_Str);
}
