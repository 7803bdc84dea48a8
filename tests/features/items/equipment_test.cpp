/*
 * Checks how server messages build up and change the player's equipment, gem slots and fashions,
 * and how equipment records travel as chat text. The fixture stubs the Lua configuration,
 * registers the equipment manager's handlers and empties the event list; a test then hands over
 * messages with Receive and looks at the models, the events and what was sent. State stays in the
 * models from one message to the next, so the steps inside a test build on each other and can't be
 * reordered. The chat tests share one static writer and reader, which have to be reset or filled
 * before use.
 */
#include "messages/equipment.h"
#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/equip_tip.h"
#include "features/items/fashion_data.h"
#include "features/items/item_info.h"
#include "features/items/stone_data.h"
#include "kit/front_world.h"
#include "messages/appearance.h"

namespace {

using kit::Body;
using Events = std::vector<GameEvent>;

struct Equipment : FrontWorld {
    EquipDataMgr& equip = *EquipDataMgr::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        // Star 7 and item 1 are the only rows. Other ids give nil, which the tests use for the
        // cases without configuration, such as star 8 or item 2.
        LuaMgr::DoString(R"(
            ConfigData = {EquipConfig = {GetEquipstarupCfg = function(star)
                              if star == 7 then return {model3 = 33, fashions_effectlv = 2} end end},
                          ItemConfig = {BagInitSize = 10, StorageInitSize = 10, GetItemCfg = function(id)
                              if id == 1 then return {use_param_1 = 40} end end}})");
        equip.ResisterMsg();
        // Drops whatever the set-up has fired, so that a test sees the events of its own steps.
        events.clear();
    }
    static auto NewSuper(int id, int wash) {
        auto attribute = std::make_shared<MsgData_sNewSuperVO>();
        attribute->id = id;
        attribute->wash = wash;
        return attribute;
    }
    // Ids 1 to 3 arrive with wash 10, 0 and 30. The zero leaves its attribute in the list but out
    // of GetNewSuperNum, which gives 2. The 30 of id 3 is the value that later washes and previews
    // are compared with.
    void ReceiveEquip(i64 uid) {
        MsgData_sEquipAdd added;
        added.uid = uid;
        added.strenLvl = 4;
        added.grades = 9;
        added.NewSuperitems = {NewSuper(1, 10), NewSuper(2, 0), NewSuper(3, 30)};
        Receive(added);
    }
};

TEST_F(Equipment, CreatesSlotsOnDemand) {
    MsgData_sEquipPosInfo info;
    info.selectstar = 7;
    info.count = 9;
    // Slots 0 to 8 get 3 to 11 stars, so the lowest of them is 3. Slot 9 is left out on purpose.
    for (int pos = 0; pos < 9; ++pos) {
        auto place = std::make_shared<MsgData_sEquipData>();
        place->pos = pos;
        place->starLevel = pos + 3;
        info.items.push_back(place);
    }
    Receive(info);
    EXPECT_EQ(equip.selectstar, 7);
    EXPECT_EQ(equip.GetMinEqupStar(), 0);  // the tenth slot has no stars
    // The getter creates the slot that the server never sent, and the write goes to the stored
    // record. The minimum is then taken over 3 to 11 and 5, which gives 3.
    equip.GetEquipPosInfo(9)->starLevel = 5;
    EXPECT_EQ(equip.GetMinEqupStar(), 3);
    MsgData_sEquipPosLevelUp trained;
    trained.pos = 2, trained.level = 6;
    Receive(trained);
    EXPECT_EQ(equip.GetEquipPosInfo(2)->level, 6);
    // The first argument picks the column and the second the row: the row of star 7 has model3 but
    // no model2, hence 33 and 0. A star without a row also gives 0.
    EXPECT_EQ(equip.GetEquipStarModelID(3, 7), 33);
    EXPECT_EQ(equip.GetEquipStarModelID(2, 7), 0);
    EXPECT_EQ(equip.GetFashionStar(8), 0);

    MsgData_sEquipPosStarSelect select;
    select.star = 8;
    // The refusal has to come first: selectstar is still 7 then, so a handler that ignored the
    // result would show 8 at once.
    for (const int result : {1, 0}) {
        select.result = i8(result);
        Receive(select);
        EXPECT_EQ(equip.selectstar, result == 0 ? 8 : 7);
    }
    // Gives the cleanup a piece to remove. Without it mEquipAttinfo would be empty anyway and the
    // check would prove nothing.
    ReceiveEquip(100);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(equip.mEquipPosInfoData.empty() && equip.mEquipAttinfo.empty());
}

