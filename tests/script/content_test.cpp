#include <filesystem>

#include "core/core_entry.h"
#include "kit/client.h"
#include "lua/script_fn.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_mgr.h"

namespace {

// The sample content names only what is there.
class Content : public Client {
protected:
    void SetUp() override {
        Client::SetUp();
        engine::Assets::SetFolder("resources");
        CommonTools::textEncode = false;  // as in host.settings
        ScriptGlobals();
    }
    void TearDown() override {
        Client::TearDown();
        CommonTools::textEncode = true;
    }
    static bool HasRow(const std::string& table, std::int64_t id) {
        return LuaMgr::DoString("return ConfigData.Table('" + table + "')[" + std::to_string(id) + "] ~= nil")
            .at(0)
            .As<bool>();
    }
};

// In each row, every number of these columns is a row of another table; 0 is none.
TEST_F(Content, RowsNameRowsThatAreThere) {
    const auto dangling = LuaMgr::DoString(R"(
        local links = {
            t_monster = {modelId = "t_model", default_skill_id = "t_skill", skill_id = "t_skill", drop = "t_item t_equip"},
            t_npc = {look = "t_model"},
            t_collect = {modelId = "t_model"},
            t_portal = {targetMap = "t_map"},
            t_skill = {skill_action = "t_skillaction", effect_1 = "t_skilleffect", effect_2 = "t_skilleffect",
                       effect_3 = "t_skilleffect", buff = "t_buff", behit_sound = "t_audio"},
            t_equip = {vmesh1 = "t_model"},
            t_fashion = {vmesh1 = "t_model", vmesh1_light1 = "t_model"},
            t_wing = {modelID = "t_model"},
            t_horse = {model1 = "t_model", model3 = "t_model", modelui3 = "t_model", sound = "t_audio", run_sound = "t_audio"},
            t_change = {model_id = "t_model"},
            t_hero = {model = "t_model"},
            t_playerinfo = {dress = "t_equip", arm = "t_equip"},
            t_maintask = {finishNpc = "t_npc"},
            t_animation = {questid = "t_maintask", positionid = "t_position", sceneid = "t_map", monsterid = "t_monster"},
            t_storytalk = {npc = "t_npc"},
            t_map = {sound_id = "t_audio"},
        }
        local dangling = {}
        for table, columns in pairs(links) do
            for id, row in pairs(ConfigData.Table(table)) do
                for column, targets in pairs(columns) do
                    for number in tostring(row[column] or ""):gmatch "%d+" do
                        local found = number == "0"
                        for target in targets:gmatch "%S+" do
                            found = found or ConfigData.Table(target)[math.tointeger(number)]
                        end
                        if not found then
                            dangling[#dangling + 1] = ("%s[%s].%s = %s"):format(table, id, column, number)
                        end
                    end
                end
            end
        end
        return dangling
    )");
    EXPECT_EQ(dangling.at(0).As<std::vector<std::string>>(), std::vector<std::string>());
}

TEST_F(Content, RowsNameFilesThatAreThere) {
    const auto files = LuaMgr::DoString(R"(
        local files = {}
        local function add(table, column, ending)
            for _, row in pairs(ConfigData.Table(table)) do
                if row[column] ~= "" then files[#files + 1] = row[column] .. ending end
            end
        end
        add("t_model", "skl", ".sceneobject")
        add("t_model", "sklui", ".sceneobject")
        add("t_map", "res", ".scene")
        add("t_portal", "pfx", ".sceneobject")
        add("t_animation", "animation", ".sceneobject")
        add("t_audio", "fileName_0", ".sound")
        add("t_skillaction", "skilleffect", ".sceneobject")
        add("t_skillaction", "skilleffect2", ".sceneobject")
        return files
    )");
    for (const auto& file : files.at(0).As<std::vector<std::string>>())
        EXPECT_TRUE(std::filesystem::exists("resources/" + file)) << file;
}

TEST_F(Content, MapsHoldWhatTheTablesKnow) {
    const std::map<int, std::string> tables{
        {ECT_MONSTER, "t_monster"}, {ECT_NPC, "t_npc"}, {ECT_COLLECTION, "t_collect"}, {ECT_PORTAL, "t_portal"}};
    const auto maps = LuaMgr::DoString(
                          "local ids = {} for id in pairs(ConfigData.Table 't_map') do ids[#ids + 1] = id "
                          "end return ids")
                          .at(0)
                          .As<std::vector<int>>();
    ASSERT_FALSE(maps.empty());
    for (const int map : maps) {
        const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(map);
        ASSERT_TRUE(sets) << map;
        for (const auto& set : *sets) {
            const auto table = tables.find(set->type);
            if (table == tables.end()) continue;
            for (const auto& entity : set->entityList)
                EXPECT_TRUE(HasRow(table->second, entity->configID))
                    << "map " << map << ": " << table->second << " " << entity->configID;
        }
    }
}

}  // namespace
