/*
 * Lets the player gather objects in a map and shows which ones a main quest asks for. Init reads
 * the object's row; TriggerCreate then subscribes to quest and guild events, which update the
 * highlight and the owner's banner. Approach and Gather put the object into a state request as
 * EntityObj, and StopGathering compares that same field to tell whether the player is busy with
 * this object. Collect records whether the player has used up the object, which CanCollect and
 * ShowHighlight then respect.
 */
#include "world/things/collection_object.h"

#include <algorithm>

#include "activities/quests/task_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/states/actor_state.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/skill_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "engine/services/text.h"
#include "features/social/guild_data.h"
#include "handlers/net_logic_game.h"
#include "messages/quests.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "script/config/config_data_mgr.h"

namespace {

constexpr int kGatheringQuest = 4;

// The result is an empty table when there is no current main quest, so callers test it.
LuaTable MainQuest() {
    return ConfigDataMgr::Instance()->Task().GetMainConfig(TaskMgr::Instance()->GetCurTaskMainID());
}

// Returns the row of the object that a quest asks for.
LuaTable GoalOf(const LuaTable& quest) {
    return ConfigDataMgr::Instance()->Map().GetCollectionConfig(
        TaskMgr::GoalOf(quest.GetOr<std::string>("questGoals")));
}

bool ReservesQuestPlants() {
    const int type =
        ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId).GetOr<int>("type");
    return map_types::ReservesQuestPlants(type);
}

}  // namespace

void VRN_CCollectionObject::Init(int resID, int configID, std::int64_t server, const std::string& strEnterAction,
                                 bool isNpc, bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, server, strEnterAction, isNpc, isSimple);
    if (const LuaTable row = ConfigDataMgr::Instance()->Map().GetCollectionConfig(configID)) {
        m_Name = row.GetOr<std::string>("name");
        // Without a row the model id isn't set here. IsWanted and SelectTarget both depend on it.
        m_nModelId = row.GetOr<int>("modelId");
    }
    CommonTools::SetLayer(object(), engine::LayerOf("collect"));
    CommonTools::SetTag(object(), "collect");
}

bool VRN_CCollectionObject::CheckBelong() const {
    // False needs all three: a guild owns it, the owner id isn't zero, and that id is the player's
    // guild. An object of guild 7 gives false for members of guild 7 and true for everyone else.
    return m_OwnType != Belong_Guild || !m_OwnID || m_OwnID != GuildData::Instance()->GuildID();
}

void VRN_CCollectionObject::Change() {
    // The old banner goes first, so that repeated guild events don't pile up banners, and an
    // object that lost its owner ends up with none.
    if (effectObj) engine::Destroy(effectObj.Get());
    effectObj = nullptr;
    if (m_OwnType == Belong_None) return;
    effectObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(CheckBelong() ? "Effect/scence/Banner_vfx_B"
                                                                              : "Effect/scence/Banner_vfx_G");
    if (effectObj) engine::Attach(effectObj->node(), node());
}

bool VRN_CCollectionObject::CanCollect() const {
    const LuaTable quest = MainQuest();
    if (!quest) return true;
    if (m_bCollect) return false;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetCollectionConfig(m_ConfigID);
    if (!row) return false;
    // The quest restriction covers just rows with taskType 1, on maps that reserve quest plants.
    // Other objects that have a row can be gathered whatever the quest asks for.
    if (row.GetOr<int>("taskType") != 1 || !ReservesQuestPlants()) return true;
    return IsWanted();
}

// Returns true when a main quest asks for the object: the current quest, or another one that the player has
// accepted.
bool VRN_CCollectionObject::IsWanted() const {
    const auto asks = [this](const LuaTable& quest) {
        const LuaTable goal = quest.GetOr<int>("kind") == kGatheringQuest ? GoalOf(quest) : LuaTable();
        // Compares models, not configuration ids, so different rows that share a model all satisfy
        // the quest. A quest of another kind yields an empty goal and so false.
        return goal && goal.GetOr<int>("modelId") == m_nModelId;
    };
    const auto isAccepted = [&](const auto& quest) {
        return quest.second->state == 1 && asks(ConfigDataMgr::Instance()->Task().GetMainConfig(quest.first));
    };
    return asks(MainQuest()) || std::ranges::any_of(TaskMgr::Instance()->questList, isAccepted);
}

