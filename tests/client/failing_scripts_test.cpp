#include "activities/arena/arena_mgr.h"
#include "client/play.h"
#include "core/game_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "handlers/net_logic_game.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// The published content contains errors. The client must log each of them, and the player must be able to play on.
class FailingScripts : public Play {
protected:
    // Removes the errors from the log, so that they don't fail the test, and returns them.
    std::string TakeErrors() {
        std::string errors;
        ClearLog([&](const engine::LogEntry& entry) {
            if (IsError(entry)) errors += entry.text + " " + entry.trace + "\n";
            return IsError(entry);
        });
        return errors;
    }
    void TearDown() override {
        LuaMgr::DoString("works = true");
        TakeErrors();
        Play::TearDown();
    }
    void Arrives(int map) {
        ASSERT_TRUE(Until([&] { return IsInMap(map) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 60))
            << Lines();
    }
};

TEST_F(FailingScripts, InEveryListenerAndEveryPanel) {
    // Each event gets a listener that fails before those of the other scripts are called, and each callback of a
    // panel fails after its work.
    Replace("Lua/main.lua", "require \"Lua/Common\"",
            R"(for event = 0, )" + std::to_string(NUM_EVENTS - 1) + R"( do
                   CoreEntry.gEventMgr:AddListener(event, function() if not works then error("broken") end end, false)
               end
               require "Lua/Common")");
    Replace(
        "Lua/Panel.lua", "if logic and logic[name] then return logic[name](logic, ...) end",
        "if logic and logic[name] then logic[name](logic, ...) end if not works then error(name .. ' fails') end");

    Arrives(kQingyun);
    EXPECT_TRUE(Until([&] { return Told("Watches a scene: Elder Lin goes to the gate"); }, 10)) << Lines();
    ASSERT_TRUE(Until([] { return PlotAniMgr::Instance()->CurID() == 0; }, 20)) << Lines();
    ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 180)) << Lines();

    Kill();
    ASSERT_TRUE(Until([&] { return Player()->IsDeath(); }, 5)) << Lines();
    ASSERT_TRUE(Until([&] { return !Body().Dead() && !Player()->IsDeath(); }, 60)) << Lines();

    SendToTheOtherMap();
    Arrives(kRidge);
    world.With([id = Me().id](sample::GameWorld& w) { w.Send(w.players.at(id), kRidge, {30, 30}); });
    ASSERT_TRUE(Until([&] { return Body().at == engine::Vec2(30, 30) && IsInMap(kRidge); }, 10)) << Lines();

    ArenaMgr::Instance()->SendReqChallenge(1);
    ASSERT_TRUE(Until([&] { return IsInMap(kArena); }, 60)) << Lines();
    ASSERT_TRUE(Until([&] { return !Me().playsAlone && IsInMap(kRidge); }, 180)) << Lines();

    NetLogicGame::Instance()->SendReqLeaveGame();
    ASSERT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("UIRoleSelect"); }, 60)) << Lines();
    Arrives(kRidge);
    const std::string errors = TakeErrors();
    for (const char* told : {"a listener of GE_BEGIN_LOADSCENE", "a listener of GE_UI_OPEN", "OnShow of UIMain"})
        EXPECT_NE(errors.find(told), errors.npos) << told;
}

// Each of these files fails in one of its first lines. Only what these files define may be missing.
TEST_F(FailingScripts, InFilesThatCantBeRead) {
    const std::pair<const char*, const char*> kBroken[] = {
        {"Lua/Config/t_guildpos.lua", "return {"},        {"Lua/Play/Shapes.lua", "local events = {}"},
        {"Lua/Play/UseBelongings.lua", "local due = 0"},  {"Lua/AngelModel.lua", "return {"},
        {"Lua/Story/UIStoryTalk.lua", "local Talk = {}"}, {"Lua/Config/documents.lua", "return {"},
    };
    for (const auto& [file, line] : kBroken) Replace(file, line, "local x = nil + 1 " + std::string(line));
    Arrives(kQingyun);
    ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 180)) << Lines();
    const std::string errors = TakeErrors();
    for (const auto& [file, line] : kBroken) {
        const std::string name = fs::path(file).stem();
        const std::size_t told = errors.find(name);
        EXPECT_NE(told, errors.npos) << file;
    }
}

