#pragma once
#include "core/role_model.h"
#include "engine/objects/single.h"

struct MsgData_sPiFengChangeModel;
struct MsgData_sPiFengInfo;

// The local player's cloak.
class ShieldMgr : public engine::Single<ShieldMgr, RoleModel> {
public:
    std::int64_t Power = 0;
    std::shared_ptr<MsgData_sPiFengInfo> info;  // null until the server sends it
    int curId = 0;                              // the cloak's level

    void Init();
    void ReSet() { *this = ShieldMgr(); }
    static int GetShieldModelId(int shieldId);  // 0 for an unknown id

    static void Describe(engine::Class<ShieldMgr>& c);

private:
    void OnPiFengInfo(const std::shared_ptr<MsgData_sPiFengInfo>& cloak);
    void OnPiFengChangeModel(const MsgData_sPiFengChangeModel& answer);
};
