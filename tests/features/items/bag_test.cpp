#include "features/items/bag_data.h"

#include <random>
#include <set>

#include "core/ui_util.h"
#include "kit/front_world.h"
#include "messages/items.h"

namespace {

using kit::Body;

struct Bag : FrontWorld {
    BagData& bags = *BagData::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::DoString(R"(
            items = {[1] = {main = 1, sub = 2, repeats = 5, cd = 2000, groupcd = 3, name = 'Potion'},
                     [2] = {main = 5, repeats = 99, pos = 1, name = 'Sword'}, [3] = {groupcd = 3}, [4] = {cd = 3000}}
            ConfigData = {ItemConfig = {BagInitSize = 10, StorageInitSize = 10,
                                        GetItemCfg = function(id) return items[id] end,
                                        GetPacketCostCfg = function(line) return {autoTime = line} end}}
            Common.GetDoc = function(id, text) return id .. ':' .. text end)");
        CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds
        events.clear();
    }
    static MsgData_sItemAdd Added(int bag, int pos, i64 uid, int id = 1, int count = 1) {
        MsgData_sItemAdd added;
        added.Bag = bag;
        added.Pos = pos;
        added.UID = uid;
        added.ID = id;
        added.Count = count;
        return added;
    }
    static MsgData_sItemUpdate Update(int bag, int pos, i64 uid, int id = 1, int count = 1) {
        const MsgData_sItemAdd same = Added(bag, pos, uid, id, count);
        MsgData_sItemUpdate update;
        update.Bag = same.Bag;
        update.Pos = same.Pos;
        update.UID = same.UID;
        update.ID = same.ID;
        update.Count = same.Count;
        return update;
    }
    static MsgData_sItemDel Removed(int bag, int pos) {
        MsgData_sItemDel removed;
        removed.Bag = bag;
        removed.Pos = pos;
        return removed;
    }
    void Swap(int fromBag, int from, int toBag, int to, int result = 0) {
        auto swap = std::make_shared<MsgData_sSwapItemResult>();
        swap->Result = result;
        swap->SrcBag = fromBag;
        swap->SrcPos = from;
        swap->DstBag = toBag;
        swap->DstPos = to;
        bags.OnSwapItem(swap);
    }
    void List(int bag, int size, const std::vector<MsgData_sItemAdd>& items) {
        MsgData_sQueryItemResult list;
        list.Bag = bag;
        list.Size = size;
        list.OpenLastTime = 60;
        for (const auto& item : items) {
            auto record = std::make_shared<MsgData_sItemInfo>();
            record->Bag = item.Bag;
            record->Pos = item.Pos;
            record->UID = item.UID;
            record->ID = item.ID;
            record->Count = item.Count;
            list.ItemInfoList.push_back(record);
        }
        bags.OnBagInfo(list);
        const auto info = bags.GetBagInfo(bag);  // null for an unknown bag
        EXPECT_TRUE(!info || info->BagType == bag);
    }
    // The events since the last call, each as one line of text.
    std::vector<std::string> Told() {
        std::vector<std::string> told;
        for (const auto& [ge, p] : std::exchange(events, {})) {
            told.push_back(engine::Format("{0} {1}:{2} {3} {4} {5}", int(ge), p.intParameter, p.intParameter1,
                                          p.stringParameter, p.intParameter2, p.longParameter));
            if (ge == GE_BAG_ITEM_UPDATE)
                told.back() += engine::Format(" was {0} at {1}", p.longParameter2, p.longParameter1);
        }
        return told;
    }
    int Lines(std::string_view text) {
        return int(std::ranges::count_if(log, [&](auto& line) { return line.text.find(text) != text.npos; }));
    }
};

