#pragma once
#include <string>
#include <vector>

#include "engine/interface/graphic.h"

// Ranks as rows of stars. Sprites are named "Common:star".

class UIStar : public engine::Component {
public:
    std::string strStarEffect = "Effect/ui/uf_xingji";
    std::string strDefaultImg, strStarImg;  // of a dark and a lit star; without one such stars are hidden
    std::vector<engine::Ref<engine::Image>> mStartArr;

    int CurValue() const { return m_curValue; }
    void SetCurValue(int nValue);        // stars are lit; none when there are fewer
    void SetEffectCurValue(int nValue);  // plays the effect on this star

    static void Describe(engine::Class<UIStar>& c);

private:
    int m_curValue = 0;
    engine::Ref<engine::SceneObject> starEffect;
};

// A full row begins again with stars of the next tier.
class UIEquipStar : public engine::Component {
public:
    std::vector<std::string> IconList;  // a sprite for each tier
    std::vector<engine::Ref<engine::Image>> mStartArr;

    int CurValue() const { return m_curValue; }
    void SetCurValue(int nValue);

    static void Describe(engine::Class<UIEquipStar>& c);

private:
    int m_curValue = 0;
};
