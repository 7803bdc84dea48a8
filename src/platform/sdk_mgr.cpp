#include "platform/sdk_mgr.h"

#include "assets/update_settings.h"
#include "engine/services/log.h"

void SDKMgr::Init(engine::SceneObject*) {
    if (UpSetting::Instance()->GetBoolValue("useThirdPartyLogin")) NOT_BUILT();
}

int SDKMgr::SDKType() const {
    const UpSetting& settings = *UpSetting::Instance();
    return settings.GetBoolValue("useThirdPartyLogin") ? settings.GetIntValue("thirdPartyComponent") : -1;
}
