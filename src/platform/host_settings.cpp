#include "platform/host_settings.h"

#include <algorithm>
#include <stdexcept>

#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/setting_file.h"
#include "engine/objects/post.h"
#include "engine/services/base64.h"
#include "engine/services/device.h"
#include "engine/services/files.h"
#include "engine/services/host_bridge.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"
#include "engine/services/text.h"

using engine::HostAs;
using engine::HostValue;
using engine::HostValues;
using engine::Json;

namespace {

// A PNG picture of a face, 8 by 8 pixels.
constexpr std::string_view kPortrait =
    "iVBORw0KGgoAAAANSUhEUgAAAAgAAAAIAQMAAAD+wSzIAAAABlBMVEX/5ng8KBQiSs4sAAAAFUlEQVR42mOwYXBiWMrQCMQzgSwb"
    "ABsQA2HCc3KMAAAAAElFTkSuQmCC";

class SettingsHost : public engine::AnsweringHost {
public:
    explicit SettingsHost(SettingTable settings) : settings_(std::move(settings)) {
        On("GetMetaData", [this](const HostValues& args) { return HostValue(Setting(TextAt(args, 1))); });
        // The simulated channel accepts every login and every payment.
        On("doInit", [this](const HostValues& args) {
            channel_ = TextAt(args, 0);
            return Answer("InitCallback");
        });
        On("doLogin", [this](const HostValues&) {
            return Answer("LoginCallback", {{"uid", Setting("ChannelUser")},
                                            {"token", Setting("ChannelToken")},
                                            {"deviceId", "sample"},
                                            {"packageName", "sample"},
                                            {"uuid", "sample"},
                                            {"isShowCF", "0"}});
        });
        On("doLogout", [this](const HostValues&) { return Answer("LogoutCallback"); });
        On("doPay", [this](const HostValues&) { return Answer("PayCallback"); });
        // This channel leaves the question to the game.
        On("doExit", [](const HostValues&) {
            engine::Post([] { Fire(GE_THIRDPARTY_EXIT, EventParameter::Get(0)); });
            return HostValue();
        });
        // The simulated photo screen always returns the same portrait.
        On("startActivity", [](const HostValues&) {
            const auto file = engine::Paths().persistentData / "portrait.png";
            if (engine::WriteFileAtomically(file, engine::FromBase64(kPortrait)))
                engine::SendFromHost("ThirdPartyObj", "Message", file.string());
            return HostValue();
        });
    }

private:
    void On(const char* method, engine::AnsweringHost::Answer answer) { answers[method] = std::move(answer); }
    static std::string TextAt(const HostValues& args, std::size_t index) {
        return index < args.size() ? HostAs<std::string>(args[index]) : "";
    }
    std::string Setting(const std::string& key) const {
        const auto found = settings_.find(key);
        return found == settings_.end() ? "" : found->second;
    }
    HostValue Answer(const char* method, Json::Object values = {}) const {
        values.emplace_back("re", 1);
        engine::SendFromHost(channel_, method, Json(std::move(values)).Dump());
        return {};
    }

    const SettingTable settings_;
    std::string channel_;  // the object that gets the channel's answers
};

// Reads a setting with as many numbers as `usual` has. `names` stand for the numbers from 0 on. Reports a misspelt
// value and returns the usual one.
std::vector<int> Numbers(const SettingTable& settings, const char* key, std::vector<int> usual,
                         const std::vector<std::string>& names = {}) {
    const auto setting = settings.find(key);
    if (setting == settings.end()) return usual;
    auto parts = engine::Split(setting->second, ' ');
    std::erase(parts, "");  // two spaces
    std::vector<int> numbers;
    for (const std::string& part : parts) {
        const auto name = std::ranges::find(names, part);
        const auto number = names.empty() ? engine::ParseInt(part) : int(name - names.begin());
        if (number && (names.empty() || name != names.end())) numbers.push_back(*number);
    }
    if (numbers.size() == usual.size() && parts.size() == usual.size()) return numbers;
    std::string possible = names.empty() ? engine::Format("{0} whole number(s)", usual.size()) : "one of:";
    for (const std::string& name : names) possible += " " + name;
    engine::LogWarning(engine::Format("The host settings contain {0} = {1}. The value must be {2}.", key,
                                      setting->second, possible));
    return usual;
}

void DescribeDevice(const SettingTable& settings) {
    engine::DeviceState& device = engine::Device();
    device.platform = engine::Platform(
        Numbers(settings, "Platform", {int(device.platform)}, {"Editor", "Android", "IOS", "Desktop"})[0]);
    device.network =
        engine::NetworkKind(Numbers(settings, "Network", {int(device.network)}, {"None", "WiFi", "Mobile"})[0]);
    device.memoryMegabytes = Numbers(settings, "Memory", {device.memoryMegabytes})[0];
    device.batteryPercent = Numbers(settings, "Battery", {device.batteryPercent})[0];
    const std::vector<int> notch = Numbers(settings, "Notch", {0, 0, 0, 0});
    device.notch = {notch[0], notch[1], notch[2], notch[3]};
}

}  // namespace

void UseHostSettings(const std::filesystem::path& file) {
    const auto text = engine::ReadFile(file);
    if (!text) throw std::runtime_error(engine::Format("can't read the host settings {0}", file.string()));
    SettingTable settings = ParseSettings(*text);
    DescribeDevice(settings);
    engine::SetHost(std::make_unique<SettingsHost>(std::move(settings)));
}
