#pragma once
#include "core/event_parameter.h"
#include "core/game_event.h"
#include "engine/objects/single.h"
#include "net/client.h"

namespace engine {
template <class T>
class Class;
}
struct DianfengInfo_Attr;
struct ItemInfo;

// The protocol front. The scripts connect to the game server through it, its handlers receive the server's
// messages, and it sends the client's requests. All handlers are listed in handlers/handlers.def, and simple
// requests that only scripts send in handlers/requests.def.
class NetLogicGame : public engine::Single<NetLogicGame> {
public:
    // True while the player is on another server, or on the way there. Then no dialog appears when the connection
    // is lost. The scripts reset it; so does a failed attempt to reach the other server.
    bool IsCrossLinking = false;

    // ---- net_logic_game.cpp: the connection. The event GE_ConnectedGame reports the result if the setting
    // OPEN_NEW_RECONNECT is on. An unknown host name throws.
    void connectGame(const std::string& host, i32 port);
    void connectGameCross(const std::string& szHost, i32 port);
    void ConnectCross(const std::string& szHost, i32 port);  // moves the player to another server
    void ConnectBackByCrossEnd(const std::string& szHost, i32 port);
    void AddConnectCB();
    void RemoveConnectCB();
    std::string GetNowConnectHost() const;  // IP address of the server; "" before the first connection
    i32 GetNowConnectPort() const;

    void onConnectedGame(bool isSuccessfull, const std::shared_ptr<IPEndPoint>& remote);
    void onConnectedCloseGame();
    void onConnectedError(i32 errorCode);

    // Copies a text into a field of fixed width. A text that doesn't fit is refused, and the field keeps its
    // content.
    static bool str2Bytes(std::string_view strInput, std::span<u8> output);

    // ---- handlers of the server's messages
#define HANDLER(Name, Record) void Name(const std::shared_ptr<struct Record>& msg);
#define FORWARD(Name, ...) void Name(const std::shared_ptr<MsgData>& msg);
#include "handlers/each.inc"
    // Scripts may call these two with any record.
    void OnUSE_ATTR_DAN(const std::shared_ptr<MsgData>& msg);
    void onResExitSimpleSecrectDupl(const std::shared_ptr<MsgData>& msg);
    void OnObjEnterScene(const std::shared_ptr<NetReadBuffer>& buffer);

    // ---- login_requests.cpp
    void SendReqcLogin(const std::string& accountID, const std::string& platform, const std::string& game_name,
                       u32 i4server_id, i64 i4time, u32 i4is_adult, const std::string& exts,
                       const std::string& sign, const std::string& mac, const std::string& version,
                       const std::string& pf2, const std::string& bundleId, const std::string& token,
                       const std::string& deviceId, const std::string& imie, const std::string& packetName);
    void SendReqcLoginGameCenter(const std::string& accountID, const std::string& platform,
                                 const std::string& game_name, u32 i4server_id, i64 i4time, u32 i4is_adult,
                                 const std::string& exts, const std::string& sign, const std::string& mac,
                                 const std::string& version, const std::string& pf2, const std::string& bundleId,
                                 const std::string& token);
    void SendGetServerList(i32 i4server_id, const std::string& ipadd, const std::string& data);
    void SendReqGetRechargeorder(i32 ItemID, i32 ItemNum, i32 serverID, const std::string& pid,
                                 const std::string& serverName);
    void SendReqGetQvuRechargeorder(const std::string& clientInfo, const std::string& serverName,
                                    const std::string& Extension, const std::string& Pid, const std::string& ip,
                                    const std::string& goodsName, const std::string& pf2,
                                    const std::string& gameName, i32 goodID, i32 goodsPrice);
    void SendReqLeaveGame();
    void SendReqLogout();

    // ---- scene.cpp: scene and movement. Positions are in server units unless noted.
    void SendReqMainPlayerEnterScene(i32 enterType);
    void SendReqMoveTo(i32 srcX, i32 srcY, i32 dirX, i32 dirY);
    void SendReqChangeDir(f64 dir);  // radians
    void SendReqMoveStop(i32 stopX, i32 stopY, i32 dir);
    // Both take client units. `SendTeleportRequest` refuses destinations on the current map that are less than 4
    // away.
    void SendTeleportRequest(i32 type, i32 map, i32 x, i32 y);
    void DoTeleport(i32 type, i32 map, i32 x, i32 y);
    void SendReqRevive(i32 reviveType, i32 moneyType);
    void SendQueryMonsterByPosition(i32 x, i32 y);
    void SendReqStaticTrigger(i64 serverID);

    // ---- combat.cpp
    void SendReqCastSkill(i32 nSkillID, i64 nTargetID, f64 PosX, f64 PosY, f32 selfPosX, f32 selfPosY, f32 selfDir,
                          const std::vector<i64>& targets);
    void SendReqBreakSkill(i32 nSkillID, i64 nTargetID, f64 PosX, f64 PosY);
    void SendRequestMagicKeySkillLingWu(i64 magickId, i64 itemID, const std::vector<i32>& t);

    // ---- mail_and_team.cpp
    void SendReqGetMailList();
    void SendReqDelMail(const std::vector<i64>& list);
    void SendReqGetMailItem(const std::vector<i64>& list);
    void SendSecretTeamStart(i32 id);
    void SendUpdateTeamLimit(i32 power, i32 gloryLevel);

    // ---- dungeons.cpp
    void SendCreateRoom(i32 layer);
    void SendReqSimpleSecrectDuplInfo();

    // ---- growth.cpp
    void SendTrainMagicKey(i64 guid, i64 TrainDanguid);  // uses one pill
    void SendReqMagicKeyDecompose(const std::vector<std::shared_ptr<ItemInfo>>& items);
    void SendReqDianfengInfo();
    void SendReqDianfengSave(const std::vector<std::shared_ptr<DianfengInfo_Attr>>& attrs);

    // ---- items.cpp
    void SendReqPickUpItem(const std::vector<i64>& items);
    void SendReqItemCompose(i32 id, i32 type, i32 count, i32 pos);
    void SendReqStoneLvUp(i32 id);

    static void Describe(engine::Class<NetLogicGame>& c);

private:
    void BindHandlers();
    void ChangeServer(const std::string& host, i32 port);
    void LeaveCross();

    i32 teleportMap = 0;  // map of the last teleport request
};
