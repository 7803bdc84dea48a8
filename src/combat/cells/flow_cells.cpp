/*
 * Three kinds of cell that steer a running cast: one plays a further clip with sounds, effect and
 * ground mark, one adds up the damage its caster takes until the preparation breaks, and one
 * starts more skills on a timer. They set themselves up in StartStep or OnPreload and are then
 * driven by delayed calls, events or ticks. By then the cast or its caster may be gone, so these
 * later steps test for them. The preparation cells also share a static list, whose last entry owns
 * the single bar in the interface.
 */
#include "combat/cells/flow_cells.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "actor/states/states_attack.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/effect_components.h"
#include "combat/skill_effects.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/show/curve_animator.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"
#include "ui/panels/ui_event_mgr.h"
#include "view/effects/particle_scaler.h"

using engine::Vec3;

// ---- VRN_ActionCell

void VRN_ActionCell::OnPreload() {
    // Takes the effect from the pool and hands it straight back, so the first loading falls here
    // and not in the middle of a cast.
    if (desc.efx.empty()) return;
    if (engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(desc.efx))
        CoreEntry::gGameObjPoolMgr()->Destroy(effect);
}

void VRN_ActionCell::StartStep() {
    // The mark appears at once and the clip only after `delayTime`, so the delay is the time a
    // player has to see the warning.
    ShowWarning();
    if (desc.delayTime > 0)
        Call<&VRN_ActionCell::DoAction>(desc.delayTime);
    else
        DoAction();
}

void VRN_ActionCell::ShowWarning() {
    if (desc.efxWarning.empty()) return;
    m_WarningefxObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(desc.efxWarning);
    if (!m_WarningefxObj) return;
    const Vec3 ahead = Caster()->node()->forward();
    const Vec3 place = desc.shouldAttachToOwner ? Caster()->GetPosition() : Skill()->node()->position();
    const Vec3 ground = VRN_BaseTool::OnGround(place + ahead * desc.damageNode.funDamage.offDistance);
    engine::Node& mark = *m_WarningefxObj->node();
    constexpr float kAbove = 0.3f, kLarger = 1.1f;
    if (desc.type == DTID_FUN) {
        const FunDamageNode& fan = desc.damageNode.funDamage;
        // A radius of 4 gives a scale of 4.4 for a narrower fan and 8.8 for a full circle.
        m_WarningefxObj->GetOrAdd<VRN_ParticleScaler>()->particleScale =
            fan.radius * kLarger * (fan.angle == 360 ? 2 : 1);
        if (fan.angle <= 360) {
            mark.SetPosition(ground + Vec3(0, kAbove + 0.1f, 0));
            mark.SetForward(ahead);
        }
    } else if (desc.type == DTID_RECT) {
        const RectDamageNode& rect = desc.damageNode.rectDamage;
        // The height is flattened to 0. A rectangle 2 wide and 5 long is marked as 2.2 by 5.5.
        mark.SetLocalScale({rect.width * kLarger, 0, rect.length * kLarger});
        mark.SetForward(ahead);
        mark.SetPosition(ground + Vec3(0, kAbove, 0));
    }
}

void VRN_ActionCell::DoAction() {
    CActorObject* caster = Caster();
    if (!caster) return;
    if (!desc.name.empty() && !caster->IsDeath()) {  // an unbreakable cast outlives its caster
        caster->PlayAction(desc.name, false);
        caster->SetActionTime(desc.name, desc.setStartTime);
        caster->SetActionSpeed(desc.name, desc.speed);
    }
    // Sounds and effect come even when the caster is dead; only the clip is left out.
    PlaySkillSounds(*caster, desc.sound1, desc.sound2);
    if (!desc.efx.empty()) ShowEffect();
}

void VRN_ActionCell::ShowEffect() {
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(desc.efx);
    if (!made) return;
    float length = CurveLength(*made, desc.speed);
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(Skill()->m_skillID);
    // A positive `skillEfxLength` in the skill's row beats the length of the effect's own curves.
    // If neither gives a usable length, the effect lasts 5.
    if (const float own = action.GetOr<float>("skillEfxLength"); own > 0) length = own;
    if (length <= 0.001f) length = 5;
    auto* effect = made->GetOrAdd<VRN_EffectAttachPool>();
    if (desc.shouldAttachToOwner) {
        effect->Init(Caster()->node(), length, true);
        LentParts::Lend(*made, *Caster());
    } else {
        effect->Init(Skill()->node(), length, false);
        PutOn(*made->node(), *Skill()->node());
    }
    // Kept so that OnEvent and OnDeactivate can end the effect before its length is over.
    m_actionEfx = effect;
}

