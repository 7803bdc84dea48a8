// An actor's life: initialisation, frame, events, removal.
#include "actor/actor_object.h"

#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/monster_object.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "actor/states/states_behit.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/air_motion.h"
#include "combat/buff.h"
#include "combat/buff_mgr.h"
#include "combat/cells/move_cells.h"
#include "combat/curve_motion.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/physics/nav_agent.h"
#include "engine/physics/physics.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "engine/show/renderer.h"
#include "hud/bars/npc_head_mgr.h"
#include "navigation/movers/server_player_move.h"
#include "script/config/config_data_mgr.h"
#include "world/preload_pool.h"

namespace {

engine::AudioSource* AddSource(engine::SceneObject& object) {
    auto* source = object.Add<engine::AudioSource>();
    // The source stays silent until a sound is requested through it.
    source->playOnWake = false;
    source->minDistance = CActorObject::AUDIO_MIN_SOUND;
    source->maxDistance = CActorObject::AUDIO_MAX_SOUND;
    return source;
}

// Counts down. Returns true only in the frame in which it reaches 0.
bool CountDown(float& seconds) {
    // 0 or less means that no countdown runs, so a finished one doesn't report again. With 0.02
    // left and frames of 0.016 seconds, the first call leaves 0.004 and returns false, the second
    // passes 0, stores 0 and returns true, and the third returns false.
    if (seconds <= 0) return false;
    seconds -= float(engine::Clock::Delta());
    if (seconds > 0) return false;
    seconds = 0;
    return true;
}

constexpr GameEvent kMoveEnds[] = {GE_ACTOR_MOVE_STOP, GE_ACTOR_MOVE_END, GE_PLAYER_MOVE_STOP, GE_PLAYER_MOVE_END};

}  // namespace

void CActorObject::OnWake() {
    // The list is taken before any source is added, so it holds only those that the object came
    // with. An object with one source and no usable "E_top" gets one more; an object with none
    // gets two.
    const auto sources = object()->GetAll<engine::AudioSource>();
    m_audioSource = sources.empty() ? AddSource(*object()) : sources[0];
    if (engine::Node* top = GetChildTransform("E_top")) m_audioSourceBody = top->Get<engine::AudioSource>();
    // Reached when "E_top" is missing, and also when it exists but carries no source.
    if (!m_audioSourceBody) m_audioSourceBody = sources.size() > 1 ? sources[1] : AddSource(*object());
    m_audioSource->spatialBlend = m_audioSourceBody->spatialBlend = 1;
    m_gravityMotionBase = object()->GetOrAdd<VRN_GravityMotionBase>();
    // Collected once. `RecoverCollider` works from this list, so a collider that is added later
    // isn't switched on by it.
    m_allCollider = object()->AllBelow<engine::Collider>();
    RecoverCollider();

    for (GameEvent ge : kMoveEnds) events_.On(ge, this, &CActorObject::OnMoveEnd);
    for (GameEvent ge : {GE_PLAYER_DEATH, GE_MONSTER_DEATH}) events_.On(ge, this, &CActorObject::OnActorDeath);
    events_.On(GE_CC_GameGraphicSetting, this, &CActorObject::OnChangeGrphicQuality);
}

void CActorObject::OnRemove() {
    if (mHealth) mHealth->OnRemoveHPBar(true);
    if (auto* heads = VRN_NPCHeadMgr::Instance()) heads->OnModelRemoveUpdate(this);
}

