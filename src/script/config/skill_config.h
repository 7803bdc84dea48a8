#pragma once
#include <map>
#include <vector>

#include "script/config/row_getter.h"

// Skills and all that belongs to them.
class SkillDataConfig {
public:
    SkillDataConfig();  // lets the scripts prepare their skill tables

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

    int GetSkillGroup(int id);  // of an active or passive skill; 0 when it has none
    // By profession, from 1; null for one that the scripts don't list.
    const std::vector<int>* GetNormalAttack(int prof) const;  // skill ids
    const std::vector<int>* GetSkillList(int prof) const;     // skill group ids
    const std::vector<int>& GetSkillLockLevel(int job);       // at which level each skill slot opens

private:
    using ListByProfession = std::map<int, std::vector<int>>;
    static ListByProfession ReadLists(const char* path, const char* field);
    ListByProfession m_NormalAttack;
    ListByProfession m_SkillList;
    ListByProfession m_CacheSkillLimitDict;
};
