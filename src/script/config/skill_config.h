#pragma once
#include <map>
#include <vector>

#include "script/config/row_getter.h"

// Rows of skills, their effects and buffs.
class SkillDataConfig {
public:
    // Values of "showtype" in a skill's row.
    enum ShowType : int {
        kNormalAttack = 2,
        kMagicKey = 63,
        kNamed = 69,  // its name appears when it is cast
        kMorph = 93,  // only for transformed players
        kEffectsOnly = 96,
        kBreaksOwnSkill = 97,  // ends the caster's current skill
    };

    SkillDataConfig();  // calls the scripts to prepare their skill tables

    EagerRowGetter GetSkillConfig{"ConfigData.SkillConfig.GetSkillTable"};
    EagerRowGetter GetPassiveSkillConfig{"ConfigData.SkillConfig.GetPassiveSkillTable"};
    EagerRowGetter GetSkillGroupIndexConfig{"ConfigData.SkillConfig.GetSkillGroupIndexTable"};
    EagerRowGetter GetEffectConfig{"ConfigData.SkillConfig.GetEffectTable"};
    EagerRowGetter GetBuffConfig{"ConfigData.SkillConfig.GetBuffTable"};
    EagerRowGetter GetBuffFlyConfig{"ConfigData.SkillConfig.GetBuffFlyTable"};
    EagerRowGetter GetMonsterSkillConfig{"ConfigData.SkillConfig.GetMonsterSkillTable"};
    EagerRowGetter GetSkillActionConfig{"ConfigData.SkillConfig.GetSkillActionTable"};
    EagerRowGetter GetSkillLimitConfig{"ConfigData.SkillConfig.GetSkilllimitTable"};
    RowGetter GetNeigongConfig{"ConfigData.NeigongConfig.GetNeigongTable"};

    int GetSkillGroup(int id);  // takes the id of an active or passive skill; returns 0 when it has no group
    // Professions are numbered from 1. Null when the scripts don't list the profession.
    const std::vector<int>* GetNormalAttack(int prof) const;  // skill ids
    const std::vector<int>* GetSkillList(int prof) const;     // skill group ids
    const std::vector<int>& GetSkillLockLevel(int job);       // player levels at which the skill slots open

private:
    using ListByProfession = std::map<int, std::vector<int>>;
    static ListByProfession ReadLists(const char* path, const char* field);
    ListByProfession m_NormalAttack;
    ListByProfession m_SkillList;
    ListByProfession m_CacheSkillLimitDict;
};
