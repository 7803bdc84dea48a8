/*
 * Steps an actor's decision tree once per tick: attack if possible, otherwise move, otherwise
 * stand. The attack steps hand on their results in members: CanAttack sets m_AttackObj,
 * ChooseSkill's result goes to m_skillID, and the later steps check, approach and cast with both.
 * Subclasses supply Move and may forbid fighting; Follow and AutoMove are walks that they can use.
 * OnActivate must come first, because it sets m_actor and builds the tree.
 */
#include "navigation/agents/actor_agent.h"

#include <set>

#include "activities/arena/arena_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"
#include "navigation/agents/ally_agent.h"
#include "navigation/agents/pet_agent.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/path_finder.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

using engine::Vec3;
using enum agent_tree::Status;

// The new tree begins at its first step, but timers, the last skill and the last goals keep their
// values.
void ActorAgent::OnActivate() {
    m_actor = Get<CActorObject>();
    m_tree = std::make_shared<agent_tree::Node>(BuildTree());
}

void ActorAgent::OnTick() {
    // The tree may switch this agent off and on. The new tree then starts in the next frame.
    const auto tree = m_tree;
    if (!CoreEntry::flags.GameStart || !tree) return;
    // The local pointer keeps the running tree alive if the call replaces m_tree. The comparison
    // keeps such a new tree from being dropped in place of the old one.
    if ((*tree)() != Running && m_tree == tree) m_tree = nullptr;
}

// AlwaysSuccess lets the outer sequence finish in each step, so death is tested again in the next
// tick even during an attack. The selector still remembers its running child: while `move` is
// running, `attack` isn't tried again.
agent_tree::Node ActorAgent::BuildTree() {
    using namespace agent_tree;
    const Node attack = Sequence({
        [this] { return CanAttack(); },
        [this] {
            m_skillID = ChooseSkill();
            return Success;
        },
        [this] { return CheckTarget(); },
        [this] { return RunToTarget(); },
        Wait(0.01f),
        [this] { return CastSkill(); },
        Wait(0.01f),  // the cast's clip begins in the next frame
        UntilSucceeds(Condition([this] { return IsCastSkillOver(); })),
    });
    const Node move = Sequence({[this] { return Move(); }, Wait(0.01f)});
    const Node stand = [this] { return Stand(); };
    return WhileSucceeds(Sequence({
        Condition([this] { return Self() && !Self()->IsDeath(); }),
        AlwaysSuccess(Selector({attack, move, stand})),
    }));
}

// ---- attacking

ActorAgent::Status ActorAgent::CanAttack() {
    CActorObject& actor = *m_actor;
    // Running rules out only the start of an attack. While RunToTarget is under way, the sequence
    // resumes there and doesn't repeat this test.
    if (!Fights() || !actor.CanChangeAttack() || actor.curActorState() == AS_RUN || actor.IsNonControl())
        return Failure;
    m_AttackObj = actor.GetSelTarget();
    if (m_AttackObj) return Success;
    constexpr float kNear = 10;
    CActorObject* nearest = actor.AutoSelTarget(kNear);
    m_AttackObj = nearest;
    if (!nearest) return Failure;
    actor.SelectTarget(nearest);
    return Success;
}

// Outside an arena, takes the bound skill with the highest priority that isn't cooling down.
// Without one, a player falls back to the next normal attack, while an actor that isn't a player
// gets -1.
int ActorAgent::ChooseSkill() {
    int skill = -1;
    if (ArenaMgr& arena = *ArenaMgr::Instance(); arena.IsArenaFight()) {
        skill = arena.ChooseSkillID(Self());
    } else {
        auto* player = dynamic_cast<CPlayerObject*>(Self());
        if (!player) return -1;
        int bestPriority = 0;
        for (const auto& [slot, bound] : player->m_skillBindsDict) {
            if (player->IsInCoolDownTime(bound)) continue;
            const int priority = ConfigDataMgr::Instance()->Skill().GetSkillConfig(bound).GetOr<int>("priority");
            // Ties keep the skill found first, and priorities below 1 are never chosen: of 0, 3
            // and 3, the first 3 wins.
            if (priority <= bestPriority) continue;
            skill = bound;
            bestPriority = priority;
        }
    }
    return skill == -1 ? m_actor->GetNextNormalAttack(normalAttackCounter) : skill;
}