TEST_F(Equipment, StoresTheAttributesOfEachPiece) {
    ReceiveEquip(100);
    // This pointer is kept for the whole test. The later checks through it hold only if messages
    // change the stored record in place instead of putting a new one in the map.
    const EquipAttPtr piece = equip.EquipAttrInfo(100);
    EXPECT_EQ(piece->strenLvl, 4);
    EXPECT_EQ(piece->grades, 9);
    EXPECT_EQ(piece->GetNewSuperNum(), 2);
    // A second message for the same uid appends to the lists instead of replacing them: the six
    // attribute places of one message become twelve.
    ReceiveEquip(100);
    EXPECT_EQ(piece->Superitems.size(), 14u);
    EXPECT_EQ(piece->NewSuperitems.size(), 12u);

    MsgData_sEquipNewSuper washed;
    washed.count = 1;
    washed.items.push_back(std::make_shared<MsgData_sEquipNewSuperListVO>());
    washed.items[0]->uid = 100;
    // A wash message brings the full new list, unlike the message above. Id 3 goes from 30 to 35,
    // id 1 is gone, and the list is back to six places although two were sent.
    washed.items[0]->items = {NewSuper(3, 35), NewSuper(8, 80)};
    Receive(washed);
    EXPECT_EQ(piece->GetEquipNewSuperVO(3)->wash, 35);
    EXPECT_FALSE(piece->GetEquipNewSuperVO(1)) << "the piece has lost this attribute";
    EXPECT_EQ(piece->NewSuperitems.size(), 6u);

    // Sends one piece's list and returns the uids held afterwards, in their order. superNum is the
    // total the piece should have, while count is the number sent; when fewer are sent than the
    // total, they are merged into the old ones.
    const auto receiveSupers = [&](int superNum, std::vector<i64> uids) {
        MsgData_sEquipSuper supers;
        supers.count = 1;
        supers.items.push_back(std::make_shared<MsgData_sEquipSuperListVO>());
        supers.items[0]->uid = 100;
        supers.items[0]->superNum = superNum;
        supers.items[0]->count = u32(uids.size());
        for (const i64 id : uids) {
            auto& attribute = *supers.items[0]->items.emplace_back(std::make_shared<MsgData_sSuperVO>());
            // The value repeats superNum, so it tells which message wrote the attribute last: uid
            // 2 is sent with 2 and then with 3, and ends up with 3.
            attribute.uid = id, attribute.val = superNum;
        }
        Receive(supers);
        EXPECT_EQ(piece->superNum, superNum);
        std::vector<i64> held;
        for (const auto& attribute : piece->Superitems) held.push_back(attribute->uid);
        return held;
    };
    using Uids = std::vector<i64>;
    EXPECT_EQ(receiveSupers(2, {1, 2}), (Uids{1, 2}));
    EXPECT_EQ(receiveSupers(3, {2, 3}), (Uids{1, 2, 3})) << "only some of the attributes: they are added";
    EXPECT_EQ(piece->GetEquipSuperVO(2)->val, 3);
    EXPECT_EQ(receiveSupers(1, {4}), (Uids{4}));
    EXPECT_EQ(receiveSupers(0, {}), Uids()) << "passed on to another piece";

    MsgData_sEquipInfo enhanced;
    enhanced.count = 1;
    enhanced.items.push_back(std::make_shared<MsgData_sItemEquipVO>());
    enhanced.items[0]->uid = 100;
    enhanced.items[0]->strenLvl = 5;
    Receive(enhanced);
    MsgData_sEquipExtra extra;
    extra.count = 1;
    extra.items.push_back(std::make_shared<MsgData_sEquipExtraVO>());
    extra.items[0]->uid = 100;
    extra.items[0]->level = 6;
    Receive(extra);
    EXPECT_EQ(piece->strenLvl, 5);
    EXPECT_EQ(piece->attrAddLvl, 6);
    // A uid without a record gets a new one here, while the values of piece 100 stay as they were.
    extra.items[0]->uid = 101;
    Receive(extra);
    EXPECT_EQ(equip.EquipAttrInfo(101)->uid, 101);
    EXPECT_EQ(piece->grades, 9);

    // Panels fill a record of their own with another player's equipment.
    LuaMgr::DoString(R"(
        local worn = MsgData_sOtherHumanItemEquipVO()
        worn.StrenLevel, worn.StrenVal, worn.GroupId, worn.GroupId2 = 1, 2, 3, 4
        worn.Bind, worn.GroupLevel, worn.GodLevel, worn.BlessLevel = 5, 6, 7, 8
        local item = ItemInfo()
        worn.TID = 9
        item:Init(worn, 3)
        assert(item.ID == 9 and item.Count == 1 and item.Pos == 3 and item.Bag == BagType.ITEM_BAG_TYPE_EQUIP)
        local piece = EquipAttInfo()
        piece:UpdateOtherHumanEquipVO(worn)
        local attribute = MsgData_sNewSuperVO()
        piece:AddEquipNewSuperVO(attribute)
        assert(not piece:HasEquipNewSuperVO())  -- an empty place
        for wash = 0, 1 do
            attribute.id, attribute.wash = 11, wash
            piece:UpdateEquipNewSuperVO(attribute)
            assert(piece:HasEquipNewSuperVO() and piece:GetNewSuperNum() == wash)
        end
        local trained, place = MsgData_sOtherEquipPosItem(), EquipPosInfo()
        trained.bless, trained.level = 4, 5
        place:UpdateEquipInfo(trained)
        assert(place.bless == 4 and place.level == 5)
        shown = table.concat({piece.strenLvl, piece.strenVal, piece.groupId, piece.groupId2, piece.groupId2Bind,
                              piece.group2Level, piece.godLevel, piece.blessLevel}, " "))");
    // Each source field got a different number, so two fields copied crosswise would change the
    // order. Bind, for example, must arrive as groupId2Bind in fifth place.
    EXPECT_EQ(ScriptGlobals().Get<std::string>("shown"), "1 2 3 4 5 6 7 8");

    // The same uid with 2 in intParameter2 leaves the record alone; the calls below pass 1, which
    // can remove it.
    Fire(GE_BAG_ITEM_DEL, [](EventParameter& p) { p.intParameter2 = 2, p.objParameter = i64(100); });
    EXPECT_TRUE(equip.EquipAttrInfo(100));
    const auto remove = [] {
        Fire(GE_BAG_ITEM_DEL, [](EventParameter& p) { p.intParameter2 = 1, p.objParameter = i64(100); });
    };
    // The function looks up the global worn at each call, so setting it to nil further down is
    // enough to make the item disappear from the bag.
    LuaMgr::DoString(R"(
        worn = {UID = 100}
        ModelManager = {BagDataModel = {GetItemInfoByUID = function(_, uid) return uid == 100 and worn or nil end}})");
    remove();  // from its old place, after the server has added it in the new one
    EXPECT_TRUE(equip.EquipAttrInfo(100));
    // Now the bag no longer knows the uid, so the same event means a real loss and the record
    // goes.
    LuaMgr::DoString("worn = nil");
    remove();
    EXPECT_FALSE(equip.EquipAttrInfo(100));
}

