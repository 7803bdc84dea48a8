// Requests for the login, the server list and payments.
#include <stdexcept>

#include "handlers/net_logic_game.h"

#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/services/base64.h"
#include "handlers/ask.h"
#include "handlers/role_mgr.h"
#include "messages/account.h"
#include "net/manager.h"
#include "platform/sdk_mgr.h"

namespace {

constexpr int kGameCenter = 8;  // value of `SDKType`

// Decodes the whole text before it touches the field, so a text that is too long leaves the field
// as it was. Eight characters without padding give 6 bytes: they fit a field of 6, but throw for a
// field of 5. Shorter data leaves the rest of the field unchanged. In contrast to `str2Bytes`,
// which returns false, the exception keeps the caller from sending the request.
void CopyBase64(std::string_view text, std::span<u8> field) {
    const std::vector<u8> bytes = engine::FromBase64(text);
    if (bytes.size() > field.size()) throw std::length_error("the Base64 text is too long for its field");
    std::ranges::copy(bytes, field.begin());
}

// The fields that both login requests have in common, named like the parameters of `SendReqcLogin`.
struct Identity {
    // The strings are references, so an `Identity` must not outlive them. Both callers build it as
    // a temporary inside the call of `LoginOf`, where their own parameters are still alive. They
    // fill it by position: a new or moved member needs the same change in both lists, and the
    // compiler can't tell two swapped strings apart.
    const std::string &accountID, &platform, &game_name;
    u32 i4server_id;
    i64 i4time;
    u32 i4is_adult;
    const std::string &mac, &version, &pf2, &bundleId;
};
// A template because the two login records are separate types that merely share these field names.
// The result isn't ready to send: the caller still has to add `Exts`, `Sign` and the token, which
// the two logins encode differently. A text that is too long for its field is logged by
// `str2Bytes` and left out, and the record is still returned.
template <class Login>
Login LoginOf(const Identity& who) {
    Login request;
    NetLogicGame::str2Bytes(who.accountID, request.Account);
    NetLogicGame::str2Bytes(who.platform, request.Platform);
    NetLogicGame::str2Bytes(who.game_name, request.GameName);
    request.ServerID = who.i4server_id;
    request.ClientTime = who.i4time;
    request.IsAdult = who.i4is_adult;
    NetLogicGame::str2Bytes(who.mac, request.Mac);
    NetLogicGame::str2Bytes(who.version, request.Version);
    NetLogicGame::str2Bytes(who.pf2, request.Channel);
    NetLogicGame::str2Bytes(who.bundleId, request.BundelID);
    return request;
}

// Writes the text into the field and returns its length, which is sent as one byte. A text that doesn't fit isn't
// written, and its length is 0.
i8 PutSized(const std::string& text, std::span<u8> field) {
    // The length depends on whether the copy took place, so a length above 0 never goes out
    // without its text. For example, a text of 5 bytes gives 5 if the field has room for it,
    // otherwise 0.
    return NetLogicGame::str2Bytes(text, field) ? static_cast<i8>(text.size()) : i8(0);
}

}  // namespace

void NetLogicGame::SendReqcLogin(const std::string& accountID, const std::string& platform,
                                 const std::string& game_name, u32 i4server_id, i64 i4time, u32 i4is_adult,
                                 const std::string& exts, const std::string& sign, const std::string& mac,
                                 const std::string& version, const std::string& pf2, const std::string& bundleId,
                                 const std::string& token, const std::string& deviceId, const std::string& imie,
                                 const std::string& packetName) {
    // This kind of login has its own record and encoding. The `return` matters, since otherwise a
    // second login request would follow. `deviceId`, `imie` and `packetName` aren't passed on, as
    // the other method has no parameters for them.
    if (SDKMgr::Instance()->SDKType() == kGameCenter) {
        return SendReqcLoginGameCenter(accountID, platform, game_name, i4server_id, i4time, i4is_adult, exts, sign,
                                       mac, version, pf2, bundleId, token);
    }
    // The order must be that of the members of `Identity`. `exts`, `sign` and `token` are left out
    // because their encoding depends on the kind of login.
    auto request = LoginOf<VRNMsgData_cLogin>(
        {accountID, platform, game_name, i4server_id, i4time, i4is_adult, mac, version, pf2, bundleId});
    str2Bytes(exts, request.Exts);
    str2Bytes(sign, request.Sign);
    str2Bytes(deviceId, request.DeviceID);
    str2Bytes(imie, request.IMIE);
    str2Bytes(packetName, request.PacketName);
    // The token has no fixed width, so it is stored in a container that grows with it and can't be
    // refused for its length. Its characters are taken as they are, without decoding.
    request.Token.assign(token.begin(), token.end());
    // Must come after the assignment, because it measures the stored token. A token of 20
    // characters gives 20, an empty one 0.
    request.TokenSize = static_cast<i32>(request.Token.size());
    CoreEntry::netMgr()->send(request);
}

