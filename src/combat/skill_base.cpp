#include "combat/skill_base.h"

#include "actor/base_tool.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/player_object.h"
#include "actor/states/states_attack.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/cells/flow_cells.h"
#include "combat/cells/move_cells.h"
#include "combat/effect_components.h"
#include "combat/projectiles.h"
#include "combat/skill_cell.h"
#include "combat/skill_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

namespace {
// Seconds. A call with this delay runs in a later frame than the one that takes the object from the pool.
constexpr float kSoon = 0.000001f;
constexpr int kUnbreakable = 6;  // a skill's "subtype"

const VRN_SkillClassDisplayDesc* Display(const LuaTable& skill) {
    return CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(skill.GetOr<int>("skillDisplayID"));
}
}  // namespace

// ---- taking the pooled object and returning it

void VRN_SkillBase::OnActivate() { Call<&VRN_SkillBase::Start>(kSoon); }

void VRN_SkillBase::OnLateTick() {
    Syncm_transform();
    // An unbreakable cast goes on when its caster dies. When the caster has left, the cast ends: its effects would
    // stand still, and hit nobody.
    if (!m_actor) SkillEnd();
}

void VRN_SkillBase::Init(CActorObject* attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope) {
    m_actor = attackObj;
    m_hitActor = beHitObj;
    m_skillID = skillID;
    m_onlyShowSkillScope = onlyShowSkillScope;
    if (!attackObj) return;
    if (!onlyShowSkillScope) m_startPlayTimeSet = std::exchange(attackObj->m_actionStartPlayTime, 0);
    m_skillDesc = attackObj->GetCurSkillDesc(skillID);
    constexpr int kNoEffect = 2;
    if (m_skillDesc.GetOr<int>("e_type_1") != kNoEffect)
        m_skilleffect = ConfigDataMgr::Instance()->Skill().GetEffectConfig(m_skillDesc.GetOr<int>("effect_1"));
    Syncm_transform();
}

void VRN_SkillBase::GiveBack() {
    EndBullets();
    DestroyEfx();
    CoreEntry::gGameObjPoolMgr()->Destroy(object());
}

void VRN_SkillBase::Syncm_transform() {
    const CActorObject* actor = m_actor.Get();
    if (!shouldUpdatePositionToCastObj || !actor) return;
    node()->SetPosition(actor->GetPosition());
    node()->SetRotation(actor->node()->rotation());
}

// ---- cells

VRN_ISkillCell* VRN_SkillBase::TakeCell(const std::string& templatePath) {
    const auto& pool = CoreEntry::gGameObjPoolMgr();
    engine::SceneObject* made = pool->InstantiateSkillCell(templatePath);
    auto* cell = made ? made->Get<VRN_ISkillCell>() : nullptr;
    if (!cell) {
        if (made) pool->Destroy(made);
        return nullptr;
    }
    engine::Attach(made->node(), node());
    m_skillCellObjectlist.push_back(made);
    return cell;
}

void VRN_SkillBase::TakeCells(const CellDatas& cells, Stage stage) {
    // The server sends the dashes of all actors but the player and pets: skip the dash cells of those actors.
    CActorObject* actor = m_actor.Get();
    const bool mayDash = stage == Stage::Preview || !actor || dynamic_cast<CPlayerObject*>(actor) ||
                         dynamic_cast<CPetObject*>(actor);
    const engine::Ref cast = this;
    for (const auto& data : cells) {
        if (!mayDash && dynamic_cast<const VRN_MovePosAttackDesc*>(data.get())) continue;
        VRN_ISkillCell* cell = TakeCell(data->templatePath);
        if (!cell) continue;
        cell->Init(*data, this);
        if (!cast) return;  // the cell has ended this cast
        cell->SetAoeState(m_bIsAoe);
        if (stage != Stage::Cast) continue;
        if (dynamic_cast<VRN_PositionCell*>(cell)) canBeBroke = false;
        if (auto* composited = dynamic_cast<VRN_CompositedSkillCell*>(cell)) compositedSkillCell = composited;
    }
}

void VRN_SkillBase::SendEvent(SkilCellActionType eventType) {
    for (const auto& cell : std::vector(m_skillCellObjectlist))
        if (cell)
            if (auto* step = cell->Get<VRN_ISkillCell>()) step->OnEvent(eventType);
}

// ---- the prepare stage and the cast stage

void VRN_SkillBase::Start() {
    if (m_onlyShowSkillScope || !m_skillID) return;
    if (m_actor) targets = m_actor->m_TargetList;
    WarnOfBoss();
    const auto* display = Display(m_skillDesc);
    if (m_skilleffect && m_skilleffect.GetOr<int>("range") == 1) m_bIsAoe = false;
    if (!display || !display->prepareStage || !display->prepareStage->open) return CastSkill();
    const VRN_PrepareStage& stage = *display->prepareStage;
    m_prepareKeepTime = stage.keepTime;
    Call<&VRN_SkillBase::CastSkill>(stage.keepTime);
    if (stage.isLookAtTarget) CallEvery<&VRN_SkillBase::AutoLookatTarget>(0, 0.1);
    TakeCells(display->prepareStageDataList, Stage::Prepare);
    Syncm_transform();
}

