#pragma once
#include "actor/kinds/monster_object.h"
#include "actor/kinds/player_object.h"
#include "kit/client.h"

// An actor for tests of behaviour that all kinds of actors share. The registry lists it as a monster.
class Fighter : public CMonsterObject {
public:
    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
};

// Actors on flat ground. When code asks the scripts for a configuration row, it gets the row that the test has
// defined:
//
//     Row("GetSkillTable", 7, "showtype = 2, min_dis = 3");
//     Fighter* wolf = NewActor(AT_MONSTER, {4, 0, 0});
class Actors : public Client {
protected:
    void SetUp() override;

    // Defines a row. `getter` is the last part of the getter's name, `fields` is the inside of a Lua table. A
    // later call replaces the row.
    static void Row(const std::string& getter, int id, const std::string& fields);

    // Adds or replaces a clip of the model. The model starts with the clips "stand", "run", "hit001", "die001" and
    // "idle", each one second long. Its motion curves "dash" move an actor 4 units ahead in half a second.
    void ShipClip(const std::string& name, float seconds, bool loop = false);

    // Creates an actor on a pooled model, initialised and registered, with full health and the configuration id 1.
    template <class T = Fighter>
    T* NewActor(ActorType type = AT_MONSTER, engine::Vec3 at = {0, 0, 0}) {
        auto* actor = NewModel(type, at)->GetOrAdd<T>();
        SetUpActor(*actor, type);
        return actor;
    }
    CPlayerObject* NewMainPlayer(engine::Vec3 at = {0, 0, 0});
    // Recycles the actor, and returns the next one on the same model.
    template <class T>
    T* NextOn(T& actor, engine::Vec3 at = {0, 0, 0}) {
        const auto type = ActorType(actor.m_resID);
        const engine::SceneObject* model = actor.object();
        actor.RecycleObj();
        T* next = NewActor<T>(type, at);
        EXPECT_EQ(next->object(), model);
        return next;
    }

    static constexpr const char* kModel = "Model/hero/hero";  // a template; its clips are in the same folder

private:
    engine::SceneObject* NewModel(ActorType type, engine::Vec3 at);
    void SetUpActor(CActorObject& actor, ActorType type);
    std::int64_t lastServerID_ = 1000;
};
