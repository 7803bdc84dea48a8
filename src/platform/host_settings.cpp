#include "platform/host_settings.h"

#include <stdexcept>

#include "core/setting_file.h"
#include "engine/services/base64.h"
#include "engine/services/device.h"
#include "engine/services/files.h"
#include "engine/services/host_bridge.h"
#include "engine/services/json.h"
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

class SettingsHost : public engine::RecordingHost {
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
        // The simulated photo screen always returns the same portrait.
        On("startActivity", [](const HostValues&) {
            const auto file = engine::Paths().persistentData / "portrait.png";
            if (engine::WriteFileAtomically(file, engine::FromBase64(kPortrait)))
                engine::SendFromHost("ThirdPartyObj", "Message", file.string());
            return HostValue();
        });
    }
    HostValue Call(const HostValue& target, std::string_view method, const HostValues& args) override {
        HostValue answer = RecordingHost::Call(target, method, args);
        requests.clear();  // `RecordingHost` keeps all requests for tests, but the client may run for days
        return answer;
    }

private:
    void On(const char* method, engine::RecordingHost::Answer answer) { answers[method] = std::move(answer); }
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

// "0 200 60 520": left, top, right and bottom, in pixels. No notch without four numbers.
engine::Notch ReadNotch(const std::string& text) {
    std::vector<int> edges;
    for (const std::string& edge : engine::Split(text, ' '))
        if (const auto number = engine::ParseInt(edge)) edges.push_back(*number);
    return edges.size() == 4 ? engine::Notch{edges[0], edges[1], edges[2], edges[3]} : engine::Notch();
}

}  // namespace

void UseHostSettings(const std::filesystem::path& file) {
    const auto text = engine::ReadFile(file);
    if (!text) throw std::runtime_error(engine::Format("can't read the host settings {0}", file.string()));
    SettingTable settings = ParseSettings(*text);
    engine::Device().notch = ReadNotch(settings["Notch"]);
    engine::SetHost(std::make_unique<SettingsHost>(std::move(settings)));
}
