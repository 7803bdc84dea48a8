#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "core/main_handler.h"
#include "core/small_components.h"
#include "engine/class.h"
#include "handlers/player_util.h"
#include "messages/record.h"
#include "start/game_function.h"
#include "start/game_init_entry.h"
#include "view/setting_mgr.h"

using engine::Class;

// ---- events

void EventParameter::Describe(Class<EventParameter>& c) {
    using P = EventParameter;
    c.Name("EventParameter").Constructor<>();
    c.Field("intParameter", &P::intParameter).Field("intParameter1", &P::intParameter1);
    c.Field("intParameter2", &P::intParameter2).Field("longParameter", &P::longParameter);
    c.Field("longParameter1", &P::longParameter1).Field("longParameter2", &P::longParameter2);
    c.Field("stringParameter", &P::stringParameter).Field("floatParameter", &P::floatParameter);
    c.Field("goParameter", &P::goParameter).Field("goParameter1", &P::goParameter1);
    c.Field("msgParameter", &P::msgParameter).Field("objParameter", &P::objParameter);
    c.Field("objParameter1", &P::objParameter1).Field("objParameter2", &P::objParameter2);
    c.Field("autoRecycle", &P::autoRecycle);
    c.Static("Get", static_cast<EventParameterPtr (*)()>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(std::shared_ptr<MsgData>)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(int)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(float)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(std::string_view)>(&P::Get));
    c.Static("Cache", &P::Cache).Method("Reset", &P::Reset);
}

void EventMgr::Describe(Class<EventMgr>& c) {
    c.Name("EventMgr").Base<engine::Component>();
    c.Method("AddListener", &EventMgr::AddListener, {false});
    c.Method("RemoveListener", &EventMgr::RemoveListener);
    c.Method("TriggerEvent", &EventMgr::TriggerEvent, {engine::Value()});
    c.Method(
        "TriggerEventThread", +[](EventMgr&, GameEvent ge, EventParameterPtr parameter) {
            EventMgr::TriggerEventThread(ge, std::move(parameter));
        });
    c.Method("OnLoadSceneRecycle", &EventMgr::OnLoadSceneRecycle);
}

// ---- settings

void CommonSetting::Describe(Class<CommonSetting>& c) {
    c.Name("CommonSetting").StaticProperty("Instance", &CommonSetting::Instance);
    c.Method("ReLoadClientSettingData", &CommonSetting::ReLoadClientSettingData);
    c.Method("GetBoolValue", &CommonSetting::GetBoolValue).Method("GetIntValue", &CommonSetting::GetIntValue);
    c.Method("GetFloatValue", &CommonSetting::GetFloatValue);
    c.Method("GetStringValue", &CommonSetting::GetStringValue);
}

void SettingMgr::Describe(Class<SettingMgr>& c) {
    using M = SettingMgr;
    c.Name("SettingMgr").StaticProperty("Instance", &M::Instance);
    c.Property("PicSetting", &M::PicSetting, &M::SetPicSetting);
    c.Property("ActorDisplayNum", &M::ActorDisplayNum, &M::SetActorDisplayNum);
    c.Field("ScreenWidth", &M::ScreenWidth).Field("ScreenHeight", &M::ScreenHeight);
    c.Method("SetScreenResolution", &M::SetScreenResolution);
    c.Method("setDesignContentScale", &M::setDesignContentScale).Method("GetPhoneQuality", &M::GetPhoneQuality);
}

void PlayerUtil::Describe(Class<PlayerUtil>& c) {
    using U = PlayerUtil;
    c.Name("PlayerUtil").StaticProperty("CurRoleID", &U::CurRoleID);
    c.Static("GetRoleKey", &U::GetRoleKey).Static("HasKey", &U::HasKey).Static("DeleteKey", &U::DeleteKey);
    c.Static("GetFloat", &U::GetFloat).Static("GetInt", &U::GetInt);
    c.Static("GetBool", &U::GetBool).Static("GetString", &U::GetString);
    c.Static("SetFloat", &U::SetFloat).Static("SetInt", &U::SetInt);
    c.Static("SetBool", &U::SetBool).Static("SetString", &U::SetString);
    c.Static("Save", &U::Save).Static("DeleteAll", &U::DeleteAll);
}

// ---- log

