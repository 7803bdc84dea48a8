#pragma once
#include "core/event_mgr.h"
#include "engine/objects/ref.h"

class VRN_NetReconnect;
struct MsgData_sRevive;
struct MsgData_sStructDefResult;

// What the server owes the player who is in the game. Without it he would stand there for ever: so after half a
// minute his old login is resumed, over a standing link, too, and if the server leaves that unanswered he is led
// back to the login. Only what a server always sends is a debt: refusals, silent objects and maps that nobody
// asked for are none.
class Awaited : public engine::Object {
public:
    explicit Awaited(VRN_NetReconnect& reconnect) : reconnect_(reconnect) {}

    void Listen();
    void OnLink();         // a new one: it carries nobody until the server has said so
    void ExpectResume();   // the old login has been asked for
    void ExpectMap();      // the player has asked to go to another one, and may
    void ExpectRevival();  // he is dead, and has asked for it
    void Clear() { Owe(Nothing); }
    void Update();

private:
    enum Debt { Nothing, Revival, Map, Login, Resume };  // what a later one brings, the earlier ones need no more
    void Owe(Debt debt) { debt_ = debt, waited_ = 0; }
    void Add(Debt debt);
    void Overdue();
    void OnTriggered(const MsgData_sStructDefResult& answer);
    void OnRevive(const MsgData_sRevive& answer);

    VRN_NetReconnect& reconnect_;
    Debt debt_ = Nothing;
    double waited_ = 0;  // seconds
    double flight_ = 0;  // since a teleport was asked for
    double last_ = 0;    // real time of the last look
    Listeners events_;
};
