#include "navigation/maps/monster_loader.h"
#include "kit/map_world.h"

namespace {

class MonsterLoader : public MapWorld {};

TEST_F(MonsterLoader, ReadsTheTableOfEachKindOfDungeon) {
    LuaMgr::DoString(R"(
        t_dungeon_quest = {[3] = {monster = '101,5#102,2#101,1#x'}, [4] = {monster = '9,1'}}
        t_cailiaofuben = {{monster = '7,1'}}
        t_elitebosshome = {[3] = {monster = '11,12'}}
        t_vipboss = {[3] = {bossId = 42}}
        t_sgmwboss = {{level = 3, monsterid1 = '21,1', monsterid3 = '23'}, {level = 4, monsterid1 = '24'},
                      {level = 3, monsterid2 = '22#21'}})");
    const struct {
        SceneMonsterType type;
        int id;
        std::vector<int> monsters;
    } cases[] = {
        {MONSTER_TYPE_MAINTASK, 3, {101, 102}}, {MONSTER_TYPE_MAINTASK, 5, {}},
        {MONSTER_TYPE_MAINTASK, -1, {}},        {MONSTER_TYPE_FLOOR_RES, -1, {7}},
        {MONSTER_TYPE_HOME_BOSS, 3, {11, 12}},  {MONSTER_TYPE_WORLD_BOSS, 3, {11, 12}},
        {MONSTER_TYPE_VIPBOSS, 3, {42}},        {MONSTER_TYPE_DEMON, 3, {21, 23, 22}},
        {MONSTER_TYPE_HERO_CELL, 3, {}},  // its table is missing
        {MONSTER_TYPE_COMMON, 3, {}},           {SceneMonsterType(99), 3, {}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(VRN_FubenMonsterLoader::Monsters(c.type, c.id), c.monsters) << c.type << " " << c.id;
}

}  // namespace
