#pragma once
#include <set>

#include "core/event_mgr.h"
#include "features/growth/numbers.h"

struct MsgData_sFunctionList;
struct MsgData_sFunctionOpen;

struct FunctionState {
    std::set<int> openList;      // functions that the server opened
    float functionOpenTime = 0;  // only used by scripts
};

// Which functions of the game the local player has unlocked, by FunctionType.
class FunctionData : public engine::Object, public FunctionState {
public:
    void RegisterNetMsg();
    void UnregisterNetMsg();
    void OnInit(const std::shared_ptr<MsgData_sFunctionList>& list);
    void OnFunctionOpen(const MsgData_sFunctionOpen& opened);

    bool IsFunctionOpen(int fid) const;
    int NextOpenFunc() const;  // 0 when there is none

    static void Describe(engine::Class<FunctionData>& c);

private:
    void OnCleanupUserData();

    Listeners events_;
};
