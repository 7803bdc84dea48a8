#pragma once

#include "features/fields.h"

struct MsgData_sEquipAdd;
struct MsgData_sEquipExtraVO;
struct MsgData_sItemEquipVO;
struct MsgData_sNewSuperVO;
struct MsgData_sOtherHumanItemEquipVO;
struct MsgData_sSuperVO;

// An extra attribute of one piece of equipment. Other pieces of the same kind may lack it.
struct EquipSuperVO : engine::Shared {
    FIELDS((uid, i64), (id, i32), (val, i32))
};
// An extra attribute that the player can roll again ("wash"). id 0: an empty place.
struct EquipNewSuperVO : engine::Shared {
    FIELDS((id, i32), (wash, i32))
};

// The properties in which one piece of equipment differs from others of its kind.
struct EquipAttInfo : engine::Shared {
    // uid: the item; groupId, groupId2: the suits that it belongs to.
    FIELDS((uid, i64), (strenLvl, i32), (strenVal, i32), (attrAddLvl, i32), (groupId, i32), (groupId2, i32),
           (groupId2Bind, i32), (group2Level, i32), (superNum, i32), (isyuangu, i32), (godLevel, i32),
           (blessLevel, i32))
    i32 grades = 0;
    std::vector<std::shared_ptr<EquipSuperVO>> Superitems;
    std::vector<std::shared_ptr<EquipNewSuperVO>> NewSuperitems;

    std::shared_ptr<EquipSuperVO> GetEquipSuperVO(i64 attribute) const;
    void AddEquipSuperVO(const MsgData_sSuperVO* attribute);
    void UpdateEquipSuperVO(const MsgData_sSuperVO* attribute);
    std::shared_ptr<EquipNewSuperVO> GetEquipNewSuperVO(int id) const;
    bool HasEquipNewSuperVO() const;
    int GetNewSuperNum() const;  // number of attributes that were rolled again
    void AddEquipNewSuperVO(const MsgData_sNewSuperVO* attribute);
    void UpdateEquipNewSuperVO(const MsgData_sNewSuperVO& attribute);

    void Add(const MsgData_sEquipAdd& equip);  // keeps the existing attributes
    void UpdateEquipItemInfo(const MsgData_sItemEquipVO* equip);
    void UpdateExtra(const MsgData_sEquipExtraVO* extra);
    void UpdateOtherHumanEquipVO(const MsgData_sOtherHumanItemEquipVO* equip);

    void Pack(NetWriteBuffer& out) const;
    void Uppack(NetReadBuffer& in);
};
