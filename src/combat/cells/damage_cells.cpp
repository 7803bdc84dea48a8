#include "combat/cells/damage_cells.h"

#include "activities/arena/arena_mgr.h"
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/numbers.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/air_motion.h"
#include "combat/cells/frame_cells.h"
#include "combat/effect_components.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/show/tween.h"
#include "navigation/maps/scene_mgr.h"
#include "script/config/config_data_mgr.h"
#include "view/effects/particle_scaler.h"
#include "world/things/broken_object.h"

using engine::Vec3;

namespace {
bool IsLocalPlayerOrBoss(const CActorObject& actor) {
    return actor.IsMainPlayer() || actor.m_ActorType == AT_BOSS;
}
}  // namespace

// ---- VRN_DamageCell

void VRN_DamageCell::StartStep() {
    m_repeateKeep = desc.keepTime;
    const float hit = desc.hitTime / Speed(), over = Skill()->m_overTime;
    if (over < hit)
        LogMgr::LogError("技能结束时间:{0} < 打击时间:{1} , 将引发释放不出来 的BUG  skillID:{2}", over, hit,
                         Skill()->m_skillID);
    const float left = TimeUntil(hit);
    next_ = engine::Clock::Now() + left;
    if (left > 0)
        Call<&VRN_DamageCell::CalculateDamage>(left);
    else
        CalculateDamage();
}

// A long frame makes up for all repeats that were due in it. Otherwise slow phones would show fewer hits, because
// the cast ends on time.
void VRN_DamageCell::CalculateDamage() {
    CancelCalls<&VRN_DamageCell::CalculateDamage>();
    const float pause = desc.damageDiff / Speed();
    const double now = engine::Clock::Now();
    do {
        const LuaTable skill =
            Caster() ? ConfigDataMgr::Instance()->Skill().GetSkillConfig(Skill()->m_skillID) : LuaTable();
        if (!skill) return;
        Strike(skill);
        if (!Caster() || !desc.isRepeatedly || m_repeateKeep <= 0) return;  // a hit may end the cast
        --m_repeateKeep;
        next_ += pause;
    } while (pause > 0 && next_ <= now);
    Call<&VRN_DamageCell::CalculateDamage>(next_ - now);
}

void VRN_DamageCell::Strike(const LuaTable& skill) {
    const bool hasHit = m_bIsAoe ? HitAll(skill) : HitSelected(skill);
    if (!Caster()) return;
    ShowRemain();
    ShakeCamera(hasHit);
}

bool VRN_DamageCell::HitAll(const LuaTable&) {
    bool hasHit = false;
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    const bool arena = ArenaMgr::Instance()->IsArenaFight();
    const int aim = Skill()->m_skillDesc.GetOr<int>("faction_limit");
    for (const std::int64_t id : std::vector(Skill()->targets)) {
        if (!Caster()) break;
        CActorObject* target = arena ? actors.GetPlayerActorByServerID(id) : actors.GetActorByServerID(id);
        if (!target || !Caster()->IsSkillFor(aim, target)) continue;
        hasHit = true;
        StrikeByClient(Skill()->m_skillID, Caster(), target, &desc);
        if (Caster() && target->m_ActorType == AT_BOSS && Caster()->IsMainPlayer() && desc.frameStopDesc)
            AddFrameStop(*Skill(), desc.frameStopDesc->templatePath, desc.frameStopDesc, *target);
    }
    return hasHit;
}

bool VRN_DamageCell::HitSelected(const LuaTable& row) {
    const int aim = Skill()->m_skillDesc.GetOr<int>("faction_limit");
    CActorObject* target = Skill()->GetSelTarget();
    if (!target || !Caster()->IsSkillFor(aim, target) ||
        !CoreEntry::gSkillMgr()->IsSkillDamageRange(row.GetOr<int>("effect_1"), node(), target->node(),
                                                    target->GetColliderRadius()))
        return false;
    StrikeByClient(Skill()->m_skillID, Caster(), target, &desc);
    return true;
}

