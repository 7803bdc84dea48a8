#include "actor/kinds/monster_object.h"

#include "actor/base_attr.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "actor/states/states_behit.h"
#include "actor/states/states_control.h"
#include "actor/states/states_death.h"
#include "actor/states/states_story.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "engine/show/clip_player.h"
#include "messages/scene.h"
#include "navigation/movers/move_animation.h"
#include "navigation/movers/server_player_move.h"
#include "script/config/config_data_mgr.h"

namespace {

// True when a model usually shows players, characters, pets or things. A monster may look like any of them.
bool ShowsOthers(ActorType model) {
    return model == AT_LOCAL_PLAYER || model == AT_NPC || model == AT_PET || model == AT_NONE;
}

}  // namespace

void CMonsterObject::OnWake() {
    CActorObject::OnWake();
    m_capCollider = object()->Get<engine::CapsuleShape>();
    m_boxCollider = object()->Get<engine::BoxCollider>();
    events_.On(GE_PVP_PLAYER_RECOVER, this, &CMonsterObject::OnRecover);
}

void CMonsterObject::OnRecover(EventArg event) {
    if (event->intParameter != m_nEntity || !CActorObject::RequestChangeState(NewState(AS_STAND, 1))) return;
    Recover(true);
    ShowOrdinaryBar();
}

void CMonsterObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                          bool isNpc, bool isSimple) {
    AddStates<RunState, StandState, DeathState, AttackState, BehitState, DizzyState, LimitState, StoneState,
              VRN_SheepState, VRN_FearState>();
    m_ActorType = AT_MONSTER;  // unless the model's row, which is read next, names another kind of monster
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    const bool isDisguised = ShowsOthers(m_ActorType);
    if (isDisguised) m_ActorType = AT_MONSTER;
    m_MonsterConfig = ConfigDataMgr::Instance()->Actor().GetMonsterConfig(configID);
    if (!m_MonsterConfig) return;

    const LuaTable& row = m_MonsterConfig;
    if (row.GetOr<int>("hpCount") >= 1) m_ActorType = AT_BOSS;
    if (isDisguised) CommonTools::SetTag(object(), IsBoss() ? "boss" : "monster");  // or taps wouldn't select it
    m_TeamType = 3;
    m_move = VRN_IMoveBase::On<ServerPlayerMove>(*object());
    m_move->DoInit(this);
    if (IsBoss()) AddStates<StoryStandState, StoryPlayAnimState, StoryPlayAnimLoopState>();
    if (auto* clips = object()->Get<engine::ClipPlayer>()) clips->SetEnabled(true);
    if (m_ActorType == AT_MONSTER) object()->GetOrAdd<MoveAnimation>();

    m_iHitTurn = row.GetOr<int>("hit_turn");
    m_bodyType = row.GetOr<int>("size");
    m_BaseAttr->SetSpeed(row.GetOr<int>("chase_speed"));
    SetSpeed(m_BaseAttr->Speed());
    AddFootEffect(row.GetOr<std::string>("foot_pfx"));
    m_bIsTower = row.GetOr<int>("is_tower") == 1;
    OnPostInit();
    CommonTools::SetLayer(object(), engine::LayerOf("monster"));
}

void CMonsterObject::AddFootEffect(const std::string& path) {
    if (path.empty()) return;
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->Instantiate(path);
    if (!made) return;
    made->tag = "effect";  // hidden together with the monster
    const float scale = std::min(m_capCollider ? m_capCollider->radius * 0.9f : 1.0f, 1.2f);
    engine::Node& effect = *made->node();
    engine::Attach(&effect, node());
    effect.SetLocalPosition({0, 0.1f, 0});
    effect.SetLocalScale({scale, scale, scale});
}

void CMonsterObject::InitAttr(const MsgData_sSceneObjectEnterMonster& es) {
    Attr().InitMonsterAttr(es);
    m_curHP = m_BaseAttr->CurHP();
    if (mHealth) mHealth->OnResetHP();
}

void CMonsterObject::ForceToRevive() {
    CActorObject::ForceToRevive();
    GetUp();
    ShowOrdinaryBar();
}

void CMonsterObject::ShowOrdinaryBar() {
    if (IsBoss() && m_MonsterConfig.GetOr<int>("hpNormal") == 1) mHealth->OnCreateHPBar(1);
}

// ---- collider

engine::Vec3 CMonsterObject::GetBoxColliderSize() { return m_boxCollider ? m_boxCollider->size : engine::Vec3{0}; }

engine::Collider* CMonsterObject::GetCollider() {
    if (m_capCollider) return m_capCollider.Get();
    return m_boxCollider.Get();
}

float CMonsterObject::GetColliderRadius() {
    const float scale = node()->localScale().x;
    if (m_capCollider) return m_capCollider->radius * scale;
    if (m_boxCollider) return std::min(m_boxCollider->size.x, m_boxCollider->size.z) * scale;
    return 0.5f;
}

float CMonsterObject::GetDeathDuration() { return float(m_MonsterConfig.GetOr<int>("lying_time")); }

// ---- VIP monsters, which players have to protect

void CMonsterObject::VipIsUnderAttack() {
    IsUnderAttackAsVip = true;
    RestartCall<&CMonsterObject::AttackTimeOut>(StandTimeWhenBehitAsVip);
}

void CMonsterObject::AttackTimeOut() {
    CancelCalls<&CMonsterObject::AttackTimeOut>();
    IsUnderAttackAsVip = false;
}
