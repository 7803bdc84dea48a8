#include "platform/host_settings.h"

#include <stdexcept>

#include "core/setting_file.h"
#include "engine/services/files.h"
#include "engine/services/host_bridge.h"
#include "engine/services/text.h"

namespace {

class SettingsHost : public engine::RecordingHost {
public:
    explicit SettingsHost(SettingTable settings) {
        answers["GetMetaData"] = [settings = std::move(settings)](const engine::HostValues& args) {
            const auto found = settings.find(args.size() < 2 ? "" : engine::HostAs<std::string>(args[1]));
            return engine::HostValue(found == settings.end() ? "" : found->second);
        };
    }
    engine::HostValue Call(const engine::HostValue& target, std::string_view method,
                           const engine::HostValues& args) override {
        engine::HostValue answer = RecordingHost::Call(target, method, args);
        requests.clear();  // nobody reads them, and the client may run for days
        return answer;
    }
};

}  // namespace

void UseHostSettings(const std::filesystem::path& file) {
    const auto text = engine::ReadFile(file);
    if (!text) throw std::runtime_error(engine::Format("can't read the host settings {0}", file.string()));
    engine::SetHost(std::make_unique<SettingsHost>(ParseSettings(*text)));
}
