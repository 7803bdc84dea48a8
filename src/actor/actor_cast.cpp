// How a skill starts on an actor: whether it may be cast, which skill it becomes, its targets, and the request to
// the server.
#include <cmath>

#include "activities/arena/arena_mgr.h"
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/states/states_attack.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/skill_base.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_cell.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "messages/skills.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/move_base.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

using engine::Vec3;

namespace {

using enum SkillDataConfig::ShowType;
enum EffectKind { kRanged = 1, kPlain = 2, kMoving = 3 };  // values of "e_type_1" to "e_type_3"
constexpr float kNearEnough = 1.1f;  // a target within this multiple of a skill's range is near enough

// The effect slots of a skill's row, as far as the request to the server depends on them.
struct SkillEffects {
    int ranged = 0, moving = 0;  // ids of effect rows; 0: none
    bool plain = false;

    explicit SkillEffects(const LuaTable& skill) {
        constexpr const char* kSlots[][2] = {
            {"e_type_1", "effect_1"}, {"e_type_2", "effect_2"}, {"e_type_3", "effect_3"}};
        // If two slots have the same kind, the later one wins: with kind 1 in slots 1 and 3,
        // `ranged` ends up as the id from effect_3.
        for (auto [kind, effect] : kSlots) {
            const int asked = skill.GetOr<int>(kind);
            if (asked == kRanged) ranged = skill.GetOr<int>(effect);
            if (asked == kMoving) moving = skill.GetOr<int>(effect);
            if (asked == kPlain) plain = true;
        }
    }
};

LuaTable EffectRow(int id) { return id > 0 ? ConfigDataMgr::Instance()->Skill().GetEffectConfig(id) : LuaTable(); }

// True when the actor's current cast combines several skills, and this is one of them.
bool IsStepOfCast(const CActorObject& actor, int skillID) {
    const auto* attack = actor.State<AttackState>();
    return attack && attack->m_curSkillBase && attack->m_curSkillBase->IsSubSkill(skillID);
}

// Returns a request for the attack state that names the target, as for casts that the server reports.
StateRequest NewCast(CActorObject& caster, int skillID) {
    const StateRequest request = NewState(AS_ATTACK, skillID);
    request->HitActor = caster.TargetOf(caster.GetCurSkillDesc(skillID));
    return request;
}

// Combines the requested skill with the current one, if there is a row for both. Returns this row, or null.
const VRN_ComposeSkillDesc* Compose(const CActorObject& caster, StateParameter& request) {
    // Looks up the pair of current skill and requested skill, so it must run before the state
    // change makes the requested skill the current one. The request gets its own copy of the row.
    const auto* compose = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(caster.m_curCastSkillID, request.skillID);
    request.isComposeSkill = compose != nullptr;
    if (compose) request.composeSkillDesc = std::make_shared<VRN_ComposeSkillDesc>(*compose);
    return compose;
}

// Returns the end of a dash: in front of the target or of an obstacle, and within the distance that the skill
// allows. Empty when the effect's row has no distance.
std::optional<Vec3> DashPoint(const CActorObject& actor, const CActorObject* target, const LuaTable& effect) {
    const std::string param = effect.GetOr<std::string>("skill_param");
    // The distance is the first number of the comma-separated list: "8,2" gives 8.
    const auto length = engine::ParseInt(engine::Split(param, ',').front());
    if (!length) return std::nullopt;
    const Vec3 from = actor.GetPosition(), ahead = actor.node()->forward();
    const Vec3 end = VRN_BaseTool::GetLineReachablePos(from, from + ahead * float(*length));
    if (!target) return end;
    // Stops half a unit short of the nearer of target and obstacle, then rounds to whole units.
    // With the target 6.2 away and the way free for 8, 5.7 becomes 6. At distance 0 the -0.5
    // rounds to zero, so the point never lies behind the actor. It is measured along the actor's
    // forward direction, so the actor should face the target by then.
    const float room = std::min(engine::Distance(from, target->GetPosition()), engine::Distance(from, end)) - 0.5f;
    return from + ahead * std::nearbyint(room);
}

// True when the target is out of reach, or when the actor first has to leave a safe area.
bool HasToRun(CActorObject& actor, const CActorObject& target, int skillID) {
    const Vec3 own = actor.GetPosition(), aim = target.GetPosition();
    const float reach = actor.GetCurSkillDesc(skillID).GetOr<float>("min_dispk") * kNearEnough;
    // With a min_dispk of 5 the reach is 5.5: at 5.4 the actor can cast, at 5.6 it runs. The
    // second test asks for a run out of a forbidden place only if the cast would be allowed where
    // the target stands, as the run would gain nothing otherwise.
    return engine::Distance(own, aim) > reach ||
           (!actor.CanCastFrom(own, skillID) && actor.CanCastFrom(aim, skillID));
}

std::vector<std::int64_t> TargetsFor(CActorObject& caster, const LuaTable& skill) {
    if (!skill) return {};
    std::vector<std::int64_t> targets;
    // The range test uses the first slot's effect, whichever slot made the caller ask for targets.
    const int effect = skill.GetOr<int>("effect_1");
    const auto isInRange = [&](CActorObject& actor) {
        return CoreEntry::gSkillMgr()->IsSkillDamageRange(effect, caster.node(), actor.node(),
                                                          actor.GetColliderRadius());
    };
    CActorObject* target = caster.TargetOf(skill);
    // The caster's own target goes first in the list. For the main player it just has to be in
    // range; for other casters it must be attackable as well.
    if (target && isInRange(*target) && (caster.IsMainPlayer() || caster.IsCanAttack(target)))
        targets.push_back(target->serverID);

    // The other targets are monsters, sorted by their distance from the selected target, or from the caster when
    // it has none. Of two at the same distance only the later is kept.
    const CActorObject* selected = caster.Aim();
    const Vec3 center = selected ? selected->GetPosition() : caster.GetPosition();
    std::map<float, std::int64_t> others;
    for (const ActorRef& monster : LivingMonsters()) {
        CActorObject* actor = monster.Get();
        if (actor != &caster && actor != selected && caster.IsAimActorType(actor) && caster.IsCanAttack(actor) &&
            isInRange(*actor))
            others[engine::Distance(center, actor->GetPosition())] = actor->serverID;
    }
    // One place is set aside for the caster's own target, so a max_num of 3 admits two other
    // monsters, and 1 or 0 admits none.
    int room = EffectRow(effect).GetOr<int>("max_num");
    for (const auto& [distance, id] : others) {
        if (room-- <= 1) break;
        targets.push_back(id);
    }
    return targets;
}

// Chooses the targets of the cast, and asks the server for it. The request depends on the skill's effects.
void Request(CActorObject& caster, int skillID, const LuaTable& row, std::vector<std::int64_t>& targets) {
    const SkillEffects effects(row);
    // Runs before the main player check, so other casters get their target list as well. For a
    // skill with neither effect, the list stays as the caller passed it.
    if (effects.ranged > 0 || effects.moving > 0) targets = TargetsFor(caster, row);
    if (!caster.IsMainPlayer()) return;  // only the local player's casts are requested
    CoreEntry::gSkillMgr()->ownTargets[skillID] = targets;
    const LuaTable moving = EffectRow(effects.moving), ranged = EffectRow(effects.ranged);

    CActorObject* target = caster.TargetOf(row);
    const Vec3 own = caster.GetPosition();
    Vec3 aim = own;
    std::int64_t aimID = 0;
    if (moving) {
        // A moving effect takes precedence over a ranged one. If its skill_eff is not 1, nothing
        // is sent to the server.
        if (moving.GetOr<int>("skill_eff") != 1) return;
        const auto end = DashPoint(caster, target, moving);
        if (!end) return LogMgr::LogError("skill {0} has no distance in its skill_param", skillID);
        aim = *end;
        // The running cast gets the same end point and target as the request, so that both
        // describe one dash.
        if (const auto* attack = caster.State<AttackState>(); attack && attack->m_curSkillBase)
            attack->m_curSkillBase->askedDash = {aim, target};
    } else if (ranged) {
        // Ranges 1 and 2 aim at the target. With another range, or without a target, the request
        // names the caster's own position and target id 0.
        const int range = ranged.GetOr<int>("range");
        if (target && (range == 1 || range == 2)) {
            aim = target->GetPosition();
            aimID = target->serverID;
        }
    } else if (!effects.plain) {
        // Without a moving row, a ranged row or a plain effect there is nothing to ask for.
        return;
    }
    // The engine's angle is in degrees and the request carries radians: 90 becomes about 1.571.
    const float yaw = caster.node()->eulerAngles().y * std::numbers::pi_v<float> / 180;
    NetLogicGame::Instance()->SendReqCastSkill(skillID, aimID, aim.x, aim.z, own.x, own.z, yaw, targets);
}

}  // namespace

