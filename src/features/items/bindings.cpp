/*
 * Describes the item, bag, equipment, gem and fashion classes to the engine's registry, which
 * gives scripts their names, fields and methods. RegisterItems is the entry point: classes with a
 * Describe function of their own go in through registry.Add, while plain records are opened with
 * Begin and filled in by the helpers above it. Many request methods have no C++ member behind
 * them; a lambda or an Asks adapter sends the message directly. The quoted names are what callers
 * use, so changing one here breaks them even though the C++ still compiles.
 */
#include "core/currency_type.h"
#include "core/game_event.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "features/described.h"
#include "features/fields.h"
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/equip_tip.h"
#include "features/items/fashion_data.h"
#include "features/items/shop_data.h"
#include "features/items/stone_data.h"
#include "handlers/ask.h"
#include "messages/appearance.h"
#include "messages/equipment.h"
#include "messages/items.h"
#include "messages/other_players.h"

using engine::Class;

namespace {

// ---- items and bags

// The images and texts with which a panel shows an item. The panel's template lists them.
class ItemCfg : public engine::Component {
public:
    std::vector<engine::Ref<engine::Image>> ImageCfgs;
    std::vector<engine::Ref<engine::Text>> TextCfgs;

    static void Describe(Class<ItemCfg>& c) {
        c.Name("ItemCfg").Base<engine::Component>();
        MEMBERS(c, Template, ImageCfgs, TextCfgs);
    }
};

void DescribeItem(Class<ItemInfo> c) {
    using I = ItemInfo;
    c.Constructor<>();
    MEMBERS(c, ReadOnly, UID, Count, UseCount, TodayUse, CanUseVal, Flag);
    MEMBERS(c, Field, ID, Bag, Pos, TimeLimt, relativeTime);
    MEMBERS(c, Property, IsLock, IsTradeLock);
    c.Property("CD", [](const I&) { return 0.0; });  // unused: the scripts' bag model has the cooldowns
    MEMBERS(c, Static, GetItemInfoClass);
    // Init is overloaded, so each cast picks one signature; a bare &I::Init would be ambiguous. A
    // new overload stays invisible to scripts until it gets its own line here.
    c.Method("Init", static_cast<void (I::*)(int, int, int)>(&I::Init));
    c.Method("Init", static_cast<void (I::*)(const MsgData_sItemInfo&)>(&I::Init));
    c.Method("Init", static_cast<void (I::*)(const MsgData_sItemAdd&)>(&I::Init));
    c.Method("Init", static_cast<void (I::*)(const MsgData_sItemUpdate&)>(&I::Init));
    c.Method("Init", static_cast<void (I::*)(const MsgData_sOtherHumanItemEquipVO&, int)>(&I::Init));
    // Copy-constructs a new shared object, so the caller gets a separate item and not a second
    // reference to this one.
    c.Method("Copy", [](const I& item) { return std::make_shared<I>(item); });
    MEMBERS(c, Method, SetTimeLimit, GetTimeLimit, Pack, Uppack);
}

void DescribeBag(Class<BagInfo> c) {
    using B = BagInfo;
    c.Constructor<>();
    MEMBERS(c, Field, ID, BagType, Size);
    MEMBERS(c, ReadOnly, ItemInfos);
    // Writing restarts the countdown and reading returns what is left of it, so a value written
    // here reads back smaller as time passes.
    c.Property("OpenLastTime", &B::OpenLastTime, &B::SetOpenLastTime);
    // The lambdas choose the overload and drop its bool result. A caller that must know whether
    // the slot was free has to check with GetItemInfo first.
    c.Method("AddItem", [](B& bag, const MsgData_sItemAdd& record) { bag.AddItem(record); });
    c.Method("AddItem", [](B& bag, const ItemPtr& item) { bag.AddItem(item); });
    MEMBERS(c, Method, Init, Clear, UpdateItem, DeleteItem, GetItemInfo, GetItemID, GetItemNumber, GetItemInfoById,
            GetItemListByID, GetItemByType, IsHaveEmptyGrid, GetEmptyNumber, IsCanPut);
}

// ---- equipment

template <class T>
Class<T> DescribePacked(engine::Registry& registry, const char* name) {
    // Returns the description still open, so that the caller can add the fields and methods of its
    // own type to the shared Pack and Uppack.
    Class<T> c = registry.Begin<T>(name).Record();
    // Goes through a lambda with exact parameter types, so the binding does not depend on how T
    // declares its Pack.
    c.Method("Pack", [](const T& record, NetWriteBuffer& out) { record.Pack(out); });
    c.Method("Uppack", [](T& record, NetReadBuffer& in) { record.Uppack(in); });
    return c;
}

void DescribeEquipment(engine::Registry& registry) {
    registry.Begin<EquipSuperVO>("EquipSuperVO").Record();
    registry.Begin<EquipNewSuperVO>("EquipNewSuperVO").Record();

    using A = EquipAttInfo;
    auto piece = DescribePacked<A>(registry, "EquipAttInfo");
    MEMBERS(piece, Field, grades, Superitems, NewSuperitems);
    MEMBERS(piece, Method, GetEquipSuperVO, AddEquipSuperVO, UpdateEquipSuperVO, GetEquipNewSuperVO,
            HasEquipNewSuperVO, GetNewSuperNum, AddEquipNewSuperVO, UpdateEquipNewSuperVO, UpdateEquipItemInfo,
            UpdateExtra, UpdateOtherHumanEquipVO);

    using P = EquipPosInfo;
    auto place = DescribePacked<P>(registry, "EquipPosInfo");
    MEMBERS(place, Field, lordName, bless);
    // Two overloads share this name, one for the player's own slots and one for those of other
    // players; the casts tell them apart.
    place.Method("UpdateEquipInfo", static_cast<void (P::*)(const MsgData_sEquipData&)>(&P::UpdateEquipInfo));
    place.Method("UpdateEquipInfo",
                 static_cast<void (P::*)(const MsgData_sOtherEquipPosItem&)>(&P::UpdateEquipInfo));

    auto tip = registry.Begin<EquipTipInfo>("EquipTipInfo");
    MEMBERS(tip, StaticProperty, CacheWriter, CacheReader);
    MEMBERS(tip, Static, ConvertWriterToString, InitCacheReader);
}

}  // namespace

