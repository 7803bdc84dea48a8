#pragma once
#include "hud/bars/hp_bar.h"

class TransformAnimation;

// The section in which a health value ends, counted from 0, and the filled part of that section (0 to 1).
struct BarSection {
    int section;
    float part;
};
BarSection SectionOf(float value, int sections);

// The large bar of a boss, at a fixed place of the screen. Its health is divided into sections that are drawn over
// each other in different colours.
class VRN_HPBarBoss : public HPBar {
public:
    void Init(engine::SceneObject* owner, float value, int num, bool ani) override;
    void SetValue(float v, bool ani) override;
    double HitTime() const { return hitTime_; }  // when the boss was last hit or selected by the player

    std::vector<std::shared_ptr<engine::Sprite>> BarSprite;  // one for each colour; sections use them in turn
    engine::Ref<engine::Image> TopMoveImage;                 // the trail, while it still ends in the section above
    engine::Ref<engine::Image> BackImage;                    // the next section below
    engine::Ref<engine::Text> LastText;                      // how many sections are left
    engine::Ref<TransformAnimation> HurtAni;                 // plays when the boss loses health
    engine::Ref<engine::Image> IcoImage;

    static void Describe(engine::Class<VRN_HPBarBoss>& c);

protected:
    void UpdateHPShow() override;
    void UpdatePosition() override;  // hides the bar while that of another boss is seen

private:
    void SetLifeBarImage(int section);
    int m_TotalSection = 1;
    double hitTime_ = 0;
};

// The bar below it, while an attack is being prepared that enough damage breaks off (`VRN_BreakPrepareCell`).
class BreakBar : public engine::Component {
public:
    // Set by the template.
    engine::Ref<engine::SceneObject> Body;   // active while the bar is seen
    engine::Ref<engine::Image> DamageImage;  // how much of the damage is still missing
    engine::Ref<engine::Text> TimeText;      // the whole seconds that are left

    void OnWake() override;

    static void Describe(engine::Class<BreakBar>& c);

private:
    void OnEvent();
};