// ---- skill rows and targets

LuaTable CActorObject::GetCurSkillDesc(int skillID) {
    // Ids of 0 or less mean "no skill" and give a null row without a lookup.
    return skillID > 0 ? ConfigDataMgr::Instance()->Skill().GetSkillConfig(skillID) : LuaTable();
}
LuaTable CActorObject::GetCurSkillDesc() { return GetCurSkillDesc(m_curCastSkillID); }

// During an arena fight the opponent comes from ArenaMgr and the selected target is ignored. May
// return null, so callers have to check.
CActorObject* CActorObject::Aim() const {
    const ArenaMgr& arena = *ArenaMgr::Instance();
    if (arena.IsArenaFight()) return CoreEntry::gActorMgr()->GetPlayerActorByServerID(arena.GetAttackID(serverID));
    return m_SelectTargetObject.Get();
}
CActorObject* CActorObject::GetSelTarget() { return Aim(); }
CActorObject* CActorObject::GetAttackObj(bool) { return Aim(); }

// Reads the selection directly, without the arena rule of Aim, and returns the target's entity
// number rather than its serverID. 0 means no target.
int CActorObject::GetSelTargetID() {
    const CActorObject* target = m_SelectTargetObject.Get();
    return target ? target->m_nEntity : 0;
}

