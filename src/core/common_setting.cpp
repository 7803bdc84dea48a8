#include "core/common_setting.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/missing_content.h"
#include "core/text_asset.h"
#include "engine/services/text.h"

static constexpr const char* kPath = "Data/CommonSetting";

CommonSetting* CommonSetting::Instance() { return LoadedSettings<CommonSetting>(); }

void CommonSetting::ReLoadClientSettingData() {
    if (auto text = LoadText(kPath))
        mData = ReadSettings(kPath, *text);
    else
        TellMissing(engine::Format("no file {0}", kPath));
    if (bInit) Fire(GE_MSG_CLIENTSETTINGS_CHANGE, EventParameter::Get());
}

template <class T>
static T Number(const SettingTable& settings, const std::string& key,
                std::optional<T> (*parse)(std::string_view)) {
    const auto found = settings.find(key);
    if (found == settings.end()) return -1;
    const auto number = parse(found->second);
    if (!number) TellBroken(engine::Format("the setting {0} isn't a number: {1}", key, found->second));
    return number.value_or(0);
}

bool CommonSetting::GetBoolValue(const std::string& key) const {
    return mData.contains(key) && GetIntValue(key) != 0;
}
int CommonSetting::GetIntValue(const std::string& key) const { return Number(mData, key, &engine::ParseInt); }
float CommonSetting::GetFloatValue(const std::string& key) const {
    return Number(mData, key, &engine::ParseFloat);
}
std::string CommonSetting::GetStringValue(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? "" : found->second;
}
