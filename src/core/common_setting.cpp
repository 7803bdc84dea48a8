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

bool CommonSetting::GetBoolValue(const std::string& key) const {
    auto found = mData.find(key);
    return found != mData.end() && engine::ParseInt(found->second).value_or(0) != 0;
}
int CommonSetting::GetIntValue(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? -1 : engine::ParseInt(found->second).value_or(0);
}
float CommonSetting::GetFloatValue(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? -1 : engine::ParseFloat(found->second).value_or(0);
}
std::string CommonSetting::GetStringValue(const std::string& key) const {
    auto found = mData.find(key);
    return found == mData.end() ? "" : found->second;
}
