/*
 * Opens NetLogicGame to scripts under their own names: the connection methods, the message
 * handlers and the requests that need hand-written code. Describe takes most handler names from
 * the shared list in each.inc, and DescribeRequests adds the plain requests at the end.
 * TextToField stands in for str2Bytes, because a script's byte array isn't a C++ vector.
 */
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "features/items/item_info.h"
#include "handlers/net_logic_game.h"
#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/friends.h"
#include "messages/growth.h"
#include "messages/magic_keys.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"
#include "messages/teams.h"

using engine::Value;

namespace {

// Writes a text into `field`, which scripts pass as a field of a record or as a table of bytes.
void TextToField(const std::string& text, const Value& field) {
    // This vector is a separate buffer that str2Bytes fills, so the bytes have to be copied back
    // into the script's object afterwards. When str2Bytes returns false, the script's object stays
    // as it was.
    auto bytes = field.As<std::vector<u8>>();
    if (!NetLogicGame::str2Bytes(text, bytes)) return;
    // Only the bytes of the text are written, and anything behind them keeps its value. Script
    // tables count from 1 and views from 0: "ab" goes to table entries 1 and 2, but to view
    // elements 0 and 1.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (auto* table = field.If<std::shared_ptr<engine::ScriptTable>>())
            (*table)->Set(i64(i + 1), bytes[i]);
        else if (auto* view = field.If<std::shared_ptr<engine::View>>())
            (*view)->list->set((*view)->data, i, bytes[i]);
}

}  // namespace

void DescribeRequests(engine::Class<NetLogicGame>& c);  // in bindings_requests.cpp

void NetLogicGame::Describe(engine::Class<NetLogicGame>& c) {
    c.Name("NetLogicGame").StaticProperty("Instance", &NetLogicGame::Instance);
    // Awaited::Update stops counting the time for missing answers while this is set, so a script
    // that changes it also affects those timeouts.
    MEMBERS(c, Field, IsCrossLinking);
    MEMBERS(c, Method, connectGame, connectGameCross, ConnectCross, ConnectBackByCrossEnd, AddConnectCB,
            RemoveConnectCB, GetNowConnectHost, GetNowConnectPort, onConnectedGame, onConnectedCloseGame,
            onConnectedError);
    c.Static("str2Bytes", &TextToField);

// Registers each listed handler under its own name. Only the name matters here, so the variadic
// part swallows the record and event, and FORWARD can be the same macro.
#define HANDLER(Name, ...) c.Method(#Name, &NetLogicGame::Name);
#define FORWARD HANDLER
#include "handlers/each.inc"
    MEMBERS(c, Method, OnObjEnterScene, OnUSE_ATTR_DAN, onResExitSimpleSecrectDupl);

    MEMBERS(c, Method, SendReqcLogin, SendReqcLoginGameCenter, SendGetServerList, SendReqGetRechargeorder,
            SendReqGetQvuRechargeorder, SendReqLeaveGame, SendReqLogout);
    c.Method("SendReqCastSkill", &NetLogicGame::SendReqCastSkill, {Value()});  // by default without targets
    MEMBERS(c, Method, SendReqMainPlayerEnterScene, SendReqMoveTo, SendReqChangeDir, SendReqMoveStop,
            SendTeleportRequest, DoTeleport, SendReqRevive, SendQueryMonsterByPosition, SendReqStaticTrigger);
    MEMBERS(c, Method, SendReqBreakSkill, SendRequestMagicKeySkillLingWu);
    MEMBERS(c, Method, SendReqGetMailList, SendReqDelMail, SendReqGetMailItem, SendSecretTeamStart,
            SendUpdateTeamLimit);
    MEMBERS(c, Method, SendCreateRoom, SendReqSimpleSecrectDuplInfo);
    MEMBERS(c, Method, SendTrainMagicKey, SendReqMagicKeyDecompose, SendReqDianfengInfo, SendReqDianfengSave);
    MEMBERS(c, Method, SendReqPickUpItem, SendReqItemCompose, SendReqStoneLvUp);
    DescribeRequests(c);
}