void VRN_SkillBase::AutoLookatTarget() {
    CActorObject* actor = m_actor.Get();
    if (!actor) return;
    if (const CActorObject* target = GetSelTarget())
        actor->FaceTo(target->GetPosition());
    else
        LogMgr::Log("AutoLookatTarget() no target");
}

void VRN_SkillBase::EndPrepareStage() {
    CancelCalls<&VRN_SkillBase::CastSkill>();
    CancelCalls<&VRN_SkillBase::AutoLookatTarget>();
    SendEvent(SE_DESTROY_ACTION_EFX);
    DestroyEfx();
}

void VRN_SkillBase::BreakPrepareSkill(std::string clip) {
    EndPrepareStage();
    RemoveWarning();
    if (!m_actor || clip.empty()) return SkillEnd();
    m_actor->StopAll();
    m_actor->PlayAction(clip, true);
    Call<&VRN_SkillBase::SkillEnd>(m_actor->GetActionLength(clip));
}

void VRN_SkillBase::CastSkill() {
    if (!object()->Active()) return;
    EndPrepareStage();
    CActorObject* actor = m_actor.Get();
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(m_skillID);
    if (!actor || !action) {  // nothing to show
        Call<&VRN_SkillBase::SkillEnd>(0);
        return;
    }
    PlayClips(action);
    const engine::Ref cast = this;
    if (const auto* display = Display(m_skillDesc)) TakeCells(display->castStageDataList, Stage::Cast);
    if (!cast) return;

    const float clip = actor->GetActionLength(m_strActionName);
    const int end = m_skillDesc.GetOr<int>("skill_end");  // milliseconds
    m_overTime = ((end >= 1 ? float(end) / 1000 : clip) - m_startPlayTimeSet) / m_speed;
    if (!canBeBroke) RestartCall<&VRN_SkillBase::SkillAnimationIsOver>((clip - m_startPlayTimeSet) / m_speed);
    Call<&VRN_SkillBase::SkillEnd>(m_overTime + 0.2f);
}

bool VRN_SkillBase::HoldsCaster() const {
    const CActorObject* actor = m_actor.Get();
    const auto* attack = actor && actor->curActorState() == AS_ATTACK ? actor->State<AttackState>() : nullptr;
    return attack && attack->m_curSkillBase.Get() == this;
}

const VRN_SkillBase* VRN_SkillBase::OtherOfCaster() const {
    const auto* attack = m_actor ? m_actor->State<AttackState>() : nullptr;
    const VRN_SkillBase* current = attack ? attack->m_curSkillBase.Get() : nullptr;
    return current != this ? current : nullptr;
}

// An uninterruptible skill may outlast its animation. The caster is free when the animation ends.
void VRN_SkillBase::SkillAnimationIsOver() {
    CActorObject* actor = m_actor.Get();
    if (actor && actor->enabled() && !SubSkill && HoldsCaster()) actor->SkillEnd(0);
}

// ---- the end of a cast

void VRN_SkillBase::EndBullets() {
    for (const auto& bullet : std::exchange(attachingBulletList, {}))
        if (bullet) bullet->AutoEnd();
}

void VRN_SkillBase::ReleaseLastingCells() {
    std::erase_if(m_skillCellObjectlist,
                  [](const auto& cell) { return cell && cell->template Get<VRN_ISkillCell>()->GoOnAlone(); });
}

void VRN_SkillBase::DestroyEfx() {
    for (engine::Ref<VRN_EffectAttachPool>* effect : {&m_actionEfx, &m_actionEfx2})
        if (VRN_EffectAttachPool* playing = effect->Get()) LentParts::TakeBack(playing->object());
    for (const auto& cell : std::exchange(m_skillCellObjectlist, {}))
        if (cell) CoreEntry::gGameObjPoolMgr()->Destroy(cell.Get());
    CActorObject* actor = m_actor.Get();
    if (!actor) return;
    // The caster may play the same clips for another cast by now.
    const VRN_SkillBase* other = OtherOfCaster();
    const auto others = other ? other->Clips() : std::array<std::string, 2>();
    for (const std::string& clip : Clips())
        if (std::ranges::find(others, clip) == others.end()) actor->StopAction(clip);
}

std::array<std::string, 2> VRN_SkillBase::Clips() const {
    if (m_strActionName.empty()) return {};
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(m_skillID);
    return {m_strActionName, action.GetOr<std::string>("ani_weapon")};
}