void VRN_CCollectionObject::TriggerCreate() {
    // Objects placed by scripts have no server id; they neither follow the events nor announce
    // themselves.
    if (!serverID) return;
    for (const GameEvent ge : {GE_CC_CROWN_MAINTASKMSG, GE_CC_TaskUpdate})
        events_.On(ge, this, &VRN_CCollectionObject::ShowHighlight);
    for (const GameEvent ge : {GE_GUILD_INFO, GE_GUILD_QUIT, GE_GUILD_DISMISS, GE_GUILD_KICK_MEMBER})
        events_.On(ge, this, &VRN_CCollectionObject::Change);
    ShowHighlight();
    Tell(true);
}

// Highlights the object while a main quest asks for it.
void VRN_CCollectionObject::ShowHighlight() {
    if (m_bCollect) return;
    const LuaTable quest = MainQuest();
    // A current quest of another kind still gets through, because IsWanted also looks at the other
    // accepted quests. If a gathering quest names no known object, the effect is left as it is.
    if (quest && ReservesQuestPlants() && (quest.GetOr<int>("kind") != kGatheringQuest || GoalOf(quest)))
        CommonTools::SetTagActive(object(), "effect", IsWanted());
}

void VRN_CCollectionObject::Tell(bool appears) {
    Fire(appears ? GE_COLLECT_INFO_CREATE : GE_COLLECT_INFO_DESTORY,
         [&](EventParameter& p) { p.objParameter = engine::Value(this); });
}

void VRN_CCollectionObject::OnActivate() {
    // If the server id isn't set yet, nothing is announced here, and TriggerCreate does so later.
    if (serverID) Tell(true);
}
void VRN_CCollectionObject::OnDeactivate() {
    Tell(false);
    // Otherwise the player would go on gathering an object that has disappeared.
    StopGathering();
}

void VRN_CCollectionObject::SelectTarget() {
    // The ring is fetched from the skill manager and moved to this object, so it leaves whatever
    // it was attached to before.
    engine::SceneObject* ring = CoreEntry::gSkillMgr()->GetSelectTag(false);
    if (!ring) return;
    const LuaTable model = ConfigDataMgr::Instance()->Common().GetModelConfig(m_nModelId);
    const float scale = model ? model.GetOr<float>("scaleSelect") : 1;
    ring->SetActive(true);
    engine::Attach(ring->node(), node());
    ring->node()->SetLocalPosition({0, 0.1f, 0});
    ring->node()->SetLocalScale({scale, scale, scale});
}

bool VRN_CCollectionObject::Approach() {
    CPlayerObject* player = MainPlayer();
    const StateRequest request = NewState(AS_RUN_TO_COLLECT);
    request->EntityObj = this;
    return player && player->RequestChangeState(request);
}

bool VRN_CCollectionObject::Gather() {
    CPlayerObject* player = MainPlayer();
    if (!player || player->curActorState() == AS_COLLECT) return false;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetCollectionConfig(m_ConfigID);
    // Without a row the gathering takes 2000 milliseconds, which gives a collectTime of 2 seconds.
    const int milliseconds = row ? row.GetOr<int>("cast_time") : 2000;
    player->collectTime = float(milliseconds) / 1000;
    const StateRequest request = NewState(AS_COLLECT);
    request->EntityObj = this;
    // The server request, the progress bar and the ring come after this check, so a refused change
    // of state leaves no trace of them.
    if (!player->RequestChangeState(request)) return false;
    if (serverID > 0) NetLogicGame::Instance()->SendReqStaticTrigger(serverID);
    UITips::ShowSliderProgress(row.GetOr<std::string>("tips"), milliseconds, {});
    SelectTarget();
    return true;
}

void VRN_CCollectionObject::StopGathering() {
    // The actor manager may be gone already when objects are deactivated, so it is tested before
    // the player is looked up.
    CPlayerObject* player = CoreEntry::gActorMgr() ? MainPlayer() : nullptr;
    const IActorState* state = player ? player->mActorState() : nullptr;
    // Acts only while the player gathers this very object. Once the player stands, a second call
    // does nothing.
    if (state && state->m_state == AS_COLLECT && state->CurParam->EntityObj == this) player->ChangeState(AS_STAND);
}

void VRN_CCollectionObject::Collect() {
    // Stays false while the limit allows more, so the object can be gathered again. Once true,
    // ShowHighlight returns early and the effect stays off.
    m_bCollect = !CommonTools::CanCollectByNumLimit(serverID);
    if (m_bCollect) CommonTools::SetTagActive(object(), "effect", false);
}