// A min_dis of 3 gives 3.5 with a target and 3 without one. A skill without a row gives 0.
float CActorObject::GetSkillAttackDist(int skillID, CActorObject* target) {
    const LuaTable row = GetCurSkillDesc(skillID);
    return row ? float(row.GetOr<int>("min_dis")) + (target ? 0.5f : 0) : 0;
}

// ---- checks before a cast

bool CActorObject::CanCastSkill(int skillID) {
    if (IsInCoolDownTime(skillID) || IsDeath()) return false;
    const LuaTable row = GetCurSkillDesc(skillID);
    if (!row) {
        LogMgr::LogError("技能配置错误! SkillDesc.xlsx 找不到技能 skillid={0}", skillID);
        return false;
    }
    const int showType = row.GetOr<int>("showtype");
    // While the current attack can't be interrupted, two kinds of skill still pass: magic keys,
    // which run beside it, and the steps of the combined cast itself.
    if (IsInEndure() && showType != kMagicKey && !IsStepOfCast(*this, skillID)) return false;
    // A disarmed actor loses its normal attack but keeps its other skills.
    if (m_bDisarmState && showType == kNormalAttack) return false;
    return CheckSkillTarget(skillID) >= 0;
}

int CActorObject::CheckSkillTarget(int skillID) {
    // Failures are negative and 0 means allowed, so CanCastSkill tests for >= 0.
    constexpr int kNoRow = -1, kInSafeArea = -7;
    if (!GetCurSkillDesc(skillID)) return kNoRow;
    if (CanCastFrom(GetPosition(), skillID)) return 0;
    LogMgr::LogError("CastSkill error IsInSafeArea skillID :{0}", skillID);
    return kInSafeArea;
}