void BagData::Describe(Class<BagData>& c) {
    c.Name("BagData");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, RegisterNetMsg, GetBagInfo, GetItemInfo, GetItemNumber, GetItemInfoById, GetItemListByID,
            GetItemByType, IsCanPut, GetItemInfoByUID, GetItems, GetCDUseTime, GetEquipName, ShowEquipChange);
    MEMBERS(c, Static, TriggerEventBagInfo, TriggerEventItemAdd, TriggerEventItemDel, TriggerEventItemUpdate,
            TriggerEventBagSize);
    MEMBERS(c, Method, SendQueryItemRequest, SendExpandBagRequest, SendFastSellRequest);
    // A second name for the function bound in the line above. Both reach the same code, so a
    // change to SendFastSellRequest affects callers of either name.
    c.Method("SendFastSellRequestForLua", &BagData::SendFastSellRequest);
    // The types after the message are the arguments that the caller passes, in the order in which
    // the message takes them.
    c.Method("SendDiscardItemRequest", &Asks<MsgData_cDiscardItem, int, int>);
    // Callers pass bag and slot in pairs, but the message takes both bags first and then both
    // slots. The call (0, 3, 1, 7) therefore goes out as (0, 1, 3, 7), which is why the plain
    // adapter does not fit here.
    c.Method("SendSwapItemRequest", [](BagData&, int srcbag, int srcpos, int dstbag, int dstpos) {
        Ask<MsgData_cSwapItem>(srcbag, dstbag, srcpos, dstpos);
    });
    c.Method("SendUseItemRequest", &Asks<MsgData_cUseItem, int, int, int, int>);
    c.Method("SendSellItemRequest", &Asks<MsgData_cSellItem, int, int>);
    c.Method("SendPackItemRequest", &Asks<MsgData_cPackItem, int>);
    c.Method("SendSplitItemRequest", &Asks<MsgData_cSplitItem, int, int, int>);
    c.Method("SendUseOptionalBox", &Asks<MsgData_cUseOptionalBox, int, int, int>);
}