TEST_F(Bag, FindsItemsByUid) {
    std::mt19937 dice(7);
    const auto roll = [&](int sides) { return int(dice() % unsigned(sides)); };
    for (int step = 0; step < 5000; ++step) {
        const int bag = roll(4) - 1, pos = roll(4), count = roll(3);
        const i64 uid = roll(6);
        switch (roll(6)) {
            case 0:
                bags.OnItemAdd(Added(bag, pos, uid, roll(4), count));
                break;
            case 1:
                bags.OnItemDel(Removed(bag, pos));
                break;
            case 2:
            case 3:
                bags.OnItemUpdate(Update(bag, pos, uid, roll(4), count));
                break;
            case 4:
                Swap(bag, pos, roll(3), roll(4), roll(4) == 0);
                break;
            case 5:
                if (roll(10) == 0) List(bag, 4, {Added(bag, pos, uid), Added(bag, roll(4), roll(6), 2)});
                break;
        }
        std::map<i64, std::set<ItemPtr>> lying;
        for (int b = 0; b < BagType::ITEM_BAG_TYPE_NUM; ++b)
            for (const auto& [slot, item] : bags.GetBagInfo(b)->ItemInfos) {
                lying[item->UID].insert(item);
                ASSERT_EQ(std::pair(item->Bag, item->Pos), std::pair(b, slot));
            }
        ASSERT_EQ(bags.GetItems().size(), lying.size()) << step;
        for (const auto& [id, item] : bags.GetItems()) ASSERT_TRUE(lying[id].contains(item)) << step;
    }
}

TEST_F(Bag, FindsItemsThatScriptsPutIntoIt) {
    const auto item = std::make_shared<ItemInfo>();
    item->Init(Added(0, 3, 77));
    bags.GetBagInfo(0)->AddItem(item);
    EXPECT_EQ(bags.GetItemInfoByUID(77), item);
    const auto withoutUid = std::make_shared<ItemInfo>();
    withoutUid->Init(10001, 0, 4);
    bags.GetBagInfo(0)->AddItem(withoutUid);
    EXPECT_EQ(bags.GetItemInfoByUID(0), nullptr);
    bags.GetBagInfo(0)->DeleteItem(3);
    EXPECT_EQ(bags.GetItemInfoByUID(77), nullptr);
}

TEST_F(Bag, AcceptsAMovedItemBeforeItsRemoval) {
    bags.OnItemAdd(Added(0, 1, 100));
    bags.OnItemAdd(Added(0, 2, 200));
    bags.OnItemAdd(Added(2, 1, 100));
    bags.OnItemAdd(Added(2, 2, 200));
    bags.OnItemDel(Removed(0, 1));
    bags.OnItemDel(Removed(0, 2));
    EXPECT_EQ(bags.GetItemInfoByUID(100), bags.GetItemInfo(2, 1));
    EXPECT_EQ(bags.GetItemInfoByUID(200), bags.GetItemInfo(2, 2));
    EXPECT_EQ(bags.GetItems().size(), 2u);
}

TEST_F(Bag, FiresEventsForChangedSlots) {
    LogMgr::EnableLog = true;
    bags.OnItemAdd(Added(0, 3, 100, 1, 4));
    EXPECT_EQ(bags.GetItemNumber(0, 1), 4);
    bags.OnItemUpdate(Update(0, 3, 100, 1, 6));
    bags.OnItemUpdate(Update(0, 3, 100, 1, 0));
    EXPECT_EQ(Told(), (std::vector<std::string>{"624 0:3 1 4 0", "626 0:3 1 2 100 was 1 at 3",
                                                "626 0:3 1 -6 100 was 1 at 3"}));
    EXPECT_EQ(bags.GetItemInfo(0, 3), nullptr);

    bags.OnItemDel(Removed(0, 3));  // the slot is empty
    EXPECT_TRUE(Told().empty());
    bags.OnItemUpdate(Update(0, 3, 101, 1, 2));
    EXPECT_EQ(Lines("该格子原本并没有物品 bag:0 pos:3"), 2);

    ExpectErrors(2);
    bags.OnItemAdd(Added(0, 3, 102, 2));
    EXPECT_EQ(bags.GetItemInfo(0, 3)->UID, 101);
    EXPECT_EQ(Lines("物品添加失败，该格子已有物品 bag:0 pos:3"), 1);
    bags.OnItemAdd(Added(25, 0, 1));
    EXPECT_EQ(Lines("未知背包编号 id:25"), 1);
    Told();
    bags.OnItemDel(Removed(0, 3));
    EXPECT_EQ(events.at(0).parameter.objParameter.As<i64>(), 101);
    EXPECT_EQ(Told(), (std::vector<std::string>{"625 0:3  1 101"}));
}

