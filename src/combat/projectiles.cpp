/*
 * Fires the projectiles of a skill, flies them and reports their hits. VRN_FireflyCell waits for
 * its time, creates each projectile from a template and passes it a VRN_BulletParam through Init,
 * which must come before OnBegin, as that already reads the parameters. From then on a tick moves
 * the projectile, and both the engine's touches and the late search for colliders that were jumped
 * over lead through OnTouchEnter to Touch. The projectiles of a cast share one list of struck
 * actors. VRN_TanTanLe replaces Touch and picks a new target after each hit.
 */
#include "combat/projectiles.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "actor/numbers.h"
#include "assets/resource_loader.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/show/renderer.h"
#include "world/things/broken_object.h"

using engine::Vec3;

// ---- VRN_Bullet

void VRN_Bullet::Init(const VRN_BulletParam& param) {
    m_param = param;
    m_aim = param.aim;
    m_MaxDistance = std::max(MIN_DISTANCE, param.maxDistance);
    if (VRN_SkillBase* skill = param.m_skillBase.Get()) {
        // The actor hit by the skill takes precedence over param.aim.
        if (param.bTraceTarget && skill->m_hitActor) m_aim = skill->m_hitActor;
        if (param.bAttachToSkill) {
            skill->AttachABullet(this);
            VRN_BaseTool::ResetTransform(node());
        }
    }
    // Must follow the reset of the transform above, or the first search would begin at the place
    // where the projectile was before.
    searchedTo_ = node()->position();
    const bool isArc = param.projectile != 0;
    // With an actor to follow, a projectile without an arc keeps to the ground and one with an arc
    // doesn't. With no actor, it keeps to the ground only if there is no target position either.
    followsGround_ = m_aim ? !isArc : !param.targetpos;
    if (const CActorObject* aim = Aim())
        goal_ = aim->GetPosition();
    else if (isArc)
        goal_ = param.targetpos;
    if (goal_) distanceToTarget = engine::Distance(node()->position(), *goal_);
}

// An inactive actor counts as gone, though the reference to it still holds.
CActorObject* VRN_Bullet::Aim() const {
    CActorObject* aim = m_aim.Get();
    return aim && aim->object()->Active() ? aim : nullptr;
}

// The projectile's own template comes first, then the effect of the skill's action. If neither
// exists, it flies without an effect.
void VRN_Bullet::OnBegin() {
    std::shared_ptr<engine::Template> effect = m_efxTemplate;
    if (!effect)
        if (const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(m_param.skillID)) {
            const std::string path = VRN_SkillMgr::GetEffectPath(m_param.caster.Get(), m_param.skillID, action, 0);
            if (!path.empty()) effect = CoreEntry::gResLoader()->Load(path);
        }
    if (effect) {
        objEfx = engine::Instantiate(effect->Root(), {.parent = node()});
        objEfx->node()->SetLocalPosition(Vec3(0));
        objEfx->node()->SetLocalRotation({1, 0, 0, 0});
    }
    m_StartPos = node()->position();
    Call<&VRN_Bullet::StartRunning>(0.01);
    Call<&VRN_Bullet::AutoEnd>(m_param.flyTime);
}

void VRN_Bullet::OnTick() {
    if (bAutoEnd) return;
    // This is the straight distance from the start, not the length of the path.
    if (engine::Distance(m_StartPos, node()->position()) > m_MaxDistance) return AutoEnd();
    Fly();
}

// By now the skill has moved the projectiles that it carries along.
void VRN_Bullet::OnLateTick() {
    // The place is stored even when the projectile has ended or has no collider, so each search
    // covers just the way since the last late tick. If one of the colliders ends the projectile,
    // OnTouchEnter ignores the rest.
    const Vec3 from = std::exchange(searchedTo_, node()->position());
    if (auto* own = bAutoEnd ? nullptr : Get<engine::Collider>())
        for (const auto& other : engine::Physics::JumpedOver(*own, from)) OnTouchEnter(other.Get());
}

// Raises the nose of the projectile, less and less as it approaches its target.
void VRN_Bullet::NoseUp(float distance) {
    constexpr float projectileAngle = 45;
    // With a `projectile` of 30 and a start 10 units from the goal, the nose is raised by 15
    // degrees when 5 units are left. The share stays at 1 if the target moves farther away than it
    // was at first. Fly turns the projectile to the goal before each call, so the angles don't add
    // up.
    const float share = distanceToTarget > 0 ? std::min(1.0f, distance / distanceToTarget) : 0;
    node()->Rotate({-std::clamp(share * m_param.projectile, -projectileAngle, projectileAngle), 0, 0});
}

