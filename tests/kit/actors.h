#pragma once
#include "actor/kinds/monster_object.h"
#include "actor/kinds/player_object.h"
#include "kit/client.h"

// Any actor, for tests of what all kinds do alike. The registry lists it with the monsters.
class Fighter : public CMonsterObject {
public:
    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
};

// Actors on flat ground. The scripts answer every getter of configuration from rows that the test gives:
//
//     Row("GetSkillTable", 7, "showtype = 2, min_dis = 3");
//     Fighter* wolf = NewActor(AT_MONSTER, {4, 0, 0});
class Actors : public Client {
protected:
    void SetUp() override;

    // By the last part of the getter's name; the fields are those of a Lua table. A later row replaces it.
    static void Row(const std::string& getter, int id, const std::string& fields);

    // The model has the clips "stand", "run", "hit001", "die001" and "idle", each one second long, until a test
    // ships others or more. Along the curves of "dash" it goes 4 ahead in half a second.
    void ShipClip(const std::string& name, float seconds, bool loop = false);

    // On a model from the pool, initialised and known to the registry, with full health. The configuration id
    // is 1.
    template <class T = Fighter>
    T* NewActor(ActorType type = AT_MONSTER, engine::Vec3 at = {0, 0, 0}) {
        auto* actor = NewModel(type, at)->GetOrAdd<T>();
        SetUpActor(*actor, type);
        return actor;
    }
    CPlayerObject* NewMainPlayer(engine::Vec3 at = {0, 0, 0});

    static constexpr const char* kModel = "Model/hero/hero";  // its template; clips lie beside it

private:
    engine::SceneObject* NewModel(ActorType type, engine::Vec3 at);
    void SetUpActor(CActorObject& actor, ActorType type);
    std::int64_t lastServerID_ = 1000;
};
