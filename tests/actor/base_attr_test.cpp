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
    attr.SetBasicAttrValue(BaseAttrType::Level, 7.9);
    EXPECT_EQ(attr.Level(), 7);
    attr.SetBasicAttrValue(BaseAttrType::Level, -7.9);
    EXPECT_EQ(attr.Level(), -7);
    attr.SetBasicAttrValue(BaseAttrType::Level, 1e30);
    EXPECT_EQ(attr.Level(), std::numeric_limits<int>::max());
    attr.SetCurHP(3'000'000'000);
    EXPECT_EQ(attr.CurHP(), 3'000'000'000);

    attr.SetBasicAttrValue(0, 5);
    attr.AddBasicAttrValue(37, 5);
    EXPECT_EQ(attr.GetBasicAttrValue(0), 0);
    EXPECT_EQ(attr.GetBasicAttrValue(37), 0);
    for (int bit : {0, 5, 33, 34, -1}) attr.SetUnitBit(bit, true);
    attr.ClearBasicAttr();
    EXPECT_EQ(attr.CurHP(), 0);
    for (int bit : {0, 5, 33, 34, -1}) EXPECT_EQ(attr.GetUnitBit(bit), bit == 5 || bit == 33) << bit;
}

TEST_F(Attributes, HaveServerNumbersAndNames) {
    for (auto [stat, type] : {std::pair{5, 0}, {19, 11}, {20, 10}, {2, 1}, {111, 36}, {112, 0}, {-1, 0}})
        EXPECT_EQ(BaseAttr::GetBasicAttrTypeFromStatType(stat), type) << stat;
    LuaMgr::Instance();
    LuaMgr::DoString("Common.GetDoc = function(id) return '<' .. id .. '>' end");
    for (auto [type, name] :
         {std::pair{0, "<1701>"}, {24, "<1701>24"}, {26, "<1725>"}, {31, "<1730>"}, {32, "<1701>32"}})
        EXPECT_EQ(BaseAttr::GetBasicAttrName(type), name);
    EXPECT_EQ(BaseAttr::GetTransferLevel(3), 0);
    LuaMgr::DoString("ModelManager = {TransformModel = {GetLevel = function(id) return id * 2 end}}");
    EXPECT_EQ(BaseAttr::GetTransferLevel(3), 6);
}

TEST_F(Attributes, AreFilledFromMessagesAndPlayerData) {
    MsgData_sSceneObjectEnterHuman human;
    human.RoleName = {'A', 'n', 'n'};
    human.Title = {4, 5, 6};
    human.Speed = 5000;
    attr.InitOtherPlayerAttr(human);
    EXPECT_EQ(attr.Name, "Ann");
    EXPECT_EQ(attr.HeroTitle, 4);
    EXPECT_FLOAT_EQ(attr.Speed(), 5);

    BaseAttr& own = PlayerData::Instance()->BaseAttr;
    own.SetExp(99);
    own.Wing = own.Dress = 8;
    attr.Wing = 1;
    attr.InitFromPlayerData();
    EXPECT_EQ(attr.Exp(), 99);
    EXPECT_EQ(attr.Dress, 8);
    EXPECT_EQ(attr.Wing, 1);
}

}  // namespace
