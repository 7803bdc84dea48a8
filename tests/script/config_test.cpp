#include <filesystem>

#include "actor/player_data.h"
#include "core/common_tools.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "features/items/numbers.h"
#include "kit/client.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"

using std::string;
using std::vector;

namespace {

// Scripts without any configuration, until a test defines some.
class Config : public Client {
protected:
    void SetUp() override {
        Client::SetUp();
        ShipScript("");
    }
    // Loads the client's own scripts from `resources`.
    void UseShippedScripts() {
        std::filesystem::copy(
            "resources/Lua", Folder() / "Lua",
            std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
        engine::Assets::SetFolder(Folder());
    }
    void Run(const string& text) {
        ScriptGlobals();
        LuaMgr::DoString(text);
    }
    ConfigDataMgr& data() { return *ConfigDataMgr::Instance(); }
};

// Returns a script that defines the function `ConfigData.<group>.<function>`, which returns one of the given rows.
string Getter(const string& group, const string& function, const string& rows) {
    return "ConfigData = ConfigData or {}; ConfigData." + group + " = ConfigData." + group +
           " or {}; do local rows = {" + rows + "}; ConfigData." + group + "." + function +
           " = function(key) return rows[key] end end\n";
}

TEST_F(Config, LazyGettersFindFunctionsThatAreDefinedLater) {
    EXPECT_FALSE(data().Map().GetMapConfig(7));
    EXPECT_EQ(data().Map().GetMapName(7), "");
    EXPECT_FALSE(data().Skill().GetNeigongConfig(1));
    EXPECT_FALSE(VRN_LuaDataConfig::Instance()->GetRowData("t_patrol", 2));
    Run(Getter("LoginConfig", "GetMapCfg", "[7] = {name = 'Valley'}") +
        Getter("NeigongConfig", "GetNeigongTable", "{Name = 'Calm'}") +
        "ConfigData.CommonConfig = {GetCommonCfg = function(name, key) return {from = name .. key} end}");
    EXPECT_EQ(data().Map().GetMapName(7), "Valley");
    EXPECT_EQ(data().Map().GetMapName(8), "");
    EXPECT_EQ(data().Skill().GetNeigongConfig(1).GetOr<string>("Name"), "Calm");
    EXPECT_EQ(VRN_LuaDataConfig::Instance()->GetRowData("t_patrol", 2).GetOr<string>("from"), "t_patrol2");
}

TEST_F(Config, EagerGettersLookForTheirFunctionOnlyOnce) {
    data().Consts();
    data().Task();
    const string scripts = Getter("ConstsConfig", "GetConsts", "[3] = {val1 = 5}") +
                           Getter("TaskConfig", "GetMainTask", "[1] = {id = 1}");
    Run(scripts);
    EXPECT_FALSE(data().Consts().GetLuaTable(3));
    EXPECT_EQ(data().Consts().GetValue<int>(3, "val1"), 0);
    EXPECT_FALSE(data().Task().GetMainConfig(1));
    EXPECT_TRUE(VRN_TaskDataConfig().GetMainConfig(1));
}

TEST_F(Config, FindsConstantsByNumberAndName) {
    Run(Getter("ConstsConfig", "GetConsts", "[3] = {param = '1,2', fval = 1.5}, [428] = {val1 = 1}") +
        Getter("ConstsConfig", "GetNameConsts", "zhiyuanfb = {val1 = 12}"));
    auto& consts = data().Consts();
    EXPECT_EQ(consts.GetValue<float>(3, "fval"), 1.5f);
    EXPECT_EQ(consts.GetValue<string>(3, "param"), "1,2");
    EXPECT_EQ(consts.GetValue<float>(428, "fval"), 0);
    EXPECT_EQ(consts.GetValue<float>(429, "fval"), 0);
    EXPECT_EQ(consts.GetValue<int>("zhiyuanfb", "val1"), 12);
    EXPECT_EQ(consts.GetValue<string>("nothing", "param"), "");
}

TEST_F(Config, ListsSkillsByProfession) {
    Run("ConfigData = {SkillConfig = {}}\n"
        "function ConfigData.SkillConfig.InitSkillData()\n"
        "  ConfigData.SkillConfig.NormalAttack = {{{id = 101}, {id = 102}}, {{id = 201}}}\n"
        "  ConfigData.SkillConfig.SkillList = {{{group_id = 11}, {group_id = 12}}}\n"
        "end");
    auto& skill = data().Skill();
    EXPECT_EQ(*skill.GetNormalAttack(1), (vector{101, 102}));
    EXPECT_EQ(*skill.GetNormalAttack(2), (vector{201}));
    EXPECT_EQ(skill.GetNormalAttack(3), nullptr);
    EXPECT_EQ(*skill.GetSkillList(1), (vector{11, 12}));
    EXPECT_EQ(skill.GetSkillList(2), nullptr);
}

TEST_F(Config, PreparesTheSkillTablesAgainAfterAnError) {
    Run("tries = 0; ConfigData = {SkillConfig = {InitSkillData = function()\n"
        "  tries = tries + 1; if tries == 1 then error('not yet') end end}}");
    EXPECT_THROW(data().Skill(), ScriptError);
    SkillDataConfig* made = &data().Skill();
    EXPECT_EQ(&data().Skill(), made);
    EXPECT_EQ(ScriptGlobals().Get<int>("tries"), 2);
}

TEST_F(Config, FindsGroupsAndUnlockLevelsOfSkills) {
    Run(Getter("SkillConfig", "GetSkillTable", "{group_id = 3}, {group_id = 0}") +
        Getter("SkillConfig", "GetPassiveSkillTable", "[2] = {group_id = 7}, [4] = {group_id = 8}") +
        Getter("SkillConfig", "GetSkilllimitTable",
               "{limit_levels = '1#2#3#4#10#20#x#40'}, {limit_levels = '1#2#3#4#5#6#7'}, {}"));
    auto& skill = data().Skill();
    EXPECT_EQ(skill.GetSkillGroup(1), 3);
    EXPECT_EQ(skill.GetSkillGroup(2), 7);
    EXPECT_EQ(skill.GetSkillGroup(4), 8);
    EXPECT_EQ(skill.GetSkillGroup(5), 0);
    const vector<int>& levels = skill.GetSkillLockLevel(1);
    EXPECT_EQ(levels, (vector{10, 20, 40}));
    EXPECT_EQ(skill.GetSkillLockLevel(2), vector<int>());
    EXPECT_EQ(skill.GetSkillLockLevel(3), vector<int>());
    EXPECT_EQ(skill.GetSkillLockLevel(4), (vector{1, 1, 1, 1}));
    EXPECT_EQ(&skill.GetSkillLockLevel(1), &levels);
}

const string kItemSizes =
    "ConfigData = ConfigData or {}; ConfigData.ItemConfig = ConfigData.ItemConfig or {}\n"
    "ConfigData.ItemConfig.BagInitSize = 40; ConfigData.ItemConfig.StorageInitSize = 20\n";

TEST_F(Config, FindsItemsAndTheTimesUntilSlotsOpen) {
    EXPECT_ANY_THROW(data().BagItem());  // the initial sizes of bag and storage are missing
    Run(kItemSizes + Getter("ItemConfig", "GetItemCfg", "{name = 'Potion', link_param = 5}") +
        Getter("RoleConfig", "GetEquipCfg", "{name = 'Not this'}, {name = 'Sword', link_param = 6}") +
        Getter("ItemConfig", "GetPacketCostCfg", "{autoTime = 5}, {autoTime = 7}") +
        Getter("ItemConfig", "GetStorageCostCfg", "{autoTime = 1}"));
    auto& items = data().BagItem();
    EXPECT_EQ(items.GetItemName(1), "Potion");
    EXPECT_EQ(items.GetItemName(2), "Sword");
    EXPECT_EQ(items.GetItemName(3), "");
    EXPECT_EQ(items.GetWingIdFromItem(1), 5);
    EXPECT_EQ(items.GetWingIdFromItem(2), 0);

    const struct {
        int bag, pos, seconds;
    } slots[] = {
        {0, 40, 300}, {0, 41, 420}, {0, 42, 0},   {1, 40, 0},  {2, 20, 60},
        {18, 20, 60}, {19, 20, 60}, {20, 20, 60}, {21, 20, 0},
    };
    for (auto [bag, pos, seconds] : slots)
        EXPECT_EQ(items.GetOpenNeedTime(bag, pos), seconds) << bag << " " << pos;

    EXPECT_STREQ(items.GetQualityColor(4), "ff0000");
    EXPECT_STREQ(items.GetQualityColor(5), "ffffff");
    EXPECT_STREQ(items.GetQualityColor(-1), "ffffff");
}

TEST_F(Config, FindsModelsOfWingsAndFashions) {
    Run(kItemSizes + Getter("RoleConfig", "GetNewWingSkinCfg", "[5] = {modelID = 50}") +
        Getter("RoleConfig", "GetNewWingCfg", "[1005] = {modelID = 51}, [1007] = {modelID = 70}") +
        Getter("RoleConfig", "GetFashionsCfg", "{vmesh1 = 10, vmesh2 = 20, vmesh2_light3 = 23}") +
        Getter("EquipConfig", "GetEquipstarupCfg",
               "[9] = {fashions_effectlv = 3}, [10] = {fashions_effectlv = 5}"));
    auto& items = data().BagItem();
    EXPECT_EQ(items.GetWingModelID(5), 50);
    EXPECT_EQ(items.GetWingModelID(7), 70);
    EXPECT_EQ(items.GetWingModelID(8), 0);
    EXPECT_EQ(items.GetWingModelID(std::numeric_limits<int>::max()), 0);
    EXPECT_EQ(items.GetFashionModelID(1, 2, 0), 20);
    EXPECT_EQ(items.GetFashionModelID(1, 2, 9), 23);
    EXPECT_EQ(items.GetFashionModelID(1, 2, 10), 23);  // the next lower light that there is
    EXPECT_EQ(items.GetFashionModelID(1, 1, 9), 10);
    EXPECT_EQ(items.GetFashionModelID(2, 2, 9), 0);
}

TEST_F(Config, FindsMountsAndTheirSkins) {
    Run(Getter("HorseConfig", "GetHorseCfg",
               "{name = 'Stag', sound = 4, model2 = 62, model3 = 63, modelui3 = 64}") +
        Getter("HorseConfig", "GetHorseSkinCfg", "[2] = {name = 'White stag', sound = 5, model3 = 99}") +
        Getter("RoleConfig", "GetModel", "[63] = {skl = 'a', sklui = 'b'}, [64] = {skl = 'c', sklui = 'd'}"));
    PlayerData::Instance()->BaseAttr.SetProf(2);
    auto& ride = data().Ride();
    EXPECT_EQ(ride.GetModelID(1), 62);
    EXPECT_EQ(ride.GetModelID(3), 0);
    EXPECT_EQ(ride.GetRideName(1), "Stag");
    EXPECT_EQ(ride.GetRideName(2), "White stag");
    EXPECT_EQ(ride.GetRideSound(2), 5);
    EXPECT_EQ(ride.GetRideSkin(1, false), "a");
    EXPECT_EQ(ride.GetRideSkin(1, true), "d");
    EXPECT_EQ(ride.GetRideSkin(2, false), "");  // there is no model 99

    EXPECT_ANY_THROW(ride.AutoMountDistance());
    Run("ConfigData.ConstsConfig = {NameToValue = {mountDistance = {}}}");
    EXPECT_ANY_THROW(ride.AutoMountDistance());
    Run("ConfigData.ConstsConfig.NameToValue.mountDistance.val1 = 30");
    EXPECT_EQ(ride.AutoMountDistance(), 30);
    Run("ConfigData = nil");
    EXPECT_EQ(ride.AutoMountDistance(), 30);
}

TEST_F(Config, KeepsTheFirstResultOfACount) {
    EXPECT_EQ(data().Actor().GetRobotCount(), 0);
    Run("asked = 0; local count = function(key) asked = asked + 1; return key + 12 end\n"
        "ConfigData = {PlayerInfoConfig = {GetRobotCount = count}, HeroConfig = {GetHeroTalkCount = count}}");
    EXPECT_EQ(data().Actor().GetRobotCount(), 0);
    EXPECT_EQ(data().HeroConfig().GetHeroTalkCount(), 12);
    EXPECT_EQ(data().HeroConfig().GetHeroTalkCount(), 12);
    EXPECT_EQ(ScriptGlobals().Get<int>("asked"), 1);
}

TEST_F(Config, FindsNamesThroughOtherTables) {
    Run(Getter("ActivityConfig", "GetWorldBossCfg", "{monster = 10}, {monster = 11}") +
        Getter("DungeonConfig", "GetMonsterCfg", "[10] = {name = 'Wyrm'}") +
        Getter("GuildConfig", "GetGuildPos", "{posname = 'Elder'}"));
    EXPECT_EQ(data().Actor().GetWorldBossName(1), "Wyrm");
    EXPECT_EQ(data().Actor().GetWorldBossName(2), "");
    EXPECT_EQ(data().Actor().GetWorldBossName(3), "");
    EXPECT_EQ(data().Guild().GetTitleName(1), "Elder");
    EXPECT_EQ(data().Guild().GetTitleName(2), "");
}

TEST_F(Config, FindsUnlockedFeaturesOnceTheScriptsDefineThem) {
    auto& common = data().Common();
    EXPECT_EQ(common.FuncOpen(), nullptr);
    EXPECT_EQ(common.FuncOpenOrder(), nullptr);
    EXPECT_FALSE(common.GetAnimationConfig(1));
    Run("ConfigData = {CommonConfig = {FuncOpen = {[5] = {defaultOpen = true}, [6] = {defaultOpen = false}, [8] = "
        "{}},\n"
        "  FuncOrder = {8, 5, 6}, Animation = {[3] = {time = 2}}}}");
    EXPECT_FALSE(common.IsDefaultOpen(5));  // the table isn't read yet
    EXPECT_TRUE(common.GetLevelOpen(6));
    EXPECT_FALSE(common.GetLevelOpen(7));
    EXPECT_TRUE(common.IsDefaultOpen(5));
    EXPECT_FALSE(common.IsDefaultOpen(6));
    EXPECT_FALSE(common.IsDefaultOpen(8));
    EXPECT_EQ(*common.FuncOpenOrder(), (vector{8, 5, 6}));
    EXPECT_EQ(common.GetAnimationConfig(3).GetOr<int>("time"), 2);
}

TEST_F(Config, CampsWithoutARelationAreNeutral) {
    Run(Getter("CommonConfig", "GetCampCfg", "{faction3 = 2, faction4 = {}}"));
    const struct { int from, to, relation; } cases[] = {{1, 3, 2}, {1, 2, 0}, {1, 4, 0}, {2, 1, 0}};
    for (auto [from, to, relation] : cases)
        EXPECT_EQ(data().Common().GetCampRelation(from, to), relation) << from << to;
    ExpectErrors(1);  // faction4 isn't a number
    const auto names = [](const auto& line) { return line.text.find("t_camp") != line.text.npos; };
    EXPECT_TRUE(std::ranges::any_of(log, names)) << "designers read which row is missing";
}

TEST_F(Config, ErrorsOfTheScriptsReachTheCaller) {
    Run("ConfigData = {CommonConfig = {GetCampCfg = function() error('broken') end}}");
    EXPECT_THROW(data().Common().GetCampConfig(1), ScriptError);
    EXPECT_THROW(data().Common().GetCampRelation(1, 2), ScriptError);
}

TEST_F(Config, ReturnsEmptyValuesAfterTheEndOfTheScripts) {
    Run(kItemSizes + Getter("ItemConfig", "GetItemCfg", "{name = 'Potion'}") +
        Getter("LoginConfig", "GetMapCfg", "{name = 'Valley'}"));
    LuaTable item = data().BagItem().GetItemConfig(1);
    EXPECT_EQ(data().Map().GetMapName(1), "Valley");
    LuaMgr::DisposeLua();
    EXPECT_EQ(item.GetOr<string>("name"), "");
    EXPECT_EQ(data().BagItem().GetItemName(1), "");
    EXPECT_EQ(data().Map().GetMapName(1), "");
}

TEST_F(Config, TheClientsOwnTablesAreConsistent) {
    UseShippedScripts();
    Run("for _, name in ipairs(ConfigData.TableNames) do\n"
        "  assert(next(ConfigData.Table(name)), name) end");
    const vector<int>* attacks = data().Skill().GetNormalAttack(1);
    ASSERT_TRUE(attacks);
    for (int id : *attacks) EXPECT_TRUE(data().Skill().GetSkillConfig(id)) << id;
    EXPECT_EQ(data().Skill().GetSkillLockLevel(1).size(), 4u);
    EXPECT_EQ(data().Common().FuncOpenOrder()->size(), data().Common().FuncOpen()->size());
    EXPECT_EQ(data().BagItem().GetOpenNeedTime(BagType::ITEM_BAG_TYPE_COMMON, 60), 300);
    EXPECT_EQ(data().BagItem().GetWingModelID(1), 4401);
    EXPECT_GT(data().Ride().AutoMountDistance(), 0);
    const int clothes = data().Actor().GetPlayerInfoConfig(1).GetOr<int>("dress");
    const int look = data().BagItem().GetEquipConfig(clothes).GetOr<int>("vmesh1");
    EXPECT_NE(data().Role().GetModelConfig(look).GetOr<string>("skl"), "");
}

}  // namespace
