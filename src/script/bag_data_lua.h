#pragma once
#include "lua/script_fn.h"

// The player's bag lives in the scripts; native features read it here. Everything answers 0, empty or null while
// the scripts' bag model or the member is missing.
class BagDataLua : public engine::Object {
public:
    std::string GetEquipName(int equipPos) { return Call<std::string>(m_GetEquipName, "GetEquipName", equipPos); }
    std::string GetChatDataItemInfoString(int bag, int pos) {
        return Call<std::string>(m_GetChatDataItemInfoString, "GetChatDataItemInfoString", bag, pos);
    }
    int GetItemNumber(int bag, int id) { return Call<int>(m_GetItemNumber, "GetItemNumber", bag, id); }
    LuaTable GetItemInfo(int bag, int pos) { return Call<LuaTable>(m_GetItemInfo, "GetItemInfo", bag, pos); }
    LuaTable GetItemInfoByUID(std::int64_t uid) {
        return Call<LuaTable>(m_GetItemInfoByUID, "GetItemInfoByUID", uid);
    }
    int GetEquipCurGroupNum(int groupId) {
        return Call<int>(m_GetEquipCurGroupNum, "GetEquipCurGroupNum", groupId);
    }
    float GetItemInfoCD(std::int64_t uid) {
        return Call<float>(m_GetItemInfoCD, "GetItemInfoCD", uid);
    }  // seconds
    LuaTable GetPotion() { return Call<LuaTable>(m_GetPotion, "GetPotion"); }
    LuaTable GetPropPotion() {  // with "UID", "ID", "Bag" and "Pos"
        return Call<LuaTable>(m_GetPropPotion, "GetPropPotion");
    }
    void SendUseItemRequest(int bag, int pos, int count, int xuanZiID) {
        Call<void>(m_SendUseItemRequest, "SendUseItemRequest", bag, pos, count, xuanZiID);
    }
    int GetBuyPotionID() { return Call<int>(m_GetBuyPotionID, "GetBuyPotionID"); }

private:
    // All members belong to the one model that was found first, also when the scripts replace it later.
    template <class R, class... A>
    R Call(LuaFunction& member, const char* name, A... args) {
        if (!BagDataModel) BagDataModel = ScriptGlobals().GetPath<LuaTable>("ModelManager.BagDataModel");
        if (!member) member = BagDataModel.GetOr<LuaFunction>(name);
        return member ? member.Call<R>(BagDataModel, args...) : R();
    }

    LuaTable BagDataModel;
    LuaFunction m_GetEquipName, m_GetChatDataItemInfoString, m_GetItemNumber, m_GetItemInfo, m_GetItemInfoByUID,
        m_GetEquipCurGroupNum, m_GetItemInfoCD, m_GetPotion, m_GetPropPotion, m_SendUseItemRequest,
        m_GetBuyPotionID;
};
