/*
 * Finds out which monsters a dungeon lists and fills the object pools for them. Preload asks
 * Monsters for the ids; that looks up the dungeon type in a fixed table, picks the matching rows
 * of a script table and reads the ids from their text fields. A type without an entry, such as
 * MONSTER_TYPE_COMMON, gives an empty list, and nothing is preloaded.
 */
#include "navigation/maps/monster_loader.h"

#include <algorithm>

#include "core/core_entry.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"
#include "script/config/config_data_mgr.h"
#include "world/preload_pool.h"

namespace {

// Which rows of a dungeon's table list its monsters. A list is a text: "id,count#id,count", or "id,id" if it is
// plain.
enum class Rows {
    // Here the id is the key of the row itself, so no search is needed.
    ById,       // the row with the given id
    ByIdPlain,  // the same, but its lists are plain
    // For tables in which several rows can belong to one dungeon, such as all rows of one "group"
    // or "level".
    ByField,    // all rows whose field `key` is the given id
    // Ignores the id, so this kind also works with an id of -1.
    All,
};

struct DungeonTable {
    SceneMonsterType type;
    const char* name;
    Rows rows;
    // Tables that spread their monsters over several columns name each column here; the results
    // end up in one list.
    std::vector<const char*> monsters;  // the fields that list monsters
    // Has to be set for Rows::ByField, which compares this field with the id. The other kinds
    // don't read it.
    const char* key = nullptr;
};

// The result points into a static table and stays valid while the program runs. It is null for a
// type that isn't listed.
const DungeonTable* TableOf(SceneMonsterType type) {
    static const DungeonTable kTables[] = {
        {MONSTER_TYPE_FLOOR_PET, "t_lingshoumudi", Rows::ById, {"monster"}},
        {MONSTER_TYPE_FLOOR_EQUIP, "t_zhuangbeifuben", Rows::ById, {"monster"}},
        {MONSTER_TYPE_FLOOR_RES, "t_cailiaofuben", Rows::All, {"monster"}},
        {MONSTER_TYPE_PERSONALBOSS, "t_personalboss", Rows::ByIdPlain, {"bossId"}},
        {MONSTER_TYPE_VIPBOSS, "t_vipboss", Rows::ByIdPlain, {"bossId"}},
        {MONSTER_TYPE_MAINTASK, "t_dungeon_quest", Rows::ById, {"monster"}},
        {MONSTER_TYPE_EQUIP_TEAM,
         "t_TeamInstanceZones",
         Rows::ById,
         {"MonsterGroup1", "MonsterGroup2", "MonsterGroup3", "MonsterGroup4", "MonsterGroup5"}},
        {MONSTER_TYPE_GUILD_HELL, "t_guildHell", Rows::ByIdPlain, {"bossid"}},
        {MONSTER_TYPE_ELITE_BOSS, "t_eliteboss", Rows::ByIdPlain, {"monster"}},
        {MONSTER_TYPE_HOME_BOSS, "t_elitebosshome", Rows::ByIdPlain, {"monster"}},
        {MONSTER_TYPE_WORLD_BOSS, "t_elitebosshome", Rows::ByIdPlain, {"monster"}},
        {MONSTER_TYPE_MOSHEN,
         "t_heroexpedition",
         Rows::ByField,
         {"monster01", "monster02", "monster03", "monster04", "monster05"},
         "heroExpeditionId"},
        {MONSTER_TYPE_DEFENSE, "t_singleshns", Rows::ByField, {"monsterid"}, "group"},
        {MONSTER_TYPE_DEMON, "t_sgmwboss", Rows::ByField, {"monsterid1", "monsterid2", "monsterid3"}, "level"},
        {MONSTER_TYPE_EXP,
         "t_liushuifuben",
         Rows::ByIdPlain,
         {"water_monster1", "water_monster2", "water_monster3", "water_monster4", "water_monster5",
          "water_monster6"}},
        {MONSTER_TYPE_GOLD,
         "t_golddungeon",
         Rows::ByIdPlain,
         {"water_monster1", "water_monster2", "water_monster3", "water_monster4", "water_monster5",
          "water_monster6"}},
        {MONSTER_TYPE_EQUIP,
         "t_EquipDungeon",
         Rows::ById,
         {"MonsterGroup1", "MonsterGroup2", "MonsterGroup3", "MonsterGroup4", "MonsterGroup5"}},
        {MONSTER_TYPE_EXP_BOSS, "t_jingyanboss", Rows::ById, {"bossId"}},
        {MONSTER_TYPE_GOLD_BOSS, "t_fieldboss", Rows::ById, {"bossId"}},
        {MONSTER_TYPE_EQUIP_BOSS, "t_EquipBoss", Rows::ById, {"monster"}},
        {MONSTER_TYPE_RES, "t_zhiyuanfb", Rows::ById, {"monster", "boss"}},
        {MONSTER_TYPE_HERO_FUBEN,
         "t_shouhufb",
         Rows::ById,
         {"boss_id", "water_monster1", "water_monster2", "water_monster3"}},
        {MONSTER_TYPE_HERO_CELL, "t_HeroCellDungeon", Rows::ById, {"water_monster"}},
    };
    const auto table =
        std::find_if(std::begin(kTables), std::end(kTables), [&](auto& t) { return t.type == type; });
    return table != std::end(kTables) ? table : nullptr;
}

}  // namespace

