/*
 * Tells the script engine which handler classes, and which of their members, scripts may use.
 * RegisterHandlers adds the classes to the registry, and PlayerUtil lists its own members in
 * Describe.
 */
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "engine/objects/class.h"
#include "handlers/net_logic_game.h"
#include "handlers/other_player_data.h"
#include "handlers/player_util.h"
#include "handlers/role_mgr.h"

void PlayerUtil::Describe(engine::Class<PlayerUtil>& c) {
    c.Name("PlayerUtil");
    MEMBERS(c, StaticProperty, CurRoleID);
    MEMBERS(c, Static, GetRoleKey, HasKey, DeleteKey, GetFloat, GetInt, GetBool, GetString, SetFloat, SetInt,
            SetBool, SetString, Save, DeleteAll);
}

void RegisterHandlers(engine::Registry& registry) {
    registry.Add<PlayerUtil>();
    registry.Add<NetLogicGame>();
    registry.Add<PlayerData>();
    registry.Add<OtherPlayerData>();
    registry.Add<RoleMgr>();
    // RoleData is described in place through the description that Begin returns, so a member added
    // here needs no Describe.
    auto roleData = registry.Begin<RoleData>("RoleData");
    MEMBERS(roleData, StaticProperty, Instance);
    MEMBERS(roleData, Field, serverID, faction);
    MEMBERS(roleData, Method, RegisterNetMsg);
}
