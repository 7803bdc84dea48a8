/*
 * Runs the rules of the sample game server directly, in simulated time. Each test first writes the
 * config tables it needs and then calls Start, which builds a new world from the folder. It then
 * acts on that world, either by calls such as Hit and Cast or by setting fields of the objects,
 * and lets time pass with Wait. The checks read positions, health and buffs straight from the
 * world's objects through hero and wolf, which are valid only until the next Start.
 */
#include <fstream>
#include <optional>

#include "kit/project_file.h"
#include "kit/temp_folder.h"
#include "sample_servers/game_world.h"

namespace fs = std::filesystem;
using sample::GameObject;

namespace {

// The sample game server with a small game of its own: one map, one player and one wolf, and no client.
class ServerRules : public testing::Test {
protected:
    void SetUp() override {
        // Neither fs::copy nor std::ofstream creates missing parent folders, so these must exist
        // before the first file is written.
        fs::create_directories(folder / "Lua/Config");
        fs::create_directories(folder / "Data/MapData");
        for (const char* file : {"1003.xml", "1003_Info.xml"})
            fs::copy(kit::ProjectFile("resources/Data/MapData") / file, folder / "Data/MapData" / file);
        // Defaults for all tests. Row 1 of t_monster is the wolf, which bites with skill 5; skill
        // 6 carries buff 1, whose row each test writes itself.
        Table("t_map", "[1003] = {}");
        Table("t_monster", "[1] = {hp = 1000, attack = 10, chase_speed = 4, skill_id = '5', rage = 2}");
        Table("t_skill", "[5] = {showtype = 2, min_dis = 2}, [6] = {min_dis = 2, skill_end = 100, buff = 1}");
    }
    // Writes the whole table anew, because std::ofstream truncates an existing file. A test that
    // names a table again thus replaces the rows from SetUp instead of adding to them: the rows
    // "[5] = {}" give the file "return {[5] = {}}".
    void Table(const std::string& name, const std::string& rows) {
        std::ofstream(folder / ("Lua/Config/" + name + ".lua")) << "return {" << rows << "}";
    }
    // Starts the server. The wolf hunts the player, so many metres away.
    void Start(float distance) {
        // The old world is destroyed here, and with it all objects of an earlier Start. Tests that
        // loop over cases call Start in each round and must not keep pointers from the last one.
        world.emplace(sample::GameContent(folder.Path()));
        hero = Join(1, {20, 20});
        // The hero stands at x = 20, so a distance of 12 puts the wolf at x = 32. The target is
        // set by hand and not left to the world.
        wolf = &world->Add(GameObject::Monster, 1, 1003, {20 + distance, 20});
        wolf->target = hero->id;
    }
    // Creates the body and the player record under the same id, as both are looked up by it. The
    // returned pointer stays in use while further objects are added, so world->objects must be a
    // container that doesn't move its elements.
    GameObject* Join(i64 id, engine::Vec2 at) {
        GameObject& body = world->objects[id];
        sample::GamePlayer& player = world->players[id];
        player.id = body.id = id;
        player.loads = false;
        body.type = GameObject::Player;
        body.map = 1003;
        // The goal equals the place, or the player would have somewhere to walk to.
        body.at = body.goal = at;
        world->SetStrength(player, body);
        return &body;
    }
    // Advances in steps of 0.05 seconds, as a running server would, and not in one leap. The sum
    // of the steps is rounded, so a wait may take one step more than expected; checks of distances
    // need some tolerance.
    void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.05) world->Advance(0.05);
    }

    // Declared before the world, so it is destroyed after it.
    kit::TempFolder folder;
    std::optional<sample::GameWorld> world;
    GameObject *hero = nullptr, *wolf = nullptr;
};