namespace {

// Scripts pass any number of arguments; without one the text is written as it is.
using Text = const std::string&;
using engine::Value;
std::string TextOf(const Value& value) {
    if (auto* text = value.If<std::string>()) return *text;
    if (auto* flag = value.If<bool>()) return engine::ToText(*flag);
    if (auto* whole = value.If<std::int64_t>()) return engine::ToText(*whole);
    if (auto* real = value.If<double>()) return engine::ToText(*real);
    return value.IsNone() ? "" : value.TypeName();
}
std::string Fill(Text format, std::initializer_list<const Value*> args) {
    std::vector<std::string> texts;
    std::size_t used = 0;
    for (const Value* arg : args) {
        texts.push_back(TextOf(*arg));
        if (!arg->IsNone()) used = texts.size();
    }
    return used ? engine::FormatList(format, texts.data(), used) : format;
}
template <void (*Write)(std::string_view)>
void WriteFilled(Text format, const Value& a, const Value& b, const Value& c, const Value& d, const Value& e) {
    Write(Fill(format, {&a, &b, &c, &d, &e}));
}
// Errors and warnings are always written as they are, but filled in only for debugging.
template <void (*Write)(std::string_view)>
void WriteFilledIfDebug(Text format, const Value& a, const Value& b, const Value& c, const Value& d,
                        const Value& e) {
    if (a.IsNone() || LogMgr::isDebug()) WriteFilled<Write>(format, a, b, c, d, e);
}
template <void (*Write)(std::string_view)>
void AddWriter(Class<LogMgr>& c, const char* name) {
    c.Static(name, &WriteFilled<Write>, {Value(), Value(), Value(), Value(), Value()});
}

}  // namespace

void LogMgr::Describe(Class<LogMgr>& c) {
    using M = LogMgr;
    c.Name("LogMgr").Base<engine::Component>();
    AddWriter<&M::Log<>>(c, "Log");
    AddWriter<&M::LogWarning<>>(c, "LogWarning");
    AddWriter<&M::LogError<>>(c, "LogError");
    AddWriter<&M::LogAI<>>(c, "LogAI");
    c.Static("ErrorLog", &WriteFilledIfDebug<&M::ErrorLog<>>, {Value(), Value(), Value(), Value(), Value()});
    c.Static("WarningLog", &WriteFilledIfDebug<&M::WarningLog<>>, {Value(), Value(), Value(), Value(), Value()});
    AddWriter<&M::DebugLog<>>(c, "DebugLog");
    c.Static(
        "ConsoleLog", +[](Text text) { ConsoleLog(text); });
    c.Static(
        "ConsoleError", +[](Text text) { ConsoleError(text); });
    c.Static(
        "ConsoleWarning", +[](Text text) { ConsoleWarning(text); });
    c.Static("WriteLog", static_cast<void (*)(std::string_view, LOG_TYPE, bool)>(&M::WriteLog), {false});
    using FileLine = void (*)(LogLevel, const std::string&, const std::string&);
    c.Static("Log", static_cast<FileLine>(&M::Log)).Static("WriteLog", static_cast<FileLine>(&M::WriteLog));
    c.Static(
        "SaveStackTrace", +[](Text) {});
    c.Static("ThreadLog", &M::ThreadLog);
    c.Static("init", &M::init).Static("LoginInit", &M::LoginInit).Static("SetLogSwitch", &M::SetLogSwitch);
    c.Static("StartSaveLog", &M::StartSaveLog).Static("StopSaveLog", &M::StopSaveLog);
    c.Static("GetLosShow", &M::GetLosShow);
    c.StaticProperty("isDebug", &M::isDebug);
    c.StaticField("GMSwitch", &M::GMSwitch).StaticField("DebugInfo", &M::DebugInfo);
    c.StaticField("ShowAILog", &M::ShowAILog);
    c.StaticProperty(
        "EnableLog", +[] { return EnableLog.load(); }, +[](bool on) { EnableLog = on; });
}

// ---- time and queues

void VRN_GameTimeMgr::Describe(Class<VRN_GameTimeMgr>& c) {
    using M = VRN_GameTimeMgr;
    c.Name("VRN_GameTimeMgr").Base<engine::Component>();
    c.Property("GlobalScale", &M::GlobalScale, &M::SetGlobalScale);
    c.Property("TimeScale", &M::TimeScale, &M::SetTimeScale);
}

void VRN_TimeScaleTool::Describe(Class<VRN_TimeScaleTool>& c) {
    c.Name("VRN_TimeScaleTool");
    c.Static("SetValue", &VRN_TimeScaleTool::SetValue).Static("ResetValue", &VRN_TimeScaleTool::ResetValue);
}

void VRN_MainHandler::Describe(Class<VRN_MainHandler>& c) {
    c.Name("VRN_MainHandler").Base<engine::Component>();
    c.Method(
        "AddAction", +[](VRN_MainHandler&, std::function<void()> action) { AddAction(std::move(action)); });
}

void VRN_FrameHelper::Describe(Class<VRN_FrameHelper>& c) {
    c.Name("VRN_FrameHelper").Base<engine::Component>();
    c.StaticProperty("Instance", &VRN_FrameHelper::Instance).StaticField("LuaInit", &VRN_FrameHelper::LuaInit);
}

void VRN_GameActionMgr::Describe(Class<VRN_GameActionMgr>& c) {
    c.Name("VRN_GameActionMgr").Base<engine::Component>().Method("DelayExit", &VRN_GameActionMgr::DelayExit);
}

