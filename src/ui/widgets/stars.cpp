#include "ui/widgets/stars.h"

#include "assets/atlas_manager.h"
#include "assets/resource_loader.h"

// ---- UIStar

void UIStar::SetCurValue(int nValue) {
    if (starEffect) starEffect->SetActive(false);
    m_curValue = nValue;
    const std::size_t lit = nValue > 0 && std::size_t(nValue) <= mStartArr.size() ? std::size_t(nValue) : 0;
    for (std::size_t i = 0; i < mStartArr.size(); ++i) {
        if (!mStartArr[i]) continue;
        const std::string& sprite = i < lit ? strStarImg : strDefaultImg;
        mStartArr[i]->object()->SetActive(!sprite.empty());
        if (!sprite.empty()) mStartArr[i]->sprite = AtlasManager::Instance()->GetSprite(sprite);
    }
}

void UIStar::SetEffectCurValue(int nValue) {
    if (nValue < 1 || std::size_t(nValue) > mStartArr.size()) return;
    const auto& star = mStartArr[std::size_t(nValue) - 1];
    if (!star) return;
    if (!starEffect) starEffect = ResLoader::Make(strStarEffect, {.parent = star->node()});
    if (!starEffect) return;
    engine::Node& effect = *starEffect->node();
    effect.SetParent(star->node(), false);
    effect.SetLocalPosition(engine::Vec3(0));
    effect.SetLocalScale(engine::Vec3(1));
    starEffect->SetActive(false);
    starEffect->SetActive(true);
}

// ---- UIEquipStar

void UIEquipStar::SetCurValue(int nValue) {
    m_curValue = nValue;
    if (nValue <= 0) {
        for (const auto& star : mStartArr)
            if (star) star->SetEnabled(false);
        return;
    }
    if (mStartArr.empty()) return;
    const std::size_t stars = mStartArr.size(), before = std::size_t(nValue) - 1, tier = before / stars;
    if (tier >= IconList.size()) return;
    for (std::size_t i = 0; i < stars; ++i) {
        if (!mStartArr[i]) continue;
        const bool isOfTier = i <= before % stars;
        mStartArr[i]->SetEnabled(isOfTier || tier > 0);
        if (isOfTier || tier > 0)
            mStartArr[i]->sprite = AtlasManager::Instance()->GetSprite(IconList[isOfTier ? tier : tier - 1]);
    }
}
