#pragma once
#include <string>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Stands in for the player and the screen of a client without either: tells each step of the start in a line on
// the console, and presses the buttons that the update screen waits for.
class ConsolePlayer : public engine::Component {
public:
    static inline bool hasEnteredMap = false;  // in this run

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
    void OnMapEntered() { hasEnteredMap = true; }

    void TellProgress(const std::string& text, float progress);
    void PressSure(double secondsFromNow);
    void TellHeartBeat();

    std::string progressText;
    double progressTime = 0;
    double pressTime = 0;  // real time; 0: no button is waited for
    std::uint64_t pressFrame = 0;
    bool awaitsHeartBeat = false;  // the first one of a connection is told
    Listeners events_;
};
