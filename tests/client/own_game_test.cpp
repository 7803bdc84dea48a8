// The sample game server plays another game, whose maps, quests and professions differ from those of the samples.
#include "activities/arena/arena_mgr.h"
#include "client/fingers.h"
#include "combat/skill_data.h"
#include "features/growth/ride_data.h"
#include "handlers/ask.h"
#include "messages/items.h"

namespace {

constexpr int kPit = 11, kMine = 12, kWrestler = 2004, kSteelSword = 20002, kPotion = 10001, kFestiveCoat = 103;

// The arena and a dungeon have the lowest numbers. The first quest leads to the dungeon, and swordsmen begin with
// a steel sword and fewer skills. Nobody gets a mount. Small potions give a buff instead of health. From level 4
// on, players have a second pet, and the sword of light as the next level of the charge.
struct OtherGame : GameCopy {
    OtherGame() {
        for (const char* end : {".xml", "_Info.xml", "_grid.bytes"}) {
            fs::rename(game / "Data/MapData/1003" += end, game / "Data/MapData/11" += end);
            fs::rename(game / "Data/MapData/1004" += end, game / "Data/MapData/12" += end);
        }
        Edit("Data/MapData/12.xml", {{"2003", "2004"}});
        Edit("Lua/Config/t_map.lua",
             {{"Map(1003", "Map(11"}, {"[1003]", "[11]"}, {"Map(1004", "Map(12"}, {"[1004]", "[12]"}});
        Edit("Lua/Config/t_playerinfo.lua", {{"arm = 20001", "arm = 20002"}, {"{102, 103, 104}", "{103, 104}"}});
        Edit("Lua/Config/t_skill.lua", {{"group_id = 104, cd = 6000, min_dis = 9, needLvl = 3",
                                         "group_id = 103, cd = 6000, min_dis = 9, needLvl = 4"}});
        Edit("Lua/Config/t_hero.lua",
             {{"\n}", "[2] = {id = 2, name = 'Old fox', model = '4302', scale = 1, level = 4, skill = 20041}}"}});
        Edit("Lua/Config/t_funcopen.lua", {{"[5] = {id = 5", "[6] = {id = 6"}});
        Edit("Lua/Config/t_item.lua", {{"use_param_1 = 100", "buff = 501"}});
        engine::WriteFileAtomically(
            game / "Lua/Config/t_maintask.lua",
            "return {[1] = {id = 1, name = 'The mine', kind = 14, questGoals = '1', exp = 1000, "
            "finishNpc = 3001, place = '12,40,30', monster_id = 2004}}");
    }
};
struct OwnGame : OtherGame, Play {
    OwnGame() : Play(game.Path()) {}
};

TEST_F(OwnGame, IsPlayedByItsOwnTables) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_EQ(Own().Weapon, kSteelSword);
    world.With([id = Me().id](sample::GameWorld& w) { w.Give(w.players.at(id), kPotion, 1); });
    Ask<MsgData_cUseItem>(0, 0, 1, 0);
    EXPECT_TRUE(Until([&] { return Body().buffs.size() == 1; }, 5));

    ASSERT_TRUE(Until([&] { return IsInMap(kMine); }, 120)) << Lines();
    world.With([id = Me().id](sample::GameWorld& w) {
        GameObject& body = w.objects.at(id);
        body.attack = 1e6;
        for (auto& [number, object] : w.objects)
            if (object.kind == kWrestler && object.map == kMine) w.Hit(body, object, 0);
    });
    ASSERT_TRUE(Until([&] { return Told("Finishes a quest: The mine"); }, 120)) << Lines();
    EXPECT_TRUE(IsInMap(kQingyun));
    EXPECT_GE(Own().Level(), 4);
    const SkillData& skills = PlayerData::Instance()->SkillData();
    for (const int group : {101, 103, 105}) EXPECT_NE(skills.GetSkill(group), 0) << group;
    EXPECT_EQ(skills.GetSkill(102), 0);
    EXPECT_EQ(PlayerData::Instance()->RideData().RideID, 0);

    ArenaMgr::Instance()->SendReqChallenge(1);
    EXPECT_TRUE(Until([&] { return IsInMap(kPit); }, 60)) << Lines();
}

TEST_F(OwnGame, GivesBetterSkillsAndPetsAtHigherLevels) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const auto& pets = CoreEntry::gActorMgr()->GetAllPetActors();
    for (const auto& [level, charge, pet] : {std::tuple{3, 10301, 1}, std::tuple{4, 10401, 2}}) {
        while (Me().level < level)
            world.With([id = Me().id](sample::GameWorld& w) { w.Gain(w.players.at(id), 100); });
        EXPECT_TRUE(Until([&] { return PlayerData::Instance()->SkillData().GetSkill(103) == charge; }, 5));
        EXPECT_TRUE(Until([&] { return pets.size() == 1 && pets[0]->m_ConfigID == pet; }, 5)) << Lines();
    }
}

// Archers begin with a steel sword and the model of the festive coat, and everybody with a mount. There is no
// sample player.
struct GameWithArchers : GameCopy {
    GameWithArchers() {
        Edit("Lua/ModelManager.lua", {{"ModelManager:Add(\"AutoPlay\", Read \"Lua/Play/AutoPlay\")", ""}});
        Edit("Lua/Config/t_playerinfo.lua",
             {{"\n}",
               "[2] = {id = 2, name = 'Archer', dress = 20101, arm = 20002, attacks = {10101}, groups = {}}}"}});
        Edit("Lua/Config/t_funcopen.lua", {{"defaultOpen = false, level = 2", "defaultOpen = true"}});
        Edit("Lua/Config/t_equip.lua",
             {{"vmesh1 = 4202", "vmesh1 = 4202, vmesh2 = 4202"}, {"vmesh1 = 101", "vmesh1 = 101, vmesh2 = 103"}});
    }
};
struct Archers : GameWithArchers, Fingers {
    Archers() : Fingers(game.Path()) {}
    void SetUp() override { Play::SetUp(); }
};

TEST_F(Archers, CanBeTheFirstRole) {
    for (const char* button : {"Professions/Before", "Choice/Play"}) Press(button, "UIRoleSelect");
    ASSERT_TRUE(Until([] { return Player() && Own().Prof() == 2; }, 30)) << Lines();
    EXPECT_EQ(Own().Weapon, kSteelSword);
    EXPECT_EQ(PlayerData::Instance()->GetDressModelID(), kFestiveCoat);
    EXPECT_EQ(PlayerData::Instance()->RideData().RideID, 1);
}

}  // namespace
