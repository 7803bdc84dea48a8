#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "messages/scene.h"
#include "world/actor_loader.h"

namespace {

// The scripts hand records over by themselves.
template <class Record, auto M>
engine::SceneObject* Load(ActorLoader& loader, const std::shared_ptr<Record>& es) {
    if (!es) throw engine::NullReference("the record is missing");
    return (loader.*M)(*es);
}

}  // namespace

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
    MEMBERS(c, Method, LoadRobotPlayer);
#define LOAD(name, Record) c.Method(#name, &Load<Record, &L::name>)
    LOAD(LoadPet, MsgData_sSceneObjectEnterPet);
    LOAD(LoadBiaoChe, MsgData_sSceneObjectEnterBiaoChe);
    LOAD(LoadPatrol, MsgData_sSceneObjectEnterPatrolObj);
    LOAD(LoadMonster, MsgData_sSceneObjectEnterMonster);
    LOAD(LoadNPC, MsgData_sSceneObjectEnterNPC);
    LOAD(LoadCollection, MsgData_sSceneObjectEnterCollection);
    LOAD(LoadStaticObj, MsgData_sSceneObjectEnterStaticObj);
    LOAD(LoadTrap, MsgData_sSceneObjectEnterTrap);
#undef LOAD
    MEMBERS(c, Method, LoadCamp, GetClothesModelID, GetWingModelID, GetWeaponModelID, LoadModelObject,
            LoadMagicKey, RecycleMagicKey, LoadMinglun, ChangePlayerShow, ChangeOtherPlayerShow);
}
