/*
 * Lets a ConsolePlayer watch a map on which the server has sent wrong or unusual data, and reads
 * its findings from the error log. SetUp builds a map without mistakes, and the tests then change
 * the player's own values, the start position or the monsters. Errors enters the map again and
 * lets half a minute pass before it collects what was logged.
 */
#include <algorithm>
#include <vector>

#include "actor/player_data.h"
#include "core/game_event.h"
#include "kit/enter_scene.h"
#include "kit/map_actors.h"
#include "messages/scene.h"
#include "start/console_player.h"
#include "world/actor_msg_mgr.h"

namespace {

// Only the wolf has a default skill. That decides whether camp 0 is a mistake: a cow with it is
// accepted, while two wolves with it are reported.
constexpr int kWolf = 2001, kCow = 2002;

// Mistakes of a game server after which the player only stands on the map.
class ServerCheck : public MapActors {
protected:
    void SetUp() override {
        MapActors::SetUp();
        Row("GetCampCfg", 1, "faction1 = 1, faction2 = 2, faction3 = 2");
        Row("GetCampCfg", 2, "");
        Row("GetMonsterCfg", kWolf, "modelId = 2, scale = 1, default_skill_id = 7");
        Row("GetMonsterCfg", kCow, "modelId = 2, scale = 1");
        own().Faction = 1;
        map.Init();
        map.PlayerInitPos = {1, 1};
        map.Arrive();
        CoreEntry::gSceneObjMgr();
        Step();
        Fire(GE_AFTER_LOADSCENE);
    }
    // Replaces the monsters on the map.
    void Send(const std::vector<MsgData_sSceneObjectEnterMonster>& monsters) {
        Fire(GE_OBJ_CLEAR);
        std::int64_t id = 0;
        for (MsgData_sSceneObjectEnterMonster monster : monsters) {
            // Ids start at 1 again in each call, which works because the previous monsters were
            // cleared first.
            monster.Guid = ++id;
            monster.ObjType = 2;
            kit::EnterScene(monster);
        }
        Step();
    }
    static MsgData_sSceneObjectEnterMonster Monster(int kind, int x, int camp) {
        MsgData_sSceneObjectEnterMonster monster;
        monster.ConfigID = kind;
        // Positions are in thousandths of a metre, so 5000 means 5 metres.
        monster.PosX = monster.PosY = x;
        monster.Faction = u8(camp);
        return monster;
    }
    // Enters the map and returns the errors in the log half a minute later.
    std::string Errors() {
        ClearLog();
        Fire(GE_LOADSCENE_FINISH);
        Step(30);
        std::string errors;
        for (const engine::LogEntry& entry : log)
            if (entry.kind == engine::LogKind::Error) errors += entry.text + "\n";
        ClearLog();
        return errors;
    }
    void ExpectOne(const char* part) {
        const std::string errors = Errors();
        EXPECT_NE(errors.find(part), errors.npos) << part << "\n" << errors;
        EXPECT_EQ(std::ranges::count(errors, '\n'), 1) << errors;
        // The mistake is still there when the map is entered again, but it must not be named a
        // second time. Earlier mistakes of a test may therefore stay in place, as the speed of 0
        // does.
        EXPECT_EQ(Errors(), "");
    }
    static BaseAttr& own() { return PlayerData::Instance()->BaseAttr; }

    MapMgr& map = *MapMgr::Instance();
    // Made with the fixture, so the console exists before SetUp fires its events.
    ConsolePlayer* console = engine::NewObject("console")->Add<ConsolePlayer>();
};

TEST_F(ServerCheck, NamesEachMistakeOnce) {
    Send({Monster(kCow, 5000, 0)});
    EXPECT_EQ(Errors(), "");
    own().SetSpeed(0);
    ExpectOne("the speed is 0");
    own().Faction = 0;
    ExpectOne("no row 0. The server sends this number as ZhenYing");
    own().Faction = 1;
    Send({Monster(kWolf, 5000, 0), Monster(kWolf, 7000, 0)});
    ExpectOne("no row 0. The server sends this number as Faction");
    Send({Monster(kWolf, 5, 2), Monster(kWolf, 7, 2)});
    ExpectOne("thousandths of a metre");
    map.PlayerInitPos = {1000, 1000};
    ExpectOne("outside the map");
}

TEST_F(ServerCheck, AcceptsNeutralCreaturesAndLogouts) {
    // One plausible monster is enough: a wolf at 5 with camp 0 passes beside one at 5000 with camp
    // 3. A lone coordinate of 0 gives no hint about the unit.
    for (const auto& monsters : {std::vector{Monster(kCow, 5, 0)},
                                 {Monster(kWolf, 5, 0), Monster(kWolf, 5000, 3)},
                                 {Monster(kWolf, 0, 2)}}) {
        Send(monsters);
        EXPECT_EQ(Errors(), "");
    }
    Fire(GE_CLEANUP_USER_DATA);
    own().SetSpeed(0);
    EXPECT_EQ(Errors(), "");
}

}  // namespace
