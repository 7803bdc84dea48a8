#include "messages/scene.h"

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/cs_converter.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "features/growth/tranform_mgr.h"
#include "handlers/front.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/localize_document.h"
#include "world/move_msg_hub.h"

using engine::Vec3;

// ---- from the server

void NetLogicGame::OnEnterScene(const std::shared_ptr<MsgData_sEnterScene>& msg) {
    LogLine(
        "OnEnterScene :  Result :{0},PosX:{1},PosY:{2},Dir:{3},MapID:{4},FubenID:{5},EnterType:{6},ServerTime:{7},"
        "MegerServerTime:{8}",
        msg->Result, msg->PosX, msg->PosY, msg->Dir, msg->MapID, msg->FubenID, msg->EnterType, msg->ServerTime,
        msg->MegerServerTime);
    Fire(GE_SC_ENTER_SCENE, [&](EventParameter& p) {
        p.msgParameter = msg;
        p.intParameter = msg->MapID;
        p.longParameter = msg->ServerTime;
        p.longParameter1 = msg->MegerServerTime;
    });
}

// The listener reads the records from the buffer, because their type depends on the object.
void NetLogicGame::OnObjEnterScene(const std::shared_ptr<NetReadBuffer>& buffer) {
    Fire(GE_OBJ_ENTER_SCENE, [&](EventParameter& p) { p.objParameter = buffer; });
}

void NetLogicGame::OnTeleportResult(const std::shared_ptr<MsgData_sTeleportResult>& msg) {
    if (CPlayerObject* player = MainPlayer()) {
        // Sends the server a short move that ends at the player's position, so that it gets this position.
        const Vec3 position = player->GetPosition();
        const engine::Vec2 from = CSConverter::ConvertToServerPosition(position - Vec3(1, 0, 1));
        const engine::Vec2 to = CSConverter::ConvertToServerPosition(position);
        SendReqMoveTo(engine::TruncToInt(from.x), engine::TruncToInt(from.y), engine::TruncToInt(to.x),
                      engine::TruncToInt(to.y));
    }
    // `teleportMap` is 0 when the server chooses the map, which may be the current one.
    const bool leaves = msg->Result == 0 && VRN_MoveMsgHub::bFly && teleportMap != 0 &&
                        teleportMap != MapMgr::Instance()->EnterMapId;
    if (leaves) CoreEntry::netMgr()->Reconnect()->awaited.ExpectMap();
    VRN_MoveMsgHub::bFly = false;
    if (CPlayerObject* player = MainPlayer()) player->SetAutoPathFind(false);
    Fire(GE_TELEPORT, [&](EventParameter& p) { p.intParameter = msg->Type, p.intParameter1 = msg->Result; });
    VRN_CrossScenePathFinder::Instance()->CancelMove();
}

void NetLogicGame::OnAttrInfo(const std::shared_ptr<MsgData_sRoleAttrInfoNotify>& msg) {
    PlayerData& data = *PlayerData::Instance();
    if (msg->RoleID == data.RoleID) data.OnUpdateAttr(msg->AttrList);
    Fire(GE_SC_ATTRINFO, msg);
}

void NetLogicGame::OnStateChanged(const std::shared_ptr<MsgData_sStateChanged>& msg) {
    PlayerData& data = *PlayerData::Instance();
    if (msg->RoleID == data.RoleID) data.BaseAttr.SetUnitBit(msg->State, msg->IsSet != 0);
    Fire(GE_STATE_CHANGED, msg);
}

void NetLogicGame::onQueryMonsterByPosition(const std::shared_ptr<MsgData_sQueryMonsterByPosition>& msg) {
    LogMgr::LogError("onQueryMonsterByPosition : x:{0} y:{1} num:{2}", msg->x, msg->y, msg->num);
    Fire(GE_QueryMonsterByPosition, msg);
}

void NetLogicGame::OnChangeBegin(const std::shared_ptr<MsgData_sChangeBegin>& msg) {
    CoreEntry::gMorphMgr()->OnChangeBegin(msg);
}
void NetLogicGame::OnChangeEnd(const std::shared_ptr<MsgData_sChangeEnd>& msg) {
    CoreEntry::gMorphMgr()->OnChangeEnd(msg);
}

// ---- to the server

void NetLogicGame::SendReqMainPlayerEnterScene(i32 enterType) { Ask<MsgData_cMainPlayerEnterScene>(enterType); }

void NetLogicGame::SendReqMoveTo(i32 srcX, i32 srcY, i32 dirX, i32 dirY) {
    Ask<MsgData_cMoveTo>(srcX, srcY, dirX, dirY);
}

void NetLogicGame::SendReqChangeDir(f64 dir) { Ask<MsgData_cChangeDir>(dir); }

void NetLogicGame::SendReqMoveStop(i32 stopX, i32 stopY, i32 dir) { Ask<MsgData_cMoveStop>(stopX, stopY, dir); }

void NetLogicGame::SendTeleportRequest(i32 type, i32 map, i32 x, i32 y) {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    if (map == MapMgr::Instance()->EnterMapId) {
        const Vec3 position = player->GetPosition();
        const float dx = position.x - float(x), dz = position.z - float(y);
        constexpr int kTooNear = 1303;
        if (dx * dx + dz * dz < 16) return UITips::ShowTips(LocalizeDocument::GetDoc(kTooNear));
    }
    DoTeleport(type, map, x, y);
}

void NetLogicGame::DoTeleport(i32 type, i32 map, i32 x, i32 y) {
    CPlayerObject* player = MainPlayer();
    if (!player || PlayerData::Instance()->IsInPortal() || MapMgr::Instance()->IsLoading) return;
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    player->StopMove(false);
    VRN_MoveMsgHub::bFly = true;
    teleportMap = map;
    Ask<MsgData_cTeleport>(type, map, x, y);
}

void NetLogicGame::SendReqRevive(i32 reviveType, i32 moneyType) {
    const CPlayerObject* player = MainPlayer();
    if (player && player->IsDeath()) CoreEntry::netMgr()->Reconnect()->awaited.ExpectRevival();
    Ask<MsgData_cRevive>(reviveType, moneyType);
}

void NetLogicGame::SendQueryMonsterByPosition(i32 x, i32 y) {
    LogLine("SendQueryMonsterByPosition x: {0} y: {1}", x, y);
    Ask<MsgData_cQueryMonsterByPosition>(x, y);
}

void NetLogicGame::SendReqStaticTrigger(i64 serverID) {
    Ask<MsgData_cStructDef>(serverID);
    Fire(GE_CS_SEND_COLLECT, serverID);
}
