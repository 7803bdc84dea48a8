#include "engine/class.h"
#include "handlers/net_logic_game.h"
#include "handlers/player_data.h"
#include "handlers/role_data.h"
#include "handlers/role_mgr.h"

void RegisterHandlers(engine::Registry& registry) {
    registry.Add<NetLogicGame>();
    registry.Begin<PlayerData>("PlayerData")
        .StaticProperty("Instance", &PlayerData::Instance)
        .Field("RoleID", &PlayerData::RoleID)
        .Method("GetDressModelID", &PlayerData::GetDressModelID)
        .Method("RegisterNetMsg", &PlayerData::RegisterNetMsg);
    registry.Begin<RoleData>("RoleData")
        .StaticProperty("Instance", &RoleData::Instance)
        .Method("RegisterNetMsg", &RoleData::RegisterNetMsg);
    // The login's bytes stay out of the scripts' sight.
    registry.Begin<RoleMgr>("RoleMgr")
        .StaticProperty("Instance", &RoleMgr::Instance)
        .Field("IsLogin", &RoleMgr::IsLogin)
        .Field("ServerId", &RoleMgr::ServerId)
        .Method("Init", &RoleMgr::Init)
        .Method("EnterGame", &RoleMgr::EnterGame);
}
