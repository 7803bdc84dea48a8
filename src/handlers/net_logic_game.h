#pragma once
#include "engine/single.h"
#include "net/client.h"

namespace engine {
template <class T>
class Class;
}

// The protocol front of the game connection: the scripts connect through it, and the server's messages reach the
// client through its handlers.
class NetLogicGame : public engine::Single<NetLogicGame> {
public:
    // On the way to another server, or there: a lost link shows no dialog. The scripts clear it.
    bool IsCrossLinking = false;

    // The outcome is told by GE_ConnectedGame. Throws when the host is unknown.
    void connectGame(const std::string& host, i32 port);

    void onConnectedGame(bool isSuccessfull, const std::shared_ptr<IPEndPoint>& remote);
    void onConnectedCloseGame();
    void onConnectedError(i32 errorCode);

    static void Describe(engine::Class<NetLogicGame>& c);
};
