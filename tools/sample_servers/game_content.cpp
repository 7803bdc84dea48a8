/*
 * Loads the rules and places of the game from Lua tables and XML files into the maps of
 * GameContent. Tables runs the Lua files and passes their rows one at a time to small functions,
 * each of which turns a row into a plain struct. The constructor calls them in an order that
 * matters where one table builds on another. Missing tables are skipped, but a listed map without
 * its files, or a game without an ordinary map, ends the loading with an exception. Afterwards the
 * content answers questions without Lua.
 */
#include "sample_servers/game_content.h"

#include <algorithm>
#include <lua.hpp>
#include <memory>
#include <pugixml.hpp>
#include <stdexcept>

#include "engine/services/text.h"
#include "script/config/skill_config.h"

namespace sample {
namespace {

// A row of a Lua table. Valid only while the row is on top of the Lua stack.
class Row {
public:
    explicit Row(lua_State* lua) : lua(lua) {}
    // Also accepts text that Lua can convert, such as "12". Like the other readers here, it pops
    // what it has pushed, so that the row is on top again for the next call.
    double Number(const char* column, double missing = 0) const {
        lua_getfield(lua, -1, column);
        const double value = lua_isnumber(lua, -1) ? lua_tonumber(lua, -1) : missing;
        lua_pop(lua, 1);
        return value;
    }
    // Cuts off the fraction: 2.9 becomes 2.
    int Int(const char* column, int missing = 0) const { return int(Number(column, missing)); }
    // Follows Lua's idea of truth: only nil and false are false, while 0 and an empty text are
    // true.
    bool IsTrue(const char* column) const {
        lua_getfield(lua, -1, column);
        const bool value = lua_toboolean(lua, -1);
        lua_pop(lua, 1);
        return value;
    }
    // A number is returned as text, and a missing column as an empty one. The text is copied
    // before the pop, because Lua may free its own copy afterwards.
    std::string Text(const char* column) const {
        lua_getfield(lua, -1, column);
        const char* text = lua_tostring(lua, -1);
        std::string value = text ? text : "";
        lua_pop(lua, 1);
        return value;
    }
    // Returns the values without their keys. lua_next promises no order, so callers shouldn't rely
    // on one.
    std::vector<int> List(const char* column) const {
        std::vector<int> numbers;
        lua_getfield(lua, -1, column);
        if (lua_istable(lua, -1))
            for (lua_pushnil(lua); lua_next(lua, -2); lua_pop(lua, 1))
                numbers.push_back(int(lua_tointeger(lua, -1)));
        lua_pop(lua, 1);
        return numbers;
    }

