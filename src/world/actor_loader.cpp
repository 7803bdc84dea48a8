#include "world/actor_loader.h"
#include "actor/other_player.h"
#include "actor/player_object.h"
#include "engine/log.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto ActorLoader::CreateSceneObject(int modelID, bool isPvp) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::CreateSceneObject(int modelID, engine::Vec3 position, engine::Vec3 eulerAngles,
                                    engine::Vec3 scale, bool isPvp) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadPlayer() -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadPlayer(int modelID) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadOtherPlayer(int modelID, bool isPvp) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadOtherPlayer(const std::shared_ptr<MsgData_sSceneObjectEnterHuman>& es)
    -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadRobotPlayer(int modelID) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadPet(const MsgData_sSceneObjectEnterPet& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadBiaoChe(const MsgData_sSceneObjectEnterBiaoChe& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadPatrol(const MsgData_sSceneObjectEnterPatrolObj& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadMonster(const MsgData_sSceneObjectEnterMonster& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadNPC(const MsgData_sSceneObjectEnterNPC& es) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}
