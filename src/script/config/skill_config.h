#pragma once
#include <map>
#include <vector>

#include "script/config/row_getter.h"

// Skills and all that belongs to them.
class SkillDataConfig {
    EagerRowGetter m_CacheSkillFunc{"ConfigData.SkillConfig.GetSkillTable"};
    EagerRowGetter m_CachePassiveSkillFunc{"ConfigData.SkillConfig.GetPassiveSkillTable"};
    EagerRowGetter m_CacheSkillGroupIndexFunc{"ConfigData.SkillConfig.GetSkillGroupIndexTable"};
    EagerRowGetter m_CacheEffectFunc{"ConfigData.SkillConfig.GetEffectTable"};
    EagerRowGetter m_CacheBuffFunc{"ConfigData.SkillConfig.GetBuffTable"};
    EagerRowGetter m_CacheBuffFlyFunc{"ConfigData.SkillConfig.GetBuffFlyTable"};
    EagerRowGetter m_CacheMonsterSkillFunc{"ConfigData.SkillConfig.GetMonsterSkillTable"};
    EagerRowGetter m_CacheSkillActionFunc{"ConfigData.SkillConfig.GetSkillActionTable"};
    EagerRowGetter m_CacheSkillLimitFunc{"ConfigData.SkillConfig.GetSkilllimitTable"};
    RowGetter m_CacheNeigongFunc{"ConfigData.NeigongConfig.GetNeigongTable"};

public:
    SkillDataConfig();  // lets the scripts prepare their skill tables

    LuaTable GetSkillConfig(int id) { return m_CacheSkillFunc(id); }
    LuaTable GetPassiveSkillConfig(int id) { return m_CachePassiveSkillFunc(id); }
    LuaTable GetSkillGroupIndexConfig(int id) { return m_CacheSkillGroupIndexFunc(id); }
    LuaTable GetEffectConfig(int id) { return m_CacheEffectFunc(id); }
    LuaTable GetBuffConfig(int id) { return m_CacheBuffFunc(id); }
    LuaTable GetBuffFlyConfig(int id) { return m_CacheBuffFlyFunc(id); }
    LuaTable GetMonsterSkillConfig(int id) { return m_CacheMonsterSkillFunc(id); }
    LuaTable GetSkillActionConfig(int id) { return m_CacheSkillActionFunc(id); }
    LuaTable GetSkillLimitConfig(int job) { return m_CacheSkillLimitFunc(job); }
    LuaTable GetNeigongConfig(int id) { return m_CacheNeigongFunc(id); }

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
