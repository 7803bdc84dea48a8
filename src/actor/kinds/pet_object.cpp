#include "actor/kinds/pet_object.h"

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "hud/bars/hp_bar_manager.h"
#include "messages/growth.h"
#include "navigation/agents/pet_agent.h"
#include "navigation/movers/auto_move.h"
#include "navigation/movers/server_player_move.h"
#include "navigation/paths/path_walk.h"
#include "script/config/config_data_mgr.h"

void CPetObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                      bool isNpc, bool isSimple) {
    AddStates<RunState, StandState, AttackState>();
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_TeamType = 1;
    m_ActorType = AT_PET;

    auto& heroes = ConfigDataMgr::Instance()->HeroConfig();
    m_PetConfig = heroes.GetHeroConfig(configID);
    const LuaTable quality =
        m_PetConfig ? heroes.GetHeroEffectConfig(m_PetConfig.GetOr<int>("quality_level")) : LuaTable();
    if (quality) m_Effect = CoreEntry::gGameObjPoolMgr()->Instantiate(quality.GetOr<std::string>("effect"));
    if (m_Effect) engine::Attach(m_Effect->node(), node());

    m_move = VRN_IMoveBase::On<ServerPlayerMove>(*object());
    m_move->DoInit(this);
    OnPostInit();
    mHealth->OnCreateHPBar(0);
    if (m_MasterServerID == PlayerData::Instance()->RoleID) HPBarManager::Instance()->OnCreatePetTalk(this);
}

void CPetObject::SetMaster(const CActorObject* master) { m_MasterServerID = master ? master->serverID : 0; }

CActorObject* CPetObject::Master() const {
    return m_MasterServerID ? CoreEntry::gActorMgr()->GetPlayerActorByServerID(m_MasterServerID) : nullptr;
}

// ---- speed: changes are smoothed, and large ones take less time

void CPetObject::InitSpeed(float speed) {
    Attr().SetSpeed(speed);
    m_CurSpeed = speed;
    m_IsLerp = false;
}

void CPetObject::UpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs) {
    CActorObject::UpdateAttr(attrs);
    const float speed = m_BaseAttr->Speed();
    m_IsLerp = speed != m_CurSpeed;
    m_TimeScale = std::abs(speed - m_CurSpeed) * 0.5f;
    m_TimeParam = 0;
}

void CPetObject::OnTick() {
    CActorObject::OnTick();
    // It would give away a master in stealth.
    if (const CActorObject* master = Master())
        SetHidden(HiddenBy::Stealth, m_bStealthState || master->IsHiddenBy(HiddenBy::Stealth));
    if (!m_IsLerp) return;
    if (m_BaseAttr && m_CurSpeed != m_BaseAttr->Speed()) {
        m_TimeParam += float(engine::Clock::Delta());
        m_CurSpeed += (m_BaseAttr->Speed() - m_CurSpeed) * std::clamp(m_TimeParam * m_TimeScale, 0.0f, 1.0f);
    } else {
        m_IsLerp = false;
        m_TimeParam = 0;
    }
}

void CPetObject::UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) {
    m_starlevel = attrs.Level;
    if (mHealth) mHealth->OnPetLevelChange();
}

void CPetObject::TakeOver(CActorObject& old) {
    m_starlevel = dynamic_cast<CPetObject&>(old).m_starlevel;
    CActorObject::TakeOver(old);
    InitSpeed(m_BaseAttr->Speed());
}

// ---- visibility, together with the master

bool CPetObject::StaysSeen() const {
    constexpr int kMayBeHidden = 3;
    return m_PetConfig && m_PetConfig.GetOr<int>("quality_level") > kMayBeHidden;
}

void CPetObject::ShowMeshes(bool shown) {
    CActorObject::ShowMeshes(shown);
    CommonTools::SetActiveEx(m_Effect.Get(), shown);
    if (!mHealth) return;
    shown ? mHealth->OnCreateHPBar(0) : mHealth->OnRemoveHPBar(true);
}

void CPetObject::OnRemove() {
    CActorObject::OnRemove();
    HPBarManager::Instance()->OnDestroyPetTalk(this);
}

// ---- automatic walking

void CPetObject::NavigateTo(engine::Vec3 pos) {
    SetNavGate(true);
    if (m_AutoMove) m_AutoMove->MovePos(pos);
}

void CPetObject::InitPetAgent() {
    if (auto* agent = object()->Get<VRN_PetAgent>()) {
        m_actorAI = agent;
        agent->SetEnabled(false);
    } else {
        m_actorAI = object()->Add<VRN_PetAgent>();
        // The agent needs a mover that finds paths. The mover for server positions doesn't.
        m_move = VRN_IMoveBase::On<VRN_LocalPlayerMove>(*object());
        m_move->DoInit(this);
    }
}

engine::Component* CPetObject::PetAgent() {
    if (!m_actorAI) m_actorAI = object()->Get<VRN_PetAgent>();
    return m_actorAI.Get();
}
