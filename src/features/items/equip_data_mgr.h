#pragma once
#include <map>

#include "core/role_model.h"
#include "features/items/equip_att_info.h"
#include "features/items/equip_pos_info.h"
#include "script/config/row_getter.h"

struct MsgData_sEquipExtra;
struct MsgData_sEquipGroup;
struct MsgData_sEquipGroupLvlUp;
struct MsgData_sEquipGroupPeel;
struct MsgData_sEquipGroupTwo;
struct MsgData_sEquipInfo;
struct MsgData_sEquipNewSuper;
struct MsgData_sEquipPeiYang;
struct MsgData_sEquipPosInfo;
struct MsgData_sEquipPosStarSelect;
struct MsgData_sEquipSuper;

using EquipAttPtr = std::shared_ptr<EquipAttInfo>;

// The local player's equipment: the training of its slots, and the properties of each piece.
class EquipDataMgr : public RoleModel {
public:
    EquipDataMgr();
    static EquipDataMgr* Instance();  // the instance of PlayerData

    int selectstar = 0;                                              // star level that the clothes show
    std::map<int, std::shared_ptr<EquipPosInfo>> mEquipPosInfoData;  // by equipment slot
    std::map<i64, EquipAttPtr> mEquipAttinfo;                        // by the item's uid
    std::vector<std::shared_ptr<EquipNewSuperVO>> PeiYangitems;  // preview: the attributes that washing would give

    void ResisterMsg();

    std::shared_ptr<EquipPosInfo> GetEquipPosInfo(int pos);  // created when missing, as in `GetEquipAttrInfo`
    int GetMinEqupStar();
    EquipAttPtr EquipAttrInfo(i64 uid) const;
    EquipAttPtr GetEquipAttrInfo(i64 uid);
    void DelEquipAttrInfo(i64 uid) { mEquipAttinfo.erase(uid); }
    int GetEquipCurGroupNum(int groupId) const;  // number of worn pieces of this suit

    // Returns the glow level of fashions at this star level of the equipment, or 0 for no glow.
    int GetFashionStar(int star);
    // Returns the model of the clothes that show this star level, or 0 when there is none.
    int GetEquipStarModelID(int job, int star);

    void Send_CS_EquipSmelt(int flag, i64 needId, int needNum);  // needId: the item's uid

    static void Describe(engine::Class<EquipDataMgr>& c);

private:
    void OnEquipPosInfo(const MsgData_sEquipPosInfo& info);
    void onEquipStarSelect(const MsgData_sEquipPosStarSelect& select);
    void OnEquipAdd(const MsgData_sEquipAdd& equip);
    void OnEquipSuper(const MsgData_sEquipSuper& list);
    void OnEquipExtra(const MsgData_sEquipExtra& list);
    void OnEquipNewSuper(const MsgData_sEquipNewSuper& list);
    void OnEquipInfo(const MsgData_sEquipInfo& list);
    void OnEquipGroup(const MsgData_sEquipGroup& answer);
    void OnEquipGroupTwo(const std::shared_ptr<MsgData_sEquipGroupTwo>& answer);
    void OnEquipGroupLvlUp(const std::shared_ptr<MsgData_sEquipGroupLvlUp>& answer);
    void OnEquipGroupPeel(const std::shared_ptr<MsgData_sEquipGroupPeel>& answer);
    void OnEquipPeiYang(const MsgData_sEquipPeiYang& preview);
    void OnItemDel(EventArg event);
    void OnClearData();

    i64 previewed_ = 0;  // uid of the piece that `PeiYangitems` belongs to
    RowGetter m_CacheEquipStarupFunc{"ConfigData.EquipConfig.GetEquipstarupCfg"};
};
