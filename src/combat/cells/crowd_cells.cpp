// Cells that throw, summon and pull other actors.
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/actor_on.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/kinds/monster_object.h"
#include "combat/air_motion.h"
#include "combat/cells/move_cells.h"
#include "combat/tween_position_y.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "navigation/agents/ally_agent.h"
#include "navigation/paths/path_walk.h"
#include "world/preload_pool.h"

using engine::Vec3;

// ---- VRN_ThrowCell

void VRN_ThrowCell::StartStep() {
    if (TimeUntil(desc.hitTime / Speed()) > 0)
        Call<&VRN_ThrowCell::DoFocusAction>(desc.hitTime);
    else
        DoFocusAction();
}

void VRN_ThrowCell::DoFocusAction() {
    if (!Caster()) return;
    const FunDamageNode& area = desc.damageNode.funDamage;
    const Vec3 middle = Skill()->node()->position(), point = PointAhead(*Skill()->node(), area.offDistance);
    constexpr float kSeconds = 0.6f, kBody = 1;
    for (const ActorRef& monster : LivingMonsters()) {
        if (!VRN_BaseTool::IsPointInCircleXZ(point, monster->GetPosition(), area.radius, kBody)) continue;
        const Vec3 from = monster->GetPosition();
        const Vec3 to = VRN_BaseTool::GetGroundPoint(middle * 2.0f - from);
        if (to == Vec3(0)) continue;
        EndFlights(*monster.Get());
        if (auto* flight = TweenPositionY::Begin(monster->object(), kSeconds, to, true)) {
            flight->Height = engine::Distance(middle, from);
            // A parabola that ends on the ground. The tween's own arc ends above it.
            flight->m_heightCurve = engine::Curve({{0, 0, 4, 4}, {1, 0, -4, -4}});
        }
    }
}

// ---- VRN_SummonCell

namespace {
constexpr int kAtTarget = 6;                                   // a value of "posType"
constexpr int kFresh = 1, kCopy = 2;                           // values of "summonType"
constexpr float kForever = std::numeric_limits<float>::max();  // a "lifeTime"
// Places of the summoned actors around the caster, by "posType": steps to its right, and steps ahead.
constexpr std::pair<int, int> kPlaces[3][8] = {
    {{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}},
    {{0, 1}, {1, 1}, {-1, 1}, {0, 2}, {1, 2}, {-1, 2}},
    {{0, -1}, {1, -1}, {-1, -1}, {0, -2}, {1, -2}, {-1, -2}},
};

// Ends the summoned actors that `which` accepts, but no more than `most`.
template <class F>
void KillSummons(CActorObject& master, F&& which, int most = std::numeric_limits<int>::max()) {
    std::vector<int> ended;
    std::erase_if(master.m_skillSummonList, [&](const SummonData& summon) {
        if (most <= 0 || !which(summon)) return false;
        --most;
        ended.push_back(summon.entityid);
        return true;
    });
    for (const int entity : ended) VRN_SummonCell::OnSummonDeath(entity);
}
}  // namespace

void VRN_SummonCell::StartStep() {
    CActorObject* caster = Caster();
    // An unbreakable cast goes on when its caster dies, but nobody would end these summons any more.
    if (caster->m_bSummonMonster || (desc.deadthToKill && caster->IsDeath())) return;
    if (desc.killBefore == 1)
        KillSummons(*caster, [&](const SummonData& summon) { return summon.SummonID == desc.npcID; });
    constexpr int kMost = 8;
    for (int i = 0; i < std::min(desc.npcCount, kMost) && Caster(); ++i) {
        if (desc.npcPosType == kAtTarget && (!caster->GetAttackObj(false) || !Skill()->m_hitActor)) return;
        if (const std::optional<Vec3> place = PlaceOf(i)) SummonAt(*place);
    }
}

std::optional<Vec3> VRN_SummonCell::PlaceOf(int index) const {
    if (desc.npcPosType == kAtTarget) return Skill()->m_hitActor->GetPosition();
    if (desc.npcPosType < 0 || desc.npcPosType > 2) return std::nullopt;
    const auto [right, ahead] = kPlaces[desc.npcPosType][index];
    if (!right && !ahead) return std::nullopt;
    return Caster()->node()->ToWorld(Vec3(right, 0, ahead) * desc.npcDis);
}