TEST_F(Bag, FiresEventsForSwaps) {
    bags.OnItemAdd(Added(0, 1, 100, 1, 3));
    bags.OnItemAdd(Added(0, 2, 200, 2, 1));
    events.clear();
    const struct {
        std::array<int, 5> swap;
        std::vector<std::string> told;
    } kCases[] = {
        {{0, 1, 0, 2, 0}, {"626 0:1 2 1 100 was 1 at 2", "626 0:2 1 3 200 was 2 at 1", "630 0:0  0 0"}},
        {{0, 2, 2, 7, 0}, {"625 0:2  2 100", "624 2:7 1 3 0", "630 0:0  0 0"}},
        {{0, 5, 2, 7, 0}, {"624 0:5 1 3 0", "625 2:7  2 100", "630 0:0  0 0"}},
        {{0, 5, 0, 5, 0}, {"630 0:0  0 0"}},  // a slot with itself
        {{0, 5, 0, 1, 9}, {"630 0:0  0 0"}},  // refused
        {{0, 5, 25, 1, 0}, {}},
        {{0, 8, 0, 9, 0}, {"630 0:0  0 0"}},
    };
    for (const auto& [s, told] : kCases) {
        Swap(s[0], s[1], s[2], s[3], s[4]);
        EXPECT_EQ(Told(), told);
    }
    EXPECT_EQ(bags.GetItemInfoByUID(100), bags.GetItemInfo(0, 5));
}

TEST_F(Bag, EquipmentGlowsWhenItIsPutOn) {
    ShipFile(CPlayerObject::EqupChangeEffect + ".sceneobject", R"({"name": "glow"})");
    const engine::Node* player = AddPlayer({})->node();
    const auto glows = [&] { return player->ChildCount(); };
    constexpr int kWorn = BagType::ITEM_BAG_TYPE_EQUIP;
    List(kWorn, 12, {});
    List(0, 12, {Added(0, 1, 100, 2)});
    Swap(0, 1, kWorn, 1);
    EXPECT_EQ(glows(), 1u);
    Swap(kWorn, 1, 0, 1);  // taken off
    EXPECT_EQ(glows(), 1u);
    bags.OnItemAdd(Added(kWorn, 1, 101, 2));
    EXPECT_EQ(glows(), 2u);
    bags.OnItemUpdate(Update(kWorn, 1, 101, 2));
    EXPECT_EQ(glows(), 3u);
    LuaMgr::DoString("items[2].pos = 11");  // this place doesn't change the player's look
    bags.OnItemUpdate(Update(kWorn, 1, 101, 2));
    EXPECT_EQ(glows(), 3u);
}

TEST_F(Bag, OnlyEquipmentSoundsWhenItIsPutOn) {
    CoreEntry::flags.cfg_bEaxToggle = true;
    for (const auto& [bag, sounds] : {std::pair(int(BagType::ITEM_BAG_TYPE_EQUIP), 1),
                                      {BagType::ITEM_BAG_TYPE_RIDE, 1},
                                      {BagType::ITEM_BAG_TYPE_STORAGE, 0}}) {
        ClearLog();
        List(bag, 12, {});
        List(0, 12, {Added(0, 1, 100, 2)});
        Swap(0, 1, bag, 1);
        EXPECT_EQ(std::ranges::count_if(log, [](const auto& line) { return line.text.ends_with("900011"); }),
                  sounds)
            << "the test has no such sound";
    }
    ClearLog();
}