    // Reads {[10001] = 5, [20002] = 1}.
    std::map<int, int> Counts(const char* column) const {
        std::map<int, int> counts;
        lua_getfield(lua, -1, column);
        // lua_next needs the previous key to go on, so each round pops only the value. The key is
        // read with lua_tointeger, which leaves it as it is; converting it to text in place would
        // confuse the traversal.
        if (lua_istable(lua, -1))
            for (lua_pushnil(lua); lua_next(lua, -2); lua_pop(lua, 1))
                counts[int(lua_tointeger(lua, -2))] = int(lua_tointeger(lua, -1));
        lua_pop(lua, 1);
        return counts;
    }

private:
    // Not owned; Tables closes it.
    lua_State* lua;
};

// Owns the Lua state in which the tables are loaded. The rows it hands out must not be kept after
// the visit.
class Tables {
public:
    explicit Tables(const std::filesystem::path& resources)
        : folder(resources / "Lua/Config"), lua(luaL_newstate()) {
        luaL_openlibs(lua.get());
        lua_getglobal(lua.get(), "package");
        // Replaces the search path of `require`, so that "Lua/Config/t_item" leads to
        // Lua/Config/t_item.lua in the resources.
        lua_pushstring(lua.get(), (resources / "?.lua").c_str());
        lua_setfield(lua.get(), -2, "path");
        lua_pop(lua.get(), 1);
    }
    // Calls visit(id, row) for each row. A small game has no file for the tables that it doesn't need.
    template <class Visit>
    void Each(const char* table, Visit&& visit) {
        if (!std::filesystem::exists(folder / (std::string(table) + ".lua"))) return;
        lua_State* l = lua.get();
        lua_getglobal(l, "require");
        lua_pushfstring(l, "Lua/Config/%s", table);
        // Errors in a table's file arrive here as a message on the stack. `require` remembers
        // loaded files, so reading t_playerinfo a second time doesn't run it again.
        if (lua_pcall(l, 1, 1, 0) != LUA_OK) throw std::runtime_error(lua_tostring(l, -1));
        // The visitor must leave the stack as it found it, since lua_next expects the key below
        // the row. Entries whose key isn't an integer or whose value isn't a table are skipped.
        for (lua_pushnil(l); lua_next(l, -2); lua_pop(l, 1))
            if (lua_isinteger(l, -2) && lua_istable(l, -1)) visit(int(lua_tointeger(l, -2)), Row(l));
        lua_pop(l, 1);
    }

private:
    struct Close {
        void operator()(lua_State* l) const { lua_close(l); }
    };
    std::filesystem::path folder;
    std::unique_ptr<lua_State, Close> lua;
};

// Leaves out parts that aren't numbers: "10,x,30" gives 10 and 30. Later numbers move up then, so
// callers that need pairs check the size.
std::vector<int> Numbers(const std::string& text) {
    std::vector<int> numbers;
    for (const std::string& part : engine::Split(text, ','))
        if (const auto number = engine::ParseInt(part)) numbers.push_back(*number);
    return numbers;
}

bool IsOneOf(int number, std::initializer_list<int> numbers) {
    return std::ranges::find(numbers, number) != numbers.end();
}

// Reads a buff as the comment in t_buff explains it.
BuffKind ReadBuff(const Row& row) {
    // `limitType` counts only for action 4. Such a buff with limit 6 holds, disarms, silences and
    // sleeps; action 9 disarms, silences and scares, but doesn't hold.
    const int action = row.Int("action_type"), limit = action == 4 ? row.Int("limitType") : 0;
    const bool stuns = IsOneOf(limit, {1, 2, 6, 8}), changes = IsOneOf(action, {7, 9});
    BuffKind kind;
    kind.seconds = row.Number("last_time") / 1000;
    kind.holds = stuns || limit == 4;
    kind.disarms = stuns || changes || limit == 5 || IsOneOf(action, {11, 13, 14});
    kind.silences = stuns || changes || limit == 7;
    kind.hastens = row.Int("hastens") == 1;
    kind.sleeps = limit == 6;
    kind.scares = action == 9;
    kind.revives = action == 3;
    const double first = row.Number("buff_param"), second = row.Number("buff_param2");
    // The middle of the two parameters: 4 and 8 give a flight of 6.
    if (kind.scares) kind.flees = float(first + second) / 2;
    // Converts milliseconds to seconds. Without a positive parameter the protection lasts as long
    // as the buff.
    if (action == 5) kind.protects = first > 0 ? first / 1000 : kind.seconds;
    return kind;
}

// Columns that are missing get values that grow with the level: at level 5 that is 160 health, 14
// attack and 50 experience.
MonsterKind ReadMonster(const Row& row) {
    MonsterKind kind;
    const int level = kind.level = row.Int("level", 1);
    kind.hp = row.Number("hp", 60 + 20 * level);
    kind.attack = row.Number("attack", 4 + 2 * level);
    kind.exp = row.Number("exp", 10 * level);
    kind.drop = row.Int("drop");
    kind.rage = row.Int("rage");
    kind.shows = row.Int("shows");
    kind.speed = float(row.Number("chase_speed", 4));
    kind.skills = Numbers(row.Text("skill_id"));
    // The default skill is used only when `skill_id` names none.
    if (const int usual = row.Int("default_skill_id"); usual && kind.skills.empty()) kind.skills = {usual};
    return kind;
}

// The part of a t_skilleffect row that ReadSkill merges into a skill.
struct Effect {
    float distance;
    int mostTargets;
    bool dashes;
};

// `casts`: what happens during each skill.
SkillKind ReadSkill(const Row& row, const std::map<int, Effect>& effects, pugi::xml_node casts) {
    SkillKind kind;
    // If the skill isn't described there, pugixml returns an empty node, whose children and
    // attributes read as empty or 0. So nothing below needs a check.
    const auto cast = casts.find_child_by_attribute("skillID", row.Text("skillDisplayID").c_str());
    kind.endures = cast.child("attackBreak").attribute("breakDamageHP").as_int();
    if (const auto stage = cast.child("prepareStage"); stage.attribute("open").as_bool())
        kind.delay = stage.attribute("keepTime").as_double();
    kind.level = row.Int("needLvl", 1);
    kind.group = row.Int("group_id");
    const int showType = row.Int("showtype");
    kind.shaped = showType == SkillDataConfig::kMorph;
    kind.plain = showType == SkillDataConfig::kNormalAttack;
    kind.magicKey = showType == SkillDataConfig::kMagicKey;
    kind.unbreakable = kind.magicKey || row.Int("subtype") == 6;
    kind.helps = IsOneOf(row.Int("faction_limit"), {1, 2});
    kind.reach = float(row.Number("min_dis", 3));
    kind.power = row.Number("power", 100);
    kind.cooldown = row.Int("cd");
    kind.cooldownGroup = row.Int("group_cd_id");
    kind.groupCooldown = row.Int("group_cd");
    kind.buff = row.Int("buff");
    kind.pulls = float(row.Number("pulls"));
    kind.throws = float(row.Number("throws"));
    // From milliseconds to seconds, 1500 to 1.5. A missing or zero column keeps the default of
    // SkillKind.
    if (const int end = row.Int("skill_end")) kind.lasts = end / 1000.0;
    for (const char* column : {"effect_1", "effect_2", "effect_3"}) {
        // Merges up to three effects, taking each maximum on its own: a distance of 5 with one
        // target and a distance of 3 with four targets give at least radius 5 and four targets.
        const auto effect = effects.find(row.Int(column));
        if (effect == effects.end()) continue;
        kind.radius = std::max(kind.radius, effect->second.distance);
        kind.mostTargets = std::max(kind.mostTargets, effect->second.mostTargets);
        kind.dashes = kind.dashes || effect->second.dashes;
    }
    return kind;
}

// Reads the effects first, because each skill looks up its own while it is read, and t_skillaction
// last, because it only adds to skills that exist.
std::map<int, SkillKind> ReadSkills(Tables& tables, const std::filesystem::path& resources) {
    std::map<int, Effect> effects;
    tables.Each("t_skilleffect", [&](int id, Row row) {
        effects[id] = {float(row.Number("distance")), row.Int("max_num", 1), row.Int("skill_eff") == 1};
    });
    pugi::xml_document casts;  // a small game has no such file
    // The result isn't checked: without the file the document stays empty, and ReadSkill finds no
    // casts.
    casts.load_file((resources / "Data/skill/SkillClassDisplayDesc.xml").c_str());
    std::map<int, SkillKind> skills;
    tables.Each("t_skill", [&](int id, Row row) { skills[id] = ReadSkill(row, effects, casts.child("root")); });
    tables.Each("t_skillaction", [&](int id, Row row) {
        const auto skill = skills.find(id);
        if (skill == skills.end()) return;
        skill->second.marks = row.Number("skillWarning") > 0;
        // The longer delay wins: 0.5 from the cast and 1.2 from the warning give 1.2.
        skill->second.delay = std::max(skill->second.delay, row.Number("skillWarning"));
    });
    return skills;
}

// A skill that a profession has isn't one of monsters, even if some of them use it, too.
void FindUsersOfSkills(Tables& tables, GameContent& content) {
    // Ignores ids that aren't in t_skill, such as the 0 of a pet without a skill.
    const auto useByMonsters = [&](int skill) {
        if (const auto known = content.skills.find(skill); known != content.skills.end())
            known->second.monsters = true;
    };
    for (const auto& [id, pet] : content.pets) useByMonsters(pet.skill);
    for (const auto& [id, monster] : content.monsters) std::ranges::for_each(monster.skills, useByMonsters);
    // Must follow the two loops above, because it takes back the mark that they set. A skill
    // belongs to a profession by its own id or by its group, and several professions can share it.
    tables.Each("t_playerinfo", [&](int id, Row row) {
        const std::vector<int> attacks = row.List("attacks"), groups = row.List("groups");
        for (auto& [skill, kind] : content.skills)
            if (std::ranges::count(attacks, skill) || std::ranges::count(groups, kind.group)) {
                kind.professions.insert(id);
                kind.monsters = false;
            }
    });
}

QuestKind ReadQuest(const Row& row) {
    constexpr int kGathers = 4, kWinsDungeon = 14;
    QuestKind kind;
    kind.gathers = row.Int("kind") == kGathers;
    kind.exp = row.Number("exp");
    kind.items = row.Counts("items");
    const auto goals = engine::Split(row.Text("questGoals"), ',');
    // "20001,5" means target 20001 and count 5. Text with another number of parts leaves the
    // defaults.
    if (goals.size() == 2) {
        kind.target = engine::ParseInt(goals[0]).value_or(0);
        kind.count = engine::ParseInt(goals[1]).value_or(1);
    }
    // `monster_id` takes precedence; without it the target from the goals stays.
    kind.target = row.Int("monster_id", kind.target);
    const auto place = Numbers(row.Text("place"));
    if (row.Int("kind") == kWinsDungeon && !place.empty()) kind.dungeon = place.front();
    return kind;
}

// Map 7 needs both 7.xml and 7_Info.xml. The type and the refuges aren't in these files; the
// constructor adds them from t_map.
GameMap ReadMap(const std::filesystem::path& folder, int id) {
    GameMap map;
    pugi::xml_document file, info;
    const auto path = folder / std::to_string(id);
    if (!file.load_file((path.string() + ".xml").c_str()) ||
        !info.load_file((path.string() + "_Info.xml").c_str()))
        throw std::runtime_error("can't read the files of map " + path.string());
    // Positions are on the ground, so x and z become the two coordinates and the height is
    // dropped.
    const auto at = [](pugi::xml_node e) {
        return engine::Vec2(e.attribute("x").as_float(), e.attribute("z").as_float());
    };
    const auto read = [&](const char* group, std::vector<Place>& places) {
        // A group that is missing in the file simply has no items, and its list stays empty.
        for (pugi::xml_node e : file.child("root").child("First").child(group).children("item"))
            places.push_back({e.attribute("id").as_int(), at(e)});
    };
    read("monster", map.monsters);
    read("npc", map.npcs);
    read("collection", map.collections);
    read("portal", map.portals);
    read("trap", map.traps);
    const auto spawn = info.child("root").find_child_by_attribute("point", "typeName", "PlayerSpawnPoint");
    map.spawn = at(spawn);
    map.spawnDir = spawn.attribute("angleY").as_float();
    return map;
}

// Reads areas from "camp,x,z,x,z,x,z,x,z#…". Ignores the camp: each area protects all players.
std::vector<std::array<engine::Vec2, 4>> ReadRefuges(const std::string& text) {
    std::vector<std::array<engine::Vec2, 4>> refuges;
    for (const std::string& area : engine::Split(text, '#')) {
        const auto numbers = engine::Split(area, ',');
        // An area needs the camp and four pairs, 1 + 4 * 2 = 9 numbers; shorter ones are skipped.
        // Corner 0 takes numbers 1 and 2, corner 3 takes 7 and 8.
        if (numbers.size() < 9) continue;
        const auto number = [&](int i) { return engine::ParseFloat(numbers[i]).value_or(0); };
        auto& corners = refuges.emplace_back();
        for (int i = 0; i < 4; ++i) corners[i] = {number(2 * i + 1), number(2 * i + 2)};
    }
    return refuges;
}

}  // namespace

// Measures the point along the two sides that meet at corner 1, so the corners must go around a
// rectangle; borders count as inside. With (0,0), (10,0), (10,5), (0,5), the point (4,2) gives 60
// of 100 and 10 of 25 and is inside, while (12,2) gives -20 along the first side and is outside.
bool GameMap::IsRefuge(engine::Vec2 at) const {
    return std::ranges::any_of(refuges, [&](const auto& corners) {
        const engine::Vec2 a = corners[0] - corners[1], b = corners[2] - corners[1], p = at - corners[1];
        const float alongA = glm::dot(p, a), alongB = glm::dot(p, b);
        return 0 <= alongA && alongA <= glm::dot(a, a) && 0 <= alongB && alongB <= glm::dot(b, b);
    });
}

// Fills the maps table by table. Each row is stored under its id.
GameContent::GameContent(const std::filesystem::path& resources) {
    Tables tables(resources);
    tables.Each("t_monster", [&](int id, Row row) { monsters[id] = ReadMonster(row); });
    skills = ReadSkills(tables, resources);
    tables.Each("t_hero", [&](int id, Row row) {
        pets[id] = {.level = row.Int("level", 1), .skill = row.Int("skill"), .attack = row.Number("attack")};
    });
    tables.Each("t_playerinfo", [&](int id, Row row) { firstItems[id] = {row.Int("arm"), row.Int("dress")}; });
    // Needs the monsters, skills and pets from above.
    FindUsersOfSkills(tables, *this);
    tables.Each("t_buff", [&](int id, Row row) { buffs[id] = ReadBuff(row); });
    tables.Each("t_passiveskill", [&](int id, Row row) { lessons[id] = row.Int("level", 1); });
    // Keeps a single id; each row overwrites the one before.
    tables.Each("t_fashion", [&](int id, Row) { fashion = id; });
    tables.Each("t_portal", [&](int id, Row row) { portals[id] = {row.Int("targetMap"), row.Int("limitLv")}; });
    tables.Each("t_collect", [&](int id, Row row) {
        collections[id] = {row.Number("cast_time", 1000) / 1000, row.Int("shape"), row.Counts("items")};
    });
    // "3,4#8,4" becomes a route of two points. An NPC without a valid point gets no entry here.
    tables.Each("t_npc", [&](int id, Row row) {
        for (const std::string& place : engine::Split(row.Text("route"), '#'))
            if (const auto numbers = Numbers(place); numbers.size() == 2)
                npcs[id].route.emplace_back(numbers[0], numbers[1]);
    });
    tables.Each("t_trap", [&](int id, Row row) {
        traps[id] = {.radius = float(engine::ParseInt(row.Text("rangepei")).value_or(1)),
                     .isHidden = row.Text("faction_limit") == "4",
                     .attack = row.Number("attack")};
    });
    tables.Each("t_item", [&](int id, Row row) {
        // At least 1, so that a slot can hold the item even if the table gives no size for its
        // stacks.
        items[id] = {
            .most = std::max(row.Int("repeats"), 1), .heals = row.Int("use_param_1"), .buff = row.Int("buff")};
    });
    // Comes after t_item and replaces the whole entry if an id is in both tables.
    tables.Each("t_equip",
                [&](int id, Row row) { items[id] = {.place = row.Int("pos"), .attack = row.Int("attack")}; });
    tables.Each("t_maintask", [&](int id, Row row) { quests[id] = ReadQuest(row); });
    tables.Each("t_dailytask", [&](int id, Row row) { dailies[id] = ReadQuest(row); });
    tables.Each("t_tongjitask", [&](int id, Row row) { bounties[id] = ReadQuest(row); });
    tables.Each("t_funcopen", [&](int id, Row row) {
        // Functions that are open from the start count as level 1; those with neither a mark nor a
        // level are left out.
        if (const int level = row.IsTrue("defaultOpen") ? 1 : row.Int("level")) functions[id] = level;
    });
    tables.Each("t_levelup", [&](int id, Row row) { levels[id] = row.Number("exp"); });
    tables.Each("t_map", [&](int id, Row row) {
        // ReadMap replaces the whole entry, so the type and refuges must be set after it.
        maps[id] = ReadMap(resources / "Data/MapData", id);
        maps[id].type = row.Int("type", GameMap::Ordinary);
        maps[id].refuges = ReadRefuges(row.Text("safearea"));
    });
    if (!FirstMap(GameMap::Ordinary))
        throw std::runtime_error("the table t_map lists no map of type 1, where new players could start");
}

// Returns 0 if no map has this type, which the constructor takes as "none".
int GameContent::FirstMap(GameMap::Type type) const {
    const auto first = std::ranges::find_if(maps, [&](const auto& map) { return map.second.type == type; });
    return first != maps.end() ? first->first : 0;
}

}  // namespace sample
