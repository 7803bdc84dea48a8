#include "view/controls/skill_bar.h"

#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "combat/skill_cast_mgr.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/interface/widgets.h"
#include "features/growth/tranform_mgr.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

constexpr const char* kOpenTips = "UISkillOpenTips";

const BaseAttr& Own() { return PlayerData::Instance()->BaseAttr; }
const std::vector<int>& OpeningLevels() {
    return ConfigDataMgr::Instance()->Skill().GetSkillLockLevel(Own().Prof());
}

}  // namespace

void VRN_SkillUIParentImpl::OnBegin() {
    const engine::Node* attack = node()->Child("AttackBtn");
    if (auto* button = attack ? attack->Get<engine::Button>() : nullptr)
        button->onClick.Add([] { CoreEntry::gActorMgr()->AutoSelectTarget(10); });
}

void VRN_SkillUIParentImpl::OnActivate() {
    Call<&VRN_SkillUIParentImpl::delayInit>(0.001);  // a moment later, because the buttons may not be awake yet
    PlaceGroups();
    using B = VRN_SkillUIParentImpl;
    for (const GameEvent ge : {GE_SC_CHANGE_BEGIN, GE_SC_CHANGE_END}) events_.On(ge, this, &B::PlaceGroups);
    for (const GameEvent ge : {GE_SKILL_LIST, GE_SKILL_LEARN, GE_SKILL_ADD, GE_SKILL_REMOVE})
        events_.On(ge, this, &B::delayInit);
    events_.On(GE_SKILL_UPGRADE, this, &B::BindSkills);
    events_.On(GE_PLAYER_LV, this, &B::OnLevelUp);
}

// ---- the group of buttons that fits the player's shape

void VRN_SkillUIParentImpl::PlaceGroups() {
    const bool isMorphing = CoreEntry::gMorphMgr()->IsMorphing();
    const auto place = [](const engine::Ref<engine::SceneObject>& group, bool shown) {
        constexpr float kOutOfSight = 400;
        engine::RectNode* rect = group ? group->node()->AsRect() : nullptr;
        if (rect) rect->SetAnchoredPosition({shown ? 0 : kOutOfSight, 0});
    };
    place(SillUIHiti, isMorphing);
    place(SillUI, !isMorphing);
}

// ---- skills

void VRN_SkillUIParentImpl::delayInit() {
    if (!MainPlayer()) return;
    if (SkillCell_Morph) SkillCell_Morph->ResetInfo();
    for (const Button& button : SkillHetiButton)
        if (button) button->ResetInfo();
    BindSkills();
    ReBindLock();
}

void VRN_SkillUIParentImpl::BindSkills() {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    player->ReBindSkill();
    for (const Button& button : SkillButton)
        if (button && !player->m_skillBindsDict.contains(button->buttonindex)) button->Empty();
    player->RebindSkillButton();
    if (const auto& casts = VRN_ModuleMgr::MM()->GSkillCastMgr) casts->UpdateSkillCD();
}

// ---- levels that open slots

void VRN_SkillUIParentImpl::ReBindLock() {
    const std::vector<int>& levels = OpeningLevels();
    for (std::size_t i = 0; i < SkillButton.size(); ++i)
        if (SkillButton[i]) SkillButton[i]->OpenAtLevel(i < levels.size() ? levels[i] : 0);
}

void VRN_SkillUIParentImpl::OnLevelUp(EventArg event) {
    const int before = event->intParameter, now = Own().Level();
    const std::vector<int>& levels = OpeningLevels();
    const auto opened = std::ranges::find_if(levels, [&](int level) { return before < level && level <= now; });
    if (opened == levels.end()) return;
    const int slot = int(opened - levels.begin());
    Fire(GE_SHOW_BATTER);
    Call<&VRN_SkillUIParentImpl::DelayReBindLock>(delayTime);
    if (PanelBase* tips = MainPanelMgr::Instance()->ShowDialog(kOpenTips, true, 0)) tips->ShowInfo(slot);
}

void VRN_SkillUIParentImpl::DelayReBindLock() {
    if (MainPanelMgr::Instance()->isLoadedPanel(kOpenTips)) MainPanelMgr::Instance()->HideDialog(kOpenTips, true);
    ReBindLock();
}
