/*
 * Passes the server's equipment messages on to the rest of the game and sends requests for
 * picked-up items, item composition and gems. A handler writes the message's fields to the log and
 * then fires an event that carries the whole message. The handlers don't store anything, so
 * listeners must take what they need from the message. The handler for a position's level also
 * feeds analytics after its event.
 */
#include "messages/items.h"

#include "core/game_event.h"
#include "handlers/front.h"
#include "messages/equipment.h"
#include "platform/event_logger_mgr.h"

// ---- from the server: equipment

void NetLogicGame::OnEquipPosLevelUp(const std::shared_ptr<MsgData_sEquipPosLevelUp>& msg) {
    // The message is logged and the event fired whatever the result is, so listeners must look at
    // `result` themselves.
    LogLine("OnEquipPosLevelUp  result: {0} pos:{1}  level:{2} exp :{3}", msg->result, msg->pos, msg->level,
            msg->exp);
    Fire(GE_EQUIP_POSLEVELUP, msg);

    constexpr const char* kEvent = "Zhuangbei";
    // The result also tells which kind of change took place, and it picks the report's label and
    // last fields. With result 2, for example, the report has the label Zhuangbei_Shengxing and
    // ends with `starLevel`. A value outside these three, such as 1, goes to the last branch,
    // which bypasses `Report`.
    enum { Strengthened = 0, StarGained = 2, Forged = 3 };
    if (msg->result == Strengthened)
        Report(kEvent, "Zhuangbei_Qianghua : accountId:", ";  Result:", msg->result, ";  EquipPos:", msg->pos,
               ";   EquipLevel:", msg->level);
    else if (msg->result == StarGained)
        Report(kEvent, "Zhuangbei_Shengxing : accountId:", ";  Result:", msg->result, ";  EquipPos:", msg->pos,
               ";  EquipStar", msg->starLevel);
    else if (msg->result == Forged)
        Report(kEvent, "Zhuangbei_Dazao : accountId:", ";  Result:", msg->result, ";  EquipPos:", msg->pos,
               ";  EquipZuanshi", msg->vip1, ";  EquipWangzhe", msg->vip2, ";  EquipZhizun", msg->vip3);
    else
        EventLoggerMgr::Instance()->OnEvent(kEvent, "");
}

void NetLogicGame::OnEquipPosInfo(const std::shared_ptr<MsgData_sEquipPosInfo>& msg) {
    Each(msg->items, [](int, const MsgData_sEquipData& item) {
        LogLine("OnEquipPosInfo  pos: {0} level : {1} exp : {2}", item.pos, item.level, item.exp);
    });
    // Fired after the loop, so the log shows the items as they arrived, before a listener could
    // change the shared message.
    Fire(GE_EQUIP_POSINFO, msg);
}

void NetLogicGame::OnEquipAdd(const std::shared_ptr<MsgData_sEquipAdd>& msg) {
    LogLine(
        "OnEquipAdd uid:{0} strenLvl:{1} strenVal:{2} attrAddLvl:{3} groupId:{4} groupId2:{5} groupId2Bind:{6} "
        "group2Level:{7} superNum:{8} isyuangu:{9} godLevel:{10} blessLevel:{11}",
        msg->uid, msg->strenLvl, msg->strenVal, msg->attrAddLvl, msg->groupId, msg->groupId2, msg->groupId2Bind,
        msg->group2Level, msg->superNum, msg->isyuangu, msg->godLevel, msg->blessLevel);
    // The two lists have different records: these entries have their own uid and a value, those in
    // `NewSuperitems` only an id and `wash`.
    Each(msg->Superitems, [](int i, const MsgData_sSuperVO& super) {
        LogLine("Superitems i:{0} uid:{1} id:{2} val:{3} ", i, super.uid, super.id, super.val);
    });
    Each(msg->NewSuperitems, [](int i, const MsgData_sNewSuperVO& super) {
        LogLine("NewSuperitems i:{0} id:{1} wash:{2}", i, super.id, super.wash);
    });
    Fire(GE_EQUIP_EQUIPADD, msg);
}

