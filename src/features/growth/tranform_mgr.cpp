#include "features/growth/tranform_mgr.h"

#include "handlers/player_data.h"
#include "script/config/config_data_mgr.h"

bool TranformMgr::IsInMorph(std::int64_t serverID) const {
    return serverID == PlayerData::Instance()->RoleID ? isMorphing : mMorDict.contains(serverID);
}

float TranformMgr::GetMorphWeaponScale(std::int64_t serverID) const {
    const auto change = mMorChangeDict.find(serverID);
    if (change == mMorChangeDict.end() || !IsInMorph(serverID)) return 1;
    return ConfigDataMgr::Instance()->Actor().GetChangeConfig(change->second).GetOr<float>("scale_hb", 1);
}
