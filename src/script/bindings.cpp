#include "engine/class.h"
#include "script/localize_document.h"
#include "script/lua_behaviour.h"
#include "script/num_get_string.h"
#include "start/lua_stages.h"

void LuaBehaviour::Describe(engine::Class<LuaBehaviour>& c) {
    c.Name("LuaBehaviour").Base<engine::Component>();
    c.Template("LuaPath", &LuaBehaviour::LuaPath).Template("Injections", &LuaBehaviour::Injections);
    c.Field("mCellCallBack", &LuaBehaviour::mCellCallBack);
    c.Property("Index", &LuaBehaviour::Index);
    c.Method("GetPath", &LuaBehaviour::GetPath).Method("GetEnvTable", &LuaBehaviour::GetEnvTable);
    c.Method("ScrollCellIndex", &LuaBehaviour::ScrollCellIndex);
}

void VRN_UILuaInit::Describe(engine::Class<VRN_UILuaInit>& c) {
    c.Name("VRN_UILuaInit").Base<engine::Component>();
    c.Template("ProgresXStart", &VRN_UILuaInit::ProgresXStart).Template("ProgresXEnd", &VRN_UILuaInit::ProgresXEnd);
    c.Template("Progress", &VRN_UILuaInit::Progress).Template("Thumber", &VRN_UILuaInit::Thumber);
}

void VRN_UILuaEnter::Describe(engine::Class<VRN_UILuaEnter>& c) {
    c.Name("VRN_UILuaEnter").Base<engine::Component>();
    c.Template("m_Fill", &VRN_UILuaEnter::m_Fill).Template("m_Thumb", &VRN_UILuaEnter::m_Thumb);
    c.Template("m_MaxProgress", &VRN_UILuaEnter::m_MaxProgress);
}

void LuaInit::Describe(engine::Class<LuaInit>& c) {
    c.Name("LuaInit").Base<engine::Component>();
    c.Template("InitUI", &LuaInit::InitUI);
}

void LuaEnter::Describe(engine::Class<LuaEnter>& c) {
    c.Name("LuaEnter").Base<engine::Component>();
    c.Template("EnterUI", &LuaEnter::EnterUI).Field("m_Param", &LuaEnter::m_Param, engine::kTemplate);
    c.Method("DoLoad", &LuaEnter::DoLoad).Method("InitEnd", &LuaEnter::InitEnd);
}

void LocalizeDocument::Describe(engine::Class<LocalizeDocument>& c) {
    c.Name("LocalizeDocument").Base<engine::Component>();
    c.Template("ID", &LocalizeDocument::ID).Template("Param", &LocalizeDocument::Param);
    c.StaticField("PARAM_SP_CHAR", &LocalizeDocument::PARAM_SP_CHAR);
    c.StaticField("mGetDocCall", &LocalizeDocument::mGetDocCall);
    c.Static("GetDoc", &LocalizeDocument::GetDoc, {std::string()});
}

void RegisterEngineForScripts(engine::Registry& registry);
void RegisterScript(engine::Registry& registry) {
    RegisterEngineForScripts(registry);
    registry.Begin<InjectionObj>("InjectionObj")
        .Template("name", &InjectionObj::name)
        .Template("value", &InjectionObj::value)
        .Constructor<>();
    registry.Add<LuaBehaviour>();
    registry.Add<VRN_UILuaInit>();
    registry.Add<VRN_UILuaEnter>();
    registry.Add<LuaInit>();
    registry.Add<LuaEnter>();
    registry.Add<LocalizeDocument>();
    registry.Begin<VRN_NumGetString>("VRN_NumGetString")
        .Static("NumGetStr", &VRN_NumGetString::NumGetStr)
        .Static("LowercaseGetCap", &VRN_NumGetString::LowercaseGetCap)
        .Static("Reversion_Str", &VRN_NumGetString::Reversion_Str);
}
