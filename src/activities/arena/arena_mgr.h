#pragma once
#include <array>
#include <cstdint>
#include <memory>

#include "engine/objects/single.h"
#include "engine/services/log.h"

class CActorObject;
struct MsgData_sResMeArenaInfo;
struct VRN_DamageParam;

// The arena. Its fights run on the client alone.
class ArenaMgr : public engine::Single<ArenaMgr> {
public:
    // A fight that this client plays alone. Its fighters are players by their server ids.
    bool IsArenaFight() const { return mIsArenaFight; }
    std::int64_t GetAttackID(std::int64_t fighter) const { return mFighters[fighter == mFighters[0] ? 1 : 0]; }

    std::shared_ptr<MsgData_sResMeArenaInfo> MeArenaInfo() const { return mMeArenaInfo; }

    void ResigtNetMsg() { NOT_BUILT(); }
    void SendReqArenaInfo();
    void SendReqArenaList(int type);

    void OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& /*damage*/) { NOT_BUILT(); }
    int ChooseSkillID(CActorObject* /*actor*/) {
        NOT_BUILT();
        return -1;
    }

private:
    std::shared_ptr<MsgData_sResMeArenaInfo> mMeArenaInfo;  // null before the server has told
    bool mIsArenaFight = false;
    std::array<std::int64_t, 2> mFighters{};
};
