#include "engine/class.h"
#include "handlers/net_logic_game.h"
#include "handlers/player_data.h"
#include "handlers/role_data.h"
#include "handlers/role_mgr.h"

void RegisterHandlers(engine::Registry& registry) {
    registry.Add<NetLogicGame>();
    auto playerData = registry.Begin<PlayerData>("PlayerData");
    MEMBERS(playerData, StaticProperty, Instance);
    MEMBERS(playerData, Field, RoleID);
    MEMBERS(playerData, Method, GetDressModelID, RegisterNetMsg);
    auto roleData = registry.Begin<RoleData>("RoleData");
    MEMBERS(roleData, StaticProperty, Instance);
    MEMBERS(roleData, Method, RegisterNetMsg);
    // The login's bytes stay out of the scripts' sight.
    auto roleMgr = registry.Begin<RoleMgr>("RoleMgr");
    MEMBERS(roleMgr, StaticProperty, Instance);
    MEMBERS(roleMgr, Field, IsLogin, ServerId);
    MEMBERS(roleMgr, Method, Init, EnterGame);
}
