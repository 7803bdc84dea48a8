/*
 * Keeps the set of functions that are open to the player. The server's full list replaces the set,
 * a later opening adds one id, and both are passed on as events after the set has changed. The
 * queries combine this set with the functions that the configuration opens by default.
 */
#include "features/growth/function_data.h"

#include "core/core_entry.h"
#include "core/game_event.h"
#include "features/growth/shield_mgr.h"
#include "messages/scene.h"
#include "net/manager.h"
#include "script/config/config_data_mgr.h"

void FunctionData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &FunctionData::OnCleanupUserData);
    CoreEntry::netMgr()->bind(this, &FunctionData::OnInit, &FunctionData::OnFunctionOpen);
}

void FunctionData::UnregisterNetMsg() {
    CoreEntry::netMgr()->unbind<MsgData_sFunctionList>();
    CoreEntry::netMgr()->unbind<MsgData_sFunctionOpen>();
}

void FunctionData::OnInit(const std::shared_ptr<MsgData_sFunctionList>& list) {
    openList = {list->functionList.begin(), list->functionList.end()};
    Fire(GE_FunctionList, list);
}

void FunctionData::OnFunctionOpen(const MsgData_sFunctionOpen& opened) {
    openList.insert(opened.functionID);
    Fire(GE_FunctionOpen, int(opened.functionID));
}

bool FunctionData::IsFunctionOpen(int fid) const {
    auto& config = ConfigDataMgr::Instance()->Common();
    config.FuncOpen();  // loads the table that IsDefaultOpen needs
    return fid == FunctionType::None || config.IsDefaultOpen(fid) || openList.contains(fid);
}

int FunctionData::NextOpenFunc() const {
    const std::vector<int>* order = ConfigDataMgr::Instance()->Common().FuncOpenOrder();
    if (!order) return 0;
    // The configured order decides, not the size of the ids: with the order 5, 3, 8 and 5 open,
    // the result is 3.
    const auto next = std::ranges::find_if(*order, [&](int fid) { return !IsFunctionOpen(fid); });
    return next == order->end() ? 0 : *next;
}

void FunctionData::OnCleanupUserData() {
    *this = FunctionData();
    // ShieldMgr has no clean-up subscription of its own, so its reset depends on this call.
    ShieldMgr::Instance()->ReSet();
}