// Shows the effect that the hit leaves at the caster's position.
void VRN_DamageCell::ShowRemain() {
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(Skill()->m_skillID);
    const std::string path = action.GetOr<std::string>("remain");
    if (path.empty() || !desc.m_bUseRemain) return;
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!effect) return;
    float seconds = CurveLength(*effect);
    if (const float own = action.GetOr<float>("skillEfxLength"); own > 0) seconds = own;
    if (seconds <= 0.001f) seconds = Caster()->GetActionLength(action.GetOr<std::string>("animation"));
    effect->GetOrAdd<VRN_EffectAttachPool>()->InitRemain(Caster()->node(), seconds, false);
}

void VRN_DamageCell::ShakeCamera(bool hasHit) {
    if (!desc.cameraShakeDesc || !IsLocalPlayerOrBoss(*Caster())) return;
    if (desc.cameraShakeDesc->activeWhenHit && !hasHit) return;
    Skill()->SendEvent(SE_STOP_SHAKE_CAMERA);
    if (VRN_ISkillCell* shake = Skill()->TakeCell(desc.cameraShakeDesc->templatePath))
        shake->Init(*desc.cameraShakeDesc, Skill());
}

void VRN_DamageCell::OnPreload() {
    if (VRN_ISkillCell* stop = Skill()->TakeCell(kFrameStop))
        stop->Preload(desc.frameStopDesc.value_or(VRN_FrameStopCellDesc()), Skill());
    if (!desc.cameraShakeDesc) return;
    if (VRN_ISkillCell* shake = Skill()->TakeCell(desc.cameraShakeDesc->templatePath))
        shake->Preload(*desc.cameraShakeDesc, Skill());
}

void VRN_DamageCell::OnDeactivate() {
    if (Caster() && Caster()->m_ActorType == AT_BOSS) Fire(GE_BOSS_SKILL_END);
}

// A circle, a fan or a rectangle.
engine::SceneObject* VRN_DamageCell::ShowSkillScope() {
    const bool round = desc.type == DTID_FUN || !m_bIsAoe;
    const FunDamageNode& fan = desc.damageNode.funDamage;
    const bool isFan = fan.angle != 360 && m_bIsAoe;
    const CActorObject* caster = Caster();
    if (!caster || (!round && desc.type != DTID_RECT)) return nullptr;
    engine::SceneObject* mark = ResLoader::Make(!round  ? "Effect/skill/remain/fx_yujing_changfanglan"
                                                : isFan ? "Effect/skill/remain/fx_yujing_shanxinglan"
                                                        : "Effect/skill/remain/fx_yujing_yuanlan");
    if (!mark) return nullptr;
    const Vec3 ahead = caster->node()->forward();
    float above = 0.35f, before = 0;
    if (round) {
        const float scale = isFan ? fan.radius * 1.03f : fan.radius * 2 * 1.2f;
        mark->GetOrAdd<VRN_ParticleScaler>()->particleScale = scale;
        if (isFan) above *= scale / -6;
    } else {
        const RectDamageNode& rect = desc.damageNode.rectDamage;
        mark->node()->SetLocalScale({2 * rect.width, 0, rect.length});
        before = rect.offDistance;
    }
    mark->node()->SetForward(ahead);
    mark->node()->SetPosition(caster->GetPosition() + Vec3(0, above, 0) + ahead * before);
    return mark;
}

// ---- VRN_CollideDamageCell

void VRN_CollideDamageCell::StartStep() {
    if (const float left = TimeUntil(desc.endCarryOffTargetTime); left > 0)
        Call<&VRN_CollideDamageCell::EndCarryOff>(left);
    events_.On(GE_MOVE_COLLIDE_TARGET, this, &VRN_CollideDamageCell::OnCollide);
}

