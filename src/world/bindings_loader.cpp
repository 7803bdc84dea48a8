#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "messages/scene.h"
#include "world/actor_loader.h"

void ActorLoader::Describe(engine::Class<ActorLoader>& c) {
    using engine::SceneObject;
    using engine::Vec3;
    using L = ActorLoader;
    c.Name("ActorLoader").Base<engine::Component>();
    c.Method("CreateSceneObject", static_cast<SceneObject* (L::*)(int, bool)>(&L::CreateSceneObject));
    c.Method("CreateSceneObject",
             static_cast<SceneObject* (L::*)(int, Vec3, Vec3, Vec3, bool)>(&L::CreateSceneObject),
             {Vec3(1), false});
    c.Method("LoadPlayer", static_cast<SceneObject* (L::*)()>(&L::LoadPlayer));
    c.Method("LoadPlayer", static_cast<SceneObject* (L::*)(int)>(&L::LoadPlayer));
    c.Method("LoadOtherPlayer", static_cast<SceneObject* (L::*)(int, bool)>(&L::LoadOtherPlayer));
    c.Method("LoadOtherPlayer",
             static_cast<SceneObject* (L::*)(const std::shared_ptr<MsgData_sSceneObjectEnterHuman>&)>(
                 &L::LoadOtherPlayer));
    MEMBERS(c, Method, LoadRobotPlayer, LoadPet, LoadBiaoChe, LoadPatrol, LoadMonster, LoadNPC, LoadCollection,
            LoadStaticObj, LoadTrap);
    MEMBERS(c, Static, GetClothesModelID, GetWingModelID, GetWeaponModelID, LoadModelObject);
    MEMBERS(c, Method, LoadCamp, LoadMagicKey, RecycleMagicKey, LoadMinglun, ChangePlayerShow,
            ChangeOtherPlayerShow);
}
