// The button that morphs the player. Its mask drains while the player is morphed, then fills until the player may
// morph again. A ball of energy shows the same.
#include "core/core_entry.h"
#include "core/ui_tips.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "script/localize_document.h"
#include "view/controls/skill_button.h"

bool VRN_SkillButtonImpl::MayMorph() {
    constexpr int kNotReady = 1502, kNotOnThisMap = 1517;
    if (bBeautyLock) {
        UITips::ShowTips(LocalizeDocument::GetDocOf(kNotOnThisMap, strMapName));
        return false;
    }
    if (IsLocked()) {
        UITips::ShowUnHeroModelShow();
        return false;
    }
    // While the button is held, it casts before the click, and then it shows the cooldown of this cast.
    if (!m_hasCast && m_ImageCD && m_ImageCD->fillAmount < 1)
        UITips::ShowTips(LocalizeDocument::GetDoc(kNotReady));
    return true;
}

void VRN_SkillButtonImpl::FillEnergy(float share) {
    if (!EnergyBall) return;
    for (const char* name : {"qiu", "qiu1"}) {
        const engine::Node* ball = EnergyBall->node()->Child(name);
        auto* renderer = ball ? ball->Get<engine::Renderer>() : nullptr;
        if (const auto material = renderer ? renderer->OwnMaterial() : nullptr)
            material->Set("_offect", engine::Value(0.1f + 0.9f * share));
    }
}

void VRN_SkillButtonImpl::ShowMorphRunning(float passed, float total) {
    const bool isMorphing = CoreEntry::gMorphMgr()->IsMorphing();
    const float morphTime = float(CoreEntry::gMorphMgr()->MorphTime()) * 0.001f, recharge = total - morphTime;
    float share = 1;
    if (isMorphing)
        share = morphTime > 0 ? 1 - passed / morphTime : 0;
    else if (recharge > 0)
        share = (passed - morphTime) / recharge;
    share = engine::Clamp01(share);

    Enable(m_TextCDCountDown, !isMorphing);
    if (std::abs(share - m_ImageCD->fillAmount) > 0.01f) {
        FillEnergy(share);
        m_ImageCD->fillAmount = share;
    }
    WriteCountdown(engine::RoundHalfEven(total - share * total));
    Show(BeautyEffect, false);
}

void VRN_SkillButtonImpl::ShowMorphReady() {
    if (m_ImageCD->fillAmount != 1) {
        m_ImageCD->fillAmount = 1;
        FillEnergy(1);
    }
    Show(BeautyEffect, true);
    Enable(m_TextCDCountDown, false);
}
