#pragma once
#include "core/event_mgr.h"
#include "engine/objects/ref.h"

class VRN_NetReconnect;
struct MsgData_sRevive;
struct MsgData_sStructDefResult;

// Waits for the answers without which the player couldn't go on. When one is missing for half a minute although
// the connection works, the client resumes the player's login. If that isn't answered either, it returns to the
// login screen. Wait only for answers that a server always sends, or the client would interrupt a healthy game.
// Defined in handlers/awaited.cpp.
class Awaited : public engine::Object {
public:
    explicit Awaited(VRN_NetReconnect& reconnect) : reconnect_(reconnect) {}

    void Listen();
    void OnLink();         // call it for each new connection: expects the login if the player was logged in
    void ExpectResume();   // the client has asked to resume the login
    void ExpectMap();      // the server has allowed the player to change to another map
    void ExpectRevival();  // the dead player has asked to be revived
    bool ExpectsLogin() const { return expected_ >= Login; }
    void Clear() { WaitFor(Nothing); }
    void Update();

private:
    enum Answer { Nothing, Revival, Map, Login, Resume };  // each answer makes those before it unnecessary
    void WaitFor(Answer answer) { expected_ = answer, waited_ = 0; }
    void Expect(Answer answer);  // does nothing while the client waits for this answer or a later one
    void OnTimeout();
    void OnTriggered(const MsgData_sStructDefResult& answer);
    void OnRevive(const MsgData_sRevive& answer);

    VRN_NetReconnect& reconnect_;
    Answer expected_ = Nothing;
    double waited_ = 0;         // seconds since the answer was expected, without map loads and lost connections
    double sinceTeleport_ = 0;  // seconds since a teleport was requested
    double last_ = 0;           // real time of the last update
    Listeners events_;
};