// Tells whether the skill may be cast from `place`, which need not be where the actor stands:
// HasToRun also asks about the target's position. A place is refused just when the skill's
// target_cast is 5, a target exists, no slot holds a moving effect and the place is safe for the
// target's faction.
bool CActorObject::CanCastFrom(Vec3 place, int skillID) {
    constexpr int kNotInSafeAreas = 5;
    const LuaTable row = GetCurSkillDesc(skillID);
    const CActorObject* target = Aim();
    if (row.GetOr<int>("target_cast") != kNotInSafeAreas || !target) return true;
    for (const char* kind : {"e_type_1", "e_type_2", "e_type_3"})
        if (row.GetOr<int>(kind) == kMoving) return true;
    return !MapMgr::Instance()->IsInSafeArea(target->mFaction, place);
}

// Returns the skill to cast instead when the target is farther away than min_dis, or -1 to keep
// the requested one. With a min_dis of 3, a target at 4 leads to the lookup and one at 3 does not.
int CActorObject::CheckSkillChange(int nSrcID) {
    constexpr int kNone = -1;
    const auto now = float(engine::Clock::Now());
    // Limits how often the main player's skill is swapped. Inside the interval the requested skill
    // is kept.
    if (IsMainPlayer() && now - lastChangeSkillTime < MinChangeInterval) return kNone;
    const LuaTable row = GetCurSkillDesc(nSrcID);
    const CActorObject* target = TargetOf(row);
    if (!target) return kNone;
    const float nearest = row.GetOr<float>("min_dis");
    if (engine::Distance(GetPosition(), target->GetPosition()) <= nearest) return kNone;
    const int changed = CoreEntry::gGameDBMgr()->GetChangeSkillID(nSrcID, CST_DISTANCE);
    // The interval starts with an actual swap; a lookup that finds nothing doesn't delay the next
    // one.
    if (changed != kNone) lastChangeSkillTime = now;
    return changed;
}

// The state is compared first, so m_IActorState is used only while the actor attacks.
bool CActorObject::IsInEndure() { return curActorState() == AS_ATTACK && m_IActorState->IsEndure(); }

bool CActorObject::CanChangeAttack() {
    const auto* attack = State<AttackState>();
    return attack && attack->CanChangeAttack();
}

// True once a clip with "attack" in its name has played for at least `changeTime`. In any other
// clip the skill can't be combined yet.
bool CActorObject::ComposeSkillCanCastSkill(float changeTime) {
    const std::string clip = GetCurPlayAction();
    return clip.find("attack") != clip.npos && GetCurActionTime(clip) >= changeTime;
}

// ---- casts that this client starts

void CActorObject::OnRunToAttack(int skillID) {
    // Only the main player runs up to a target here. Other actors cast from where they are.
    if (IsMainPlayer()) {
        const LuaTable row = GetCurSkillDesc(skillID);
        if (!row) return;
        if (row.GetOr<int>("showtype") == kBreaksOwnSkill) {
            // The server is told of the break before the local attack ends. Asking for the skill
            // that is already current breaks nothing.
            if (skillID != m_curCastSkillID) {
                NetLogicGame::Instance()->SendReqBreakSkill(m_curCastSkillID, 0, 0, 0);
                BreakSkillWhenAttack(m_curCastSkillID);
            }
            m_bRunToAttack = false;
        } else if (const CActorObject* target = TargetOf(row); target && HasToRun(*this, *target, skillID)) {
            // A held button asks again and again. Each new run would restart the clip.
            if (!m_bRunToAttack || State<VRN_RunToAttackState>()->m_curSkillID != skillID)
                RequestChangeState(NewState(AS_RUN_TO_ATTACK, skillID));
            // Nothing is cast yet; the run state carries the skill id.
            return;
        }
    }
    // Reached by other actors, by skills that break the own one, and by the main player when there
    // is no target or it is within reach.
    OnCastSkill(skillID);
}

