/*
 * Turns presses and game events into casts and keeps the cooldown display current. Touches reach
 * `OnPress`, whose release leads to `OnClick`; that casts at once or leaves an order with the
 * player, while `OnLateTick` repeats the cast during a hold. The two share `m_isPressed`,
 * `m_hasCast` and `m_sendRatio`, so that a release doesn't repeat a blow that the hold has begun.
 * The lock has no field of its own: `IsLocked` reads whether `m_ImageDisable` is active, so
 * showing that image also blocks clicks and repeats.
 */
#include "view/controls/skill_button.h"

#include "actor/actor_ref.h"
#include "actor/base_attr.h"
#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "assets/atlas_manager.h"
#include "combat/skill_cast_mgr.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/guide_element.h"

using engine::PointerPhase;

namespace {

VRN_SkillCastMgr* Casts() { return VRN_ModuleMgr::MM()->GSkillCastMgr.Get(); }
LuaTable RowOf(int skill) { return ConfigDataMgr::Instance()->Skill().GetSkillConfig(skill); }

// True for skills that break off the caster's current blow.
bool EndsBlow(int skill) { return RowOf(skill).GetOr<int>("showtype") == SkillDataConfig::kBreaksOwnSkill; }

}  // namespace

// ---- the button's parts

void VRN_SkillButtonImpl::OnWake() {
    const auto part = [this](const char* name) -> engine::SceneObject* {
        const engine::Node* child = node()->Child(name);
        return child ? child->Owner() : nullptr;
    };
    const auto find = [&](auto& graphic, const char* name) {
        if (const engine::SceneObject* object = part(name))
            graphic = object->Get<std::remove_reference_t<decltype(*graphic)>>();
    };
    find(m_TextCDCountDown, "Label_CD");
    find(m_ImageSkillIcon, "Image_SkillIcon");
    find(m_ImageCD, "Image_Cd");
    find(m_OpenLevel, "OpenLevel");
    m_ImageDisable = part("Image_Disable");
    m_ImageBeautyLock = part("ImageBeautyLock");
    BeautyEffect = part("CellEffect");
    CooolEffect = part("CooolEffect");
    for (const Part& effect : {BeautyEffect, m_ImageBeautyLock, CooolEffect, EnergyBall}) Show(effect, false);
    // Slots 2 to 5 begin locked and without an icon, until `OpenAtLevel` and `OnSetSkill` change
    // that. Other buttons keep the state of their template here.
    if (IsSkillSlot() && m_ImageDisable) {
        SetLocked(true);
        ShowIcon(false);
    }
    using B = VRN_SkillButtonImpl;
    events_.On(GE_EU_ONSETSKILLID, this, &B::OnSetSkill);
    events_.On(GE_EU_ONSKILLCOOLDOWN, this, &B::OnCooldown);
    events_.On(GE_EU_ONCANCELSKILLCOOL, this, &B::OnCancelCooldown);
    events_.On(GE_EU_ONPRESS_SKILLBUTTON, this, &B::OnPressedElsewhere);
    events_.On(GE_EU_ONPROCESSING_SKILLBUTTON, this, &B::OnHeldElsewhere);
    events_.On(GE_EU_SKILL_UPDATEICON, this, &B::UpdateIcon);
    events_.On(GE_CC_StoryStart, this, &B::CancelPress);  // or the player would strike the air in the cutscene
}

void VRN_SkillButtonImpl::OnBegin() { ShowCountdown(false); }

// The image is the lock itself, so a button without `m_ImageDisable` can't be locked.
void VRN_SkillButtonImpl::SetLocked(bool lock) {
    Show(m_ImageDisable, lock);
    if (m_OpenLevel) m_OpenLevel->object()->SetActive(lock);
}

void VRN_SkillButtonImpl::OpenAtLevel(int level) {
    SetLocked(PlayerData::Instance()->BaseAttr.Level() < level);
    if (!skillID) ShowOpenLevel(level);  // a skill shows its own level
}

void VRN_SkillButtonImpl::ShowIcon(bool shown) {
    if (m_ImageSkillIcon) m_ImageSkillIcon->object()->SetActive(shown);
}

// ---- the skill on the button

void VRN_SkillButtonImpl::OnSetSkill(EventArg event) {
    if (event->intParameter != buttonindex) return;
    skillID = event->intParameter1;
    m_nPlayerID = event->intParameter2;
    UpdateSkillIcon();
    ShowOpenLevel(RowOf(skillID).GetOr<int>("needLvl"));
}

