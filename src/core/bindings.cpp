#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "core/main_handler.h"
#include "core/small_components.h"
#include "engine/objects/class.h"
#include "messages/record.h"

using engine::Class;

// ---- events

void EventParameter::Describe(Class<EventParameter>& c) {
    using P = EventParameter;
    c.Name("EventParameter").Constructor<>();
    MEMBERS(c, Field, intParameter, intParameter1, intParameter2, longParameter, longParameter1, longParameter2,
            stringParameter, floatParameter, goParameter, goParameter1, msgParameter, objParameter, objParameter1,
            objParameter2, autoRecycle);
    c.Static("Get", static_cast<EventParameterPtr (*)()>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(std::shared_ptr<MsgData>)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(int)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(std::int64_t)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(float)>(&P::Get));
    c.Static("Get", static_cast<EventParameterPtr (*)(std::string_view)>(&P::Get));
    MEMBERS(c, Static, Cache);
    MEMBERS(c, Method, Reset);
}

namespace {

// A script's handle on a listener (`EventMgr.EventNode`). The event bus treats native and script functions alike.
struct ListenerEntry : engine::Shared {
    ListenerEntry(EventMgr::EventFunction fun, bool remove)
        : function(std::move(fun)), removeOnLoadScene(remove) {}
    bool IsEqual(const ListenerEntry& other) const { return function == other.function; }
    void Dispose() { function = nullptr; }
    EventMgr::EventFunction function;
    bool removeOnLoadScene;
};

}  // namespace

void EventMgr::Describe(Class<EventMgr>& c) {
    c.Name("EventMgr").Base<engine::Component>();
    c.Method("AddListener", &EventMgr::AddListener, {false});
    MEMBERS(c, Method, RemoveListener);
    c.Method("TriggerEvent", &EventMgr::TriggerEvent, {engine::Value()});
    c.Method("TriggerEventThread", [](EventMgr&, GameEvent ge, EventParameterPtr parameter) {
        EventMgr::TriggerEventThread(ge, std::move(parameter));
    });
    MEMBERS(c, Method, OnLoadSceneRecycle);
    c.Method("AddListener", [](EventMgr& bus, GameEvent ge, const std::shared_ptr<ListenerEntry>& node) {
        bus.AddListener(ge, node->function, node->removeOnLoadScene);
    });
    c.Method("RemoveListener", [](EventMgr& bus, GameEvent ge, const std::shared_ptr<ListenerEntry>& node) {
        bus.RemoveListener(ge, node->function);
    });
}

// ---- settings

void CommonSetting::Describe(Class<CommonSetting>& c) {
    c.Name("CommonSetting");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, ReLoadClientSettingData, GetBoolValue, GetIntValue, GetFloatValue, GetStringValue);
}

// ---- log

namespace {

// Scripts may pass any number of arguments. Without arguments the text is logged unchanged, including its braces.
using Text = const std::string&;
using engine::Value;
std::string TextOf(const Value& value) {
    if (auto* text = value.If<std::string>()) return *text;
    if (auto* flag = value.If<bool>()) return engine::ToText(*flag);
    if (auto* whole = value.If<std::int64_t>()) return engine::ToText(*whole);
    if (auto* real = value.If<double>()) return engine::ToText(*real);
    return value.IsNone() ? "" : value.TypeName();
}
std::string Fill(Text format, const engine::Rest& args) {
    std::vector<std::string> texts;
    for (const Value& arg : args.values) texts.push_back(TextOf(arg));
    return texts.empty() ? format : engine::FormatList(format, texts.data(), texts.size());
}
template <void (*Write)(std::string_view)>
void WriteFilled(Text format, const engine::Rest& args) {
    Write(Fill(format, args));
}
// Logs an error or a warning. With arguments, it is only logged while debug logging is on.
template <void (*Write)(std::string_view)>
void WriteFilledIfDebug(Text format, const engine::Rest& args) {
    if (args.values.empty() || args.values[0].IsNone() || LogMgr::isDebug()) WriteFilled<Write>(format, args);
}
// Scripts call both `Log(text, trace, kind)` and `Log(format, text, number)`. A placeholder in the first text
// shows that it is a format.
void LogFromScript(Text format, const engine::Rest& args) {
    const std::vector<Value>& values = args.values;
    const std::int64_t* kind =
        values.size() == 2 && values[0].If<std::string>() ? values[1].If<std::int64_t>() : nullptr;
    if (kind && *kind >= 0 && *kind <= std::int64_t(engine::LogKind::Exception) &&
        format.find("{0") == format.npos)
        LogMgr::Log(format, *values[0].If<std::string>(), engine::LogKind(*kind));
    else
        WriteFilled<&LogMgr::Log<>>(format, args);
}

}  // namespace

