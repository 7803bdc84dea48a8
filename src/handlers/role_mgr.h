#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/single.h"

namespace engine {
template <class T>
class Class;
}
struct MsgData_sCookieUpdate;
struct MsgData_sCreateRole;
struct MsgData_sLogin;
struct MsgData_sLoginRole;
struct MsgData_sRoleInfo;

// The player's account: login state, server and roles. The scripts log in, choose or create a role, and enter the
// game with it.
class RoleMgr : public engine::Single<RoleMgr> {
public:
    bool IsLogin = false;
    // As last sent by the server. After a lost connection they allow the client to resume the same login.
    std::array<std::uint8_t, 64> AccountIDBytes{};
    std::array<std::uint8_t, 64> Cookie{};
    std::int64_t ExpiredTime = 0;  // when the cookie expires

    std::string AccountId;
    std::int64_t AccountGuid = 0;
    std::int64_t GUID = 0;
    int ServerId = 0;
    std::string ServerName = "no";
    std::int64_t ServerTime = 0;  // the server's time at the login, in seconds
    int ForBiddenTime = 0;
    std::string Exts;

    std::vector<std::shared_ptr<MsgData_sLoginRole>> RoleInfoList;
    int SelectIndex = 0;   // index of the selected role in the list
    std::string RoleName;  // name of the role that was just created or enters the game
    std::int64_t RoleID = 0;
    bool IsReqEnter = false;
    float EnterTime = 0;  // game time of the last request to enter the game

    void Init();            // adds the listeners; further calls do nothing
    void RegisterNetMsg();  // called on each connection

    int RoleNum() const { return static_cast<int>(RoleInfoList.size()); }
    std::shared_ptr<MsgData_sLoginRole> GetRoleInfo(int index) const;  // null when the index is outside the list
    std::shared_ptr<MsgData_sLoginRole> GetRoleInfoByGuid(std::int64_t guid) const;
    std::int64_t GetCurrRoleCreateTime() const;  // the current time when no role is selected
    int RoleLevel() const;                       // of the role `RoleID`; 0 when it is unknown
    bool IsUpMode() const;                       // true when content is loaded from packages
    void RecordLevel(int /*level*/) {}

    void SendReqCreateRole(const std::string& roleName, int job, int icon, const std::string& channel,
                           const std::string& exts);
    void EnterGame();  // enters the game with the role `RoleID`
    void SendReqEnterGame(const std::string& accountID, const std::string& ip, const std::string& mac,
                          const std::string& openKey, const std::string& channel, const std::string& exts,
                          int serverID, int loginType, int activityID, int pid, std::int64_t rid);

    // True from the request to create a role or to enter the game until the first map has loaded or the server
    // refuses. If the connection is lost meanwhile, the server doesn't send its answer again.
    bool IsOnWayToMap() const { return onWayToMap_; }

    static void Describe(engine::Class<RoleMgr>& c);

private:
    void OnLogin(const MsgData_sLogin& login);
    void OnRoleInfo(const MsgData_sRoleInfo& roles);
    void OnCreateRole(const MsgData_sCreateRole& role);
    void OnEnterGame(EventArg event);
    void StorePlayer();
    void EndWayToMap() { onWayToMap_ = false; }
    void OnRefusal();
    void OnCookieUpdate(const MsgData_sCookieUpdate& cookie);
    bool SceneReady() const;  // whether the scene of the role's map is available

    std::shared_ptr<MsgData_sLoginRole> played_;  // the last role in the game: the list is empty during a login
    bool onWayToMap_ = false;
    Listeners events_;
};