void CActorObject::Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
                        bool isNpc, bool isSimple) {
    // Makes a new object instead of resetting the old one, because after `TakeOver` or
    // `SetBaseAttr` the old one may be shared with others.
    m_BaseAttr = std::make_shared<BaseAttr>();

    CEntity::Init(resID, configID, serverID, strEnterAction, isNpc, isSimple);
    m_AnimationMgr = std::make_shared<VRN_AnimationMgr>();
    m_AnimationMgr->Init(this);

    m_ModelConfig = ConfigDataMgr::Instance()->Common().GetModelConfig(resID);
    if (m_ModelConfig) {
        m_strEnterAction = "idle";
        CheckNormalAttackNum();
        // The type comes from the model that was asked for. The row of a replacement model, read
        // below, changes the configuration but not the type. Without a row, the type stays as it
        // was.
        m_ActorType = ActorType(m_ModelConfig.GetOr<int>("type"));
    } else {
        engine::LogError("找不对模型配置 id：" + engine::ToText(resID));
    }
    // A model that replaces a missing one plays its own clips.
    if (const int standIn = CoreEntry::gObjPoolMgr()->StandInID(object()))
        m_ModelConfig = ConfigDataMgr::Instance()->Common().GetModelConfig(standIn);
    m_animationCurveBase = std::make_shared<VRN_AnimationCurveBase>();
    m_animationCurveBase->Init(object());
    // Needs the actor type, so it has to come after the configuration is read. Breakable objects
    // are excluded by type or by tag.
    m_bUseBehitColor = !m_allSkinnedMesh.empty() && m_ActorType != AT_BROKED && object()->tag != "broked";

    // Comes after the animation manager is set up, since `PlayAction` drops each request while
    // there is none.
    RequestChangeState(NewState(AS_STAND));
    Fire(GE_ACTOR_CAN_BEHIT, m_nEntity);
    // Switches on again what may have been switched off since `OnWake`.
    RecoverCollider();
    if (m_gravityMotionBase) m_gravityMotionBase->Init();

    const auto* monster = object()->Get<CMonsterObject>();
    // For an actor that isn't a monster the lookup gives null and the flag becomes false, which
    // also clears a value from an earlier `Init`.
    isUpperAndBasePart = monster && monster->m_IsUpperAndBasePart;
    if (isUpperAndBasePart) {
        upperPart = GetChildTransform("upper");
        basePart = GetChildTransform("base");
    }
    mHealth = std::make_shared<VRN_PlayerHP>(this);
    if (auto* heads = VRN_NPCHeadMgr::Instance()) heads->OnModelEventUpdate(this);
}

void CActorObject::TakeOver(CActorObject& old) {
    node()->SetPosition(VRN_BaseTool::OnGround(old.GetPosition()));  // a hit may have thrown the old one up
    node()->SetRotation(old.node()->rotation());
    // Shared, not copied: both bodies use the same attributes from here on, and those that `Init`
    // made for this one are dropped.
    m_BaseAttr = old.m_BaseAttr;
    m_curHP = old.m_curHP;
    mFaction = old.mFaction;
    mBelongType = old.mBelongType;
    mBelongID = old.mBelongID;
    // Cooldowns move along, so a change of body doesn't make skills ready early.
    m_castSkillCDMap = old.m_castSkillCDMap;
    m_SkillShareCDMap = old.m_SkillShareCDMap;
    SetHidden(HiddenBy::Scripts, old.IsHiddenBy(HiddenBy::Scripts));
    // The second argument keeps the kind of stealth. A local player who was only half transparent
    // stays so, and one who was fully hidden stays hidden.
    if (old.m_bStealthState) OnStealthState(true, old.IsHiddenBy(HiddenBy::Stealth));
    if (old.IsDeath()) IsMainPlayer() ? OnDead(0, nullptr) : LieDead();
    // Runs over a copy, so a change to the old list during the loop does no harm. Each unfinished
    // buff is added anew under its old instance id, with this actor as the target.
    for (const auto& buff : std::vector(old.buffList)) {
        if (buff->bFinished) continue;
        const auto data = std::make_shared<BuffData>();
        data->TargetID = serverID;
        data->buffType = buff->mBuffType;
        data->BufferInstanceID = buff->mBuffId;
        data->Life = buff->BuffLife;
        data->Count = 1;
        CoreEntry::gBuffMgr()->AddBuff(data, this);
    }

    m_skillSummonList = std::exchange(old.m_skillSummonList, {});  // they would die with the old body
    CPlayerObject* player = MainPlayer();
    // The selections in both directions and the state of the old mover are read before
    // `RecycleObj`, because the old body can't be relied on afterwards. The selections are set
    // again once it is gone.
    const bool isSelected = player && player->m_SelectTargetObject == &old;
    const ActorRef target = old.m_SelectTargetObject;
    const auto* before = old.object()->Get<ServerPlayerMove>();
    if (auto* mover = object()->Get<ServerPlayerMove>(); mover && before) mover->Continue(*before);
    old.RecycleObj();
    if (m_move) m_move->DoInit(this);  // the server's moves went to the old body until now
    if (target) SelectTarget(target.Get());
    if (isSelected) player->SelectTarget(this);
    // The head bar dates from `Init`, before the attributes and health were taken over, so it must
    // be refreshed at the end.
    mHealth->Refresh();
}