// Each case puts one buff of three seconds on the wolf, measures its walk during the first two
// seconds and then tests its bite at close range. After the buff has run out, every wolf must bite
// again.
TEST_F(ServerRules, LetMonstersDoWhatTheirBuffsAllow) {
    struct Case {
        const char* buff;
        // At chase_speed 4 a free wolf walks 8 metres in that time. It is then still 4 metres
        // away, beyond the min_dis of its skill, so no bite cuts the walk short. A negative number
        // means that it walks away.
        float walks;  // metres towards the player in two seconds
        bool bites;
    };
    for (const Case& c :
         std::initializer_list<Case>{{"action_type = 2", 8, true},
                                     {"action_type = 4, limitType = 1", 0, false},
                                     {"action_type = 4, limitType = 2", 0, false},
                                     {"action_type = 4, limitType = 4", 0, true},
                                     {"action_type = 4, limitType = 5", 8, false},
                                     {"action_type = 4, limitType = 6", 0, false},
                                     {"action_type = 4, limitType = 7", 8, true},
                                     {"action_type = 4, limitType = 8", 0, false},
                                     {"action_type = 7, buff_param = '201'", 8, false},
                                     {"action_type = 9, buff_param = '3', buff_param2 = '5'", -4, false},
                                     {"action_type = 11", 8, false}}) {
        SCOPED_TRACE(c.buff);
        Table("t_buff", std::string("[1] = {last_time = 3000, ") + c.buff + "}");
        Start(12);
        // Skill 6 has buff = 1, so this hit puts row 1 of t_buff on the wolf.
        world->Hit(*hero, *wolf, 6);
        Wait(2);
        EXPECT_NEAR(32 - wolf->at.x, c.walks, 0.5f);
        // Beside the hero, the wolf can bite without walking, so the bite is tested apart from the
        // walk. The goal is moved as well, or the wolf would still have its old one. Half a second
        // later, 2.5 of the buff's 3 seconds have passed.
        wolf->at = wolf->goal = hero->at + engine::Vec2(1, 0);
        Wait(0.5);
        EXPECT_EQ(hero->hp < hero->maxHp, c.bites);
        Wait(5);  // the buff is over
        EXPECT_LT(hero->hp, hero->maxHp);
        EXPECT_TRUE(wolf->buffs.empty());
    }
}

// The client shows it two seconds after it has come into view.
TEST_F(ServerRules, LetAHiddenTrapComeIntoViewOnlyInFrontOfThePlayer) {
    // The two kinds differ only in faction_limit; kind 2 is the hidden one.
    Table("t_trap", "[1] = {rangepei = '2', faction_limit = ''}, [2] = {rangepei = '2', faction_limit = '4'}");
    Start(12);
    // Adds a fresh trap on each call and looks for its own id, so traps of earlier calls don't
    // disturb the result. LookAround is called directly, and no time has to pass.
    const auto sees = [&](int kind, float distance) {
        const i64 trap = world->Add(GameObject::Trap, kind, 1003, hero->at + engine::Vec2(0, distance)).id;
        sample::GamePlayer& player = world->players.at(hero->id);
        world->LookAround(player);
        return player.sees.contains(trap);
    };
    EXPECT_TRUE(sees(1, 20));
    EXPECT_FALSE(sees(2, 20));
    EXPECT_TRUE(sees(2, 6));
}

// The wolf needs about 1.5 seconds for the 6 metres that bring it within 2 metres of the hero. The
// hero then steps back by only 0.9 metres, and the wolf must close even so small a gap to bite
// again.
TEST_F(ServerRules, LetAMonsterFollowAPreyThatStepsOutOfItsReach) {
    Start(8);
    Wait(2);
    hero->at.x -= 0.9f;
    // Health is restored so that only a bite after the step counts.
    hero->hp = hero->maxHp;
    Wait(4);
    EXPECT_LT(hero->hp, hero->maxHp);
}

TEST_F(ServerRules, WakeSleepersByAHit) {
    // The buff lasts 60 seconds, far longer than the test, so only the second hit can end it.
    Table("t_buff", "[1] = {last_time = 60000, action_type = 4, limitType = 6}");
    Start(1);
    world->Hit(*hero, *wolf, 6);
    Wait(0.2);  // the cast is over
    hero->hp = hero->maxHp;
    // An awake wolf at this distance bites within half a second, so five quiet seconds show that
    // it sleeps.
    Wait(5);
    EXPECT_EQ(hero->hp, hero->maxHp);
    // Skill 5 has no buff, so this hit can't put the wolf to sleep again.
    world->Hit(*hero, *wolf, 5);
    Wait(2);
    EXPECT_LT(hero->hp, hero->maxHp);
}