void LogMgr::Describe(Class<LogMgr>& c) {
    using M = LogMgr;
    c.Name("LogMgr").Base<engine::Component>();
    c.Static("Log", &LogFromScript);
    c.Static("LogWarning", &WriteFilled<&M::LogWarning<>>);
    c.Static("LogError", &WriteFilled<&M::LogError<>>);
    c.Static("LogAI", &WriteFilled<&M::LogAI<>>);
    c.Static("ErrorLog", &WriteFilledIfDebug<&M::ErrorLog<>>);
    c.Static("WarningLog", &WriteFilledIfDebug<&M::WarningLog<>>);
    c.Static("DebugLog", &WriteFilled<&M::DebugLog<>>);
    c.Static("ConsoleLog", [](Text text) { ConsoleLog(text); });
    c.Static("ConsoleError", [](Text text) { ConsoleError(text); });
    c.Static("ConsoleWarning", [](Text text) { ConsoleWarning(text); });
    c.Static("WriteLog", static_cast<void (*)(std::string_view, LOG_TYPE, bool)>(&M::WriteLog), {false});
    using FileLine = void (*)(LogLevel, const std::string&, const std::string&);
    c.Static("Log", static_cast<FileLine>(&M::Log)).Static("WriteLog", static_cast<FileLine>(&M::WriteLog));
    c.Static("SaveStackTrace", [](Text) {});
    MEMBERS(c, Static, LogCallback, ThreadLog, init, LoginInit, SetLogSwitch, StartSaveLog, StopSaveLog,
            GetLosShow);
    MEMBERS(c, StaticProperty, isDebug);
    MEMBERS(c, StaticField, GMSwitch, DebugInfo, ShowAILog);
    c.StaticProperty(
        "EnableLog", [] { return EnableLog.load(); }, [](bool on) { EnableLog = on; });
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
    MEMBERS(c, Static, SetValue, ResetValue);
}

void VRN_MainHandler::Describe(Class<VRN_MainHandler>& c) {
    c.Name("VRN_MainHandler").Base<engine::Component>();
    c.Method("AddAction", [](VRN_MainHandler&, std::function<void()> action) { AddAction(std::move(action)); });
}

void VRN_FrameHelper::Describe(Class<VRN_FrameHelper>& c) {
    c.Name("VRN_FrameHelper").Base<engine::Component>();
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, StaticField, LuaInit);
}

// ---- small components

void Delay::Describe(Class<Delay>& c) {
    c.Name("Delay").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, delayTime);
    MEMBERS(c, Method, DelayFunc);
}
void VRN_AutoRemove::Describe(Class<VRN_AutoRemove>& c) {
    c.Name("VRN_AutoRemove").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, Delay);
}
void VRN_RotateThis::Describe(Class<VRN_RotateThis>& c) {
    c.Name("VRN_RotateThis").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, speed, isRoll);
}
void FpsCaculate::Describe(Class<FpsCaculate>& c) {
    c.Name("FpsCaculate").Base<engine::Component>().Template("interval", &FpsCaculate::interval);
    MEMBERS(c, Field, lastTime, frames, fps);
}
void VRN_IntKeeper::Describe(Class<VRN_IntKeeper>& c) {
    c.Name("VRN_IntKeeper").Constructor<>().Constructor<int>();
    c.Constant("MOD", VRN_IntKeeper::MOD);
    MEMBERS(c, Method, Set, Get, SetTempValue);
    MEMBERS(c, Template, TempValue, RandomValue);
}
void SceneObjectList::Describe(Class<SceneObjectList>& c) {
    c.Name("SceneObjectList").Base<engine::Component>();
    MEMBERS(c, Template, objectList);
    MEMBERS(c, Method, GetObjectList);
}
void Test::Describe(Class<Test>& c) {
    c.Name("Test").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, GetUrlStr);
    MEMBERS(c, Method, DownLoadData);
}
void TargetPlayerSpawnPoint::Describe(Class<TargetPlayerSpawnPoint>& c) {
    c.Name("TargetPlayerSpawnPoint").TemplatesOnly().Base<engine::Component>();
}
void PPAssemblyLocator::Describe(Class<PPAssemblyLocator>& c) {
    c.Name("PPAssemblyLocator").TemplatesOnly().Base<engine::Component>();
}
void player::Describe(Class<player>& c) { c.Name("player").TemplatesOnly().Base<engine::Component>(); }

void RegisterCore(engine::Registry& registry) {
    registry.Enum<GameEvent>("GameEvent", {
#define E(name) {#name, name},
#include "core/game_event.def"
#undef E
                                          });
    registry.Add<EventParameter>();
    registry.Add<EventMgr>();
    registry.Begin<ListenerEntry>("EventMgr.EventNode")
        .Constructor<EventMgr::EventFunction, bool>()
        .Field("function", &ListenerEntry::function)
        .Field("functionLua", &ListenerEntry::function)
        .Field("removeOnLoadScene", &ListenerEntry::removeOnLoadScene)
        .Method("IsEqual", &ListenerEntry::IsEqual)
        .Method("Dispose", &ListenerEntry::Dispose);
    registry.Add<CommonSetting>();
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
}