// Flies to its goal, then straight on.
void VRN_Bullet::Fly() {
    engine::Node& self = *node();
    const Vec3 from = self.position();
    // At a flySpeed of 2, a frame of 0.05 seconds moves it by 1 unit.
    float step = float(engine::Clock::Delta()) * 10 * m_param.flySpeed;
    CActorObject* followed = Aim();
    // When the followed actor disappears, goal_ keeps its last position, and the projectile still
    // flies there.
    if (followed) goal_ = followed->GetPosition();
    if (goal_) {
        // Taking its own height for the goal keeps a projectile that follows the ground level;
        // GroundRise below then adjusts the height.
        const Vec3 goal{goal_->x, followsGround_ ? from.y : goal_->y, goal_->z};
        const float distance = engine::Distance(from, goal);
        self.LookAt(goal);
        if (distance > step)
            NoseUp(distance);
        else if (followed && CanStrike(*followed))
            step = distance;  // in a long frame it would fly past its target, and turn back
        else
            m_aim = nullptr, goal_ = std::nullopt;
    }
    const Vec3 to = from + self.forward() * step;
    self.SetPosition(followsGround_ ? to + engine::kUp * GroundRise(from, to) : to);
}

CActorObject* VRN_Bullet::ActorOf(const engine::Collider& other) {
    auto* actor = other.node()->Root()->Get<CActorObject>();
    return actor ? actor : other.Get<CActorObject>();
}

void VRN_Bullet::OnTouchEnter(engine::Collider* other) {
    if (bAutoEnd || !other || (IsRunning && other->object()->layer == engine::LayerOf("ground"))) return;
    Touch(*other);
}

void VRN_Bullet::Touch(engine::Collider& other) {
    CActorObject* caster = m_param.caster.Get();
    // Once the caster is gone, the projectile hits nothing more and flies on until its time or
    // distance is used up.
    if (!caster) return;
    CActorObject* target = ActorOf(other);
    if (!target) {
        constexpr int kProps = 13;
        // Props are broken only by projectiles of the local player. Whatever else is no actor is
        // passed without ending the flight.
        if ((other.object()->tag != "broked" && other.object()->layer != kProps) || !caster->IsMainPlayer())
            return;
        if (auto* prop = other.object()->GetAbove<CBrokenObject>()) prop->DoBroked(caster->object(), 0);
    } else {
        if (!CanStrike(*target)) return;
        // The list belongs to the whole cast and must not be null. An entry keeps the other
        // projectiles of the cast from hitting this actor again, unless bAttackMoreThanOnce is
        // set.
        m_param.struck->push_back(target);
        StrikeByClient(m_param.skillID, caster, target);
    }
    if (!m_param.bThroughFlag) AutoEnd();
}

// Dereferences the caster, so CanStrike must test it first.
bool VRN_Bullet::IsFor(CActorObject& target) const {
    constexpr int kEnemy = SkillFactionType::FACTION_ENEMY;
    CActorObject& caster = *m_param.caster.Get();
    if (caster.IsSkillFor(kEnemy, &target)) return true;
    // Whom another player may attack depends on PK modes that this client doesn't know. But the server has
    // accepted the target of that player's cast.
    return !caster.IsMainPlayer() && m_param.target == &target &&
           caster.GetCurSkillDesc(m_param.skillID).GetOr<int>("faction_limit") == kEnemy;
}

bool VRN_Bullet::CanStrike(CActorObject& target) const {
    const std::vector<ActorRef>& struck = *m_param.struck;
    return m_param.caster && IsFor(target) && !target.IsDeath() &&
           (m_param.bAttackMoreThanOnce || std::ranges::find(struck, ActorRef(&target)) == struck.end());
}

void VRN_Bullet::AutoEnd() {
    CancelCalls<&VRN_Bullet::AutoEnd>();
    // The flag is set before SkillEnd is called, so a further call from there returns at once, and
    // the skill is ended and the object destroyed only once.
    if (std::exchange(bAutoEnd, true)) return;
    if (VRN_SkillBase* skill = m_param.m_skillBase.Get();
        skill && m_param.bEndTheSkillWhenDisappear && !skill->IsOver) {
        node()->SetParent(nullptr);  // the skill's object returns to its pool next, without its children
        skill->SkillEnd();
    }
    engine::Destroy(object());
}

void VRN_Bullet::Describe(engine::Class<VRN_Bullet>& c) {
    c.Name("VRN_Bullet").Base<engine::Component>();
    MEMBERS(c, Template, m_efxTemplate);
}

