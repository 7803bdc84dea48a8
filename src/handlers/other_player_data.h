#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>

#include "core/event_mgr.h"
#include "engine/objects/single.h"

namespace engine {
template <class T>
class Class;
}
struct EquipPosInfo;
struct MsgData_sOtherBodyTool;
struct MsgData_sOtherEquipPos;
struct MsgData_sOtherHumanBSInfoRet;
struct MsgData_sOtherHumanInfoRet;
struct MsgData_sOtherHumanXXInfoRet;
struct MsgData_sOtherMountInfoRet;

// The other player whose data the local player is looking at. Each answer of the server about this player replaces
// its part.
class OtherPlayerData : public engine::Single<OtherPlayerData> {
public:
    void Init();
    void RegisterNetMsg();  // called on each connection
    void SendInfoQueryRequest(std::int64_t id, int type);

    std::int64_t RoleID() const { return answers.roleID; }
    const std::shared_ptr<MsgData_sOtherHumanBSInfoRet>& BasicInfo() const { return answers.basic; }
    const std::shared_ptr<MsgData_sOtherHumanXXInfoRet>& DetailInfo() const { return answers.detail; }
    const std::shared_ptr<MsgData_sOtherMountInfoRet>& MountInfo() const { return answers.mount; }
    const std::shared_ptr<MsgData_sOtherBodyTool>& BodyToolInfo() const { return answers.bodyTool; }
    std::array<bool, 3> VIPState{};

    // These return 0 until the server has sent the data.
    int Prof() const;
    int RideID() const;
    int GetEquipID(int pos) const;
    int GetDressModelID() const;
    int GetWeaponModelID() const;
    int GetWingModelID() const;
    std::shared_ptr<EquipPosInfo> GetOtherEquipPosInfo(int pos);  // creates an empty one if it is missing

    static void Describe(engine::Class<OtherPlayerData>& c);

private:
    void OnInfoResult(const MsgData_sOtherHumanInfoRet& msg);
    void OnBasicInfo(const std::shared_ptr<MsgData_sOtherHumanBSInfoRet>& msg);
    void OnDetailInfo(const std::shared_ptr<MsgData_sOtherHumanXXInfoRet>& msg);
    void OnMountInfo(const std::shared_ptr<MsgData_sOtherMountInfoRet>& msg);
    void OnBodyToolInfo(const std::shared_ptr<MsgData_sOtherBodyTool>& msg);
    void OnOhterEquipPosInfo(const MsgData_sOtherEquipPos& msg);
    void OnCleanupUserData();
    bool IsAskedFor(std::int64_t id) const;

    struct Answers {
        std::int64_t roleID = 0;  // the player that the last request was about
        std::shared_ptr<MsgData_sOtherHumanBSInfoRet> basic;
        std::shared_ptr<MsgData_sOtherHumanXXInfoRet> detail;
        std::shared_ptr<MsgData_sOtherMountInfoRet> mount;
        std::shared_ptr<MsgData_sOtherBodyTool> bodyTool;
    } answers;
    std::map<int, std::shared_ptr<EquipPosInfo>> mEquipPosInfoData;
    Listeners events_;
};
