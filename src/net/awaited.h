#pragma once
#include <array>

#include "core/event_mgr.h"
#include "engine/objects/ref.h"

class VRN_NetReconnect;
struct MsgData_sCastMagic;

// What the server owes the player who is in the game. Without it he would stand there for ever: so after some
// seconds his old login is resumed, over a standing link, too, and if that doesn't help he is led back to the
// login.
class Awaited : public engine::Object {
public:
    explicit Awaited(VRN_NetReconnect& reconnect) : reconnect_(reconnect) {}

    void Listen();
    void ExpectLogin() { owesLogin_ = true; }  // a new link carries nobody until the server has said so
    void EndLogin() { owesLogin_ = false; }
    void ExpectMap() { owesMap_ = true; }  // an answer has announced another map
    void Clear();
    void Update();

private:
    struct Debt {
        const char* what;
        bool (*isOpen)(const Awaited&);
    };
    struct Wait {
        double seconds = 0;
        bool hasResumed = false;
    };
    static constexpr std::size_t kCount = 5;
    static const std::array<Debt, kCount> kDebts;
    void Overdue(const char* what, Wait& wait);
    void OnTriggered(EventArg event);
    void OnCast(const MsgData_sCastMagic& answer);
    void OnTeleport(EventArg event);
    void Count(bool refused) { refusals_ = refused ? refusals_ + 1 : 0; }
    void OnCooldown() { Count(false); }  // of a cast
    void EndMap() { owesMap_ = false; }

    VRN_NetReconnect& reconnect_;
    bool owesLogin_ = false;
    bool owesMap_ = false;
    int refusals_ = 0;  // in a row
    double last_ = 0;   // real time of the last look
    std::array<Wait, kCount> waits_;
    Listeners events_;
};