// Once `skillID` is 0, `OnLateTick` returns early and would no longer hide a running countdown, so
// it is hidden here. The lock stays as it is.
void VRN_SkillButtonImpl::Empty() {
    skillID = 0;
    Show(CooolEffect, false);
    Show(EnergyBall, false);
    ShowIcon(false);
    ShowCountdown(false);
}

void VRN_SkillButtonImpl::ResetInfo() {
    if (!object()->Active()) return;
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    // A map without a config row counts as one that allows morphing.
    bBeautyLock = map && !map.GetOr<bool>("can_change");
    strMapName = map.GetOr<std::string>("name");
    Empty();
    SetLocked(true);
    if (IsMorph()) Show(m_ImageBeautyLock, bBeautyLock);
}

// If `GetTransferSkillID` gives a skill slot another id, and that passive skill has a config row,
// the button shows the icon from that row. Otherwise it shows the icon of the skill itself.
std::string VRN_SkillButtonImpl::GetSkillIcon() const {
    if (IsSkillSlot() && skillID) {
        const int became = BaseAttr::GetTransferSkillID(RoleData::Instance()->serverID, skillID);
        const LuaTable row =
            became ? ConfigDataMgr::Instance()->Skill().GetPassiveSkillConfig(became) : LuaTable();
        if (row) return row.GetOr<std::string>("icon");
    }
    return RowOf(skillID).GetOr<std::string>("icon");
}

void VRN_SkillButtonImpl::UpdateIcon() {
    const std::string icon = GetSkillIcon();
    Enable(m_ImageSkillIcon, !icon.empty());
    if (icon.empty()) return LogMgr::LogError("技能没找到图标  skillID:{0}", skillID);
    if (m_ImageSkillIcon) m_ImageSkillIcon->sprite = AtlasManager::Instance()->GetSprite(icon);
}

void VRN_SkillButtonImpl::UpdateSkillIcon() {
    UpdateIcon();
    if (m_ImageDisable) {
        if (!IsSkillSlot()) SetLocked(bBeautyLock);  // skill slots are unlocked by the player's level instead
        ShowIcon(!bBeautyLock);
        Show(EnergyBall, !bBeautyLock);
    }
    const bool isCooling = Casts() && Casts()->IsInCoolDownTime(skillID);
    if (isCooling) {
        if (!bBeautyLock) ShowCountdown(true);
    } else {
        // If the former skill was still cooling down, `UpdateCD` would take the new, ready skill
        // for one that has just cooled, and play the effect.
        bCDCool = false;
        if (m_ImageCD) m_ImageCD->fillAmount = 1;
        FillEnergy(1);
        ShowCountdown(false);
    }
    Show(BeautyEffect, !isCooling);
}

// Sets whether the label is enabled, while `SetLocked` sets whether its object is active. The
// label is visible only when both are on, so level 0 hides it even on a locked button.
void VRN_SkillButtonImpl::ShowOpenLevel(int level) {
    if (!m_OpenLevel) return;
    constexpr int kOpensAtLevel = 127;
    m_OpenLevel->text = level ? LocalizeDocument::GetDoc(kOpensAtLevel, engine::ToText(level)) : "";
    m_OpenLevel->SetEnabled(level != 0);
}

// ---- presses

// Also takes drags, which it ignores. Otherwise a finger that slides on the button might drag a parent of it,
// which would end the press.
bool VRN_SkillButtonImpl::Takes(PointerPhase phase) const {
    return phase == PointerPhase::Down || phase == PointerPhase::Up || phase == PointerPhase::Drag;
}

void VRN_SkillButtonImpl::OnPointer(PointerPhase phase, const engine::PointerEvent& event) {
    if (phase == PointerPhase::Down) OnPress(true);
    if (phase != PointerPhase::Up) return;
    // Comes before the check for other fingers: a cancelled touch ends the press even if another
    // finger still rests on the button.
    if (event.cancelled) return CancelPress();
    if (engine::IsPressed(*this)) return;  // by another finger
    OnPress(false);
    if (guidewidget && !IsLocked()) guidewidget->OnButtonClick();
}

// With `m_isPressed` cleared first, `OnPress` restores the button's size but doesn't take the call
// for a release, so `OnClick` doesn't run.
void VRN_SkillButtonImpl::CancelPress() {
    m_isPressed = false;
    OnPress(false);
}

void VRN_SkillButtonImpl::OnPress(bool isPressed) {
    // A locked button doesn't shrink, but a release restores the size in any case, because the
    // lock may have come during the press.
    if (!isPressed || !IsLocked())
        node()->SetLocalScale(isPressed ? engine::Vec3(0.95f, 0.95f, 1) : engine::Vec3(1));
    const bool wasPressed = std::exchange(m_isPressed, isPressed);
    if (isPressed) {
        m_hasCast = false;
        SuspendSteering();
    } else if (wasPressed) {
        OnClick();
    }
}

