#include "world/things/portal_object.h"

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/ui_tips.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "world/entity_mgr.h"
#include "world/preload_pool.h"

namespace {

std::string Doc(int id) { return LocalizeDocument::GetDoc(id); }

}  // namespace

void VRN_CPortalObject::Init(int resID, int configID, std::int64_t server, const std::string& strEnterAction,
                             bool isNpc, bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, server, strEnterAction, isNpc, isSimple);
    m_PortalCfg = ConfigDataMgr::Instance()->Map().GetPortalConfig(configID);
    if (m_PortalCfg) {
        m_Type = Portal_Type(m_PortalCfg.GetOr<int>("type"));
        m_Radius = m_PortalCfg.GetOr<float>("trigger_dist");
        // After a lost connection all portals appear again. The request to use this one may have been lost.
        m_IgnoreEnter = isInRange() && !PlayerData::Instance()->AwaitsPortal();
        if (const auto portal = VRN_CrossScenePathFinder::Instance()->NextPortal()) Expect(*portal);
        m_EffectObj = CoreEntry::gGameObjPoolMgr()->Instantiate(m_PortalCfg.GetOr<std::string>("pfx"));
        if (m_EffectObj) {
            engine::Attach(m_EffectObj->node(), node());
            m_EffectObj->node()->SetLocalPosition({0, float(m_PortalCfg.GetOr<int>("effect_high")), 0});
        }
    }
    CommonTools::SetLayer(object(), engine::LayerOf("portal"));
}

bool VRN_CPortalObject::isInRange() const {
    CPlayerObject* player = MainPlayer();
    return player && IsInRange(*player, player->GetPosition());
}

bool VRN_CPortalObject::IsInRange(CPlayerObject& player, engine::Vec3 place) const {
    return glm::distance(place, GetPosition()) - player.GetColliderRadius() - 0.2f <= m_Radius;
}

bool VRN_CPortalObject::IsGoal(engine::Vec3 goal) const {
    CPlayerObject* player = MainPlayer();
    return player && IsInRange(*player, {goal.x, GetPosition().y, goal.z});
}

bool VRN_CPortalObject::IsPassed() const {
    const auto goals = VRN_CrossScenePathFinder::Instance()->Goals();
    if (goals.empty()) return CoreEntry::gAutoAIMgr()->AutoFight();  // on the way to an enemy
    return !std::ranges::all_of(goals, [&](engine::Vec3 goal) { return IsGoal(goal); });
}

void VRN_CPortalObject::Expect(engine::Vec3 goal) {
    if (!IsGoal(goal)) return;
    m_IgnoreEnter = false;
    m_CheckGap = 0;  // at once, before a monster can draw a player who waits here into a fight
}

void VRN_CPortalObject::OnArrival(engine::Vec3 from) {
    CPlayerObject* player = MainPlayer();
    for (const auto& entity : CoreEntry::gEntityMgr()->GetAllPortals()) {
        auto* portal = dynamic_cast<VRN_CPortalObject*>(entity.Get());
        // A player who has walked in may have been corrected by a few centimetres.
        if (portal && portal->isInRange() && !portal->IsInRange(*player, from)) portal->m_IgnoreEnter = true;
    }
}

void VRN_CPortalObject::OnTick() {
    m_CheckGap -= float(engine::Clock::Delta());
    // A cutscene may lead the player past the portal, or interrupt a walk that passes it.
    const bool isLed = PlotAniMgr::Instance()->LeadsPlayer();
    if (m_CheckGap > 0 && !isLed) return;
    m_CheckGap = isLed ? 0 : kCheckEvery;  // it takes a player who is still inside at the end at once
    // A player who was inside before the cutscene, such as on arrival, may be led out and back in.
    if (!isLed) EndVisit();
    if (m_IgnoreEnter || !isInRange()) return;
    m_IgnoreEnter = IsPassed();
    if (!m_IgnoreEnter && !isLed) OnEnter();
}

void VRN_CPortalObject::EndVisit() {
    if (!m_IgnoreEnter || isInRange()) return;
    m_IgnoreEnter = false;
    PlayerData::Instance()->SetIsInPortal(false);
}

void VRN_CPortalObject::OnEnter() {
    m_IgnoreEnter = true;
    const BaseAttr& player = PlayerData::Instance()->BaseAttr;
    const int level = m_PortalCfg.GetOr<int>("limitLv"), realm = m_PortalCfg.GetOr<int>("dianfengLv");
    if (player.Level() < level) return UITips::ShowTips(LocalizeDocument::GetDocOf(1304, engine::ToText(level)));
    if (player.JingJieLevel() < realm)
        return UITips::ShowTips(LocalizeDocument::GetDocOf(1305, engine::ToText(realm)));

    const int activity = m_PortalCfg.GetOr<int>("targetActivity");
    if (m_Type == PT_ACTIVITY) return BaseAttr::SendActivityEnter(activity, 0);
    if (m_Type == PT_DIALOG) {
        const LuaTable row = ConfigDataMgr::Instance()->Common().GetActivityConfig(activity);
        if (!row) return;
        UITips::ShowTipsDialog(Doc(1), LocalizeDocument::GetDocOf(1109, row.GetOr<std::string>("name")), Doc(2),
                               [activity] { BaseAttr::SendActivityEnter(activity, 0); }, Doc(3), {});
        return;
    }
    PlayerData::Instance()->SetIsInPortal(true);
    CoreEntry::gActorMgr()->MainPlayer->StopMove(true);
    NetLogicGame::Instance()->SendReqStaticTrigger(serverID);
}

void VRN_CPortalObject::RecycleObj() {
    EndVisit();
    const int pool = m_IsFromModelPool ? m_resID : VRN_PreloadPoolManager::PortalPoolId;
    CoreEntry::gObjPoolMgr()->VRN_RecycleObject(pool, object(), m_IsSimple);
}