// Repeated errors must give equal log lines, because the console shows equal lines only once in a while.
TEST_F(FailingScripts, AreLoggedEvenWithoutAnErrorText) {
    Arrives(kQingyun);
    LuaMgr::DoString("for i = 1, 2 do Guard('Twice', function() error({}) end) end");
    const std::string line = "Twice: [string \"chunk\"]:1: an error that is a table \n";
    EXPECT_EQ(TakeErrors(), line + line);
}

// Typical mistakes in tables, scripts, templates and settings, all at once. Each affects only the thing that its
// log line names.
TEST_F(FailingScripts, TypicalMistakesAreLogged) {
    const struct {
        const char *file, *from, *to, *told;
    } kSlips[] = {
        {"Lua/Config/t_guildpos.lua", "\nreturn ", "\nlocal rows = ", "Lua/Config/t_guildpos returns nothing"},
        {"Lua/AngelModel.lua", "\nreturn ", "\nlocal model = ", "Lua/AngelModel returns nothing"},
        {"Lua/Npc/NPCCommonTkPanel.lua", "\nreturn ",
         "\nlocal panel = ", "Lua/Npc/NPCCommonTkPanel returns nothing"},
        {"Lua/Main/UIMain.lua", "    Quest = ", "    Quests = ", "UIMain has no part Quests"},
        {"UI/Templates/Login/LoginPanel.sceneobject", "\"ServerName\"", "\"Server\"", "no part ServerName"},
        {"Lua/Config/t_monster.lua", "modelId = model", "modelId = \"2O1\"",
         "modelId: integer expected, got \"2O1\""},
        {"Lua/Config/t_npc.lua", "look = 301", "look = \"3O1\"", "t_npc[3001].look"},
        {"Lua/Config/t_equip.lua", "vmesh1 = 101", "vmesh1 = {}", "t_equip[20101].vmesh1"},
        {"Lua/Config/t_consts.lua", "val1 = 25", "val1 = \"2S\"", "t_consts[1].val1"},
        {"Lua/Config/t_consts.lua", "val1 = 12", "val1 = \"1Z\"", "t_consts[4].val1"},
        {"Lua/Config/t_consts.lua", "fval = 3,", "fval = \"3m\",", "t_consts[420].fval"},
        {"Lua/Config/t_funcopen.lua", "order = ", "ordre = ", "t_funcopen: "},
        {"Lua/Config/tables.lua", "\"t_activity\"", "t_activity", "Lua/Config/tables: a name is nil"},
        // Logged as a warning, not as an error.
        {"Lua/Config/t_portal.lua", "Portal(1, 1002)", "Portal(1, 1902)", ""},
        {"Data/CommonSetting.text", "HEART_BEAT_TIMEOUT = 40", "HEART_BEAT_TIMEOUT = 40,",
         "HEART_BEAT_TIMEOUT isn't a number"},
        {"Lua/main.lua", "require \"Lua/Common\"",
         R"(for _, pair in ipairs {{"GE_LOADSCENE_FINISH", "GE_UI_GUIDE_CLICK"}, {"GE_UI_GUIDE_CLICK", "GE_UI_GUIDE_ENABLE_CHANGE"},
                                {"GE_UI_GUIDE_ENABLE_CHANGE", "GE_UI_GUIDE_CLICK"}, {"GE_UI_GUIDE_ENABLE_CHANGE", "GE_UI_GUIDE_CLICK"}} do
                local function SetOff() CoreEntry.gEventMgr:TriggerEvent(GameEvent[pair[2]], EventParameter.Get()) end
                for i = 1, 3 do CoreEntry.gEventMgr:AddListener(GameEvent[pair[1]], function() SetOff(i) end, false) end
            end
            require "Lua/Common")",
         "fires itself endlessly"},
    };
    for (const auto& slip : kSlips) Replace(slip.file, slip.from, slip.to);
    world.server.answersHeartBeats = false;
    Arrives(kQingyun);
    EXPECT_TRUE(Told("t_map has no row 1902, to which the portal 1 leads"));
    ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 180)) << Lines();
    Kill();
    ASSERT_TRUE(Until([&] { return Player()->IsDeath(); }, 5)) << Lines();
    ASSERT_TRUE(Until([&] { return !Body().Dead() && !Player()->IsDeath(); }, 60)) << Lines();
    SendToTheOtherMap();
    Arrives(kRidge);
    EXPECT_EQ(world.server.Connections(), 1);
    const std::string errors = TakeErrors();
    for (const auto& slip : kSlips) {
        EXPECT_NE(errors.find(slip.told), errors.npos) << slip.told << "\n" << errors.substr(0, 6000);
    }
}

}  // namespace