void VRN_ActionCell::OnEvent(SkilCellActionType eventType) {
    if (eventType != SE_DESTROY_ACTION_EFX) return;
    if (m_actionEfx) m_actionEfx->DestoryObject();
}

// An effect below the skill's object ends with it. An effect on the caster plays to its end.
void VRN_ActionCell::OnDeactivate() {
    // The mark goes in either case, even if the cast ends before DoAction has run.
    CoreEntry::gGameObjPoolMgr()->Destroy(m_WarningefxObj.Get());
    if (m_actionEfx && !desc.shouldAttachToOwner) m_actionEfx->DestoryObject();
}

// ---- VRN_BreakPrepareCell

bool VRN_BreakPrepareCell::HasBar() const { return !bars_.empty() && bars_.back() == this; }

void VRN_BreakPrepareCell::StartStep() {
    // A threshold below 1 switches the cell off. It also keeps the division in ShowMissing from
    // meeting zero, as a cell gets into `bars_` only after this test.
    if (desc.breakDamageHP < 1) return;
    events_.On(GE_DAMAGE_CHANGE, this, &VRN_BreakPrepareCell::OnDamage);
    if (!desc.isUsedUI) return;
    // Going to the end of the list takes the bar over from any older preparation. HideBar gives it
    // back.
    bars_.emplace_back(this);
    ShowBar();
    CallEvery<&VRN_BreakPrepareCell::UpdateShowTime>(1, 1);
}

void VRN_BreakPrepareCell::ShowBar() const {
    // The arguments travel apart from the event, so they have to be set before it is sent.
    VRN_UIEventMgr::SetArg(UIEventParam::Param1, 1.0f);
    VRN_UIEventMgr::SetArg(UIEventParam::Param2, Skill()->m_prepareKeepTime);
    VRN_UIEventMgr::SendEvent("EU_DPSBAR_SHOW");
}

void VRN_BreakPrepareCell::ShowMissing() const {
    // With a threshold of 1000, 250 damage leaves 0.75 of the bar. 1200 damage would give -0.2,
    // which is raised to 0.
    const float missing = float(desc.breakDamageHP - m_hadDamageValue) / float(desc.breakDamageHP);
    VRN_UIEventMgr::SetArg(UIEventParam::Param1, std::max(0.0f, missing));
    VRN_UIEventMgr::SendEvent("EU_DPSBAR_SET_PERCENT_VAULE");
}

void VRN_BreakPrepareCell::UpdateShowTime() {
    // Counts on while another preparation has the bar, so the time is right when the bar comes
    // back.
    ++seconds_;
    if (HasBar()) ShowTime();
}

void VRN_BreakPrepareCell::ShowTime() const {
    if (!Skill()) return;
    // With a keep time of 3.5, the bar shows 1 after two seconds and 0 from the third on.
    const float left = std::max(0.0f, Skill()->m_prepareKeepTime - float(seconds_));
    VRN_UIEventMgr::SetArg(UIEventParam::Param1, std::floor(left));
    VRN_UIEventMgr::SendEvent("EU_DPSBAR_SET_TIME_VAULE");
}

void VRN_BreakPrepareCell::OnDamage(EventArg event) {
    // An unbreakable cast goes on when its caster dies. Hits on the body mustn't make it reel.
    if (!Caster() || Caster()->IsDeath() || !event || event->intParameter != Caster()->m_nEntity) return;
    // `intParameter` told whose damage this is, and `intParameter2` is the amount. It counts
    // without a bar too.
    m_hadDamageValue += event->intParameter2;
    if (HasBar()) ShowMissing();
    // This also hides the bar. A listener to the event above may have ended the cast.
    if (m_hadDamageValue >= desc.breakDamageHP && Skill()) Skill()->BreakPrepareSkill(desc.behitAction);
}

