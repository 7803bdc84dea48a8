/*
 * Draws a boss's health as stacked sections and runs the bar that follows the preparation of an
 * attack. The boss's bar replaces `Init`, `SetValue`, `UpdateHPShow` and `UpdatePosition` of HPBar
 * but keeps its tick, which feeds in the actor's health and then moves the trail. Health and trail
 * are stored as fractions of the whole bar, and `SectionOf` turns them into a section and its
 * filled part for drawing. BreakBar keeps no values of its own and copies what interface events
 * carry into its parts.
 */
#include "hud/bars/boss_bar.h"

#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "assets/atlas_manager.h"
#include "core/common_tools.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "hud/bars/hp_bar_manager.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/animation/transform_animation.h"
#include "ui/panels/ui_event_mgr.h"

using engine::Format;

namespace {
// Sets the width, up to 300 units, and keeps the height: 0.5 gives 150.
void SetProgress(const engine::Ref<engine::Image>& image, float value) {
    constexpr float kFull = 300;
    if (image && image->rect()) image->rect()->SetSize({engine::Clamp01(value) * kFull, image->rect()->size().y});
}
}  // namespace

// With 4 sections, 0.6 lies in section 2 and fills 0.4 of it, from (0.6 - 0.5) / 0.25. `sections`
// must be at least 1.
BarSection SectionOf(float value, int sections) {
    // A full bar belongs to the last section. The division below would give section 4 of 4, one
    // too many, with nothing filled.
    if (value == 1) return {sections - 1, 1};
    const float unit = 1.0f / float(sections);
    const int section = engine::TruncToInt(value / unit);
    return {section, (value - unit * float(section)) / unit};
}

void VRN_HPBarBoss::Init(engine::SceneObject* owner, float value, int num, bool ani) {
    if (!owner) return;
    // Comes before `m_Actor` is set, because it does nothing once an actor is known.
    ClearExamples();
    // `SeenBossBar` compares these times, so a repeated `Init` brings this bar to the front unless
    // the selected target has a bar.
    hitTime_ = engine::Clock::Now();
    m_Actor = owner->Get<CActorObject>();
    const int sections = std::max(num, 1);
    // With another number of sections the old trail would end in a section that means something
    // else, so it jumps instead of shrinking.
    const bool same = ani && sections == m_TotalSection;
    m_TotalSection = sections;
    SetValue(value, same);

    const CActorObject* actor = Actor();
    const BaseAttr* attr = actor ? actor->mBaseAttr() : nullptr;
    if (!attr) return;
    m_MaxHp = attr->MaxHP();
    if (NameText)
        NameText->text =
            attr->Level() < 1 ? attr->Name : Format(LocalizeDocument::GetDoc(1406), attr->Name, attr->Level());
    if (LastText) LastText->SetEnabled(num > 0);
    // The boss's own row, also while another model replaces its own one.
    const LuaTable model = ConfigDataMgr::Instance()->Common().GetModelConfig(actor->m_resID);
    if (IcoImage && model)
        IcoImage->sprite = AtlasManager::Instance()->GetSprite(model.GetOr<std::string>("head_icon"));
}

void VRN_HPBarBoss::UpdatePosition() {
    const HPBar* seen = HPBarManager::Instance()->SeenBossBar();
    // Scale 0 hides the bar while the object stays active. The bar is also shown when the manager
    // finds none to prefer.
    node()->SetLocalScale(engine::Vec3(!seen || seen == this ? 1.0f : 0.0f));
}

void VRN_HPBarBoss::SetLifeBarImage(int section) {
    const bool more = section > 1;
    if (BackImage) BackImage->SetEnabled(more);
    if (BarSprite.empty()) return;  // the images keep the template's sprites
    // `section` counts from 1 here. With 3 sprites, section 4 uses index 0, the trail above it
    // index 1 and the section below index 2. Adding `count` before subtracting keeps the unsigned
    // value from wrapping.
    const std::size_t count = BarSprite.size(), own = (std::size_t(section) + count - 1) % count;
    const auto set = [&](const engine::Ref<engine::Image>& image, std::size_t index) {
        if (image) image->sprite = BarSprite[index % count];
    };
    set(ValueImage, own);
    set(MoveImage, own);
    set(TopMoveImage, std::size_t(section));
    if (more) set(BackImage, own + count - 1);
}

