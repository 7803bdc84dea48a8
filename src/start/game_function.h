#pragma once
#include "core/event_mgr.h"
#include "engine/objects/routine.h"

class NetMgr;

// Watches the application's life on "CoreRoot": pause and resume, the back key, the platform's logout and exit.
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

    bool leavesAccount_ = false;  // the channel has logged the player out
    bool needLoginFromThirdParty = false;
    Listeners events_;
};

// Takes the client back to the login scene, `CoreEntry::gGameMgr()`.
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