TEST_F(Equipment, PreviewsOnlyAttributesOfThePiece) {
    ReceiveEquip(100);
    MsgData_sEquipPeiYang preview;
    preview.id = 100;
    preview.count = 2;
    // Id 3 is on the piece and id 7 isn't. The preview takes the six places of the piece, fills in
    // 99 for id 3, leaves wash 0 for id 1 and drops id 7. The piece itself keeps its 30 until a
    // wash message arrives.
    preview.items = {NewSuper(3, 99), NewSuper(7, 70)};
    Receive(preview);
    ASSERT_EQ(equip.PeiYangitems.size(), 6u);
    EXPECT_EQ(equip.PeiYangitems[0]->wash, 0);
    EXPECT_EQ(std::pair(equip.PeiYangitems[2]->id, equip.PeiYangitems[2]->wash), std::pair(3, 99));
    EXPECT_EQ(equip.EquipAttrInfo(100)->GetEquipNewSuperVO(3)->wash, 30);
    preview.result = 1;  // the server refuses another try
    Receive(preview);
    EXPECT_EQ(equip.PeiYangitems.size(), 6u);
    // A piece without a record empties the preview, whether the result is 1 or 0, and no record is
    // created for it.
    preview.id = 101;
    Receive(preview);
    EXPECT_TRUE(equip.PeiYangitems.empty());
    preview.result = 0;
    Receive(preview);
    EXPECT_TRUE(equip.PeiYangitems.empty());
    EXPECT_FALSE(equip.EquipAttrInfo(101));
}