// While the attack button is held, the joystick must not interrupt the attack.
void VRN_SkillButtonImpl::SuspendSteering() {
    CPlayerObject* player = MainPlayer();
    if (player && IsNormalAttack()) player->ReqirueCanNotBeControlledByInputFromNormalAttack();
}

void VRN_SkillButtonImpl::OnClick() {
    if ((IsMorph() && !MayMorph()) || !skillID) return;
    CPlayerObject* player = MainPlayer();
    // Must stay ahead of the checks below. A release that they reject would otherwise leave the
    // joystick blocked.
    if (player && IsNormalAttack()) player->ReleaseCanNotBeControlledByInputFromNormalAttack();
    if (IsLocked() || !RowOf(skillID)) return;
    // Shortens the wait for the first cast of the next hold. With frames of 0.02 seconds it goes
    // 0.03, 0.01, -0.01, so the third frame casts; later casts of that hold wait 0.1 seconds.
    m_sendRatio = 0.05f;
    if (IsMorph()) engine::LogWarning(engine::Format("Player_Skill_Beauty:{0}", skillID));
    // A skill that can't be cast again yet neither waits nor replaces an order that does.
    if (!Casts() || !Casts()->MayRequest(skillID)) return;
    // The button was held long enough to begin the blow that this press is for.
    if (m_hasCast && player->curActorState() == AS_ATTACK) return;
    // Magic keys and further steps of the current cast don't wait, and don't replace an order that does.
    if (player->IsInEndure() && player->CanCastSkill(skillID)) return Cast();
    // Players go on tapping the attack button after they have tapped a skill.
    if (IsNormalAttack() && player->HasOrder()) return;
    // The order may run later, when the slot holds another skill, so it keeps a copy of the id
    // instead of reading `skillID`.
    player->TakeOrder([caster = ActorRef(player), skill = skillID] {
        // After a morph the caster is gone: the player has another body, with other skills.
        if (!caster || (caster->IsInEndure() && !EndsBlow(skill))) return false;
        Casts()->CastSkill(skill);
        return true;
    });
}

void VRN_SkillButtonImpl::Cast() {
    if (skillID && Casts()) Casts()->CastSkill(skillID);
}

// The flag in the cast manager is shared by the buttons: the first one with this index sets it,
// and others then ignore the press. This class doesn't clear it.
void VRN_SkillButtonImpl::OnPressedElsewhere(EventArg event) {
    VRN_SkillCastMgr* casts = Casts();
    if (event->intParameter != buttonindex || !casts || casts->IsPressButtonHandled()) return;
    casts->SetPressButtonHandled(true);
    Cast();
}

void VRN_SkillButtonImpl::OnHeldElsewhere(EventArg event) {
    // An event that carries no bool counts as a release.
    const bool* isPressed = event->objParameter.If<bool>();
    if (event->intParameter == buttonindex) OnPress(isPressed && *isPressed);
}

// ---- cooldown, updated in each frame

void VRN_SkillButtonImpl::OnLateTick() {
    CPlayerObject* player = MainPlayer();
    VRN_SkillCastMgr* casts = Casts();
    // This also stops the repeated casts of a held button, not just the display.
    if (!skillID || !player || !casts || bBeautyLock) return;
    // Shows the skill's own cooldown or that of its group, whichever ends later. Its length is cut to whole
    // seconds.
    const bool isOwn = casts->QueryShareCDOverTime(skillID) < casts->QuerySkillCDOverTime(skillID);
    const int length = isOwn ? casts->GetSkillCDTime(skillID) : casts->GetShareSkillCDTime(skillID);
    const float begin = isOwn ? casts->GetSkillCDBegin(skillID) : casts->GetShareSkillCDBegin(skillID);
    // The division is done in integers: a length of 2500 gives a total of 2, so 1.5 seconds after
    // the begin the mask is a quarter full. A length below 1000 gives 0 and counts as cooled.
    UpdateCD(float(engine::Clock::Now()) - begin, float(length / 1000));

    // The timer stands still while the skill can't be requested, and goes on from the same value
    // afterwards.
    if (!m_isPressed || !casts->MayRequest(skillID)) return;
    m_sendRatio -= float(engine::Clock::Delta());
    if (m_sendRatio > 0) return;
    m_sendRatio = 0.1f;
    // Unlike `OnClick`, a hold leaves no order. It tries again when the timer, already reset
    // above, has run out.
    if (player->IsInEndure() || player->HasOrder()) return;
    SuspendSteering();
    if (IsLocked()) return;
    Cast();
    m_hasCast = true;
}

