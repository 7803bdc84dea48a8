#pragma once
#include "hud/bars/hp_bar.h"

class TransformAnimation;

// Which section of a bar a part of it ends in, counted from 0, and how far that one is filled.
struct BarSection {
    int section;
    float part;
};
BarSection SectionOf(float value, int sections);

// The large bar of a boss, at a fixed place of the screen. Its health has several sections that lie over each
// other, each in a colour of its own.
class VRN_HPBarBoss : public HPBar {
public:
    void Init(engine::SceneObject* owner, float value, int num, bool ani) override;
    void SetValue(float v, bool ani) override;

    std::vector<std::shared_ptr<engine::Sprite>> BarSprite;  // the colours, one after the other
    engine::Ref<engine::Image> TopMoveImage;                 // the trail, where it lies in the section above
    engine::Ref<engine::Image> BackImage;                    // the section below
    engine::Ref<engine::Text> LastText;                      // how many sections are left
    engine::Ref<TransformAnimation> HurtAni;                 // plays when the boss is hit
    engine::Ref<engine::Image> IcoImage;

    static void Describe(engine::Class<VRN_HPBarBoss>& c);

protected:
    void UpdateHPShow() override;
    void UpdatePosition() override {}

private:
    void SetLifeBarImage(int section);
    int m_TotalSection = 1;
};