TEST_F(Equipment, JoinsTheSuitThatAnItemNames) {
    MsgData_sEquipGroup named;
    named.equipUid = 100;
    named.itemId = 1;
    Receive(named);
    // The 40 is use_param_1 of item 1: the client looks up the suit of the item and asks the
    // server to put piece 100 into it.
    EXPECT_EQ(Next().body, Body(i64(100), 40, 0));
    named.itemId = 2;  // an item without a row
    Receive(named);
    named.result = 1;
    named.itemId = 1;
    Receive(named);
    EXPECT_TRUE(NothingWasSent());
    // The count at the end of the test starts from here.
    events.clear();

    MsgData_sEquipGroupTwo joined;
    joined.equipUid = 100;
    joined.groupId = 40;
    joined.result = 1;
    Receive(joined);
    // A refused join must not leave an empty record behind; the accepted one creates it with its
    // uid and suit.
    EXPECT_FALSE(equip.EquipAttrInfo(100));
    joined.result = 0;
    Receive(joined);
    EXPECT_EQ(std::pair(equip.EquipAttrInfo(100)->uid, equip.EquipAttrInfo(100)->groupId),
              std::pair(i64(100), 40));
    MsgData_sEquipGroupLvlUp raised;
    raised.equipUid = 100;
    raised.equipLevel = 3;
    Receive(raised);
    EXPECT_EQ(equip.EquipAttrInfo(100)->group2Level, 3);
    MsgData_sEquipGroupPeel left;
    left.equipUid = 100;
    Receive(left);
    EXPECT_EQ(equip.EquipAttrInfo(100)->groupId, 0);
    EXPECT_EQ(equip.EquipAttrInfo(100)->group2Level, 0);
    left.equipUid = 5;
    Receive(left);
    // Five messages have come in since the list was emptied, and there are five updates. The
    // refused join and the peeling of piece 5, which has no record, are among those messages.
    EXPECT_EQ(std::ranges::count(TakeEvents(), GE_CC_EquipGroupUpdate), 5);
}

// ---- item texts for the chat

TEST_F(Equipment, IsPackedIntoTextsForTheChat) {
    // The writer is static and may still hold bytes of an earlier use, which would shift the
    // length and the text.
    EquipTipInfo::CacheWriter()->Reset();
    ItemInfo item;
    item.Init(2, 1, 4);
    item.Pack(*EquipTipInfo::CacheWriter());
    EXPECT_EQ(EquipTipInfo::CacheWriter()->Length(), 48);
    ReceiveEquip(100);
    // The three records follow each other without separators, so they have to be unpacked in the
    // order in which they were packed.
    equip.EquipAttrInfo(100)->Pack(*EquipTipInfo::CacheWriter());
    equip.GetEquipPosInfo(3)->lordName[1] = "B";
    equip.GetEquipPosInfo(3)->bless = 6;
    equip.GetEquipPosInfo(3)->Pack(*EquipTipInfo::CacheWriter());
    const std::string tip = EquipTipInfo::ConvertWriterToString();
    EXPECT_EQ(tip.size() % 4, 0u);

    EquipTipInfo::InitCacheReader(tip);
    NetReadBuffer& in = *EquipTipInfo::CacheReader();
    ItemInfo readItem;
    EquipAttInfo readPiece;
    EquipPosInfo readPlace;
    readItem.Uppack(in);
    readPiece.NewSuperitems.resize(3);  // of the last text
    readPiece.Uppack(in);
    readPlace.Uppack(in);
    // Every byte has been used. A field that only one of Pack and Uppack handles would leave a
    // rest here.
    EXPECT_EQ(in.pos, in.maxpos);
    EXPECT_EQ(readItem.Pos, 4);
    EXPECT_EQ(readPiece.NewSuperitems.size(), 6u);
    EXPECT_EQ(readPiece.GetEquipNewSuperVO(3)->wash, 30);
    EXPECT_EQ(readPlace.lordName[1], "B");
    EXPECT_EQ(readPlace.bless, 6);
}

