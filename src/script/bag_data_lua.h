#pragma once
#include "script/script_fn.h"

// The player's bag lives in the scripts; native features read it here. Everything answers 0, empty or null while
// the scripts' bag model or the member is missing.
class BagDataLua {
    static constexpr const char* kModel = "ModelManager.BagDataModel";
    ScriptMethod<std::string(int)> m_GetEquipName{kModel, "GetEquipName"};
    ScriptMethod<std::string(int, int)> m_GetChatDataItemInfoString{kModel, "GetChatDataItemInfoString"};
    ScriptMethod<int(int, int)> m_GetItemNumber{kModel, "GetItemNumber"};
    ScriptMethod<LuaTable(int, int)> m_GetItemInfo{kModel, "GetItemInfo"};
    ScriptMethod<LuaTable(std::int64_t)> m_GetItemInfoByUID{kModel, "GetItemInfoByUID"};
    ScriptMethod<int(int)> m_GetEquipCurGroupNum{kModel, "GetEquipCurGroupNum"};
    ScriptMethod<float(std::int64_t)> m_GetItemInfoCD{kModel, "GetItemInfoCD"};
    ScriptMethod<LuaTable()> m_GetPotion{kModel, "GetPotion"};
    ScriptMethod<LuaTable()> m_GetPropPotion{kModel, "GetPropPotion"};
    ScriptMethod<void(int, int, int, int)> m_SendUseItemRequest{kModel, "SendUseItemRequest"};
    ScriptMethod<int()> m_GetBuyPotionID{kModel, "GetBuyPotionID"};

public:
    std::string GetEquipName(int equipPos) { return m_GetEquipName.Or("", equipPos); }
    std::string GetChatDataItemInfoString(int bag, int pos) { return m_GetChatDataItemInfoString.Or("", bag, pos); }
    int GetItemNumber(int bag, int pos) { return m_GetItemNumber.Or(0, bag, pos); }
    LuaTable GetItemInfo(int bag, int pos) { return m_GetItemInfo.Or({}, bag, pos); }
    LuaTable GetItemInfoByUID(std::int64_t uid) { return m_GetItemInfoByUID.Or({}, uid); }
    int GetEquipCurGroupNum(int groupId) { return m_GetEquipCurGroupNum.Or(0, groupId); }
    float GetItemInfoCD(std::int64_t uid) { return m_GetItemInfoCD.Or(0, uid); }  // seconds left
    LuaTable GetPotion() { return m_GetPotion.Or({}); }
    LuaTable GetPropPotion() { return m_GetPropPotion.Or({}); }  // with "UID", "ID", "Bag" and "Pos"
    void SendUseItemRequest(int bag, int pos, int count, int xuanZiID) {
        m_SendUseItemRequest.Try(bag, pos, count, xuanZiID);
    }
    int GetBuyPotionID() { return m_GetBuyPotionID.Or(0); }
};
