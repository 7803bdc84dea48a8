#include "actor/kinds/npc_object.h"

#include "actor/player_hp.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "navigation/agents/actor_agent.h"
#include "navigation/movers/player_auto_move.h"
#include "navigation/movers/server_player_move.h"
#include "script/config/config_data_mgr.h"
#include "world/preload_pool.h"

void CNpcObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                      bool isNpc, bool isSimple) {
    InitAutoMove();
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_TeamType = 2;
    m_ActorType = AT_NPC;
    m_move = VRN_IMoveBase::On<ServerPlayerMove>(*object());
    m_move->DoInit(this);

    m_Type = NPC_Type(ConfigDataMgr::Instance()->Actor().GetNPCConfig(configID).GetOr<int>("type"));
    if (m_Type == NT_ACTIVITY) {
        if (auto* circle = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/scene_vfx/fazhen_vfx")) {
            circle->tag = "effect";  // hidden together with the NPC
            circle->node()->SetParent(node());
            circle->node()->SetLocalPosition({0, 0.1f, 0});
            circle->node()->SetLocalRotation({1, 0, 0, 0});
        }
    }
    OnPostInit();
    // No state plays a clip of an NPC. Its own model plays one by itself, but a player's, which replaces a missing
    // model, doesn't.
    if (CoreEntry::gObjPoolMgr()->StandInID(object())) PlayAction(StateParameter::ANI_NAME_STAND);
    CommonTools::SetLayer(object(), engine::LayerOf("npc"));
    CommonTools::SetTag(object(), "npc");
}

void CNpcObject::OnTick() {
    CActorObject::OnTick();
    UpdateSelectTarget();
    // An NPC has no states that would play these clips. Between its own walks, scripts may set them.
    if (const bool walks = VRN_IMoveBase::IsWalking(*object()); std::exchange(m_bWalked, walks) != walks)
        SetNavGate(walks);
}

// ---- the NPC's own target

void CNpcObject::UpdateSelectTarget() {
    constexpr float kForgets = 8;
    const CActorObject* target = m_SelectTargetObject.Get();
    if (target && (target->IsDeath() || glm::distance(GetPosition(), target->GetPosition()) >= kForgets))
        SetTarget(nullptr);
}

CActorObject* CNpcObject::GetSelTarget(int nSkillID) {
    const CActorObject* target = m_SelectTargetObject.Get();
    if (target && GetCurSkillDesc(nSkillID).GetOr<int>("faction_limit") == 2 && target->m_ActorType == m_ActorType)
        m_SelectTargetObject = nullptr;
    return m_SelectTargetObject.Get();
}

void CNpcObject::AutoCancelTarget() {
    CancelCalls<&CNpcObject::AutoCancelTarget>();
    SetTarget(nullptr);
}

// ---- revival

void CNpcObject::ForceToRevive() {
    CActorObject::ForceToRevive();
    GetUp();
}

// ---- walking in cutscenes

void CNpcObject::InitAutoMove() {
    if (m_bAutoMove) {
        m_AutoMove = PlayerAutoMove::Of(*object());
        m_AutoMove->SetAgentEnable(true);
    } else if (m_AutoMove) {
        m_AutoMove->SetAgentEnable(false);
    }
}

void CNpcObject::setAutoMove() {
    VRN_IMoveBase::EndWalk(*object());  // or two movers would move the model
    m_bAutoMove = true;
    InitAutoMove();
    m_AutoMove->SetMoveSpeed(6);
}

void CNpcObject::NavigateTo(engine::Vec3 pos) {
    setAutoMove();
    FaceTo(pos);                   // its agent turns it only slowly
    SetNavGate(m_bWalked = true);  // it stops in the next frame when no path leads there
    m_AutoMove->MovePos(pos);
}

engine::Component* CNpcObject::PlayerAgent() {
    if (!m_actorAI) m_actorAI = object()->Get<ActorAgent>();
    return m_actorAI.Get();
}
