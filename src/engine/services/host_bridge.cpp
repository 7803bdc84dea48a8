#include "engine/services/host_bridge.h"

#include <thread>

#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/objects/post.h"
#include "engine/objects/value.h"
#include "engine/services/device.h"
#include "engine/services/log.h"

namespace engine {
namespace {

std::unique_ptr<HostBridge>& Current() {
    static auto& host = *new std::unique_ptr<HostBridge>;
    return host;
}

std::string TextOf(const HostValue& value) {
    return std::visit(
        [](const auto& v) -> std::string {
            using T = std::decay_t<decltype(v)>;
            if constexpr (std::is_same_v<T, std::monostate>)
                return "none";
            else if constexpr (std::is_same_v<T, HostHandle>)
                return v ? v->className : "none";
            else if constexpr (std::is_same_v<T, std::shared_ptr<HostListener>>)
                return v ? "listener" : "none";
            else
                return ToText(v);
        },
        value);
}

// Describes the screen's notch in the form of the host's library.
HostHandle NotchInfo() {
    const Notch& notch = Device().notch;
    auto info = std::make_shared<HostObject>("NotchScreenInfo");
    const bool any = notch.left != notch.right || notch.top != notch.bottom;
    info->fields["hasNotch"] = any;
    if (!any) return info;
    auto rect = std::make_shared<HostObject>("Rect");
    rect->fields = {{"left", notch.left}, {"top", notch.top}, {"right", notch.right}, {"bottom", notch.bottom}};
    auto rects = std::make_shared<HostObject>("List");
    rects->items = {rect};
    info->fields["notchRects"] = rects;
    return info;
}

HostValue CallList(const HostObject& list, std::string_view method, const HostValues& args) {
    if (method == "size") return std::int32_t(list.items.size());
    if (method != "get") return {};
    const auto index = args.empty() ? 0 : std::size_t(HostAs<std::int32_t>(args[0]));
    if (index >= list.items.size()) throw std::runtime_error(Format("the list has no entry {0}", index));
    return list.items[index];
}

HostValue RunAtOnce(const HostValues& args) {
    if (auto listener = args.empty() ? nullptr : HostAs<std::shared_ptr<HostListener>>(args[0]))
        listener->OnCall("run", {});
    return {};
}

HostValue TellNotches(const HostValues& args) {
    if (auto listener = args.size() < 2 ? nullptr : HostAs<std::shared_ptr<HostListener>>(args[1]))
        std::thread([&listener, info = NotchInfo()] {
            Guard("onResult", [&] { listener->OnCall("onResult", {info}); });
        }).join();
    return {};
}

}  // namespace

AnsweringHost::AnsweringHost() : activity_(std::make_shared<HostObject>("activity")) {
    auto fixed = [this](const char* method, HostValue value) {
        answers[method] = [value = std::move(value)](const HostValues&) { return value; };
    };
    // The client's start-up waits for `InitCallback`.
    answers["doInit"] = [](const HostValues& args) {
        if (!args.empty()) SendFromHost(HostAs<std::string>(args[0]), "InitCallback", "{\"re\":1}");
        return HostValue();
    };
    answers["GetIPv6"] = [](const HostValues& args) {
        return HostValue((args.empty() ? "" : HostAs<std::string>(args[0])) + "&&ipv4");
    };
    answers["GetAndroidBatteryLevel"] = [](const HostValues&) {
        return HostValue(std::int32_t(Device().batteryPercent));
    };
    fixed("GetBrand", "headless");
    fixed("GetModel", "headless");
    fixed("GetSecureID", "0000000000000000");
    fixed("GetDeveiceId", "000000000000000");
    fixed("GetMac", "02:00:00:00:00:00");
    fixed("GetMetaData", "");
    fixed("NotchScreenManager.getInstance", std::make_shared<HostObject>("NotchScreenManager"));
    answers["runOnUiThread"] = &RunAtOnce;
    answers["getNotchInfo"] = &TellNotches;
}

HostValue AnsweringHost::Call(const HostValue& target, std::string_view method, const HostValues& args) {
    const HostHandle object = HostAs<HostHandle>(target);
    const std::string className = object ? object->className : HostAs<std::string>(target);
    auto found = answers.find(Format("{0}.{1}", className, method));
    if (found == answers.end()) found = answers.find(method);
    if (found != answers.end()) return found->second(args);
    return object ? CallList(*object, method, args) : HostValue();
}

HostValue AnsweringHost::Get(const HostValue& target, std::string_view field) {
    HostHandle object = HostAs<HostHandle>(target);
    if (!object) return {};
    auto found = object->fields.find(field);
    return found == object->fields.end() ? HostValue() : found->second;
}

void AnsweringHost::Set(const HostValue& target, std::string_view field, const HostValue& value) {
    if (HostHandle object = HostAs<HostHandle>(target)) object->fields[std::string(field)] = value;
}

HostHandle AnsweringHost::New(std::string_view className, const HostValues&) {
    return std::make_shared<HostObject>(std::string(className));
}

std::string RecordingHost::Request::Text() const {
    std::string text = name + "(";
    for (std::size_t i = 0; i < args.size(); ++i) text += (i ? ", " : "") + TextOf(args[i]);
    return text + ")";
}

HostValue RecordingHost::Call(const HostValue& target, std::string_view method, const HostValues& args) {
    requests.push_back({Request::kCall, target, std::string(method), args});
    return AnsweringHost::Call(target, method, args);
}

void RecordingHost::Set(const HostValue& target, std::string_view field, const HostValue& value) {
    requests.push_back({Request::kSet, target, std::string(field), {value}});
    AnsweringHost::Set(target, field, value);
}

HostHandle RecordingHost::New(std::string_view className, const HostValues& args) {
    requests.push_back({Request::kNew, std::string(className), std::string(className), args});
    return AnsweringHost::New(className, args);
}

HostBridge& Host() {
    if (!Current()) Current() = std::make_unique<RecordingHost>();
    return *Current();
}

void SetHost(std::unique_ptr<HostBridge> host) { Current() = std::move(host); }

void SendFromHost(std::string objectName, std::string method, std::string text) {
    Post([objectName = std::move(objectName), method = std::move(method), text = std::move(text)] {
        SceneObject* object = Find(objectName);
        if (!object || object->Send(method, {text}) == 0)
            LogWarning(
                Format("the host called {0}, but no component of \"{1}\" has this method", method, objectName));
    });
}

}  // namespace engine
