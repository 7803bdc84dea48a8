#pragma once
#include <string>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Plays the player's part while the client starts, so that it runs without anybody: prints each step to the
// console, names mistakes of the game server, and presses the buttons of the update screen.
class ConsolePlayer : public engine::Component {
public:
    static inline bool hasEnteredMap = false;  // a map was entered in this run

    void OnWake() override;
    void OnTick() override;
    void OnRemove() override;

private:
    void OnSceneLoaded(const std::string& name);
    void OnUpdate(EventArg event);
    void OnServerList();
    void OnConnecting(EventArg event);
    void OnConnected();
    void OnConnectResult(EventArg event);
    void OnConnectionLost();
    void OnMapEntered();
    void CheckServer();  // defined in server_check.cpp

    void TellProgress(const std::string& text, float progress);
    void PressSure(double secondsFromNow);
    void TellHeartBeat();
    void EndUnwatched();

    std::string progressText;
    double progressTime = 0;
    double pressTime = 0;  // when to press the button, in real time; 0: no button to press
    std::uint64_t pressFrame = 0;
    double lastWatched = 0;  // when a page showed the dialog for a new application; 0: there is no such dialog
    bool awaitsHeartBeat = false;       // the first heartbeat of a connection still has to be printed
    bool hasAnsweredHeartBeat = false;  // on any connection of this run
    Listeners events_;
};
