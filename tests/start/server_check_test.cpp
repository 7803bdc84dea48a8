#include "actor/player_data.h"
#include "core/game_event.h"
#include "kit/map_actors.h"
#include "start/console_player.h"

namespace {

// Mistakes of a game server after which the player only stands on the map.
class ServerCheck : public MapActors {
protected:
    void SetUp() override {
        MapActors::SetUp();
        Row("GetCampCfg", 1, "");
        own().Faction = 1;
        map.PlayerInitPos = {1, 1};
        NewActor();  // a monster
    }
    // Enters the map and returns the errors in the log half a minute later.
    std::string Errors() {
        ClearLog();
        Fire(GE_LOADSCENE_FINISH);
        Step(30);
        std::string errors;
        for (const engine::LogEntry& entry : log)
            if (entry.kind == engine::LogKind::Error) errors += entry.text.substr(0, entry.text.find(',')) + "\n";
        ClearLog();
        return errors;
    }
    static BaseAttr& own() { return PlayerData::Instance()->BaseAttr; }

    MapMgr& map = *MapMgr::Instance();
    ConsolePlayer* console = engine::NewObject("console")->Add<ConsolePlayer>();
};

TEST_F(ServerCheck, NamesEachMistakeOnce) {
    EXPECT_EQ(Errors(), "");
    own().SetSpeed(0);
    EXPECT_EQ(Errors(), "The player can't walk\n");
    own().Faction = 0;
    EXPECT_EQ(Errors(), "The player has no enemies\n");
    map.PlayerInitPos = {1000, 1000};
    EXPECT_EQ(Errors(), "The player is outside the map\n");
    EXPECT_EQ(Errors(), "");
}

}  // namespace