TEST_F(Equipment, RejectsBadTextsFromTheChat) {
    // The errors counted below have to reach the log. The empty text isn't among them: it gives an
    // empty reader without an error.
    LogMgr::EnableLog = true;
    EquipTipInfo::InitCacheReader("");
    EXPECT_EQ(EquipTipInfo::CacheReader()->maxpos, 0);
    ExpectErrors(3);
    for (const char* text : {"?", "////", "AAA"}) {
        EquipTipInfo::InitCacheReader(text);
        EXPECT_EQ(EquipTipInfo::CacheReader()->maxpos, 0) << text;
    }
    // The count claims two billion attributes.
    NetWriteBuffer& out = *EquipTipInfo::CacheWriter();
    out.Reset();
    EquipAttInfo().Pack(out);
    // Steps back over the last eight bytes of an empty piece and writes the count there. Nothing
    // follows it, so Uppack has to fail on the missing bytes instead of trusting the number.
    out.pos -= 8;
    out.Write(0x7FFFFFFF);
    EquipTipInfo::InitCacheReader(EquipTipInfo::ConvertWriterToString());
    EquipAttInfo piece;
    EXPECT_THROW(piece.Uppack(*EquipTipInfo::CacheReader()), std::out_of_range);
    // The text is too long for the reader's buffer.
    out.pos = 2049;
    // Moving pos is enough to make the text longer, as ConvertWriterToString takes it for the
    // length; the bytes themselves don't matter.
    ExpectErrors(1);
    EquipTipInfo::InitCacheReader(EquipTipInfo::ConvertWriterToString());
    EXPECT_EQ(EquipTipInfo::CacheReader()->maxpos, 0);
}

// ---- gems, fashions

TEST_F(Equipment, ReplacesTheGemSlotsAfterALogin) {
    StoneData& stones = PlayerData::Instance()->StoneData();
    stones.RegisterNetMsg();
    const auto tell = [&](int pos, int open) {
        MsgData_sGemOpenInfo info;
        info.Size = 1;
        info.Data.push_back(std::make_shared<MsgData_sGemOpenItem>());
        info.Data[0]->Pos = pos;
        info.Data[0]->IsOpen = open;
        Receive(info);
    };
    tell(1, 1);
    // Only 1 counts as open; a slot reported with 2 stays closed.
    tell(2, 2);
    EXPECT_TRUE(stones.IsOpen(1));
    EXPECT_FALSE(stones.IsOpen(2));
    MsgData_sReqGemSlotOpen opened;
    opened.Pos = 3;
    opened.Result = 1;
    Receive(opened);
    EXPECT_FALSE(stones.IsOpen(3));
    // The refused slot is still named in the event, so listeners learn the outcome as well.
    EXPECT_EQ(events.back().parameter.intParameter1, 3);
    opened.Result = 0;
    Receive(opened);
    EXPECT_TRUE(stones.IsOpen(3));

    Fire(GE_CLEANUP_USER_DATA);
    // The cleanup itself keeps the slots. The first full message after it replaces them, which is
    // why slot 1 is closed after slot 4 is told, and the next one adds slot 5 to slot 4.
    EXPECT_TRUE(stones.IsOpen(1));
    tell(4, 1);
    EXPECT_FALSE(stones.IsOpen(1));
    tell(5, 1);
    EXPECT_TRUE(stones.IsOpen(4));
    Fire(GE_CLEANUP_USER_DATA);
    Receive(opened);
    EXPECT_TRUE(stones.IsOpen(3));
    EXPECT_TRUE(stones.IsOpen(4)) << "the server names only the slot that was opened";
}

TEST_F(Equipment, FashionsExpire) {
    FashionData& fashions = PlayerData::Instance()->FashionData();
    fashions.RegisterNetMsg();
    const auto tell = [&](std::vector<std::pair<int, int>> list) {
        MsgData_sFashionsInfo info;
        info.Count = u32(list.size());
        for (const auto& [id, time] : list) {
            info.Fashions.push_back(std::make_shared<MsgData_sFashionVO>());
            info.Fashions.back()->ID = id;
            info.Fashions.back()->Time = time;
        }
        Receive(info);
    };
    // Time -1 means no limit, and 0 takes the fashion away. The second message removes 2, moves 1
    // from 50 to 70 and leaves 3 alone, as it isn't named. So 1 and 3 remain, sorted by id, and
    // only 1 has a limit.
    tell({{3, -1}, {1, 50}, {2, 60}});
    tell({{2, 0}, {1, 70}});
    EXPECT_EQ(fashions.GetAllFashion(), (std::vector{1, 3}));
    ASSERT_EQ(fashions.GetTimeLimitFashion().size(), 1u);
    EXPECT_EQ(fashions.GetFashionInfo(1)->Time, 70);
    fashions.Power = 5;
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(fashions.GetAllFashion().empty());
    EXPECT_EQ(fashions.Power, 0);
}

}  // namespace
