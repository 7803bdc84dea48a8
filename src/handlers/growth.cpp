/*
 * Passes the server's news about magic keys and other growth on as game events, and sends the
 * requests for magic keys and peak points. The handlers log or report what they received and then
 * fire the event with the unchanged message. Requests with lists are built by FillItems, which
 * makes one list entry per value and sets the member named in its template argument.
 */
#include "messages/growth.h"
#include "core/game_event.h"
#include "features/items/item_info.h"
#include "handlers/front.h"
#include "messages/appearance.h"
#include "messages/magic_keys.h"

// ---- from the server: magic keys

void NetLogicGame::OnUpdateMagicKeyInfo(const std::shared_ptr<MsgData_sUpdateMagicKeyInfo>& msg) {
    // The log gets one line per key, but the event fires once for the whole list, even when it is
    // empty.
    Each(msg->items, [](int, const MsgData_sMagickeyinfo& key) {
        LogLine(
            " OnUpdateMagicKeyInfo guid:{0} :magickeyID:{1} wuxing:{2} level:{3} totalExp:{4} starCount:{5} "
            "passiveskill1:{6}",
            key.guid, key.magickeyID, key.wuxing, key.level, key.totalExp, key.starCount, key.passiveskill1);
    });
    Fire(GE_SC_UPDATEMAGICKEYINFO, msg);
}

void NetLogicGame::OnReturnMagicKeyGodInfos(const std::shared_ptr<MsgData_sReturnMagicKeyGodInfos>& msg) {
    Each(msg->items, [](int, const MsgData_sGodInfosList& god) {
        LogLine("OnReturnMagicKeyGodInfos guid:{0} wuxing:{1} id:{2} magicGuid:{3}", god.guid, god.wuxing, god.id,
                god.magicGuid);
    });
    Fire(GE_SC_RETURNMAGICKEYGODINFOS, msg);
}

void NetLogicGame::OnMagicKeyWashInfo(const std::shared_ptr<MsgData_sMagicKeyWashInfo>& msg) {
    Each(msg->items, [](int, const MsgData_sWashMakeresult& wash) {
        LogLine("OnMagicKeyWashInfo MakeOrder: {0} WashValue:{1} MaxWashValue: {2}", wash.MagicKeyMakeOrder,
                wash.MagicKeyWashValue, wash.MagicKeyMaxWashValue);
    });
    Fire(GE_SC_MagicKeyWashInfo, msg);
}

// ---- from the server: other growth

void NetLogicGame::OnOpenNode(const std::shared_ptr<MsgData_sOpenNode>& msg) {
    LogLine("OnOpenNode : result:{0} id:{1} nodeID :{2} Level:{3}", msg->result, msg->id, msg->NodeId, msg->Level);
    // Reported for every result, so failed attempts count too and can be told apart only by the
    // Result piece. The two level-up handlers below report successes alone.
    Report("XingZuo", "XingZuo_Level : accountId:", ";  Result:", msg->result, ";  id:", msg->id,
           ";  SuccessID:", msg->NodeId, ";  XingzuoLevel:", msg->Level);
    Fire(GE_OpenNode, msg);
}

void NetLogicGame::OnMagicWeaponLevelUp(const std::shared_ptr<MsgData_sMagicWeaponLevelUp>& msg) {
    // Only the report depends on success. The event fires for failures as well, so listeners have
    // to check the result themselves.
    if (msg->result == 0)
        Report("Shenbing", "Shenbing_Level : accountId:", ";  progress:", msg->proficiency,
               ";  star:", msg->lvlProficiency);
    Fire(GE_SC_MagicWeaponLevelUp, msg);
}

void NetLogicGame::OnPiFengLevelUp(const std::shared_ptr<MsgData_sPiFengLevelUp>& msg) {
    if (msg->result == 0)
        Report("Shengdun", "Shengdun_Level : accountId:", ";  ShengdunLevel:", msg->level, ";  Wish:", msg->wish,
               ";  Star:", msg->star);
    Fire(GE_SC_PiFengLevelUp, msg);
}

// The parameter isn't recycled, because a listener may keep it.
void NetLogicGame::OnUSE_ATTR_DAN(const std::shared_ptr<MsgData>& msg) {
    Fire(GE_SC_USE_ATTR_DAN, [&](EventParameter& p) {
        // The same message is set in both places, so listeners that read either parameter find it.
        p.msgParameter = msg;
        p.objParameter = msg;
        p.autoRecycle = false;
    });
}

// ---- to the server: magic keys

void NetLogicGame::SendTrainMagicKey(i64 guid, i64 TrainDanguid) {
    MsgData_cTrainMagicKey request;
    request.guid = guid;
    // The one-element vector yields exactly one entry, which is why items[0] exists on the next
    // line. FillItems sets only the guid, so the amount has to follow separately. Each call thus
    // trains with a single item.
    FillItems<&MsgData_cTrainMagicKeyItem::TrainDanguid>(request, std::vector{TrainDanguid});
    request.items[0]->TrainDanNum = 1;
    Send(request);
}

void NetLogicGame::SendReqMagicKeyDecompose(const std::vector<std::shared_ptr<ItemInfo>>& items) {
    std::vector<i64> keys;
    // Null items are skipped, so the request can be shorter than the input: three items with one
    // null among them give two ids.
    Each(items, [&](int, const ItemInfo& item) { keys.push_back(item.UID); });
    MsgData_cResMagicKeyDecompose request;
    FillItems<&MsgData_cMagicKey::id>(request, keys);
    Send(request);
}

// ---- to the server: peak points

void NetLogicGame::SendReqDianfengInfo() { Ask<MsgData_cDianfengInfo>(); }

void NetLogicGame::SendReqDianfengSave(const std::vector<std::shared_ptr<DianfengInfo_Attr>>& attrs) {
    // The count and the list come from the same vector and must stay in step; five attributes are
    // sent with a count of 5.
    Ask<MsgData_cDianfengSave>(u32(attrs.size()), attrs);
}
