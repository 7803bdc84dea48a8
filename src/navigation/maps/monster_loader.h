#pragma once
#include <vector>

// The "monsterType" of a map's row. It says which table lists the map's monsters.
enum SceneMonsterType : int {
    MONSTER_TYPE_NONE = 0,
    MONSTER_TYPE_COMMON = 1,
    MONSTER_TYPE_FLOOR_PET = 2,
    MONSTER_TYPE_FLOOR_EQUIP = 3,
    MONSTER_TYPE_FLOOR_RES = 4,
    MONSTER_TYPE_PERSONALBOSS = 5,
    MONSTER_TYPE_VIPBOSS = 6,
    MONSTER_TYPE_MAINTASK = 7,
    MONSTER_TYPE_EQUIP_TEAM = 8,
    MONSTER_TYPE_GUILD_HELL = 9,
    MONSTER_TYPE_ELITE_BOSS = 10,
    MONSTER_TYPE_HOME_BOSS = 11,
    MONSTER_TYPE_WORLD_BOSS = 12,
    MONSTER_TYPE_MOSHEN = 13,
    MONSTER_TYPE_DEFENSE = 14,
    MONSTER_TYPE_DEMON = 15,
    MONSTER_TYPE_EXP = 16,
    MONSTER_TYPE_GOLD = 17,
    MONSTER_TYPE_EQUIP = 18,
    MONSTER_TYPE_EXP_BOSS = 19,
    MONSTER_TYPE_GOLD_BOSS = 20,
    MONSTER_TYPE_EQUIP_BOSS = 21,
    MONSTER_TYPE_RES = 22,
    MONSTER_TYPE_HERO_FUBEN = 23,
    MONSTER_TYPE_HERO_CELL = 24,
    MONSTER_MAX = 25,
};

// Loads the monsters of a dungeon into the pools before they appear.
class VRN_FubenMonsterLoader {
public:
    static void Preload(SceneMonsterType type, int id);
    // Returns the monsters that the table for this type lists, each once. `id` is the dungeon, its layer or its
    // level.
    static std::vector<int> Monsters(SceneMonsterType type, int id);
};