// ---- VRN_TanTanLe

void VRN_TanTanLe::Init(const VRN_BulletParam& param) {
    VRN_Bullet::Init(param);
    hitCount = param.TanTanLeCount;
    // Without a first target there is nothing to bounce from.
    if (!Aim()) AutoEnd();
}

void VRN_TanTanLe::OnActivate() { events_.On(GE_EVENT_KILL, this, &VRN_TanTanLe::OnKill); }
void VRN_TanTanLe::OnDeactivate() { events_.Clear(); }

// Kills of other actors don't matter; the flight to the present target goes on.
void VRN_TanTanLe::OnKill(EventArg event) {
    if (const CActorObject* aim = Aim(); event && aim && event->goParameter1 == aim->object()) LoseAim();
}

void VRN_TanTanLe::LoseAim() {
    m_aim = nullptr;
    // A hit may already have scheduled the next aim. Without cancelling it, one target would use
    // up two of the hits.
    CancelCalls<&VRN_TanTanLe::NextAim>();
    NextAim();
}

// Changes the target before the base class moves the projectile. If no new one is found, AutoEnd
// has set its flag, and the base tick returns. The base limits on time and distance from the start
// apply to the whole chain of bounces.
void VRN_TanTanLe::OnTick() {
    if (Ended()) return;
    if (const CActorObject* aim = Aim(); !aim || aim->IsDeath()) LoseAim();
    VRN_Bullet::OnTick();
}

void VRN_TanTanLe::Touch(engine::Collider& other) {
    // It flies on to the next target in the next frame. Until then it may touch this one again.
    if (IsCallPending<&VRN_TanTanLe::NextAim>()) return;
    // Only the present target can be hit; other actors on the way are passed. The collider must
    // sit on the actor's own node.
    if (const CActorObject* aim = Aim(); !aim || aim->node() != other.node()) return;
    StrikeByClient(m_param.skillID, m_param.caster.Get(), ActorOf(other));
    if (objEfx) objEfx->SetActive(false);
    Call<&VRN_TanTanLe::NextAim>(0);
}

void VRN_TanTanLe::NextAim() {
    CActorObject* caster = m_param.caster.Get();
    if (Ended()) return;
    // A count of 3 allows three hits: the calls after them leave 2, 1 and 0, and the last one ends
    // the flight. A target lost before it was hit uses up one, too.
    if (--hitCount <= 0 || !caster) return AutoEnd();
    const CActorObject* last = Aim();
    // After a hit, the search is centred on the actor just hit. LoseAim has cleared the aim, so
    // after a loss it is centred on the caster.
    const Vec3 from = (last ? last : caster)->GetPosition();
    std::vector<CActorObject*> all, awake;  // monsters that aren't stunned are preferred
    for (const ActorRef& monster : LivingMonsters()) {
        CActorObject* actor = monster.Get();
        // Skips actors of the caster's own type, those it may not aim at, and the one just hit, so
        // it never bounces twice in a row on the same actor. The range is measured on the ground
        // plane and takes the radius of the candidate into account.
        if (actor->m_ActorType == caster->m_ActorType || !caster->IsAimActorType(actor) || actor == last ||
            !VRN_BaseTool::IsPointInCircleXZ(from, actor->GetPosition(), m_param.TanTanLeDis,
                                             actor->GetColliderRadius()))
            continue;
        all.push_back(actor);
        if (actor->curActorState() != AS_DIZZY) awake.push_back(actor);
    }
    const auto& candidates = awake.empty() ? all : awake;
    if (candidates.empty()) return AutoEnd();
    m_aim = candidates[std::size_t(engine::Random::Int(0, int(candidates.size())))];
    if (objEfx) objEfx->SetActive(true);
    if (auto* collider = Get<engine::Collider>()) {  // so that an actor which it already touches is reported again
        collider->SetEnabled(false);
        collider->SetEnabled(true);
    }
}

void VRN_TanTanLe::Describe(engine::Class<VRN_TanTanLe>& c) { c.Name("VRN_TanTanLe").Base<VRN_Bullet>(); }

// ---- VRN_FireflyCell

void VRN_FireflyCell::StartStep() {
    if (const float left = TimeUntil(desc.fireTime); left > 0)
        Call<&VRN_FireflyCell::Fire>(left);
    else
        Fire();
}