// The wolf's rage protects it for one second.
TEST_F(ServerRules, EnrageAMonsterOnceUntilItHeals) {
    // The wolf's row has rage = 2, which points to this row.
    Table("t_buff", "[2] = {last_time = 2000, action_type = 5, buff_param = '1000'}");
    Start(1);
    // Hits the wolf and returns the health it has lost, so 0 means that it was protected. The hit
    // may itself set off the rage.
    const auto loses = [&] {
        const double before = wolf->hp;
        world->Hit(*hero, *wolf, 5);
        return before - wolf->hp;
    };
    for (int fight = 0; fight < 2; ++fight) {
        // One point above half of the 1000 health, so the first hit takes the wolf below half and
        // starts the rage. The second hit does nothing, the one after 1.1 seconds hurts again, and
        // after 2.1 seconds the buff is gone. That last hit must not start another rage, though
        // the wolf is still below half.
        wolf->hp = 501;
        EXPECT_GT(loses(), 0);
        ASSERT_EQ(wolf->buffs.size(), 1u);
        EXPECT_EQ(loses(), 0);
        Wait(1.1);
        EXPECT_GT(loses(), 0);
        Wait(1);
        EXPECT_GT(loses(), 0);
        EXPECT_TRUE(wolf->buffs.empty());
        wolf->hp = wolf->maxHp;
        // The world has to advance while the wolf is whole, because the next round lowers its
        // health again at once.
        Wait(0.1);
    }
}

TEST_F(ServerRules, GiveFriendsTheirBuffs) {
    Table("t_skill", "[6] = {faction_limit = 2, min_dis = 5, buff = 1}");
    Table("t_buff", "[1] = {last_time = 3000, action_type = 2}");
    Start(1);
    GameObject* other = Join(2, {23, 20});
    // The friend stands 3 metres away, within min_dis 5. The cast takes effect at once, without
    // any Wait.
    world->Cast(*hero, 6, other->id, other->at);
    EXPECT_EQ(other->buffs.size(), 1u);
    EXPECT_TRUE(hero->buffs.empty());
    // With no target, or with an enemy as the target, the buff falls to the caster.
    for (const i64 target : {i64(0), wolf->id}) {
        hero->buffs.clear();
        world->Cast(*hero, 6, target, hero->at);
        EXPECT_EQ(hero->buffs.size(), 1u);
    }
    EXPECT_TRUE(wolf->buffs.empty());
    for (const GameObject* object : {hero, other, wolf}) EXPECT_EQ(object->hp, object->maxHp);
}

// The player's own client shows the same end of the dash.
TEST_F(ServerRules, EndADashInFrontOfItsTarget) {
    Table("t_skilleffect", "[1] = {skill_eff = 1}");
    Table("t_skill", "[7] = {min_dis = 7, effect_1 = 1}");
    struct Case {
        float distance, asked, ends;  // of the wolf, of the requested point, and of the hero's new place
    };
    // In the first case the hero stops 1.6 metres short of the wolf, and in the second it is
    // already nearer than that and stays. In the last case the requested point lies 4 metres
    // behind the wolf, and the hero gets all the way there.
    for (const Case& c : std::initializer_list<Case>{{6, 6, 4.4f}, {1, 1, 0}, {7.6f, 6, 5.84f}, {3, 7, 7}}) {
        SCOPED_TRACE(c.distance);
        for (const bool isDead : {false, true}) {  // the client may not know yet that the wolf is dead
            Start(c.distance);
            if (isDead) wolf->hp = 0;
            world->Cast(*hero, 7, wolf->id, hero->at + engine::Vec2(c.asked, 0));
            EXPECT_NEAR(hero->at.x, 20 + c.ends, 0.01f);
            EXPECT_EQ(hero->at.y, 20);
            // The goal must move along, or the hero would walk back afterwards.
            EXPECT_EQ(hero->goal, hero->at);
        }
    }
}

