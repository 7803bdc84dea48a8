#include "activities/arena/arena_mgr.h"
#include "client/play.h"
#include "core/game_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "handlers/net_logic_game.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// Content that an operator has shipped with mistakes in it. The log tells of each; what counts is that the player
// plays on.
class FailingScripts : public Play {
protected:
    // The errors told so far, so that the test may have them.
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

TEST_F(FailingScripts, EveryListenerAndEveryPanelAtOnce) {
    // Each event has a listener that fails before all others hear of it, each hook of a panel fails after its
    // work.
    Replace("Lua/main.lua", "require \"Lua/Common\"",
            R"(for event = 0, )" + std::to_string(NUM_EVENTS - 1) + R"( do
                   CoreEntry.gEventMgr:AddListener(event, function() if not works then error("broken") end end, false)
               end
               require "Lua/Common")");
    Replace(
        "Lua/Panel.lua", "if logic and logic[name] then return logic[name](logic, ...) end",
        "if logic and logic[name] then logic[name](logic, ...) end if not works then error(name .. ' fails') end");

    Arrives(kQingyun);
    EXPECT_TRUE(Until([&] { return Told("Looks on: Elder Lin goes to the gate"); }, 10)) << Lines();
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

// One bad line at the top of a file: what stands in it is missing.
TEST_F(FailingScripts, AFileThatCantBeRead) {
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

}  // namespace
