/*
 * Reads configuration rows from the scripts, by calling a script function or from whole tables
 * that are kept once the scripts define them. The table functions return null before that. `Find`
 * turns this null, like an unknown id, into an empty row.
 */
#include "script/config/common_config.h"

#include "core/missing_content.h"
#include "engine/services/text.h"

namespace {

LuaTable Find(const RowMap* rows, int id) {
    if (!rows) return {};
    auto it = rows->find(id);
    return it != rows->end() ? it->second : LuaTable();
}

}  // namespace

int VRN_CommonDataConfig::GetCampRelation(int faction1, int faction2) {
    LuaTable camp = GetCampConfig(faction1);
    if (!camp) TellMissingRow("t_camp", faction1);
    try {
        // For `faction1` = 2 and `faction2` = 3 this reads the field "faction3" of row 2. Swapped
        // arguments read another row.
        return camp.GetOr<int>(engine::Format("faction{0}", faction2));
    } catch (const std::exception&) {  // a script error while reading the row: neutral
        return 0;
    }
}

const RowMap* VRN_CommonDataConfig::FuncOpen() {
    // The default features are collected once, when the table first arrives, so `IsDefaultOpen`
    // finds none before that.
    if (!m_FuncOpen && KeepOnceDefined(m_FuncOpen, "ConfigData.CommonConfig.FuncOpen"))
        for (const auto& [id, row] : *m_FuncOpen)
            if (row.GetOr<bool>("defaultOpen")) m_DefaultOpen.insert(id);
    return m_FuncOpen ? &*m_FuncOpen : nullptr;
}

const std::vector<int>* VRN_CommonDataConfig::FuncOpenOrder() {
    return KeepOnceDefined(m_FuncOpenOrder, "ConfigData.CommonConfig.FuncOrder");
}

LuaTable VRN_CommonDataConfig::GetLevelOpen(int id) { return Find(FuncOpen(), id); }

const RowMap* VRN_CommonDataConfig::Animations() {
    return KeepOnceDefined(m_CacheAnimationConfig, "ConfigData.CommonConfig.Animation");
}

LuaTable VRN_CommonDataConfig::GetAnimationConfig(int id) { return Find(Animations(), id); }
