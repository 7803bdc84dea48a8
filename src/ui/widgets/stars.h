#pragma once
#include <string>
#include <vector>

#include "engine/interface/graphic.h"

// Rows of stars that show a rank. Sprites are named by atlas and sprite: "Common:star".

class UIStar : public engine::Component {
public:
    std::string strStarEffect = "Effect/ui/uf_xingji";
    std::string strDefaultImg, strStarImg;  // sprites of a dark and of a lit star; empty: these stars are hidden
    std::vector<engine::Ref<engine::Image>> mStartArr;

    int CurValue() const { return m_curValue; }
    void SetCurValue(int nValue);        // lights this many stars; none if the row is shorter
    void SetEffectCurValue(int nValue);  // plays the effect on the star with this number; 1 is the first

    static void Describe(engine::Class<UIStar>& c);

private:
    int m_curValue = 0;
    engine::Ref<engine::SceneObject> starEffect;
};

// A row of stars in several tiers. After a full row, stars of the next tier replace the earlier ones one by one.
class UIEquipStar : public engine::Component {
public:
    std::vector<std::string> IconList;  // the sprite of each tier
    std::vector<engine::Ref<engine::Image>> mStartArr;

    int CurValue() const { return m_curValue; }
    void SetCurValue(int nValue);

    static void Describe(engine::Class<UIEquipStar>& c);

private:
    int m_curValue = 0;
};