ActorAgent::Status ActorAgent::CheckTarget() {
    CActorObject& actor = *m_actor;
    // Each attack gets the full time for its approach in RunToTarget.
    StartAttackTimer = 0;
    if (m_skillID == 0) return Failure;
    // A missing target is no failure: RunToTarget lets it pass, too, and the skill is cast without
    // one.
    if (!m_AttackObj) return Success;
    if (!actor.GetCurSkillDesc(m_skillID)) return Failure;
    if (actor.m_bCharmState || m_AttackObj->IsInStealthState(&actor)) m_AttackObj = actor.GetSelTarget();
    if (!m_AttackObj || !m_AttackObj->IsDeath()) return Success;
    // CanAttack prefers the selected target, so a dead one is deselected to make room for another.
    actor.SelectTarget(nullptr);
    return Failure;
}

// True when the actor has hardly moved for longer than `limit` seconds.
bool ActorAgent::StandsStill(float& seconds, float limit) {
    // This is a squared distance: steps shorter than about 0.003 units count as standing. Callers
    // store LastPosition after the call, or there would be nothing to compare with.
    constexpr float kNoStep = 0.00001f;
    const Vec3 way = m_actor->GetPosition() - LastPosition;
    seconds = glm::dot(way, way) < kNoStep ? seconds + float(engine::Clock::Delta()) : 0;
    return seconds > limit;
}

// Walks until the target is in range of the skill. Losing the target on the way also counts as
// success, so the sequence goes on to the cast.
ActorAgent::Status ActorAgent::RunToTarget() {
    CActorObject& actor = *m_actor;
    CActorObject* target = m_AttackObj.Get();
    if (!target || target->IsDeath() || target->IsInStealthState(&actor)) return Success;
    const Vec3 from = actor.GetPosition(), to = target->GetPosition();
    if (engine::Distance(from, to) < actor.GetSkillAttackDist(m_skillID, target) ||
        VRN_IMoveBase::XZDistance(from, to) < 0.1f)
        return Success;
    if (m_skillID != LastSkillID) StartAttackTimer = 0;
    // StandsStill comes first because it must update the timer even for a new skill. With frames
    // of 0.2 seconds, a blocked actor reaches 0.6 in the third call and gives up; the selector
    // then tries to move.
    if (StandsStill(StartAttackTimer, 0.5f) && m_skillID == LastSkillID) return Failure;
    LastPosition = from;
    LastSkillID = m_skillID;
    return WalkTo(to);
}

// Success means only that the event was fired. IsCastSkillOver then watches the actor to find the
// end of the cast.
ActorAgent::Status ActorAgent::CastSkill() {
    CActorObject& actor = *m_actor;
    if (!actor.CanCastSkill(m_skillID)) return Failure;
    actor.StopMove(true);
    Fire(GE_NOTIFY_CAST_SKILL, [&](EventParameter& p) { p.goParameter = object(), p.intParameter = m_skillID; });
    return Success;
}

bool ActorAgent::IsCastSkillOver() {
    CActorObject& actor = *m_actor;
    if (actor.curActorState() != AS_ATTACK) return true;
    const auto* clips = object()->GetBelow<engine::ClipPlayer>();
    // Without this exit, an actor left in the attack state with no clip playing could hold up the
    // tree.
    if (!clips || !clips->IsPlaying()) {
        LogMgr::LogWarning("IsCastSkillOver.m_actor.animation.isPlaying == false :{0}", object()->name);
        return true;
    }
    const auto* combo = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(actor.m_curCastSkillID, m_skillID);
    // A combo entry can end the wait before the clip does. Without an entry, the wait lasts until
    // the state changes or the clip stops.
    return combo && actor.ComposeSkillCanCastSkill(combo->changeTime);
}

// ---- moving

bool ActorAgent::IsWalkingTo(Vec3 position) const {
    // The comparison is exact, so a target that moves gives a new goal and a new path. The initial
    // minus infinity equals no real position.
    return m_movePos == position && m_actor->curActorState() == AS_RUN;
}

// Never reports arrival, so callers must test the distance first. When the mover refuses a goal,
// m_movePos stays unchanged and the next call tries again.
ActorAgent::Status ActorAgent::WalkTo(Vec3 position) {
    if (IsWalkingTo(position)) return Running;
    m_actor->FaceTo(position);
    if (m_actor->MoveToPos(position, true)) m_movePos = position;
    return Running;
}

