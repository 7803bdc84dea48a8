#include "engine/class.h"
#include "handlers/net_logic_game.h"

void NetLogicGame::Describe(engine::Class<NetLogicGame>& c) {
    using G = NetLogicGame;
    c.Name("NetLogicGame").StaticProperty("Instance", &G::Instance);
    c.Field("IsCrossLinking", &G::IsCrossLinking).Method("connectGame", &G::connectGame);
    c.Method("onConnectedGame", &G::onConnectedGame).Method("onConnectedCloseGame", &G::onConnectedCloseGame);
    c.Method("onConnectedError", &G::onConnectedError);
}

void RegisterHandlers(engine::Registry& registry) { registry.Add<NetLogicGame>(); }
