#pragma once
#include <memory>

#include "engine/objects/shared.h"

namespace engine {
template <class T>
class Class;
}

// The player's settings for auto-fight. Each role has its own settings. A change is stored at once.
class Settings : public engine::Shared {
public:
    static std::shared_ptr<Settings> LoadSettings();

    float KeepLifePercent() const { return m_KeepLifePercent; }  // drinks a potion below this share of health
    void SetKeepLifePercent(float value);
    bool BuyPotion() const { return m_BuyPotion; }  // buys potions when none is left
    void SetBuyPotion(bool value);
    bool Relive() const { return m_Relive; }  // for the scripts: revive without asking
    void SetRelive(bool value);
    bool AutoTeamAccpet() const { return m_AutoTeamAccept; }  // for the scripts: accept team invitations
    void SetAutoTeamAccpet(bool value);
    bool UseSpecialSkill() const { return m_UseSpecialSkill; }
    void SetUseSpecialSkill(bool value);
    bool AutoStrikeBack() const { return true; }
    int StrikeBackGapWithIdle() const { return 5; }  // seconds without a touch before the player strikes back

    static void Describe(engine::Class<Settings>& c);

private:
    float m_KeepLifePercent = 0.5f;
    bool m_BuyPotion = false;
    bool m_Relive = false;
    bool m_AutoTeamAccept = false;
    bool m_UseSpecialSkill = false;
};