// Clients show the area of the strike as a mark on the ground, count the hits that break off its preparation, and
// show the blow after the strike.
TEST_F(ServerRules, StrikeAfterAWarningOnlyWhatClientsExpect) {
    Table("t_monster", "[1] = {hp = 1000, chase_speed = 4, skill_id = '7'}");
    Table("t_skilleffect", "[1] = {distance = 6}");
    Table("t_skill", "[5] = {}, [7] = {skillDisplayID = 7, min_dis = 5, effect_1 = 1}");
    Table("t_skillaction", "[7] = {skillWarning = 2}");
    fs::create_directories(folder / "Data/skill");
    // The temporary stream is closed at the end of the statement, so the file is complete before
    // Start reads the folder.
    std::ofstream(folder / "Data/skill/SkillClassDisplayDesc.xml")
        << R"(<root><skill skillID="7"><attackBreak breakDamageHP="200"/></skill></root>)";
    struct Case {
        float distance;
        int before, during;  // hits before and during the preparation
        bool strikes;
    };
    // The strike reaches 6 metres, so 5.9 is hit and 6.1 is not. The preparation breaks at a
    // damage of 200: three hits during it cost at least 270, while a single one costs at most 110.
    // The three hits before it must not be added.
    for (const Case& c :
         std::initializer_list<Case>{{5.9f, 0, 0, true}, {6.1f, 0, 0, false}, {5, 3, 1, true}, {5, 0, 3, false}}) {
        SCOPED_TRACE(testing::Message() << c.distance << " " << c.during);
        Start(c.distance);
        hero->attack = 100;  // each hit costs 90 to 110 health
        for (int i = 0; i < c.before; ++i) world->Hit(*hero, *wolf, 5);
        world->Cast(*wolf, 7, hero->id, hero->at);
        Wait(1);
        for (int i = 0; i < c.during; ++i) world->Hit(*hero, *wolf, 5);
        EXPECT_EQ(hero->hp, hero->maxHp);
        // 2.5 seconds after the cast, the preparation of 2 seconds is over and the blow has
        // landed.
        Wait(1.5);
        EXPECT_EQ(hero->hp < hero->maxHp, c.strikes);
        // The wolf has a chase speed and a target out of biting range, yet it must not leave the
        // marked area.
        EXPECT_EQ(wolf->at.x, 20 + c.distance);
        EXPECT_EQ(wolf->casts, 0);
    }
}

// A second into the preparation the blow falls on the chosen wolf, unless the hero has walked,
// cast or been stunned before. Skill 8 goes on in spite of all three.
TEST_F(ServerRules, StrikeTheChosenTargetOnceASkillIsPrepared) {
    Table("t_monster", "[1] = {hp = 1000}");
    Table("t_skill",
          "[7] = {skillDisplayID = 7}, [8] = {skillDisplayID = 7, subtype = 6}, [9] = {faction_limit = 1}, "
          "[10] = {buff = 1}");
    Table("t_buff", "[1] = {last_time = 200, action_type = 4, limitType = 1}");
    fs::create_directories(folder / "Data/skill");
    std::ofstream(folder / "Data/skill/SkillClassDisplayDesc.xml")
        << R"(<root><skill skillID="7"><prepareStage open="true" keepTime="1"/></skill></root>)";
    MsgData_cMoveTo west;
    // Coordinates in messages are thousandths of a metre: the hero starts at (20, 20) and is sent
    // to x = 10.
    west.SrcX = west.SrcY = west.DestY = 20000;
    west.DestX = 10000;
    enum Act { Stands, Walks, Casts, IsStunned };
    constexpr int kUnbreakable = 8;
    for (const auto& [skill, then] : std::initializer_list<std::pair<int, Act>>{
             {7, Stands}, {7, Walks}, {7, Casts}, {7, IsStunned}, {8, Walks}, {8, Casts}, {8, IsStunned}}) {
        SCOPED_TRACE(testing::Message() << skill << " " << then);
        Start(2);
        hero->speed = 5;
        // This wolf is closer to the hero than the chosen one at x = 22, so a blow that simply
        // took the nearest enemy would show.
        const GameObject& nearer = world->Add(GameObject::Monster, 1, 1003, {21, 20});
        world->Cast(*hero, skill, wolf->id, wolf->at);
        Wait(0.5);
        if (then == Walks) world->OnMoveTo(world->players.at(hero->id), west);
        if (then == Casts) world->Cast(*hero, 9, hero->id, hero->at);
        // The stun lasts only 0.2 seconds and is over before the strike is due. So a missing
        // strike means that the preparation was broken off, not that the hero couldn't act at that
        // moment.
        if (then == IsStunned) world->Hit(*wolf, *hero, 10);
        Wait(0.3);
        // At speed 5 the hero covers about 1.5 metres in 0.3 seconds. The tolerance covers a step
        // more or less.
        EXPECT_NEAR(hero->at.x, then == Walks ? 18.4f : 20, 0.3f);
        EXPECT_EQ(wolf->hp, wolf->maxHp);
        Wait(0.3);
        EXPECT_EQ(wolf->hp < wolf->maxHp, skill == kUnbreakable || then == Stands);
        EXPECT_EQ(nearer.hp, nearer.maxHp);
    }
}