std::vector<int> VRN_FubenMonsterLoader::Monsters(SceneMonsterType type, int id) {
    std::vector<int> monsters;
    const DungeonTable* table = TableOf(type);
    // An id of -1 selects no row, so it gives an empty list unless the table is read as a whole.
    if (!table || (id == -1 && table->rows != Rows::All)) return monsters;

    // Adds the monsters of one row to the shared list. With '#', "101,3#205,1" splits into "101,3"
    // and "205,1"; a plain "101,205" splits at the comma into the two ids.
    const auto addRow = [&](const LuaTable& row) {
        for (const char* field : table->monsters)
            for (const std::string& entry :
                 engine::Split(row.GetOr<std::string>(field), table->rows == Rows::ByIdPlain ? ',' : '#')) {
                // Cuts off the count: "101,3" becomes 101. An entry without a comma is used whole,
                // because `substr` then runs to the end. Text that isn't a number becomes 0 and is
                // skipped below.
                const int monster = engine::ParseInt(entry.substr(0, entry.find(','))).value_or(0);
                // The same monster may appear in several groups, columns or rows. It is kept once,
                // at its first place in the list.
                if (monster && std::find(monsters.begin(), monsters.end(), monster) == monsters.end())
                    monsters.push_back(monster);
            }
    };
    const LuaTable rows = ScriptGlobals().GetOr<LuaTable>(table->name);
    if (table->rows == Rows::ById || table->rows == Rows::ByIdPlain)
        addRow(rows.GetOr<LuaTable>(id));
    else
        rows.Each([&](const engine::Value&, const engine::Value& value) {
            // The check for Rows::All comes first, so `key` isn't touched when it is null.
            const auto row = engine::Convert<LuaTable>::From(value);
            if (table->rows == Rows::All || row.GetOr<int>(table->key) == id) addRow(row);
        });
    return monsters;
}

// The counts in the lists play no part here: each model is pooled with the same number, whether
// the dungeon lists one monster or ten.
void VRN_FubenMonsterLoader::Preload(SceneMonsterType type, int id) {
    constexpr int kMaxPoolNum = 20;
    for (int monster : Monsters(type, id)) {
        const LuaTable row = ConfigDataMgr::Instance()->Actor().GetMonsterConfig(monster);
        // An id without a row in the monster table has no model to load. It is passed over, and
        // the rest of the list is still preloaded.
        if (!row) continue;
        CoreEntry::gObjPoolMgr()->PushToPool(row.GetOr<int>("modelId"), kMaxPoolNum, false);
        CoreEntry::gObjPoolMgr()->initMonsterSkillPool(monster);
    }
}