void VRN_SkillBase::SkillEnd() {
    CancelCalls<&VRN_SkillBase::SkillEnd>();
    IsOver = true;
    const engine::Ref cast = this;
    ReleaseLastingCells();
    const ActorRef caster = m_actor;
    if (caster && !OtherOfCaster()) {
        caster->StopSound();
        caster->StopSound2();
    }
    if (caster && caster->enabled() && !SubSkill) {
        if (HoldsCaster()) caster->SkillEnd(0);  // breaks this cast, and may begin another one
        const auto* attack = caster ? caster->State<AttackState>() : nullptr;
        const VRN_SkillBase* newer = attack ? attack->m_curSkillBase.Get() : nullptr;
        if (caster && (!newer || newer == this)) caster->m_curCastSkillID = 0;
    }
    if (cast) GiveBack();
    // A caster that has begun to run during an unbreakable cast still shows the clip from before.
    if (caster && !caster->m_curCastSkillID && caster->curActorState() == AS_RUN)
        caster->State<RunState>()->PlayAnimation();
}

void VRN_SkillBase::BreakSkill(const StateRequest& stateParm) {
    if (!m_onlyShowSkillScope && m_skillDesc.GetOr<int>("subtype") == kUnbreakable) return;
    CancelCalls();
    IsOver = true;
    if (stateParm && (stateParm->state == AS_BEHIT || stateParm->state == AS_DEATH)) {
        if (m_actionEfx) m_actionEfx->DestoryObject();
        SendEvent(SE_DESTROY_ACTION_EFX);
    }
    GiveBack();
}

// ---- used by cells and states

bool VRN_SkillBase::IsSubSkill(int skillId) const {
    return compositedSkillCell && compositedSkillCell->Lists(skillId);
}
float VRN_SkillBase::GetCurActionTime() const {
    CActorObject* actor = m_actor.Get();
    return actor ? actor->GetCurActionTime(actor->GetCurPlayAction()) : 0;
}
CActorObject* VRN_SkillBase::GetSelTarget() const { return m_actor ? m_actor->TargetOf(m_skillDesc) : nullptr; }
engine::Node* VRN_SkillBase::FindChildTransform(std::string_view name) const {
    return m_actor ? VRN_BaseTool::FindChildTransform(m_actor->object(), name) : nullptr;
}
void VRN_SkillBase::AttachABullet(VRN_Bullet* bullet) {
    if (!bullet) return;
    bullet->node()->SetParent(node());
    attachingBulletList.push_back(bullet);
}

// ---- previewing a skill's range, and filling the pools

void VRN_SkillBase::ShowSkillScope() {
    const auto* display = Display(m_skillDesc);
    CActorObject* actor = m_actor.Get();
    if (!display || !actor) return LogMgr::LogError("===skillClass== is null===");
    if (ConfigDataMgr::Instance()->Skill().GetEffectConfig(m_skillID).GetOr<int>("range") == 1) m_bIsAoe = false;
    TakeCells(display->prepareStageDataList, Stage::Preview);
    TakeCells(display->castStageDataList, Stage::Preview);
    for (const auto& cell : std::vector(m_skillCellObjectlist)) {
        if (cell) warning = cell->Get<VRN_ISkillCell>()->ShowSkillScope();
        if (warning) break;
    }
    // The mark moves with the actor, at the offset that its cell gave it.
    if (warning) warning->node()->SetParent(actor->node());
}

void VRN_SkillBase::Preload(CActorObject* own, int skillID, int transferLv) {
    m_actor = own;
    m_skillID = skillID;
    m_onlyShowSkillScope = true;
    m_skillDesc = ConfigDataMgr::Instance()->Skill().GetSkillConfig(skillID);
    const auto* display = m_skillDesc ? Display(m_skillDesc) : nullptr;
    if (!display) return;
    for (const auto* list : {&display->prepareStageDataList, &display->castStageDataList})
        for (const auto& data : *list) {
            if (VRN_ISkillCell* cell = TakeCell(data->templatePath))
                cell->Preload(*data, this);
            else if (list == &display->castStageDataList)
                LogMgr::LogError("Can not found template: {0} ! of skillID {1}", data->templatePath,
                                 display->skillID);
        }
    const auto warm = [](const std::string& path) {
        if (path.empty()) return true;
        engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
        return effect && CoreEntry::gGameObjPoolMgr()->Destroy(effect);
    };
    const std::string path =
        VRN_SkillMgr::GetEffectPath(nullptr, skillID, CoreEntry::gSkillMgr()->GetSkillActon(skillID), transferLv);
    if (!warm(path)) LogMgr::LogError("can not find attackEfxTemplate path: {0}", path);
    warm(m_skillDesc.GetOr<std::string>("pfx_hurt"));
    DestroyEfx();
}