// Walks towards the opponent in an arena. Without a target the actor walks to where the last opponent was, at
// first to (0, 0, 0).
ActorAgent::Status ActorAgent::AutoMove() {
    constexpr float kNearEnough = 2.3f;
    CActorObject& actor = *m_actor;
    m_AttackObj = actor.GetAttackObj(false);
    CActorObject* target = m_AttackObj.Get();
    if (target && engine::Distance(node()->position(), target->GetPosition()) <= kNearEnough) {
        actor.StopMove(true);
        return Success;
    }
    // Only in an arena does the actor walk up to a distant target here.
    if (target && !ArenaMgr::Instance()->IsArenaFight()) {
        actor.StopMove(true);
        return Failure;
    }
    if (target) m_AutoNavPos = target->GetPosition();
    if (StandsStill(StartRunningTimer, 2)) {
        // Starts the count afresh, so that the next attempt has its two seconds again.
        StartRunningTimer = 0;
        LogMgr::LogWarning("Main Player is running time out...");
        return Failure;
    }
    LastPosition = actor.GetPosition();
    return WalkTo(m_AutoNavPos);
}

ActorAgent::Status ActorAgent::Follow(const CActorObject& master, float degrees) {
    CActorObject& actor = *m_actor;
    const Vec3 from = actor.GetPosition(), to = master.GetPosition();
    const float distance = VRN_IMoveBase::XZDistance(from, to);
    const bool attacks = actor.curActorState() == AS_ATTACK;
    // An actor that fights or has a target may stay further away: at 6 units it stays, while an
    // idle one walks. Success doesn't stop a walk that is already under way.
    if (distance < (attacks || m_AttackObj ? 8.0f : 4.5f)) return Success;
    // With 0 degrees, this points straight behind the master.
    const Vec3 behind = engine::FromEuler({0, degrees, 0}) * -master.node()->forward();
    // Three units behind the master, or less in front of a wall. `GetLineReachablePos` goes nine tenths of the
    // way.
    const Vec3 place = VRN_BaseTool::GetLineReachablePos(to, to + behind * (3 / 0.9f));
    // A portal on the map, for example, may have taken the master over a wall.
    const auto isCutOff = [&] { return VRN_WayPointPathFinder().FindPath(from, place).empty(); };
    // Jumps to the place when the master is too far away or no path leads there, but not during an
    // attack. The cheap distance test spares the path search.
    if (!attacks && (engine::Distance(from, to) > 20 || isCutOff())) actor.CEntity::SetPosition(place);
    return WalkTo(place);
}

ActorAgent::Status VRN_PetAgent::Move() {
    const CPlayerObject* master = MainPlayer();
    return master ? Follow(*master) : Failure;
}

// An arena is for its two fighters only.
bool VRN_PetAgent::Fights() const { return !ArenaMgr::Instance()->IsArenaFight(); }

// Takes the lowest place that no ally of the same master holds: if 0 and 2 are taken, it gets 1.
void AllyAgent::SetMaster(const CActorObject& master) {
    master_ = master.serverID;
    std::set<int> taken;
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
        if (const auto* ally = actor ? actor->Get<AllyAgent>() : nullptr; ally && ally->master_ == master_)
            taken.insert(ally->place_);
    for (place_ = 0; taken.contains(place_);) ++place_;
}

ActorAgent::Status AllyAgent::Move() {
    CActorObject* master = CoreEntry::gActorMgr()->GetActorByServerID(master_);
    if (!master) return Failure;
    // Copied in each step, so the ally keeps pace when the master's speed changes.
    if (master->m_move) Self()->Attr().SetSpeed(master->m_move->GetSpeed());
    return Follow(*master, 45.0f * float(place_));
}

ActorAgent::Status ActorAgent::Stand() {
    CActorObject& actor = *m_actor;
    const auto* player = dynamic_cast<CPlayerObject*>(&actor);
    // Leaves the main player's state alone unless the AI controls it. The failure has no effect on
    // the tree, because AlwaysSuccess hides it.
    if ((player && player->IsMainPlayer() && !player->m_bUseAI) || actor.IsNonControl() || actor.IsHitDownState())
        return Failure;
    actor.RequestChangeState(NewState(AS_STAND));
    return Success;
}
