#pragma once
#include "lua/script_fn.h"

// Gives native code access to the player's bag, which the scripts manage. The functions return 0, an empty text or
// null while the scripts' bag model or its function is missing.
class BagDataLua : public engine::Object {
public:
    void RegisterNetMsg() {}  // the scripts' bag handles the messages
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
    float GetItemInfoCD(std::int64_t uid) {  // returns the remaining seconds of the item's cooldown
        return Call<float>(m_GetItemInfoCD, "GetItemInfoCD", uid);
    }
    LuaTable GetPotion() { return Call<LuaTable>(m_GetPotion, "GetPotion"); }
    LuaTable GetPropPotion() {  // a table with the fields "UID", "ID", "Bag" and "Pos"
        return Call<LuaTable>(m_GetPropPotion, "GetPropPotion");
    }
    void SendUseItemRequest(int bag, int pos, int count, int xuanZiID) {
        Call<void>(m_SendUseItemRequest, "SendUseItemRequest", bag, pos, count, xuanZiID);
    }
    int GetBuyPotionID() { return Call<int>(m_GetBuyPotionID, "GetBuyPotionID"); }

private:
    // Keeps the first bag model that it finds, even if the scripts replace the model later.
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