void CActorObject::OnTick() {
    // Before the check for death: the time limits of the actor's summons run while it is dead, too.
    VRN_SummonCell::OnSummonUpdate(this);
    // Only buffs go on for a dead actor. The countdowns below stand still and continue if it is
    // revived.
    if (IsDeath()) return Buff::OnBuffUpdateAll(this);
    if (m_IActorState) m_IActorState->FrameUpdate();
    if (auto* behit = State<BehitState>()) behit->FrameUpdate();  // a knock-back goes on in other states
    if (m_animationCurveBase) m_animationCurveBase->UpdateFrame();
    RideAfterLoad();
    Buff::OnBuffUpdateAll(this);
    if (mHealth) mHealth->Update(float(engine::Clock::Delta()));

    // When the fight time runs out, a ride that was wished for during the fight is requested once;
    // `std::exchange` clears the wish. A fight whose countdown is already 0 isn't ended here.
    if (m_IsInFight && CountDown(m_OutFightCD)) {
        m_IsInFight = false;
        if (std::exchange(m_RideOnOutFight, false)) ReqRideHorse();
    }
    if (IsWing() && CountDown(m_FlyCD)) {
        // Must be set before `PlayAction`, which reads it. Asking for the run clip again then
        // replaces it by the flying one and starts the wing's clip.
        m_IsInFly = true;
        if (IsPlayingAction(StateParameter::ANI_NAME_RUN)) PlayAction(StateParameter::ANI_NAME_RUN);
    }
    // Unlike the fight above, an attack with no time left ends at once. `CountDown` is reached
    // only while an attack has time left, and it lets the block run in the frame in which that
    // time ends.
    if (!m_IsInAttack || m_AttackCD <= 0 || CountDown(m_AttackCD)) {
        m_IsInAttack = false;
        m_AttackCD = 0;
    }
}

// ---- events

void CActorObject::OnMoveEnd(EventArg event) {
    // The event reaches each registered actor, so those that didn't move ignore it.
    if (!event || event->goParameter != object()) return;
    // An actor that ran up to its target goes on with the skill stored in that state. Any other
    // actor stands.
    if (curActorState() == AS_RUN_TO_ATTACK)
        OnRunToAttack(State<VRN_RunToAttackState>()->m_curSkillID);
    else
        RequestChangeState(NewState(AS_STAND));
}

void CActorObject::OnActorDeath(EventArg event) {
    if (!event) return;
    // The dead actor is known by its entity id. Dropping the reference keeps a finished duel from
    // pointing at it.
    if (m_BuffDuelActor && m_BuffDuelActor->m_nEntity == event->intParameter) m_BuffDuelActor = nullptr;
}

// ---- small helpers

bool CActorObject::RecoverCollider() {
    for (const auto& collider : m_allCollider)
        if (collider) collider->SetEnabled(true);
    // True even when the actor has no collider.
    return true;
}

engine::Node* CActorObject::GetChildTransform(std::string_view name) const {
    // The skeleton has precedence. The whole object is searched only when there is no skeleton or
    // it has no such node.
    engine::Node* found = mSelfBone ? mSelfBone->FindActiveBelow(name) : nullptr;
    return found ? found : node()->FindActiveBelow(name);
}
engine::Node* CActorObject::GetCenterSocket() const {
    return VRN_BaseTool::FindChildTransform(object(), "Bip001");
}
void CActorObject::CheckNormalAttackNum() {
    // 0 is left alone; only a negative number becomes 1.
    if (normaAttackNum < 0) normaAttackNum = 1;
}
float CActorObject::GetBehaviorDeltaTime() const { return float(engine::Clock::Delta()); }
float CActorObject::GetSpeed() { return m_BaseAttr ? m_BaseAttr->Speed() : 4; }
BaseAttr& CActorObject::Attr() const {
    // Most readers here fall back to a default, such as speed 4 or health 0. This one returns a
    // reference and has nothing to refer to, so it throws.
    if (!m_BaseAttr) throw engine::NullReference("the actor isn't initialised");
    return *m_BaseAttr;
}
void CActorObject::SetBaseAttr(BaseAttr& attr) {
    // Takes a share in the ownership if a shared pointer owns the attributes; otherwise `lock()`
    // gives null. The fallback pointer owns nothing and so never deletes them.
    m_BaseAttr = attr.weak_from_this().lock();
    // The local player's attributes are a member of `PlayerData`, not a shared object, and live for the whole run.
    if (!m_BaseAttr) m_BaseAttr = {std::shared_ptr<void>(), &attr};
}
std::int64_t CActorObject::curHp() const { return m_BaseAttr ? m_BaseAttr->CurHP() : 0; }
std::int64_t CActorObject::maxHp() const { return m_BaseAttr ? m_BaseAttr->MaxHP() : 0; }
void CActorObject::SetCurHp(std::int64_t value) {
    // Without attributes the value is dropped, not kept for later.
    if (m_BaseAttr) m_BaseAttr->SetCurHP(value);
}
void CActorObject::SetMaxHp(std::int64_t value) {
    if (m_BaseAttr) m_BaseAttr->SetMaxHP(value);
}
