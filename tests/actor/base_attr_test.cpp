/*
 * Checks how BaseAttr stores numbers, offers them to Lua by name, and is filled from a scene
 * message or from the local player's data. Values go in through the typed setters or the fill
 * methods and come back through C++ getters or through script code that indexes the object. The
 * tests that involve scripts define small Lua functions or tables first, because the C++ calls
 * under test get their answers from them.
 */
#include "actor/base_attr.h"

#include "actor/player_data.h"
#include "kit/net_world.h"
#include "lua/script_fn.h"
#include "messages/scene.h"

namespace {

struct Attributes : NetWorld {
    BaseAttr attr;
};

TEST_F(Attributes, AreTruncatedAndKeptInRange) {
    // The double is cut toward zero, so 7.9 gives 7 and -7.9 gives -7, not -8. 1e30 doesn't fit
    // and becomes the largest int instead of overflowing.
    attr.SetBasicAttrValue(BaseAttrType::Level, 7.9);
    EXPECT_EQ(attr.Level(), 7);
    attr.SetBasicAttrValue(BaseAttrType::Level, -7.9);
    EXPECT_EQ(attr.Level(), -7);
    attr.SetBasicAttrValue(BaseAttrType::Level, 1e30);
    EXPECT_EQ(attr.Level(), std::numeric_limits<int>::max());
    // Health must hold more than an int can: 3,000,000,000 is above 2,147,483,647.
    attr.SetCurHP(3'000'000'000);
    EXPECT_EQ(attr.CurHP(), 3'000'000'000);

    // Types 0 and 37 hold nothing: a write to them is ignored and a read gives 0.
    attr.SetBasicAttrValue(0, 5);
    attr.AddBasicAttrValue(37, 5);
    EXPECT_EQ(attr.GetBasicAttrValue(0), 0);
    EXPECT_EQ(attr.GetBasicAttrValue(37), 0);
    // Only bits 5 and 33 stick; 0, 34 and -1 are ignored. Bit 33 also shows that the flags need
    // more than 32 bits. ClearBasicAttr resets the numbers but leaves these bits set.
    for (int bit : {0, 5, 33, 34, -1}) attr.SetUnitBit(bit, true);
    attr.ClearBasicAttr();
    EXPECT_EQ(attr.CurHP(), 0);
    for (int bit : {0, 5, 33, 34, -1}) EXPECT_EQ(attr.GetUnitBit(bit), bit == 5 || bit == 33) << bit;
}

TEST_F(Attributes, AreReadByScriptsAsTheServerNumbersThem) {
    const std::map<int, std::string> names{
        {2, "Prof"},          {3, "Gender"},        {4, "VIPLevel"},        {6, "Level"},
        {7, "Exp"},           {19, "CurHP"},        {20, "MaxHP"},          {28, "Attack"},
        {29, "Defence"},      {30, "Hit"},          {31, "Dodge"},          {32, "Crit"},
        {33, "Toughness"},    {35, "Speed"},        {36, "CritRatio"},      {37, "CritRatioDecrease"},
        {38, "Impale"},       {39, "ParryValue"},   {40, "DamageIncrease"}, {41, "DamageDecrease"},
        {42, "ParryProb"},    {46, "Power"},        {48, "DefenceIgnore"},  {50, "PKValue"},
        {52, "HuiXinRatio"},  {53, "HuiXinDamage"}, {61, "Cross1v1Score"},  {64, "Cross1v1Stage"},
        {80, "JingJieLevel"}, {81, "JingJieExp"},   {101, "Vertigo"},       {102, "DefVertigo"},
        {105, "ShenWei"},     {109, "Palsy"},       {110, "PalsyResist"},   {111, "WorldLevelExpAdd"}};
    LuaMgr::Instance();
    LuaMgr::DoString("function Read(attributes, name) return attributes[name] end");
    ScriptFn<double(BaseAttr*, std::string)> read{"Read"};
    // The range runs past both ends of the table, and numbers without a name must give type 0. A
    // fresh object in each round makes sure that the 7 was written under this very type.
    for (int stat = -1; stat < 128; ++stat) {
        BaseAttr attributes;
        const int type = BaseAttr::GetBasicAttrTypeFromStatType(stat);
        EXPECT_EQ(type != 0, names.contains(stat)) << stat;
        attributes.SetBasicAttrValue(type, 7);
        if (type) {
            EXPECT_EQ(read(&attributes, names.at(stat)), 7) << stat;
        }
    }
}

TEST_F(Attributes, HaveNames) {
    LuaMgr::Instance();
    // The stub returns the id it was asked for, so the names below reveal which text was looked
    // up.
    LuaMgr::DoString("Common.GetDoc = function(id) return '<' .. id .. '>' end");
    // Types 26 and 31 have texts of their own, at type + 1699. Types 24 and 32 fall back to text
    // 1701 followed by the number, and 0 gives that text alone.
    for (auto [type, name] :
         {std::pair{0, "<1701>"}, {24, "<1701>24"}, {26, "<1725>"}, {31, "<1730>"}, {32, "<1701>32"}})
        EXPECT_EQ(BaseAttr::GetBasicAttrName(type), name);
    // Before a script defines ModelManager the level is 0; afterwards the same call gives 3 * 2 =
    // 6.
    EXPECT_EQ(BaseAttr::GetTransferLevel(3), 0);
    LuaMgr::DoString("ModelManager = {TransformModel = {GetLevel = function(id) return id * 2 end}}");
    EXPECT_EQ(BaseAttr::GetTransferLevel(3), 6);
    LuaMgr::DoString(
        "ModelManager.ActivityModel = {SendActivityEnter = function(id, line) entered = id + line end}");
    BaseAttr::SendActivityEnter(30, 4);
    EXPECT_EQ(ScriptGlobals().GetOr<int>("entered"), 34);
}

TEST_F(Attributes, AreFilledFromMessagesAndPlayerData) {
    MsgData_sSceneObjectEnterHuman human;
    human.RoleName = {'A', 'n', 'n'};
    human.GuildName = {'O', 'w', 'l', 's'};
    human.MateName = {'B', 'e', 'n'};
    // Of the three titles only the first, 4, is read as HeroTitle. The speed arrives in
    // thousandths, so 5000 reads as 5.0.
    human.Title = {4, 5, 6};
    human.Speed = 5000;
    human.Prof = 1, human.Level = 2, human.Sex = 3, human.MaxHp = 70, human.CurHp = 60;
    human.TeamID = 7, human.GuildID = 8, human.GroupId = 9;
    attr.InitOtherPlayerAttr(human);
    ScriptGlobals().Set("ann", engine::Value(&attr));
    EXPECT_EQ(LuaMgr::DoString("return table.concat({ann.Name, ann.GuildName, ann.MateName, ann.HeroTitle, "
                               "ann.Speed, ann.Prof, ann.Level, ann.Gender, ann.CurHP, ann.MaxHP, ann.TeamID, "
                               "ann.GuildID, ann.GroupId}, ' ')")
                  .at(0)
                  .As<std::string>(),
              "Ann Owls Ben 4 5.0 1 2 3 60 70 7 8 9");

    BaseAttr& own = PlayerData::Instance()->BaseAttr;
    own.SetExp(99);
    own.Wing = own.Dress = 8;
    own.ShenBing = own.FashionState = own.Lord = 3;
    // Set before the copy, and still 1 after it: InitFromPlayerData takes over Dress but not Wing,
    // although the player's Wing is 8.
    attr.Wing = 1;
    attr.InitFromPlayerData();
    EXPECT_EQ(attr.Exp(), 99);
    EXPECT_EQ(attr.Dress, 8);
    for (const int look : {attr.ShenBing, attr.FashionState, attr.Lord}) EXPECT_EQ(look, 3);
    EXPECT_EQ(attr.Wing, 1);
}

}  // namespace