void EquipDataMgr::Describe(Class<EquipDataMgr>& c) {
    using E = EquipDataMgr;
    c.Name("EquipDataMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, selectstar, mEquipPosInfoData, mEquipAttinfo, PeiYangitems);
    MEMBERS(c, Method, ResisterMsg, GetEquipPosInfo, GetMinEqupStar, EquipAttrInfo, GetEquipAttrInfo,
            DelEquipAttrInfo, GetEquipCurGroupNum, GetFashionStar, GetEquipStarModelID, Send_CS_EquipSmelt);
    // These search another player's equipment, which the script passes in.
    c.Method("GetCurEquipAttInfo", [](E&, i64 uid, const std::map<i64, EquipAttPtr>& pieces) {
        // Searches only the map passed in, never the manager's own pieces, and gives null for an
        // unknown uid.
        const auto piece = pieces.find(uid);
        return piece == pieces.end() ? nullptr : piece->second;
    });
    // The position is the value of this map and not its key, so every entry may have to be looked
    // at. An empty map gives false.
    c.Method("IsEquipGroupListPos", [](E&, int pos, const std::map<i64, int>& places) {
        return std::ranges::any_of(places, [&](const auto& place) { return place.second == pos; });
    });
    LISTENERS(c, OnEquipPosInfo, OnEquipAdd, OnEquipSuper, OnEquipExtra, OnEquipNewSuper, OnEquipInfo,
              onEquipStarSelect, OnEquipGroup, OnEquipGroupTwo, OnEquipGroupPeel, OnEquipGroupLvlUp,
              OnEquipPeiYang, OnItemDel, OnClearData);
    IGNORED(c, OnEquipSmelt, OnEquipPeiYangSet);
    c.Method("Send_CS_EquipGroup", &Asks<MsgData_cEquipGroup, i64, i64>);
    c.Method("Send_CS_EquipGroupTwo", &Asks<MsgData_cEquipGroupTwo, i64, int, int>);
    c.Method("Send_CS_EquipGroupPeel", &Asks<MsgData_cEquipGroupPeel, i64>);
    // The second argument is accepted so that callers can pass it, but it is not sent: the message
    // gets 0 in its place.
    c.Method("Send_CS_EquipGroupLvlUp", [](E&, i64 equipUid, int) { Ask<MsgData_cEquipGroupLvlUp>(equipUid, 0); });
    // Hands the caller's value on unchanged as the event's object parameter. Listeners have to
    // know its type themselves.
    c.Method("Send_CC_MyEquipSelectClick", [](E&, const engine::Value& object) {
        Fire(GE_CC_MyEquipSelectClick, [&](EventParameter& p) { p.objParameter = object; });
    });
}

void StoneData::Describe(Class<StoneData>& c) {
    c.Name("StoneData");
    MEMBERS(c, Field, CurTabIndex);
    MEMBERS(c, Method, RegisterNetMsg, IsOpen);
    c.Method("ReqInfo", &Asks<MsgData_cReqGemOpenInfo>);
    c.Method("ReqSlotOpen", &Asks<MsgData_cReqGemSlotOpen, int>);
    c.Method("ReqInset", &Asks<MsgData_cReqEquipGemInset, int, i64, int>);
    // The caller gives only the id; the message's second value is fixed at 0.
    c.Method("ReqStoneLvup", [](StoneData&, int id) { Ask<MsgData_cEquipGemUpLevel>(id, 0); });
}

void FashionData::Describe(Class<FashionData>& c) {
    c.Name("FashionData");
    MEMBERS(c, Field, Power);
    MEMBERS(c, Method, RegisterNetMsg, GetAllFashion, GetFashionInfo, GetTimeLimitFashion);
    c.Method("SendDressRequest", &Asks<MsgData_cDressFashion, int, int>);
    c.Method("SendSetStateRequest", &Asks<MsgData_cUpdateFashionState, int>);
}

void RegisterItems(engine::Registry& registry) {
// The included file expands the list named by this macro, so the definition has to come before the
// include.
#define NUMBERS "features/items/numbers.def"
#include "core/describe_numbers.inc"
// Turns each entry of the currency list into one chained call, which is why it starts with a dot
// and has no semicolon. The third value of an entry is not needed here.
#define CURRENCY(name, number, stat) .Constant(#name, number)
    auto currencies = registry.Begin<CurrencyType>("CurrencyType") EACH_CURRENCY_TYPE(CURRENCY);
#undef CURRENCY
    currencies.Constant("CURRENCY_TYPE_NUMBER", int(CurrencyType::CURRENCY_TYPE_NUMBER));
    MEMBERS(currencies, Static, GetCurrencyTypeFromStatType);

    registry.Add<ItemCfg>();
    // ItemInfo and BagInfo are opened here because their descriptions live in helpers and not in
    // the classes.
    DescribeItem(registry.Begin<ItemInfo>("ItemInfo"));
    DescribeBag(registry.Begin<BagInfo>("BagInfo"));
    DescribeEquipment(registry);
    registry.Add<BagData>();
    registry.Add<EquipDataMgr>();
    registry.Add<StoneData>();
    registry.Add<FashionData>();
    // Only a static function is bound, so scripts call it on the class and need no ShopData
    // object.
    auto shop = registry.Begin<ShopData>("ShopData");
    MEMBERS(shop, Static, SendShoppingRequest);
}
