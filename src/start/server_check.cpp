// Names mistakes of a game server after which the player stands on the map and nothing else happens.
#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/missing_content.h"
#include "engine/services/text.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "script/config/config_data_mgr.h"
#include "start/console_player.h"
#include "world/actor_msg_mgr.h"

namespace {

void TellNoEnemies(int camp, const char* field) {
    TellBroken(engine::Format(
        "The player has no enemies, because t_camp has no row {0}. The server sends this number as {1}", camp,
        field));
}

void CheckMonsters(VRN_Grid* grid) {
    auto& tables = *ConfigDataMgr::Instance();
    const int own = PlayerData::Instance()->BaseAttr.Faction;
    int camp = -1;
    bool hasCamp = false, inCorner = grid;
    for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
        if (!monster) continue;
        // Null for creatures that this client has summoned.
        const auto sent = std::dynamic_pointer_cast<MsgData_sSceneObjectEnterMonster>(
            CoreEntry::gSceneObjMgr()->GetEntityData(monster->serverID));
        // Creatures without skills don't count: they may be neutral.
        if (!sent || !tables.Actor().GetMonsterConfig(sent->ConfigID).GetOr<int>("default_skill_id")) continue;
        camp = sent->Faction;
        // The player's row may name a camp that has no row of its own.
        hasCamp = hasCamp || tables.Common().GetCampConfig(camp) || tables.Common().GetCampRelation(own, camp);
        // Only a position that was sent in metres is still on the map when it is read as metres.
        inCorner = inCorner && (sent->PosX || sent->PosY) &&
                   grid->GetNodesNearPoint(float(sent->PosX), float(sent->PosY));
    }
    if (camp < 0) return;
    if (!hasCamp) TellNoEnemies(camp, "Faction of MsgData_sSceneObjectEnterMonster");
    if (inCorner)
        TellBroken(
            "All monsters stand in the corner of the map. The server must send PosX and PosY of scene objects in "
            "thousandths of a metre");
}

}  // namespace

void ConsolePlayer::CheckServer() {
    const PlayerData& player = *PlayerData::Instance();
    const MapMgr& map = *MapMgr::Instance();
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    if (map.IsComing() || !actors.MainPlayer) return;
    if (player.BaseAttr.Speed() == 0)
        TellBroken(engine::Format(
            "The player can't walk, because the speed is 0. The server must send it as attribute 35 of "
            "MsgData_sRoleAttrInfoNotify, with the RoleID of MsgData_sMeInfo, which is {0}",
            player.RoleID));
    const int camp = player.BaseAttr.Faction;
    if (!actors.GetAllMonsterActors().empty() && !ConfigDataMgr::Instance()->Common().GetCampConfig(camp))
        TellNoEnemies(camp, "ZhenYing of MsgData_sMeInfo");
    const engine::Vec2 place = map.PlayerInitPos;
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    if (grid && !grid->GetNodesNearPoint(place.x, place.y))
        TellBroken(engine::Format(
            "The player is outside the map, at {0}, {1}. MsgData_sEnterScene must have this position in metres",
            place.x, place.y));
    CheckMonsters(grid);
}
