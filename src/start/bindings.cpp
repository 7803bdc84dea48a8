#include "engine/objects/class.h"
#include "start/code_module.h"
#include "start/game_function.h"
#include "start/game_init_entry.h"
#include "start/lua_stages.h"
#include "start/update_screens.h"

using engine::Class;

void VRN_GameActionMgr::Describe(Class<VRN_GameActionMgr>& c) {
    c.Name("VRN_GameActionMgr").Base<engine::Component>();
    MEMBERS(c, Method, DelayExit);
}

void VRN_GameInitEntry::Describe(Class<VRN_GameInitEntry>& c) {
    c.Name("VRN_GameInitEntry").Base<engine::Component>();
    c.StaticField("ThirdPartyObj", &ThirdPartyObj, engine::kRead);
    MEMBERS(c, Method, OnInitCallback, SimulatedEvent);
}

void VRN_UIUpdateTip::Describe(Class<VRN_UIUpdateTip>& c) {
    c.Name("VRN_UIUpdateTip").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, DesLabel, TipsLabel, SureBtn, CancelBtn, CloselBtn);
}

void VRN_UIUpdate::Describe(Class<VRN_UIUpdate>& c) {
    c.Name("VRN_UIUpdate").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, Progress, mUILabel, mAssetUpdateUIMsgTips);
}

void VRN_UIDllUpdate::Describe(Class<VRN_UIDllUpdate>& c) {
    c.Name("VRN_UIDllUpdate").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, Progress, TipText, DialogGo, OKButton, dllFileName);
}

void VRN_UILuaInit::Describe(Class<VRN_UILuaInit>& c) {
    c.Name("VRN_UILuaInit").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, ProgresXStart, ProgresXEnd, Progress, Thumber);
}

void VRN_UILuaEnter::Describe(Class<VRN_UILuaEnter>& c) {
    c.Name("VRN_UILuaEnter").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, m_Fill, m_Thumb, m_MaxProgress);
}

void LuaInit::Describe(Class<LuaInit>& c) {
    c.Name("LuaInit").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, InitUI);
}

void LuaEnter::Describe(Class<LuaEnter>& c) {
    c.Name("LuaEnter").Base<engine::Component>();
    MEMBERS(c, Template, EnterUI);
    c.Field("m_Param", &LuaEnter::m_Param, engine::kTemplate);
    MEMBERS(c, Method, DoLoad, InitEnd);
}

void RegisterCoreHub(engine::Registry&);    // in bindings_hub.cpp
void RegisterCoreTools(engine::Registry&);  // in bindings_tools.cpp

void RegisterStart(engine::Registry& registry) {
    registry.Add<VRN_GameActionMgr>();
    registry.Add<VRN_GameInitEntry>();
    registry.Add<VRN_UIUpdateTip>();
    registry.Add<VRN_UIUpdate>();
    registry.Add<VRN_UIDllUpdate>();
    registry.Add<VRN_UILuaInit>();
    registry.Add<VRN_UILuaEnter>();
    registry.Add<LuaInit>();
    registry.Add<LuaEnter>();
    RegisterCoreHub(registry);
    RegisterCoreTools(registry);
}
