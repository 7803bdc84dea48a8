#pragma once
#include <set>

#include "core/role_model.h"
#include "features/growth/numbers.h"

struct MsgData_sFunctionList;
struct MsgData_sFunctionOpen;

// Which functions of the game the local player has unlocked, by FunctionType.
class FunctionData : public RoleModel {
public:
    std::set<int> openList;      // functions that the server opened
    float functionOpenTime = 0;  // only used by scripts

    void RegisterNetMsg();
    void UnregisterNetMsg();
    void OnInit(const std::shared_ptr<MsgData_sFunctionList>& list);
    void OnFunctionOpen(const MsgData_sFunctionOpen& opened);

    bool IsFunctionOpen(int fid) const;
    int NextOpenFunc() const;  // 0 when there is none

    static void Describe(engine::Class<FunctionData>& c);

private:
    void OnCleanupUserData();
};
