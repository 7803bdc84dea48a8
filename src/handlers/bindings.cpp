#include "engine/class.h"
#include "handlers/net_logic_game.h"
#include "handlers/other_player_data.h"
#include "handlers/player_data.h"
#include "handlers/role_data.h"
#include "handlers/role_mgr.h"

void RegisterHandlers(engine::Registry& registry) {
    registry.Add<NetLogicGame>();
    registry.Add<PlayerData>();
    registry.Add<OtherPlayerData>();
    registry.Add<RoleMgr>();
    auto roleData = registry.Begin<RoleData>("RoleData");
    MEMBERS(roleData, StaticProperty, Instance);
    MEMBERS(roleData, Field, serverID, faction);
    MEMBERS(roleData, Method, RegisterNetMsg);
}