void NetLogicGame::OnEquipInfo(const std::shared_ptr<MsgData_sEquipInfo>& msg) {
    Each(msg->items, [](int, const MsgData_sItemEquipVO& item) {
        LogLine(
            "OnEquipInfo uid:{0} strenLvl:{1} strenVal:{2} groupId:{3} groupId2:{4} groupId2Bind:{5} "
            "group2Level:{6} "
            "godLevel:{7} blessLevel:{8}",
            item.uid, item.strenLvl, item.strenVal, item.groupId, item.groupId2, item.groupId2Bind,
            item.group2Level, item.godLevel, item.blessLevel);
    });
    Fire(GE_EQUIP_EQUIPINFO, msg);
}

void NetLogicGame::OnEquipSuper(const std::shared_ptr<MsgData_sEquipSuper>& msg) {
    Each(msg->items, [](int i, const MsgData_sEquipSuperListVO& equip) {
        LogLine("OnEquipSuper i:{0} uid:{1} superNum:{2} count:{3}", i, equip.uid, equip.superNum, equip.count);
        // The inner lambda captures the index of the equipment and ignores its own. Lines of all
        // entries under equipment 1 thus show i:1, which ties them to the line above with the same
        // number.
        Each(equip.items, [i](int, const MsgData_sSuperVO& super) {
            LogLine("SuperVO  i:{0} uid:{1} id:{2} val:{3}", i, super.uid, super.id, super.val);
        });
    });
    Fire(GE_EQUIP_EQUIPSUPER, msg);
}

void NetLogicGame::OnEquipExtra(const std::shared_ptr<MsgData_sEquipExtra>& msg) {
    Each(msg->items, [](int i, const MsgData_sEquipExtraVO& extra) {
        LogLine("OnEquipExtra i:{0} uid:{1} level:{2}", i, extra.uid, extra.level);
    });
    Fire(GE_EQUIP_EQUIPEXTRA, msg);
}

void NetLogicGame::OnEquipNewSuper(const std::shared_ptr<MsgData_sEquipNewSuper>& msg) {
    Each(msg->items, [](int i, const MsgData_sEquipNewSuperListVO& equip) {
        LogLine("OnEquipNewSuper i:{0} uid:{1}", i, equip.uid);
        // As in `OnEquipSuper`, the index is that of the equipment. It matters more here, because
        // these entries have no uid: only i leads back to the line that names the equipment.
        Each(equip.items, [i](int, const MsgData_sNewSuperVO& super) {
            LogLine("NewSuperVO  i:{0} id:{1} wash:{2}", i, super.id, super.wash);
        });
    });
    Fire(GE_EQUIP_EQUIPNEWSUPER, msg);
}

void NetLogicGame::OnEquipDecompose(const std::shared_ptr<MsgData_sEquipDecompose>& msg) {
    Each(msg->items, [](int, const MsgData_sEquipChip& chip) {
        LogLine("OnEquipDecompose num:{0} cid :{1}", chip.num, chip.cid);
    });
    Fire(GE_EQUIP_EQUIPDECOMPOSE, msg);
}

// ---- to the server: items and gems

void NetLogicGame::SendReqPickUpItem(const std::vector<i64>& items) {
    // The count goes in front of the list and is taken from it, so the two can't disagree. An
    // empty list isn't held back: it is sent with the count 0.
    Ask<MsgData_cPickUpItem>(u32(items.size()), items);
}

void NetLogicGame::SendReqItemCompose(i32 id, i32 type, i32 count, i32 pos) {
    // The position goes before the count here, while the parameters have them the other way round.
    // A call with (5, 1, 10, 3) hands over 5, 1, 3, 10. All four are i32, so the compiler wouldn't
    // notice a swap.
    Ask<MsgData_cItemCompose>(id, type, pos, count);
}

void NetLogicGame::SendReqStoneLvUp(i32 id) {
    MsgData_cEquipGemUpLevel request;
    request.ID = id;
    Send(request);
}
