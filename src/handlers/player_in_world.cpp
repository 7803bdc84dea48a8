// The local player among other players: whom the player may attack, and where the player walks.
#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/other_player.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "handlers/ask.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"

// ---- attacking other players

bool PlayerData::IsCanAttack(const VRN_COtherPlayer& player) const {
    using Mode = PKModeType;
    using State = PKStateType;
    if (CurPKMode == Mode::PK_MODE_CAMP && BaseAttr.Faction != 0 && player.mFaction != 0)
        return BaseAttr.Faction != player.mFaction;
    const int state = player.PKStatus();
    if (state == State::PK_STATE_NEW || state == State::PK_STATE_PROTECTED) return false;
    switch (CurPKMode) {
        case Mode::PK_MODE_ALL:
            return true;
        case Mode::PK_MODE_EVIL:
            return state == State::PK_STATE_GRAY || state == State::PK_STATE_RED;
        case Mode::PK_MODE_TEAM:
            return !TeamData().IsInTeam(player.serverID);
        case Mode::PK_MODE_ALLY:
            return !TeamData().IsInTeam(player.serverID) && !GuildData().IsInGuild(player.serverID);
        case Mode::PK_MODE_GUILD:
            return !GuildData().IsInGuild(player.serverID);
        default:
            return false;
    }
}

void PlayerData::SendSetPKRuleRequest(int id) {
    if (id == CurPKMode) return;  // `CurPKMode` changes only with the server's answer
    Ask<MsgData_cSetPKRule>(id, SelfPK);
}

void PlayerData::OnSetPKRule(const MsgData_sSetPKRule& rule) {
    CurPKMode = rule.ID;
    SelfPK = rule.SelfPK;
    CurPKState = rule.State;
    Fire(GE_PLAYER_PK_MODE, [&](EventParameter& p) {
        p.intParameter = rule.ID;
        p.intParameter1 = rule.SelfPK;
        p.intParameter2 = rule.State;
    });
}

// ---- walking

engine::Node* PlayerData::GetPlayer() const {
    const CActorObject* player = CoreEntry::gActorMgr()->GetActorByServerID(RoleID);
    return player ? player->node() : nullptr;
}

bool PlayerData::MoveToPos(engine::Vec3 end, int mapId, int /*near*/) {
    if (!GetPlayer()) return false;
    if (mapId == 0) mapId = MapMgr::Instance()->EnterMapId;
    const auto point = VRN_SceneDataMgr::Instance()->GetNearPoint(mapId, end);
    if (!point) return false;
    PathTarget = *point;
    VRN_CrossScenePathFinder::Instance()->StartPathFinder(mapId, *point, true);
    return true;
}

bool PlayerData::MovoToMap(int mapId) {
    VRN_CrossScenePathFinder::Instance()->StartPathFinder(mapId, {}, false);
    return true;
}

void PlayerData::StopMove() {
    if (CPlayerObject* player = MainPlayer()) player->StopMove(false);
    VRN_CrossScenePathFinder::Instance()->CancelMove();
}