void VRN_BreakPrepareCell::HideBar() {
    // Ask before erasing: afterwards this cell is no longer in the list and the answer would be
    // false.
    const bool hadBar = HasBar();
    std::erase_if(bars_, [this](const auto& cell) { return !cell || cell == this; });
    if (!hadBar) return;
    VRN_UIEventMgr::SendEvent("EU_DPSBAR_HIDE");
    if (bars_.empty() || !bars_.back()->Skill()) return;
    const VRN_BreakPrepareCell& other = *bars_.back();
    // ShowBar presents a full bar with the whole time, so the true time and damage of the older
    // preparation must follow it.
    other.ShowBar();
    other.ShowTime();
    other.ShowMissing();
}

// ---- VRN_CompositedSkillCell

bool VRN_CompositedSkillCell::Lists(int skillId) const {
    return std::ranges::find(desc.SkillList, skillId, &VRN_SubSkillDesc::SkillId) != desc.SkillList.end();
}

void VRN_CompositedSkillCell::OnTick() {
    if (desc.SkillList.empty() || IsPreview()) return;
    // Taken before the frame is added, so a delay of 0 is due on the first tick. With frames of
    // 0.03, a delay of 0.05 is due on the third, when `now` is 0.06.
    const float now = timer;
    timer += float(engine::Clock::Delta());
    // Walks a copy, because entries are erased from the real list inside the loop.
    for (const VRN_SubSkillDesc& sub : std::vector(desc.SkillList)) {
        if (sub.DelayTime > now) continue;
        if (!Skill()) return;  // the sub-skill before has broken this cast
        CastSub(sub.SkillId);
        // Erased only after the cast, so Lists still reports the skill while it is starting. The
        // entry goes even if the caster refused it, so it isn't tried again.
        std::erase_if(desc.SkillList, [&](const VRN_SubSkillDesc& s) {
            return s.SkillId == sub.SkillId && s.DelayTime == sub.DelayTime;
        });
    }
}

// A sub-skill becomes the current cast of the caster's attack state, which breaks this cast. If this cast is
// unbreakable it goes on: make it the current one again.
void VRN_CompositedSkillCell::CastSub(int skillId) {
    CActorObject* caster = Caster();
    if (!caster) return;
    // OnCastSkill may end this cast, so the reference and the id are taken beforehand and the
    // reference is tested afterwards.
    const engine::Ref<VRN_SkillBase> own = Skill();
    const int ownId = Skill()->m_skillID;
    auto* attack = caster->State<AttackState>();
    const auto current = [attack] { return attack ? attack->m_curSkillBase : nullptr; };
    const engine::Ref<VRN_SkillBase> before = current();
    caster->OnCastSkill(skillId);
    if (!own || own->IsOver || !own->m_actor) return;
    // Without an attack state both sides are null and this returns, so `attack` can be used below
    // without a test.
    if (current() == before) return;  // refused: the caster is busy with another cast
    caster->m_curCastSkillID = ownId;
    // Mark the sub-skill while it is still the current one; the next lines put this cast back in
    // its place.
    if (VRN_SkillBase* sub = attack->m_curSkillBase.Get()) sub->SubSkill = true;
    attack->m_curSkillBase = own;
    attack->m_curSkillID = ownId;
}

void VRN_CompositedSkillCell::OnPreload() {
    for (const VRN_SubSkillDesc& sub : desc.SkillList) {
        // This skill is already being preloaded, so an entry that names it is skipped.
        if (sub.SkillId == Skill()->m_skillID) continue;
        const LuaTable row = ConfigDataMgr::Instance()->Skill().GetSkillConfig(sub.SkillId);
        const auto* display =
            row ? CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(row.GetOr<int>("skillDisplayID")) : nullptr;
        // Each lookup yields null when the one before failed, and such a sub-skill is passed over.
        engine::SceneObject* made =
            display ? CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase(display->templatePath) : nullptr;
        auto* skill = made ? made->Get<VRN_SkillBase>() : nullptr;
        if (!skill) continue;
        skill->Preload(nullptr, sub.SkillId, 0);
        // The object was made only for preloading, without a caster, so it is broken off at once.
        skill->BreakSkill(NewState(AS_DEATH, sub.SkillId));
    }
}
