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

template <class Parse>
auto CommonSetting::Number(const std::string& key, Parse parse) const {
    using T = typename std::invoke_result_t<Parse, std::string_view>::value_type;
    auto found = mData.find(key);
    if (found == mData.end()) return T(-1);
    const auto number = parse(found->second);
    if (!number) TellBroken(engine::Format("the setting {0} is no number: {1}", key, found->second));
    return number.value_or(T(0));
}

bool CommonSetting::GetBoolValue(const std::string& key) const {
    return mData.contains(key) && GetIntValue(key) != 0;
}
int CommonSetting::GetIntValue(const std::string& key) const {
    return Number(key, [](std::string_view text) { return engine::ParseInt(text); });
}
float CommonSetting::GetFloatValue(const std::string& key) const {
    return Number(key, [](std::string_view text) { return engine::ParseFloat(text); });
}
std::string CommonSetting::GetStringValue(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? "" : found->second;
}
