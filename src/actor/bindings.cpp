#include "actor/player_object.h"
#include "engine/class.h"

void RegisterAttributes(engine::Registry& registry);

void RegisterActor(engine::Registry& registry) {
    RegisterAttributes(registry);
    registry.Begin<CEntity>("CEntity")
        .Base<engine::Component>()
        .Field("resid", &CEntity::resid)
        .Field("ServerID", &CEntity::ServerID);
    registry.Begin<CPlayerObject>("CPlayerObject")
        .Base<CEntity>()
        .Method(
            "RequestChangeState", +[](CPlayerObject& player, const std::shared_ptr<StateParameter>& request) {
                if (!request) throw engine::NullReference("RequestChangeState: a StateParameter is wanted");
                return player.RequestChangeState(*request);
            });
}