void CActorObject::OnCastSkill(int skillID) {
    const LuaTable asked = GetCurSkillDesc(skillID);
    const int showType = asked.GetOr<int>("showtype");
    if (const CActorObject* target = Aim() ? TargetOf(asked) : nullptr;
        target && showType != kBreaksOwnSkill && showType != kMagicKey) {
        // Turning comes before the checks, so the actor faces its target even if the cast is then
        // refused. A dash needs this too, as DashPoint measures along the forward direction.
        FaceTo(target->GetPosition());
        if (m_move) m_move->SendDirection2Server(node()->rotation());
    }
    if (!CanCastSkill(skillID)) return;
    const int changed = CheckSkillChange(skillID);
    const int dst = changed == -1 ? skillID : changed;
    // Tested on the final skill, so a swap that leads to a magic key also skips the attack state.
    if (const LuaTable row = GetCurSkillDesc(dst); row.GetOr<int>("showtype") == kMagicKey)
        return UseMagicKey(dst, row);

    const StateRequest request = NewCast(*this, dst);
    // Has to come before RequestChangeState, because it pairs the new skill with the one that is
    // still current.
    const VRN_ComposeSkillDesc* compose = Compose(*this, *request);
    // If the state change is refused, the server isn't asked and the combination order doesn't
    // move on.
    if (!RequestChangeState(request)) return;
    m_curSkillDesc = GetCurSkillDesc();  // the request may have replaced the skill by a combined one
    if (m_curSkillDesc) RequestCast();
    if (compose && compose->isOrder)
        CoreEntry::gGameDBMgr()->SetComposeSkillOrder(compose->srcSkillID, compose->dstSkillID,
                                                      compose->composeSkillID);
}

// A magic key acts beside whatever its owner does: a walk or another cast goes on. Its cooldown starts at once,
// without waiting for the server.
void CActorObject::UseMagicKey(int skillID, const LuaTable& row) {
    MsgData_sCooldown cooldown;
    cooldown.CasterID = serverID;
    cooldown.SkillID = skillID;
    cooldown.CD = row.GetOr<int>("cd");
    cooldown.GroupCD = row.GetOr<int>("group_cd");
    cooldown.GroupID = row.GetOr<int>("group_cd_id");
    const auto& casts = VRN_ModuleMgr::MM()->GSkillCastMgr;
    // The cooldown is passed on for the main player alone, while the event below is fired for any
    // actor.
    if (casts && IsMainPlayer()) casts->OnMagicCollDown(cooldown);
    Fire(GE_UseMagicKeySkill, [&](EventParameter& p) {
        p.objParameter = engine::Value(this);
        p.intParameter = skillID;
    });
    // A list of its own, because m_TargetList may belong to a cast that goes on meanwhile.
    std::vector<std::int64_t> targets;
    Request(*this, skillID, row, targets);
}

// Works on m_curCastSkillID and m_curSkillDesc, so both must already describe the same skill.
// OnCastSkill refreshes the row just before calling this.
void CActorObject::RequestCast() { Request(*this, m_curCastSkillID, m_curSkillDesc, m_TargetList); }
void CActorObject::ChooseSkillTarget() { m_TargetList = TargetsFor(*this, m_curSkillDesc); }

void CActorObject::DelayCastSkill() {
    // Drops calls of this function that are still pending, so the attack isn't started again by
    // them.
    CancelCalls<&CActorObject::DelayCastSkill>();
    const StateRequest request = NewCast(*this, m_curCastSkillID);
    const VRN_ComposeSkillDesc* compose = Compose(*this, *request);
    RequestChangeState(request);
    if (compose && compose->isOrder)
        CoreEntry::gGameDBMgr()->SetComposeSkillOrder(compose->srcSkillID, compose->dstSkillID,
                                                      compose->composeSkillID);
}

// Enters the attack state without the checks of CanCastSkill, and sends no cast request itself.
void CActorObject::CastAnySkill(int skillID) { RequestChangeState(NewCast(*this, skillID)); }

// ---- casts that the server reports

void CActorObject::OnCastSkill(int nSkill, std::int64_t CasterID, std::int64_t TargetID, double PosX,
                               double PosY) {
    // Ignores an empty skill and reports about other casters.
    if (nSkill == 0 || CasterID != serverID) return;
    CActorObject* target = CoreEntry::gActorMgr()->GetActorByServerID(TargetID);
    // The server's target replaces the selection, even with null when no actor has this id.
    m_SelectTargetObject = target;
    if (target && !target->m_bIsTower) FaceTo(target->GetPosition());
    // Only the main player repeats the local checks. The selection and the facing are already
    // updated at this point, even if the cast is dropped.
    if (IsMainPlayer() && !CanCastSkill(nSkill)) return;
    // The server counts in thousandths, so 12500 becomes 12.5. Its second coordinate is the
    // engine's z, and the height stays the actor's own.
    m_CurveMovePos = {float(PosX) * 0.001f, GetPosition().y, float(PosY) * 0.001f};
    const StateRequest request = NewState(AS_ATTACK, nSkill);
    request->AttackActor = this;
    request->HitActor = target;
    RequestChangeState(request);
}