TEST_F(ServerRules, GiveOnlyWhatFitsIntoTheBag) {
    Table("t_item", "[1] = {repeats = 2}, [2] = {}");
    Start(1);
    sample::GamePlayer& player = world->players.at(hero->id);
    // Item 2 doesn't stack, so 59 of them leave one place free. Three of item 1 would need two
    // stacks and are refused as a whole: had two of them stayed, the next Give would fail. One
    // piece then takes the last place, a second joins its stack, and a third finds no room.
    EXPECT_TRUE(world->Give(player, 2, 59));
    EXPECT_FALSE(world->Give(player, 1, 3));
    EXPECT_TRUE(world->Give(player, 1, 1));
    EXPECT_FALSE(world->Give(player, 2, 1));
    EXPECT_TRUE(world->Give(player, 1, 1));
    EXPECT_FALSE(world->Give(player, 1, 1));
}

TEST_F(ServerRules, LetPlayersArriveBesideEachOther) {
    Start(1);
    // The hero already stands at the entrance when the next place is asked for.
    hero->at = world->Entrance(1003);
    const GameObject* partner = Join(2, world->Entrance(1003));
    const engine::Vec2 third = world->Entrance(1003);
    EXPECT_GE(glm::distance(hero->at, partner->at), 1);
    EXPECT_GE(glm::distance(hero->at, third), 1);
    EXPECT_GE(glm::distance(partner->at, third), 1);
}

TEST_F(ServerRules, CountAKillForEverybodyWhoHasHitTheMonster) {
    Table("t_monster", "[1] = {hp = 1000, exp = 7}");
    // Reads the experience and sets it back to 0 in one go.
    const auto gains = [&](i64 id) { return std::exchange(world->players.at(id).exp, 0) > 0; };
    for (const bool heals : {false, true}) {
        SCOPED_TRACE(heals);
        Start(1);
        GameObject* friendly = Join(2, {22, 20});
        Join(3, {22, 22});
        world->Hit(*hero, *wolf, 5);
        // No time passes between healing and the next hit, so the hero's claim must lapse without
        // the help of Advance.
        if (heals) wolf->hp = wolf->maxHp;
        // Enough to kill the wolf with one hit, whatever health it has left.
        friendly->attack = 1e6;
        world->Hit(*friendly, *wolf, 5);
        EXPECT_TRUE(gains(2));
        EXPECT_EQ(gains(1), !heals);
        EXPECT_FALSE(gains(3));
    }
}

TEST_F(ServerRules, LetMonstersThatFollowAPlayerComeFromSeveralSides) {
    Start(12);
    std::vector<GameObject*> pack{wolf};
    // All four start at the same point and hunt the same player. If each took the straight way,
    // they would still stand on top of each other at the end.
    for (int i = 0; i < 3; ++i) pack.push_back(&world->Add(GameObject::Monster, 1, 1003, wolf->at));
    for (GameObject* one : pack) one->target = hero->id;
    Wait(5);
    for (std::size_t i = 0; i < pack.size(); ++i)
        for (std::size_t j = 0; j < i; ++j) EXPECT_GT(glm::distance(pack[i]->at, pack[j]->at), 0.5f);
}

// The player's pet may go on fighting, for example.
TEST_F(ServerRules, ReviveNobodyByANewLevel) {
    Table("t_levelup", "[1] = {exp = 10}, [2] = {exp = 100}");
    Start(1);
    hero->hp = 0;
    // Exactly the experience that row 1 asks for, so the level rises to 2.
    world->Gain(world->players.at(hero->id), 10);
    EXPECT_EQ(world->players.at(hero->id).level, 2);
    EXPECT_TRUE(hero->Dead());
}

}  // namespace
