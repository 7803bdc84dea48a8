#pragma once
#include <array>
#include <set>
#include <string>
#include <unordered_map>

#include "engine/objects/object.h"
#include "features/items/bag_info.h"
#include "features/items/numbers.h"

struct MsgData_sDiscardItemResult;
struct MsgData_sExpandBagResult;
struct MsgData_sExpandBagTips;
struct MsgData_sItemDel;
struct MsgData_sOpenOptionalResult;
struct MsgData_sPackItemResult;
struct MsgData_sSellItemListResult;
struct MsgData_sSellItemResult;
struct MsgData_sSplitItemResult;
struct MsgData_sSwapItemResult;
struct MsgData_sUseItemResult;

// The model of the player's bags. The scripts handle the server's messages about bags and keep the bag that panels
// show (script/bag_data_lua.h). They fire events through this class, so that each event always carries the same
// parameters.
class BagData : public engine::Object {
public:
    BagData();
    static BagData* Instance();  // the instance of PlayerData
    void RegisterNetMsg() {}

    // ---- queries: null, empty, 0 or false for an unknown bag
    std::shared_ptr<BagInfo> GetBagInfo(int bag) const;
    ItemPtr GetItemInfo(int bag, int pos) const;
    int GetItemNumber(int bag, int id) const;
    ItemPtr GetItemInfoById(int bag, int id) const;
    std::vector<ItemPtr> GetItemListByID(int bag, int id) const;
    ItemPtr GetItemByType(int bag, int main, int sub) const;
    bool IsCanPut(int bag, int id, int num) const;
    ItemPtr GetItemInfoByUID(i64 uid) const;
    std::map<i64, ItemPtr>& GetItems() { return items; }
    double GetCDUseTime(int id) const;  // when the item may be used again, in real time
    std::string GetEquipName(int pos) const;
    void ShowEquipChange(int id) const;

    // ---- events
    static void TriggerEventBagInfo(int bag);
    static void TriggerEventItemAdd(int bag, int pos, int ID, int count);
    static void TriggerEventItemDel(int type, int bag, int pos, i64 uid, int cfgId);  // type 1: gone, 2: moved
    static void TriggerEventItemUpdate(int bag, int pos, int ID, int count, int oldpos, int oldCfgId, i64 oldUid);
    static void TriggerEventBagSize(int bag, int osize, int nsize);

    // ---- requests
    void SendQueryItemRequest(int bag);
    void SendExpandBagRequest(int bag, int size, int mt);  // to `size` slots; mt: the currency
    void SendFastSellRequest(int bag, const std::vector<i32>& positions);

    // ---- handlers of server messages; nothing binds them, because the scripts handle these messages
    void OnBagInfo(const MsgData_sQueryItemResult& list);
    void OnItemAdd(const MsgData_sItemAdd& added);
    void OnItemDel(const MsgData_sItemDel& removed);
    void OnItemUpdate(const MsgData_sItemUpdate& update);
    void OnSwapItem(const std::shared_ptr<MsgData_sSwapItemResult>& swap);
    void OnExpandBagTips(const MsgData_sExpandBagTips& tips);
    void OnExpandBag(const MsgData_sExpandBagResult& result);
    void OnUseItem(const MsgData_sUseItemResult& used);
    void OnSellItem(const MsgData_sSellItemResult& sold);
    void OnFastSellItem(const std::shared_ptr<MsgData_sSellItemListResult>& sold);
    void OnSplitItem(const MsgData_sSplitItemResult& split);
    void OnPackBag(const MsgData_sPackItemResult& packed);
    void OnDiscardItem(const MsgData_sDiscardItemResult& discarded);
    void OnOpenOptionalResult(const std::shared_ptr<MsgData_sOpenOptionalResult>& opened);
    void OnCleanupUserData();

    static void Describe(engine::Class<BagData>& c);

private:
    // Enters the item into `items`. During a move the server may send the item in its new slot before it removes
    // it from the old one. The uid then finds the newer entry.
    void Place(const ItemPtr& item);
    void Remove(const ItemPtr& item);
    bool Swap(const MsgData_sSwapItemResult& swap);

    std::array<std::shared_ptr<BagInfo>, BagType::ITEM_BAG_TYPE_NUM> bags;  // by BagType, never null
    std::map<i64, ItemPtr> items;             // all items in the bags by uid, see `Place`
    std::set<i64> shared;                     // uids that two items have at the same time
    std::unordered_map<int, double> useTime;  // when an item may be used again, in real time
    std::unordered_map<int, double> groupUseTime;
};
