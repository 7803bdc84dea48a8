#pragma once
#include "core/event_mgr.h"
#include "engine/objects/routine.h"

class NetMgr;

// Reacts to events of the application: pause and resume, the back key, and logout or exit by the platform. A
// component of "CoreRoot".
class VRN_GameFunction : public engine::Component {
public:
    engine::Ref<NetMgr> netMgr;

    void OnBegin() override;
    void OnTick() override;
    void OnPause(bool pause) override;
    void OnQuit() override;

    void OnEndPause();
    void ConfirmLogout();
    void OnLeaveGame();
    void OnMsgEndPauseGame();
    void OnThirdPartyExit(EventArg event);

private:
    static void AskForExit(void (*exit)());
    void LeaveAccount();

    bool leavesAccount_ = false;  // logged out by the platform, but not back at the login screen yet
    bool needLoginFromThirdParty = false;
    Listeners events_;
};

// Returns the client to the login scene: `CoreEntry::gGameMgr()`.
class VRN_GameActionMgr : public engine::Component {
public:
    void OnTick() override;
    engine::Routine DelayExit();
    void GoToLogin() { exit_ = Run(DelayExit()); }
    bool IsOnWayToLogin() const { return exit_.Running(); }

    static void Describe(engine::Class<VRN_GameActionMgr>& c);

private:
    engine::RoutineHandle exit_;
};