void VRN_SkillButtonImpl::UpdateCD(float passed, float total) {
    if (passed < total) {
        bCDCool = true;
        if (m_ImageCD) IsMorph() ? ShowMorphRunning(passed, total) : ShowRunning(passed, total);
        return;
    }
    // The flag is true in just the first frame after a cooldown, so the effect starts once for
    // each cooldown.
    const bool hasCooled = std::exchange(bCDCool, false);
    if (hasCooled && CooolEffect) {
        Show(CooolEffect, true);
        RestartCall<&VRN_SkillButtonImpl::HideCoolEffect>(0.5);
    }
    // `ShowsCountdown` catches a countdown that an event has shown but no frame has seen running.
    // For 800 milliseconds `StartCountdown` shows 0, while `OnLateTick` computes a total of 0 and
    // never sets `bCDCool`.
    if (m_ImageCD && (hasCooled || ShowsCountdown())) IsMorph() ? ShowMorphReady() : ShowReady();
}

void VRN_SkillButtonImpl::ShowRunning(float passed, float total) {
    const float left = total - passed;
    ShowCountdown(true);
    // Skips changes too small to see: with a total of 20 seconds, the mask moves about every 0.2
    // seconds.
    if (std::abs(m_ImageCD->fillAmount - left / total) > 0.01f) m_ImageCD->fillAmount = left / total;
    WriteCountdown(engine::RoundHalfEven(left));
}

void VRN_SkillButtonImpl::ShowReady() {
    m_ImageCD->fillAmount = 1;
    ShowCountdown(false);
}

// The text is made only when the number changes. Code that set the text directly would leave
// `m_LastShowCD` wrong, and the next equal number would not be written.
void VRN_SkillButtonImpl::WriteCountdown(int seconds) {
    if (std::exchange(m_LastShowCD, seconds) != seconds && m_TextCDCountDown)
        m_TextCDCountDown->text = IsMorph() ? UiUtil::GetTimeString(seconds, false) : engine::ToText(seconds);
}

void VRN_SkillButtonImpl::ShowCountdown(bool shown) {
    Enable(m_ImageCD, shown || IsMorph());  // the mask of the morph button also shows that the player may morph
    Enable(m_TextCDCountDown, shown);
}

// The text is asked first because the mask of the morph button stays enabled when the skill is
// ready.
bool VRN_SkillButtonImpl::ShowsCountdown() const {
    return m_TextCDCountDown ? m_TextCDCountDown->enabled() : m_ImageCD && m_ImageCD->enabled();
}

// ---- cooldown events. They update the countdown before the next `OnLateTick` does.

bool VRN_SkillButtonImpl::IsOwn(EventArg event) const {
    return event->intParameter1 == skillID && event->intParameter2 == m_nPlayerID;
}

// Events about other actors arrive here too. A cooldown of this button's own skill shows the time
// from the manager's data. Another skill of the same player counts only if both share a group
// other than 0, and then shows the `group_cd` of the skill that was cast.
void VRN_SkillButtonImpl::OnCooldown(EventArg event) {
    const int skill = event->intParameter1, actor = event->intParameter2;
    if (IsOwn(event)) {
        const auto data = Casts() ? Casts()->GetSkillCDData(actor, skill) : nullptr;
        if (data && MainPlayer() && MainPlayer()->m_nEntity == actor) StartCountdown(data->iCDCoolTime);
    } else if (skill && m_nPlayerID > 0 && actor == m_nPlayerID) {
        const LuaTable other = RowOf(skill);
        const int group = other.GetOr<int>("group_cd_id");
        if (group && group == RowOf(skillID).GetOr<int>("group_cd_id"))
            StartCountdown(other.GetOr<int>("group_cd"));
    }
}

void VRN_SkillButtonImpl::StartCountdown(int milliseconds) {
    if (bBeautyLock) return;  // `OnLateTick` wouldn't update or hide the countdown
    WriteCountdown(milliseconds / 1000);
    ShowCountdown(true);
}

// Leaves `bCDCool` alone, so if the skill was cooling down, the next `OnLateTick` that finds the
// cooldown over still plays the effect.
void VRN_SkillButtonImpl::OnCancelCooldown(EventArg event) {
    if (!IsOwn(event) || !Casts() || !Casts()->GetSkillCDData(m_nPlayerID, skillID)) return;
    WriteCountdown(0);
    ShowCountdown(false);
}