// Needs a living skill. `aim` and `targetpos` stay empty here, as they depend on the kind and
// number of projectiles; Fire sets them.
VRN_BulletParam VRN_FireflyCell::Param() const {
    VRN_BulletParam param;
    param.flySpeed = desc.flySpeed;
    param.flyTime = desc.flyTime;
    param.caster = Caster();
    param.target = Skill()->m_hitActor;
    param.m_skillBase = Skill();
    param.struck = Skill()->m_AttackList;
    param.skillID = Skill()->m_skillID;
    param.bThroughFlag = desc.bThroughFlag;
    param.projectile = desc.projectile;
    param.TanTanLeCount = desc.TanTanLeCount;
    param.TanTanLeDis = desc.TanTanLeDis;
    param.bTraceTarget = desc.bTraceTarget;
    param.bAttachToSkill = desc.bAttachToSkill;
    param.bAttackMoreThanOnce = desc.bAttackMoreThanOnce;
    param.bEndTheSkillWhenDisappear = desc.bEndTheSkillWhenDisappear;
    param.maxDistance = desc.neerDistance;
    return param;
}

void VRN_FireflyCell::Fire() {
    CActorObject* caster = Caster();
    if (!caster) return;
    // Comes before the checks below, so the camera shakes even if no projectile can be created.
    if (desc.cameraShakeDesc && (caster->IsMainPlayer() || caster->m_ActorType == AT_BOSS))
        if (VRN_ISkillCell* shake = Skill()->TakeCell(desc.cameraShakeDesc->templatePath))
            shake->Init(*desc.cameraShakeDesc, Skill());
    const engine::Node* muzzle = Skill()->FindChildTransform(desc.firePos);
    if (!muzzle) return LogMgr::LogError("VRN_FireflyCell没有找到绑定点 \"{0}\"", desc.firePos);
    const Vec3 from = muzzle->position();
    const auto source = CoreEntry::gResLoader()->LoadResource(desc.bulletTemplate);
    if (!source) return;
    CActorObject* target = Skill()->GetSelTarget();

    // The skill is checked before each projectile, because Param and the lines below dereference
    // it.
    for (int k = 0; k < desc.bulletNum && Skill(); ++k) {
        VRN_BulletParam param = Param();
        engine::Quat turn;
        // Only a single projectile is aimed at the target, at the height of its hit effect. One
        // that flies through actors starts out level.
        if (target && desc.bulletNum == 1) {
            const Vec3 at = target->GetPosition();
            const Vec3 aim{at.x, target->GetBehitEfxPosition().y, at.z};
            Vec3 way = aim - from;
            if (desc.bThroughFlag) way.y = 0;
            // Without a direction there is no rotation to start with, so nothing is fired.
            if (way == Vec3(0)) return;
            turn = engine::Facing(way);
            param.targetpos = aim;
        } else {  // spread to the right and left in turn, each farther out
            // With an fAngle of 10, the yaws are 5, -10, 15 and -20 degrees from the caster's own
            // direction. A single projectile without a target gets the first of them.
            const float yaw = desc.fAngle * float(k + 1) * (k % 2 ? -0.5f : 0.5f);
            turn = engine::FromEuler(caster->node()->eulerAngles() + Vec3(0, yaw, 0));
        }
        engine::SceneObject* made = engine::Instantiate(source->Root(), {.position = from, .rotation = turn});
        auto* bullet = made->Get<VRN_Bullet>();
        // A template without a projectile component ends the firing, as further copies would lack
        // it, too.
        if (!bullet) return engine::Destroy(made);
        if (dynamic_cast<VRN_TanTanLe*>(bullet)) {
            // Without the skill, Init neither attaches the projectile nor replaces its aim, and
            // its end doesn't end the skill. Repeated hits are allowed, because a bounce may
            // return to an actor that is already on the list.
            param.m_skillBase = nullptr;
            param.bTraceTarget = param.bAttachToSkill = false;
            param.bAttackMoreThanOnce = true;
            const ActorRef& aim = Skill()->m_hitActor;
            param.aim = aim ? aim : ActorRef(target);
        }
        bullet->Init(param);
    }
}

// Returns null when the caster is gone or the mark can't be created. The mark is flat, with its
// length along the caster's forward direction.
engine::SceneObject* VRN_FireflyCell::ShowSkillScope() {
    const CActorObject* caster = Caster();
    engine::SceneObject* mark = caster ? ResLoader::Make("Effect/skill/remain/fx_yujing_changfanglan") : nullptr;
    if (!mark) return nullptr;
    mark->node()->SetLocalScale({desc.displayWidth, 0, desc.displayLength});
    mark->node()->SetForward(caster->node()->forward());
    mark->node()->SetPosition(caster->GetPosition() + Vec3(0, 0.35f, 0));
    return mark;
}