void VRN_HPBarBoss::SetValue(float v, bool ani) {
    const float value = engine::Clamp01(v);
    // The tick passes the health in again and again; without this test the trail's speed would be
    // worked out anew and the hurt animation restarted.
    if (ani && value == m_CurValue) return;
    m_CurValue = value;
    const auto [section, part] = SectionOf(value, m_TotalSection);
    SetLifeBarImage(section + 1);
    SetProgress(ValueImage, part);
    SetProgress(BackImage, section >= 1 ? 1 : 0);
    if (LastText) LastText->text = v > 0 ? Format("x{0}", section + 1) : "";

    // Without animation, or when health has risen to the trail or past it, there is no loss to
    // show and the trail jumps to the health.
    if (!ani || m_MoveValue <= value) {
        m_MoveValue = value;
        SetProgress(TopMoveImage, 0);
        SetProgress(MoveImage, part);
        return;
    }
    // The trail starts at most one section above the current health.
    const BarSection trail = SectionOf(m_MoveValue, m_TotalSection);
    // Whole sections are taken off, so the filled part stays. With 10 sections, health 0.62 and a
    // trail at 0.95, two sections go and the trail starts at 0.75.
    if (trail.section - section >= 2) m_MoveValue -= float(trail.section - section - 1) / float(m_TotalSection);
    // Measured in sections: 0.5 - 0.2 + 1 = 1.3 in that example. The speed is therefore in
    // sections per second.
    const float distance = trail.part - part + (trail.section > section ? 1 : 0);
    m_AniSpeed = distance / std::max(0.001f, AniBaseTime + AniTime * distance);
    if (HurtAni) HurtAni->Play();
}

void VRN_HPBarBoss::UpdateHPShow() {
    if (m_MoveValue <= m_CurValue) return;
    // Dividing by the number of sections turns the step into a fraction of the whole bar, the unit
    // of `m_MoveValue`.
    const float step = m_AniSpeed * float(engine::Clock::Delta()) / float(m_TotalSection);
    m_MoveValue = std::max(m_MoveValue - step, m_CurValue);
    const BarSection now = SectionOf(m_CurValue, m_TotalSection), trail = SectionOf(m_MoveValue, m_TotalSection);
    // While the trail ends in the section above, its rest is drawn on top and the trail in the
    // current section is full.
    if (trail.section > now.section) {
        SetProgress(TopMoveImage, trail.part);
        return SetProgress(MoveImage, 1);
    }
    SetProgress(TopMoveImage, 0);
    SetProgress(MoveImage, trail.part);
}

void BreakBar::OnWake() {
    CommonTools::SetlayerUI(object(), true);  // the interface's camera draws no other layer
    for (const char* name :
         {"EU_DPSBAR_SHOW", "EU_DPSBAR_SET_TIME_VAULE", "EU_DPSBAR_SET_PERCENT_VAULE", "EU_DPSBAR_HIDE"})
        VRN_UIEventMgr::RegisterEvent(name, {this, &BreakBar::OnEvent});
}

// The event that shows the bar carries the fill in Param1 and the time in Param2. The events that
// update one value carry it in Param1.
void BreakBar::OnEvent() {
    const std::string& event = VRN_UIEventMgr::sEvent();
    const bool begins = event == "EU_DPSBAR_SHOW", ends = event == "EU_DPSBAR_HIDE";
    if (Body && (begins || ends)) Body->SetActive(begins);
    const auto value = [](UIEventParam slot) { return VRN_UIEventMgr::GetArg(slot).As<float>(); };
    if (DamageImage && (begins || event == "EU_DPSBAR_SET_PERCENT_VAULE"))
        DamageImage->fillAmount = value(UIEventParam::Param1);
    if (TimeText && (begins || event == "EU_DPSBAR_SET_TIME_VAULE"))
        TimeText->text =
            engine::ToText(engine::TruncToInt(value(begins ? UIEventParam::Param2 : UIEventParam::Param1)));
}
