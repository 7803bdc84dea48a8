#pragma once
#include "actor/actor_ref.h"
#include "engine/objects/object.h"
#include "engine/objects/routine.h"

class BaseAttr;
class CActorObject;
class VRN_COtherPlayer;
struct MsgData_sSceneObjectEnterBiaoChe;
struct MsgData_sSceneObjectEnterCollection;
struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterMonster;
struct MsgData_sSceneObjectEnterNPC;
struct MsgData_sSceneObjectEnterPatrolObj;
struct MsgData_sSceneObjectEnterPet;
struct MsgData_sSceneObjectEnterStaticObj;
struct MsgData_sSceneObjectEnterTrap;

// Creates actors and their models from the server's records: `CoreEntry::gSceneLoader()`.
class ActorLoader : public engine::Component {
public:
    // ---- actor_loader.cpp. `LoadPlayer` never returns null. The others do when a row or the model is missing;
    // those that take a server's record try a default model first.
    engine::SceneObject* CreateSceneObject(int modelID, bool isPvp = false);
    engine::SceneObject* CreateSceneObject(int modelID, engine::Vec3 position, engine::Vec3 eulerAngles,
                                           engine::Vec3 scale = {1, 1, 1}, bool isPvp = false);
    engine::SceneObject* LoadPlayer();
    engine::SceneObject* LoadPlayer(int modelID);
    engine::SceneObject* LoadOtherPlayer(int modelID, bool isPvp);
    engine::SceneObject* LoadOtherPlayer(const std::shared_ptr<MsgData_sSceneObjectEnterHuman>& es);
    engine::SceneObject* LoadRobotPlayer(int modelID);
    engine::SceneObject* LoadPet(const MsgData_sSceneObjectEnterPet& es);
    engine::SceneObject* LoadBiaoChe(const MsgData_sSceneObjectEnterBiaoChe& es);
    engine::SceneObject* LoadPatrol(const MsgData_sSceneObjectEnterPatrolObj& es);
    engine::SceneObject* LoadMonster(const MsgData_sSceneObjectEnterMonster& es);
    engine::SceneObject* LoadNPC(const MsgData_sSceneObjectEnterNPC& es);

    // ---- entity_loader.cpp: objects in a map that aren't actors
    engine::SceneObject* LoadCollection(const MsgData_sSceneObjectEnterCollection& es);
    engine::SceneObject* LoadStaticObj(const MsgData_sSceneObjectEnterStaticObj& es);  // creates a portal
    engine::SceneObject* LoadTrap(const MsgData_sSceneObjectEnterTrap& es);
    engine::SceneObject* LoadCamp(std::int64_t serverID, engine::Vec3 position, engine::Vec3 scale);

    // ---- appearance.cpp. The model ids are 0 when there is no model.
    static int GetClothesModelID(int fashion, int equip, int job, int equipStarMin);
    static int GetWingModelID(int fashion, int equip, int job);
    static int GetWeaponModelID(int fashion, int magicweapon, int equip, int job);
    static int ClothesOf(const BaseAttr& look);  // wedding clothes come first: they cover all others
    // Returns a new instance of the model, or its template. Null when it is missing.
    static engine::SceneObject* LoadModelObject(int modelID, bool isTemplate, bool ui, bool isPvp);
    engine::SceneObject* LoadMagicKey(CActorObject* owner, int modelID, engine::Vec3 position,
                                      engine::Vec3 eulerAngles, engine::Vec3 scale, bool isPkShow);
    void RecycleMagicKey(int modelID, engine::SceneObject* object, bool isPkShow);
    engine::SceneObject* LoadMinglun(CActorObject* actor, int modelID, engine::Vec3 position,
                                     engine::Vec3 eulerAngles, engine::Vec3 scale, bool isPkShow);
    engine::Routine ChangePlayerShow(ActorRef player);
    engine::Routine ChangeOtherPlayerShow(ActorRef player, std::shared_ptr<MsgData_sSceneObjectEnterHuman> es);

    static void Describe(engine::Class<ActorLoader>& c);

private:
    engine::SceneObject* ModelOrDefault(int modelID, int kind, int param, bool isPvp = false);
    template <class Record>
    VRN_COtherPlayer* NewCart(const Record& es, int modelID, int defaultKind);
    static void ScaleTo(engine::SceneObject& model, float scale);  // scales the particles, too
};