void VRN_GameInitEntry::Describe(Class<VRN_GameInitEntry>& c) {
    using E = VRN_GameInitEntry;
    c.Name("VRN_GameInitEntry").Base<engine::Component>();
    c.StaticField("ThirdPartyObj", &ThirdPartyObj, engine::kRead);
    c.Method("OnInitCallback", &E::OnInitCallback).Method("SimulatedEvent", &E::SimulatedEvent);
}

// ---- small components

void Delay::Describe(Class<Delay>& c) {
    c.Name("Delay").Base<engine::Component>();
    MEMBERS(c, Template, delayTime);
    MEMBERS(c, Method, DelayFunc);
}
void VRN_AutoRemove::Describe(Class<VRN_AutoRemove>& c) {
    c.Name("VRN_AutoRemove").Base<engine::Component>().Template("Delay", &VRN_AutoRemove::Delay);
}
void VRN_RotateThis::Describe(Class<VRN_RotateThis>& c) {
    c.Name("VRN_RotateThis").Base<engine::Component>();
    c.Template("speed", &VRN_RotateThis::speed).Template("isRoll", &VRN_RotateThis::isRoll);
}
void FpsCaculate::Describe(Class<FpsCaculate>& c) { c.Name("FpsCaculate").Base<engine::Component>(); }
void VRN_IntKeeper::Describe(Class<VRN_IntKeeper>& c) {
    c.Name("VRN_IntKeeper").Constructor<>().Constructor<int>();
    c.Method("Set", &VRN_IntKeeper::Set).Method("Get", &VRN_IntKeeper::Get);
    c.Method("SetTempValue", &VRN_IntKeeper::SetTempValue);
    c.Template("TempValue", &VRN_IntKeeper::TempValue).Template("RandomValue", &VRN_IntKeeper::RandomValue);
}
void SceneObjectList::Describe(Class<SceneObjectList>& c) {
    c.Name("SceneObjectList").Base<engine::Component>().Template("objectList", &SceneObjectList::objectList);
    c.Method("GetObjectList", &SceneObjectList::GetObjectList);
}
void Test::Describe(Class<Test>& c) {
    c.Name("Test").Base<engine::Component>().Template("GetUrlStr", &Test::GetUrlStr);
    c.Method("DownLoadData", &Test::DownLoadData);
}
void TargetPlayerSpawnPoint::Describe(Class<TargetPlayerSpawnPoint>& c) {
    c.Name("TargetPlayerSpawnPoint").Base<engine::Component>();
}
void PPAssemblyLocator::Describe(Class<PPAssemblyLocator>& c) {
    c.Name("PPAssemblyLocator").Base<engine::Component>();
}
void player::Describe(Class<player>& c) { c.Name("player").Base<engine::Component>(); }

void RegisterCoreHub(engine::Registry&);    // bindings_hub.cpp
void RegisterCoreTools(engine::Registry&);  // bindings_tools.cpp

void RegisterCore(engine::Registry& registry) {
    registry.Enum<GameEvent>("GameEvent", {
#define E(name) {#name, name},
#include "core/game_event.def"
#undef E
                                          });
    registry.Add<EventParameter>();
    registry.Add<EventMgr>();
    registry.Add<CommonSetting>();
    registry.Add<SettingMgr>();
    registry.Add<PlayerUtil>();
    registry.Enum<LogLevel>(
        "LogLevel", {{"INFO", LogLevel::INFO}, {"WARNING", LogLevel::WARNING}, {"ERROR", LogLevel::ERROR}});
    registry.Enum<LogMgr::LOG_TYPE>("LogMgr.LOG_TYPE", {{"DEGUG_LOG", LogMgr::DEGUG_LOG},
                                                        {"WARNING_LOG", LogMgr::WARNING_LOG},
                                                        {"ERROR_LOG", LogMgr::ERROR_LOG}});
    registry.Add<LogMgr>();
    registry.Add<VRN_GameTimeMgr>();
    registry.Add<VRN_TimeScaleTool>();
    registry.Add<VRN_MainHandler>();
    registry.Add<VRN_FrameHelper>();
    registry.Add<VRN_GameActionMgr>();
    registry.Add<VRN_GameInitEntry>();
    registry.Add<Delay>();
    registry.Add<VRN_AutoRemove>();
    registry.Add<VRN_RotateThis>();
    registry.Add<FpsCaculate>();
    registry.Add<VRN_IntKeeper>();
    registry.Add<SceneObjectList>();
    registry.Add<Test>();
    registry.Add<TargetPlayerSpawnPoint>();
    registry.Add<PPAssemblyLocator>();
    registry.Add<player>();
    RegisterCoreHub(registry);
    RegisterCoreTools(registry);
}
