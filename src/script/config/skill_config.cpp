#include "script/config/skill_config.h"

#include "core/missing_content.h"
#include "engine/services/text.h"

SkillDataConfig::SkillDataConfig() {
    // A script error leaves this constructor. No object is stored then, so the next access to the skill tables
    // tries again.
    if (ScriptFn<void()> init{"ConfigData.SkillConfig.InitSkillData"}) init();
    m_NormalAttack = ReadLists("ConfigData.SkillConfig.NormalAttack", "id");
    m_SkillList = ReadLists("ConfigData.SkillConfig.SkillList", "group_id");
    if (std::ranges::all_of(m_NormalAttack, [](const auto& attacks) { return attacks.second.empty(); }))
        TellMissing("t_skill has no normal attack for any profession");
}

// Reads a list of rows for each profession and returns one field of each row.
SkillDataConfig::ListByProfession SkillDataConfig::ReadLists(const char* path, const char* field) {
    ListByProfession lists;
    int profession = 0;
    for (const auto& rows : ScriptGlobals().GetPath<std::vector<std::vector<LuaTable>>>(path)) {
        std::vector<int>& list = lists[++profession];
        for (const LuaTable& row : rows) list.push_back(row.GetOr<int>(field));
    }
    return lists;
}

int SkillDataConfig::GetSkillGroup(int id) {
    if (int group = GetSkillConfig(id).GetOr<int>("group_id")) return group;
    return GetPassiveSkillConfig(id).GetOr<int>("group_id");
}

const std::vector<int>* SkillDataConfig::GetNormalAttack(int prof) const {
    auto it = m_NormalAttack.find(prof);
    return it != m_NormalAttack.end() ? &it->second : nullptr;
}

const std::vector<int>* SkillDataConfig::GetSkillList(int prof) const {
    auto it = m_SkillList.find(prof);
    return it != m_SkillList.end() ? &it->second : nullptr;
}

const std::vector<int>& SkillDataConfig::GetSkillLockLevel(int job) {
    auto known = m_CacheSkillLimitDict.find(job);
    if (known != m_CacheSkillLimitDict.end()) return known->second;

    std::vector<int> levels;
    if (LuaTable row = GetSkillLimitConfig(job)) {
        const auto parts = engine::Split(row.GetOr<std::string>("limit_levels"), '#');
        if (parts.size() > 7)  // the first four levels belong to the normal attacks
            for (int i = 4; i < 8; ++i)
                if (auto level = engine::ParseInt(parts[i])) levels.push_back(*level);
    } else {
        levels = {1, 1, 1, 1};
    }
    return m_CacheSkillLimitDict[job] = std::move(levels);
}