TEST_F(Bag, IsReplacedByAFullList) {
    LogMgr::EnableLog = true;
    bags.OnItemAdd(Added(0, 1, 50));
    ExpectErrors(2);
    List(0, 30, {Added(0, 1, 100), Added(0, 1, 101), Added(0, 2, 102, 77)});
    EXPECT_EQ(Lines("格子已有物品 bag:0 pos:1"), 1);
    EXPECT_EQ(Lines("物品配置不存在 bag:0 pos:2 id:77"), 1);
    EXPECT_EQ(bags.GetItems().size(), 1u);
    EXPECT_EQ(bags.GetItemInfo(0, 1)->UID, 100);
    LogMgr::EnableLog = false;

    realTime += 20.9;
    EXPECT_EQ(bags.GetBagInfo(0)->OpenLastTime(), 40);
    realTime += 100;
    EXPECT_EQ(bags.GetBagInfo(0)->OpenLastTime(), 0);

    const auto held = bags.GetBagInfo(0);
    bags.OnCleanupUserData();
    EXPECT_EQ(held, bags.GetBagInfo(0));
    EXPECT_EQ(held->Size, 0);
    EXPECT_TRUE(bags.GetItems().empty());
}

TEST_F(Bag, CountsFreeSpaceOnStacks) {
    const struct {
        int size;
        std::vector<int> stacks;
        int id, number;
        bool fits;
    } kCases[] = {{2, {3}, 1, 10, false}, {3, {4, 1}, 1, 10, true}, {3, {1}, 1, 10, true},
                  {2, {3}, 1, 7, true},   {2, {3}, 1, 8, false},    {3, {1}, 2, 3, false},
                  {3, {1}, 2, 2, true},   {0, {}, 99, 10, true},    {1 << 30, {}, 1, 1 << 30, true},
                  {2, {1, 9}, 1, 1, true}};
    for (const auto& c : kCases) {
        std::vector<MsgData_sItemAdd> items;
        for (int count : c.stacks) items.push_back(Added(0, int(items.size()), 100 + i64(items.size()), 1, count));
        List(0, c.size, items);
        EXPECT_EQ(bags.IsCanPut(0, c.id, c.number), c.fits) << c.size << " " << c.id << " " << c.number;
    }
    EXPECT_FALSE(bags.IsCanPut(25, 1, 1));
    List(0, 3, {Added(0, 0, 100, 1, 4), Added(0, 1, 101, 2)});
    EXPECT_FALSE(bags.IsCanPut(0, 1, 7)) << "a potion and a sword don't share a slot";
}

TEST_F(Bag, SharesCooldownsWithinAGroup) {
    realTime = 100;
    MsgData_sUseItemResult used;
    used.ID = 1;
    used.Result = 1;
    bags.OnUseItem(used);
    EXPECT_EQ(bags.GetCDUseTime(1), 0);
    used.Result = 0;
    bags.OnUseItem(used);
    EXPECT_EQ(bags.GetCDUseTime(1), 102);
    EXPECT_EQ(bags.GetCDUseTime(3), 102);  // in the same group
    EXPECT_EQ(bags.GetCDUseTime(2), 0);
    EXPECT_EQ(bags.GetItemNumber(0, 1), 0);
    EXPECT_EQ(Told(), (std::vector<std::string>{"629 1:1  0 0", "629 0:1  0 0"}));
    used.ID = 4;
    bags.OnUseItem(used);
    EXPECT_EQ(bags.GetCDUseTime(4), 103) << "an item without a group has a cooldown, too";
    bags.OnCleanupUserData();
    EXPECT_EQ(bags.GetCDUseTime(1) + bags.GetCDUseTime(3) + bags.GetCDUseTime(4), 0);
}

TEST_F(Bag, GetsMoreSlots) {
    List(0, 12, {});
    Told();
    MsgData_sExpandBagTips tips;
    bags.OnExpandBagTips(tips);
    const auto request = Next();
    EXPECT_EQ(request.cmd, MsgData_cExpandBag::kId);
    EXPECT_EQ(request.body, Body(0, 1, 0));

    MsgData_sExpandBagResult result;
    bags.SendExpandBagRequest(0, 15, 1);
    EXPECT_EQ(Next().body, Body(0, 3, 1));
    result.NewSize = 15;
    bags.OnExpandBag(result);
    EXPECT_EQ(Told(), (std::vector<std::string>{"627 0:12  15 0"}));
    EXPECT_EQ(Tips(), "1603:3|");
    EXPECT_EQ(bags.GetBagInfo(0)->OpenLastTime(), 6 * 60);
    tips.Bag = result.Bag = 25;
    bags.OnExpandBagTips(tips);
    bags.OnExpandBag(result);
    EXPECT_TRUE(NothingWasSent());
}

