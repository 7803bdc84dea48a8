#include "actor/other_player.h"
#include "actor/player_object.h"
#include "engine/log.h"
#include "messages/scene.h"
#include "world/actor_loader.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto ActorLoader::LoadCollection(const MsgData_sSceneObjectEnterCollection& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadStaticObj(const MsgData_sSceneObjectEnterStaticObj& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadTrap(const MsgData_sSceneObjectEnterTrap& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadCamp(std::int64_t serverID, engine::Vec3 position, engine::Vec3 scale)
    -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}
