// Names mistakes of a game server after which the player stands on the map and nothing else happens.
#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/missing_content.h"
#include "engine/services/text.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "script/config/config_data_mgr.h"
#include "start/console_player.h"

void ConsolePlayer::CheckServer() {
    const PlayerData& player = *PlayerData::Instance();
    const MapMgr& map = *MapMgr::Instance();
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    if (map.IsLoading || !actors.MainPlayer) return;
    if (player.BaseAttr.Speed() == 0)
        TellBroken(engine::Format(
            "The player can't walk, because the speed is 0. The server must send it as attribute 35 of "
            "MsgData_sRoleAttrInfoNotify, with the RoleID of MsgData_sMeInfo, which is {0}",
            player.RoleID));
    const int camp = player.BaseAttr.Faction;
    if (!actors.GetAllMonsterActors().empty() && !ConfigDataMgr::Instance()->Common().GetCampConfig(camp))
        TellBroken(engine::Format(
            "The player has no enemies, because t_camp has no row {0}. The server sends this number "
            "as ZhenYing of MsgData_sMeInfo",
            camp));
    const engine::Vec2 place = map.PlayerInitPos;
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    if (grid && !grid->GetNodesNearPoint(place.x, place.y))
        TellBroken(engine::Format(
            "The player is outside the map, at {0}, {1}. MsgData_sEnterScene must have this position in metres",
            place.x, place.y));
}
