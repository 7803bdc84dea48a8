/*
 * Loads the auto-fight settings from the player's stored values and writes each change back under
 * the same key. LoadSettings builds a new object, and the setters update object and store
 * together, so code that shares the object sees a change at its next read. An object loaded
 * earlier doesn't notice changes made through another.
 */
#include "navigation/agents/auto_fight_settings.h"

#include "engine/objects/class.h"
#include "handlers/player_util.h"

namespace {
// Loading and storing share these keys. If one is renamed, the old value is no longer found and
// the default applies.
constexpr const char* kKeepLife = "AUTOAI_KEEPLIFE_PERCENT";
constexpr const char* kBuyPotion = "AUTOAI_BUY_POTION";
constexpr const char* kRelive = "AUTOAI_RELIVE";
constexpr const char* kTeamAccept = "AUTO_TEAM_ACCEPT";
constexpr const char* kSpecialSkill = "AUTOAI_USE_SPECIAL_SKILL";
}  // namespace

std::shared_ptr<Settings> Settings::LoadSettings() {
    auto loaded = std::make_shared<Settings>();
    // At the default of 0.5, 400 of 1000 health gives 0.4 and calls for a potion, while exactly
    // 500 doesn't.
    loaded->m_KeepLifePercent = PlayerUtil::GetFloat(kKeepLife, 0.5f);
    loaded->m_BuyPotion = PlayerUtil::GetBool(kBuyPotion, false);
    loaded->m_Relive = PlayerUtil::GetBool(kRelive, false);
    loaded->m_UseSpecialSkill = PlayerUtil::GetBool(kSpecialSkill, false);
    loaded->m_AutoTeamAccept = PlayerUtil::GetBool(kTeamAccept, false);
    return loaded;
}

void Settings::SetKeepLifePercent(float value) { PlayerUtil::SetFloat(kKeepLife, m_KeepLifePercent = value); }
void Settings::SetBuyPotion(bool value) { PlayerUtil::SetBool(kBuyPotion, m_BuyPotion = value); }
void Settings::SetRelive(bool value) { PlayerUtil::SetBool(kRelive, m_Relive = value); }
void Settings::SetAutoTeamAccpet(bool value) { PlayerUtil::SetBool(kTeamAccept, m_AutoTeamAccept = value); }
void Settings::SetUseSpecialSkill(bool value) { PlayerUtil::SetBool(kSpecialSkill, m_UseSpecialSkill = value); }

void Settings::Describe(engine::Class<Settings>& c) {
    c.Name("Settings");
    MEMBERS(c, Static, LoadSettings);
    MEMBERS(c, Field, m_Relive);
    MEMBERS(c, Property, AutoStrikeBack, StrikeBackGapWithIdle);
    // Assignments through these names run the setters, so they are stored too.
    c.Property("KeepLifePercent", &Settings::KeepLifePercent, &Settings::SetKeepLifePercent)
        .Property("BuyPotion", &Settings::BuyPotion, &Settings::SetBuyPotion)
        .Property("Relive", &Settings::Relive, &Settings::SetRelive)
        .Property("AutoTeamAccpet", &Settings::AutoTeamAccpet, &Settings::SetAutoTeamAccpet)
        .Property("UseSpecialSkill", &Settings::UseSpecialSkill, &Settings::SetUseSpecialSkill);
}