void CActorObject::SkillEnd(int) {
    if (m_IActorState) m_IActorState->Reset();
    RequestChangeState(NewState(AS_STAND));
}

void CActorObject::BreakSkillWhenAttack(int skillID) {
    // The request passed along is the state to follow the broken attack: standing here, the hit
    // reaction in BreakSkillWhenHit. Without an attack state both do nothing.
    if (auto* attack = State<AttackState>()) attack->BreakSkill(NewState(AS_STAND, skillID));
}
void CActorObject::BreakSkillWhenHit(int skillID) {
    if (auto* attack = State<AttackState>()) attack->BreakSkill(NewState(AS_BEHIT, skillID));
}

// ---- preview of a skill's range

void CActorObject::OnShowSkillScope(int skillID) {
    const LuaTable row = GetCurSkillDesc(skillID);
    auto* attack = State<AttackState>();
    // The preview needs the actor's attack state, which owns it, and a ranged effect in the first
    // slot.
    if (!attack || row.GetOr<int>("e_type_1") != kRanged) return;
    const auto* display = CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(row.GetOr<int>("skillDisplayID"));
    if (!display) return;
    const auto& pool = CoreEntry::gGameObjPoolMgr();
    engine::SceneObject* made = pool->InstantiateSkillBase(display->templatePath);
    auto* skill = made ? made->Get<VRN_SkillBase>() : nullptr;
    // An object without a skill component can't be shown, so it goes back to the pool instead of
    // staying in the scene.
    if (!skill) {
        pool->Destroy(made);
        return;
    }
    // The old preview ends before m_preview is overwritten, since its pointer would be lost there.
    // This waits until the new one exists, so a failure above leaves the old preview in place.
    attack->EndPreview();
    skill->Init(this, nullptr, skillID, true);
    attack->m_preview = skill;
    skill->ShowSkillScope();
}

void CActorObject::OnHideSkillScope(int) {
    if (auto* attack = State<AttackState>()) attack->EndPreview();
}

// ---- turning and approaching a target

bool CActorObject::RunForAttack(float attackDistance, CActorObject* target) {
    // Returns false when no run is needed or there is no target. An attackDistance of 10 tolerates
    // 11, so small movements of the target don't start a run.
    if (!target || engine::Distance(GetPosition(), target->GetPosition()) <= attackDistance * kNearEnough)
        return false;
    MoveToPos(target->GetPosition(), curActorState() != AS_RUN);
    return true;
}

void CActorObject::TurnAround(float angle) {
    // Turns by an angle relative to the present rotation, whereas the overload below sets an
    // absolute direction.
    node()->SetLocalEulerAngles(node()->localEulerAngles() + Vec3(0, angle, 0));
}
void CActorObject::TurnAround(Vec3 direction) { node()->SetForward(direction); }

void CActorObject::SelectNpc(CActorObject* npc, bool bSet) {
    if (!m_SelectTargetObject || !npc) return;
    // One ring is shared by all actors. It is held by reference so that the first call stores the
    // new object, and later calls move it to another NPC by changing its parent.
    auto& ring = CoreEntry::gSkillMgr()->m_beSelectTagFriend;
    if (!ring) ring = ResLoader::Make("Effect/common/fx_select_lv");
    if (!ring) return;
    ring->SetActive(bSet);
    ring->node()->SetParent(npc->node());
    // Lifts the ring slightly above the NPC's origin. The position is relative to the new parent,
    // so it is set after SetParent.
    ring->node()->SetLocalPosition({0, 0.1f, 0});
    ring->node()->SetLocalRotation(engine::Quat(1, 0, 0, 0));
}