TEST_F(Bag, PassesAnswersOn) {
    MsgData_sSellItemResult sold;
    sold.Result = 3;
    bags.OnSellItem(sold);
    const auto all = std::make_shared<MsgData_sSellItemListResult>();
    bags.OnFastSellItem(all);
    const auto opened = std::make_shared<MsgData_sOpenOptionalResult>();
    bags.OnOpenOptionalResult(opened);
    ASSERT_EQ(events.size(), 3u);
    EXPECT_EQ(events[0].ge, GE_BAG_SELLITEM_RESULT);
    EXPECT_EQ(events[0].parameter.intParameter, 3);
    EXPECT_EQ(events[1].ge, GE_BAG_FAST_SELL);
    EXPECT_EQ(events[1].parameter.objParameter.As<std::shared_ptr<MsgData_sSellItemListResult>>(), all);
    EXPECT_EQ(events[2].ge, GE_SC_BAG_OPEN_OPTIONAL_RESULT);
    EXPECT_EQ(events[2].parameter.msgParameter, opened);
}

TEST_F(Bag, ItemsExpire) {
    ItemInfo item;
    item.SetTimeLimit(30);
    wallTicks += 100'000'000;  // ten seconds
    EXPECT_EQ(item.GetTimeLimit(), 20);
    wallTicks += 1'000'000'000;
    EXPECT_EQ(item.GetTimeLimit(), 0);
    MsgData_sItemAdd record = Added(0, 1, 100);
    record.TimeLimt = 50;
    bags.OnItemAdd(record);
    EXPECT_EQ(bags.GetItemInfo(0, 1)->GetTimeLimit(), 50);
    item.TimeLimt = -5;
    EXPECT_EQ(item.GetTimeLimit(), 0);
    EXPECT_EQ(item.TimeLimt, 0);
}

// Scripts manage the bag that panels show. They use the same records and events.
TEST_F(Bag, OffersItsRecordsToScripts) {
    LuaMgr::DoString(R"(
        local item = ItemInfo.GetItemInfoClass(BagType.ITEM_BAG_TYPE_EQUIP)
        item:Init(2, 1, 4)
        item:Init(2, 1, 4)
        assert(item.Bag == 1 and item.Count == 1)
        local bag = BagInfo()
        bag.ID, bag.BagType, bag.Size = 7, 1, 3
        bag:AddItem(item)
        local copy = item:Copy()
        copy.Pos = 5
        bag:AddItem(copy)
        assert(bag:GetItemID(5) == 2 and bag:GetItemID(6) == 0)
        free, id, cd, found = bag:GetEmptyNumber(), bag.ItemInfos[5].ID, item.CD, bag:GetItemByType(5, 0).Pos
        BagData.TriggerEventBagInfo(3)
        BagData.TriggerEventBagSize(3, 4, 5)
        BagData.TriggerEventItemUpdate(3, 4, 5, 6, 7, 8, 9)
        BagData.TriggerEventItemDel(1, 1, 4, 77, 2))");
    const LuaTable all = ScriptGlobals();
    EXPECT_EQ(all.Get<int>("free"), 1);
    EXPECT_EQ(all.Get<int>("id"), 2);
    EXPECT_EQ(all.Get<int>("found"), 4);
    EXPECT_EQ(all.Get<double>("cd"), 0);
    EXPECT_EQ(events.back().parameter.longParameter2, 2);
    EXPECT_EQ(Told(), (std::vector<std::string>{"623 3:0  0 0", "627 3:4  5 0", "626 3:4 5 6 9 was 8 at 7",
                                                "625 1:4  1 77"}));
}

}  // namespace