void VRN_CollideDamageCell::OnCollide(EventArg event) {
    CActorObject* caster = Caster();
    CActorObject* target = event && event->goParameter ? event->goParameter->Get<CActorObject>() : nullptr;
    if (!caster || !target || target->m_ActorType == caster->m_ActorType ||
        !caster->IsSkillFor(SkillFactionType::FACTION_ENEMY, target))
        return;
    std::erase_if(struck_, [](const ActorRef& actor) { return !actor; });
    if (std::ranges::find(struck_, ActorRef(target)) != struck_.end()) return;
    struck_.push_back(target);
    StrikeByClient(Skill()->m_skillID, caster, target);
}

void VRN_CollideDamageCell::EndCarryOff() {
    if (Skill()) Skill()->SendEvent(SE_STOP_CARRYOFF_TARGET);
}

// ---- VRN_CurveDamageCell

void VRN_CurveDamageCell::StartStep() {
    if (desc.curveDamageInfoList.empty()) return;
    node()->SetParent(nullptr);
    caster_ = Caster();
    skillID_ = Skill()->m_skillID;
    Call<&VRN_CurveDamageCell::CalculateDamage>(desc.curveDamageInfoList[0].hitTime);
}

void VRN_CurveDamageCell::CalculateDamage() {
    const VRN_OneCurveDamageInfo segment = desc.curveDamageInfoList[m_curIndex];
    Strike(segment);
    if (!object()->Active()) return;  // a hit has broken off the cast
    if (caster_ && ++m_curIndex < desc.curveDamageInfoList.size()) {
        const Vec3 from = node()->position(), to = from + node()->forward() * segment.length;
        node()->SetPosition(to + engine::kUp * GroundRise(from, to));
        Call<&VRN_CurveDamageCell::CalculateDamage>(desc.curveDamageInfoList[m_curIndex].hitTime);
    } else if (isAlone_) {
        CoreEntry::gGameObjPoolMgr()->Destroy(object());
    }
}

void VRN_CurveDamageCell::Strike(const VRN_OneCurveDamageInfo& segment) {
    // `Rotate` takes degrees, so this factor turns far less than the data says. The data was authored against it.
    node()->Rotate({0, segment.offsetAngle * 0.017453292f, 0});
    const Vec3 place = node()->position(), turn = node()->eulerAngles();
    const auto inside = [&](Vec3 point) {
        return VRN_BaseTool::IsPointInRectangleXZ(place, turn, segment.damageLength, segment.damageWidth, point);
    };
    for (const ActorRef& monster : LivingMonsters()) {
        if (!caster_ || !object()->Active()) return;
        if (monster && monster->m_ActorType != caster_->m_ActorType && caster_->IsAimActorType(monster.Get()) &&
            inside(monster->GetPosition()))
            StrikeByClient(skillID_, caster_.Get(), monster.Get());
    }
    if (!caster_ || !caster_->IsMainPlayer()) return;
    constexpr int kWeight = 3;
    for (const auto& prop : CoreEntry::gSceneMgr()->brokedObjArray())
        if (prop && inside(prop->node()->position()))
            if (auto* broken = prop->Get<CBrokenObject>()) broken->DoBroked(caster_->object(), kWeight);
}

// ---- VRN_LightningChainCell

namespace {
constexpr const char* kChain = "Effect/scence/fx_shandianlian";
constexpr const char* kLink = "Effect/scence/fx_shandian";
}  // namespace

void VRN_LightningChainCell::OnPreload() {
    VRN_DamageCell::OnPreload();
    for (const char* path : {kChain, kLink})
        if (engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path))
            CoreEntry::gGameObjPoolMgr()->Destroy(effect);
}

void VRN_LightningChainCell::Strike(const LuaTable& skill) {
    CActorObject* caster = Caster();
    const int aim = Skill()->m_skillDesc.GetOr<int>("faction_limit"), effect = skill.GetOr<int>("effect_1");
    const Vec3 from = caster->GetPosition();
    std::vector<ActorRef> monsters = LivingMonsters();
    std::ranges::stable_sort(monsters, {},
                             [&](const ActorRef& m) { return engine::Distance(from, m->GetPosition()); });
    std::vector<ActorRef> chain{caster};
    for (const ActorRef& monster : monsters)
        if (caster->IsSkillAim(aim, monster.Get()) &&
            CoreEntry::gSkillMgr()->IsSkillDamageRange(effect, chain.back()->node(), monster->node(),
                                                       monster->GetColliderRadius()))
            chain.push_back(monster);
    if (chain.size() < 2) return;
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(kChain);
    if (!made) return;
    made->GetOrAdd<VRN_EffectLightningChain>()->Init(*Skill(), desc, chain);
    made->GetOrAdd<VRN_EffectDestroyPool>()->Init(Vec3(0), 2);
}