void VRN_SummonCell::SummonAt(Vec3 position) {
    CActorObject& caster = *Caster();
    const Vec3 place = VRN_BaseTool::OnGround(PointBeforeWall(caster.GetPosition(), position));
    const int model = desc.summonType == kCopy ? caster.m_resID : desc.npcID;
    constexpr int kIdle = 20;
    VRN_PreloadPoolManager& pools = *CoreEntry::gObjPoolMgr();
    pools.PushToPool(model, kIdle, false);
    engine::SceneObject* made = pools.ObtainObject(model, false);
    if (!made) return;
    auto* summon = ActorOn<CMonsterObject>(*made);
    // Only this client knows the summoned actor: a negative id can't be one of the server's.
    summon->Init(model, desc.npcID, -std::int64_t(CoreEntry::gBaseTool()->GetIntQueueValue()), "");
    if (!Caster()) return summon->RecycleObj();  // an event listener may have ended the cast
    made->node()->SetPosition(place);
    made->node()->SetLocalRotation(caster.node()->localRotation());
    made->node()->SetLocalScale(desc.summonType == kCopy ? caster.node()->localScale() : Vec3(1));
    if (desc.killBefore == 1 || desc.deadthToKill || desc.lifeTime != kForever)
        caster.m_skillSummonList.push_back(
            {desc.npcID, summon->m_nEntity, desc.lifeTime, float(engine::Clock::Now()), desc.deadthToKill});
    SetUp(*summon);
    CoreEntry::gActorMgr()->AddActorObj(summon);
}

void VRN_SummonCell::SetUp(CActorObject& summon) {
    CActorObject& caster = *Caster();
    summon.m_bSummonMonster = true;
    if (caster.m_ActorType == AT_PVP_PLAYER) summon.m_ActorType = AT_PVP_PLAYER;
    summon.m_TeamType = caster.IsMainPlayer() ? 1 : 3;
    if (summon.m_ActorType == AT_BOSS) summon.m_ActorType = AT_AVATAR;
    if (desc.summonType != kFresh && desc.summonType != kCopy) return;
    summon.m_BaseAttr = std::make_shared<BaseAttr>();
    if (caster.mBaseAttr()) summon.m_BaseAttr->Attrs() = caster.mBaseAttr()->Attrs();
    if (desc.summonType == kFresh) {
        summon.SetCurHp(summon.maxHp());
    } else {
        summon.WearSameAs(caster);
        summon.SetMaterialColor("OrvekMobile/CharacterColor", "_BobyColor",
                                {67 / 255.0f, 146 / 255.0f, 223 / 255.0f, 205 / 255.0f});
    }
    if (auto* agent = summon.Get<ActorAgent>()) engine::Destroy(agent);
    if (desc.followMe) {
        summon.object()->Add<AllyAgent>()->SetMaster(caster);
        // The summoned actor needs a mover that finds paths: no server sends its moves.
        summon.m_move = VRN_IMoveBase::On<VRN_LocalPlayerMove>(*summon.object());
        summon.m_move->DoInit(&summon);
    }
    summon.SetEnabled(true);
}

void VRN_SummonCell::OnSummonDeath(int entityid) {
    const ActorRef summon = CoreEntry::gActorMgr()->GetActorByEntityID(entityid);
    if (!summon || summon->IsDeath()) return;
    summon->ChangeState(AS_DEATH);
    CoreEntry::gActorMgr()->RemoveActor(summon.Get());
    // An actor that is petrified, or of a kind that can't die, has refused the death state: recycle it here.
    if (summon && !summon->IsDeath()) summon->RecycleObj();
}

void VRN_SummonCell::OnSummonUpdate(CActorObject* actor) {
    if (actor->m_skillSummonList.empty()) return;
    // Summons are hidden and shown with their master.
    for (const SummonData& data : actor->m_skillSummonList)
        if (CActorObject* summon = CoreEntry::gActorMgr()->GetActorByEntityID(data.entityid))
            summon->SetHidden(HiddenBy::DisplayLimit, actor->IsHiddenBy(HiddenBy::DisplayLimit));
    const auto now = float(engine::Clock::Now());
    KillSummons(
        *actor,
        [now](const SummonData& summon) {
            return summon.lifeTime != kForever && summon.startTime + summon.lifeTime < now;
        },
        1);
}

void VRN_SummonCell::OnMasterLeaves(CActorObject* master) {
    KillSummons(*master,
                [](const SummonData& summon) { return summon.deadthToKill || summon.lifeTime != kForever; });
}

void VRN_SummonCell::OnSummonKillAll(CActorObject* master) {
    KillSummons(*master, [](const SummonData& summon) { return summon.deadthToKill; });
}

// ---- VRN_ForceFactoryCell

void VRN_ForceFactoryCell::ApplyForce(CActorObject* actor) {
    if (!actor || !actor->CheckIfNotBossOrInQijue()) return;
    const Vec3 from = actor->GetPosition(), way = node()->position() - from;
    if (glm::dot(way, way) > desc.Radius * desc.Radius) return;
    Vec3 step = engine::Normalized(way) * (desc.Speed * float(engine::Clock::Delta()));
    step.y = 0;
    if (VRN_BaseTool::CanMoveToPos(from, from + step, 0)) actor->node()->SetPosition(from + step);
}