void NetLogicGame::SendReqcLoginGameCenter(const std::string& accountID, const std::string& platform,
                                           const std::string& game_name, u32 i4server_id, i64 i4time,
                                           u32 i4is_adult, const std::string& exts, const std::string& sign,
                                           const std::string& mac, const std::string& version,
                                           const std::string& pf2, const std::string& bundleId,
                                           const std::string& token) {
    auto request = LoginOf<MsgData_cLogin>(
        {accountID, platform, game_name, i4server_id, i4time, i4is_adult, mac, version, pf2, bundleId});
    // These texts are Base64 here, while `SendReqcLogin` copies them unchanged. If either is too
    // long after decoding, the exception leaves this method before anything is sent.
    CopyBase64(exts, request.Exts);
    CopyBase64(sign, request.Sign);
    request.Token = engine::FromBase64(token);
    // Counts the decoded bytes, not the characters of the parameter: 8 characters without padding
    // give a size of 6.
    request.TokenSize = static_cast<i32>(request.Token.size());
    CoreEntry::netMgr()->send(request);
}

void NetLogicGame::SendGetServerList(i32 i4server_id, const std::string& ipadd, const std::string& data) {
    MsgData_cLogin_QvuList request;
    request.Platform = 1;
    request.serverid = i4server_id;
    // No length is set for either text. `str2Bytes` adds no terminator, and it leaves the bytes
    // behind a shorter text as they were in the record.
    str2Bytes(ipadd, request.ipadd);
    str2Bytes(data, request.data);
    CoreEntry::netMgr()->send(request);
}

void NetLogicGame::SendReqGetRechargeorder(i32 ItemID, i32 ItemNum, i32 serverID, const std::string& pid,
                                           const std::string& serverName) {
    LogMgr::Log("ItemID:{0} ItemNum:{1} serverID:{2} pid:{3}  serverName: {4}", ItemID, ItemNum, serverID, pid,
                serverName);
    MsgData_cGetRechargeorder request;
    request.ItemID = ItemID;
    request.ItemNum = ItemNum;
    request.ServerID = serverID;
    // `PutSized` fills the text field as a side effect and returns its length, so one statement
    // sets both fields. A refused text has the length 0, but the order is still sent.
    request.PidSize = PutSized(pid, request.Pid);
    request.ServerNameSize = PutSized(serverName, request.ServerName);
    CoreEntry::netMgr()->send(request);
}

void NetLogicGame::SendReqGetQvuRechargeorder(const std::string& clientInfo, const std::string& serverName,
                                              const std::string& Extension, const std::string& Pid,
                                              const std::string& ip, const std::string& goodsName,
                                              const std::string& pf2, const std::string& gameName, i32 goodID,
                                              i32 goodsPrice) {
    LogMgr::Log(
        "clientInfo:{0} serverName:{1} Extension:{2} Pid:{3}  ip: {4}  goodsName: {5}  pf: {6}  gameName: {7}  "
        "goodID: {8}  goodsPrice: {9}",
        clientInfo, serverName, Extension, Pid, ip, goodsName, pf2, gameName, goodID, goodsPrice);
    MsgData_cGetQvuRechargeorder request;
    // In contrast to `SendReqGetRechargeorder`, no lengths are set for the texts. The results of
    // `str2Bytes` aren't used: a text that is too long is logged, its field keeps its content, and
    // the request is sent with the other values.
    str2Bytes(clientInfo, request.ClientInfo);
    str2Bytes(serverName, request.ServerName);
    str2Bytes(Extension, request.Extension);
    str2Bytes(Pid, request.Pid);
    str2Bytes(ip, request.IP);
    str2Bytes(goodsName, request.GoodsName);
    str2Bytes(pf2, request.pf);
    str2Bytes(gameName, request.GameName);
    request.GoodsId = goodID;
    request.GoodsPrice = goodsPrice;
    CoreEntry::netMgr()->send(request);
}

// The message id is enough here, so no record is built.
void NetLogicGame::SendReqLeaveGame() { CoreEntry::netMgr()->send(MsgData_cLeaveGame::kId); }

// The GUID comes from `RoleMgr`, so it must have been stored there before the logout.
void NetLogicGame::SendReqLogout() { Ask<MsgData_cLogout>(RoleMgr::Instance()->AccountGuid); }