void VRN_EffectLightningChain::Init(VRN_SkillBase& skill, const VRN_OneDamageInfo& info,
                                    const std::vector<ActorRef>& chain) {
    cast_ = &skill;
    caster_ = skill.m_actor;
    skillID_ = skill.m_skillID;
    info_ = info;
    const double now = engine::Clock::Now();
    for (std::size_t k = 0; k + 1 < chain.size(); ++k) {
        engine::SceneObject* line = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(kLink);
        if (!line) continue;
        line->SetActive(false);
        const double start = now + 0.3 * double(k);
        listPlay.push_back({chain[k], chain[k + 1], line, start, start + 0.75});
    }
}

void VRN_EffectLightningChain::DetachObject() {
    for (const LinePlayData& link : std::exchange(listPlay, {}))
        if (link.line) CoreEntry::gGameObjPoolMgr()->Destroy(link.line.Get());
}

void VRN_EffectLightningChain::OnLateTick() {
    const double now = engine::Clock::Now();
    for (const LinePlayData& link : std::vector(listPlay)) {
        if (!link.line || now < link.startTime) continue;
        if (now > link.endTime || !link.last) {
            link.line->SetActive(false);
            continue;
        }
        const bool begins = !link.line->ActiveSelf();
        link.line->SetActive(true);
        Place(link);
        if (begins) Strike(*link.last.Get());
        if (listPlay.empty()) return;  // the hit has ended the whole chain
    }
}

void VRN_EffectLightningChain::Place(const LinePlayData& link) {
    const Vec3 to = link.last->GetBehitEfxPosition(), from = link.frist ? link.frist->GetBehitEfxPosition() : to;
    link.line->node()->SetParent(node());
    link.line->node()->SetPosition(from);
    link.line->node()->SetRotation({1, 0, 0, 0});
    if (auto* line = link.line->Get<engine::LineRenderer>()) line->positions = {Vec3(0), to - from};
}

void VRN_EffectLightningChain::Strike(CActorObject& target) {
    const ActorRef struck = &target;
    StrikeByClient(skillID_, caster_.Get(), &target, &info_);
    if (!struck || !cast_ || (target.m_ActorType != AT_MONSTER && target.m_ActorType != AT_MECHANICS)) return;
    AddFrameStop(*cast_.Get(), kFrameStop, info_.frameStopDesc, target);
}

// ---- VRN_FocusAttackCell

void VRN_FocusAttackCell::StartStep() {
    if (TimeUntil(desc.hitTime / Speed()) > 0)
        Call<&VRN_FocusAttackCell::DoFocusAction>(desc.hitTime);
    else
        DoFocusAction();
}

void VRN_FocusAttackCell::DoFocusAction() {
    CActorObject* caster = Caster();
    if (!caster) return;
    const FunDamageNode& area = desc.damageNode.funDamage;
    // Without the ground's height the monsters would float at the caster's height.
    const Vec3 point = VRN_BaseTool::OnGround(PointAhead(*Skill()->node(), area.offDistance));
    constexpr float kBody = 1, kSeconds = 0.4f;
    for (const ActorRef& monster : LivingMonsters()) {
        if (!caster->IsAimActorType(monster.Get()) ||
            !VRN_BaseTool::IsPointInCircleXZ(point, monster->GetPosition(), area.radius, kBody))
            continue;
        EndFlights(*monster.Get());
        engine::Tween::On(monster->node())->Move(point, kSeconds);
    }
}
