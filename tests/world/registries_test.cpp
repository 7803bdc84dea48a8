/*
 * Checks the registries of actors and of other entities, such as collections and portals. The
 * fixture puts bare components on new engine objects, gives them three ids and registers them
 * directly, without a server message. The tests then look them up by these ids and remove them,
 * and show which kind is found when ids collide. One more test covers the limit on hit effects,
 * which the actor registry counts.
 */
#include "actor/actor_object_mgr.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/player_object.h"
#include "actor/kinds/robot_player.h"
#include "core/game_event.h"
#include "kit/net_world.h"
#include "world/entity_mgr.h"

namespace {

struct Registries : NetWorld {
    ActorObjectMgr& actors() { return *CoreEntry::gActorMgr(); }
    EntityMgr& entities() { return *CoreEntry::gEntityMgr(); }

    template <class T>
    T* Make(std::int64_t serverID, int entityID = 0, int configID = 0) {
        T* made = engine::NewObject("entity")->Add<T>();
        made->serverID = serverID;
        made->m_nEntity = entityID;
        made->m_ConfigID = configID;
        return made;
    }
    template <class T>
    T* Enter(std::int64_t serverID, int entityID = 0, int configID = 0) {
        T* actor = Make<T>(serverID, entityID, configID);
        actors().AddActorObj(actor);
        // The second call must change nothing: the lists expected below contain each actor once.
        actors().AddActorObj(actor);
        return actor;
    }
};

TEST_F(Registries, ActorsAreListedByKind) {
    auto* pet = Enter<CPetObject>(7, 1, 50);
    auto* npc = Enter<CNpcObject>(6, 2, 60);
    auto* monster = Enter<CMonsterObject>(7, 3, 50);
    auto* other = Enter<VRN_COtherPlayer>(4, 4, 50);
    auto* robot = Enter<VRN_CRobotPlayer>(0, 5, 70);
    actors().AddActorObj(nullptr);
    // Grouped by kind, not by the order of entry: the pet came first but is fourth here. The null
    // added above leaves no entry.
    const ActorObjectMgr::ActorList all{other, monster, npc, pet, robot};
    EXPECT_EQ(actors().GetAllActors(), all);
    EXPECT_EQ(actors().GetBoss(), nullptr);
    monster->m_ActorType = AT_BOSS;
    EXPECT_EQ(actors().GetBoss(), monster);

    // The monster and the pet share id 7, and the monster is found first. Id 0 finds nothing
    // although the robot has it.
    EXPECT_EQ(actors().GetActorByServerID(7), monster);
    EXPECT_EQ(actors().GetByServerID(actors().GetAllPetActors(), 7), pet);
    EXPECT_EQ(actors().GetActorByServerID(0), nullptr);
    EXPECT_EQ(actors().GetActorByEntityID(5), nullptr);
    EXPECT_EQ(actors().GetByEntityID(actors().GetAllRobotActors(), 5), robot);
    EXPECT_EQ(actors().GetActorByConfigID(50), monster);
    EXPECT_EQ(actors().GetActorByConfigID(70), nullptr);
    EXPECT_EQ(actors().GetActorByConfigID(0), nullptr);

    engine::DestroyNow(monster->object());
    EXPECT_EQ(actors().GetActorByServerID(7), pet);
    // This call doesn't remove robots. Once the pet is gone too, nobody has id 7 and the removal
    // by id fails.
    EXPECT_FALSE(actors().RemoveActor(robot));
    EXPECT_TRUE(actors().RemoveActor(pet));
    EXPECT_FALSE(actors().RemoveActorByServerID(7));

    auto* player = Enter<CPlayerObject>(1);
    actors().MainPlayer = player;
    Step();
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_TRUE(actors().GetAllActors().empty());
    // The lists are empty by now, but the main player is still found, with its default config id
    // 0.
    EXPECT_EQ(actors().GetActorByConfigID(0), player);
}

TEST_F(Registries, HitEffectsAreLimitedInRealTime) {
    Settings("BEHIT_COUNT_LIMIT = 3");
    EXPECT_FALSE(actors().BehitEffectLimit());
    Step();
    // Game time stands still from here, so the effects can end only by real time: 1.4 s is less
    // than their 1.5 s, 1.4 + 0.2 is more.
    engine::Clock::SetScale(0);
    for (int i = 0; i < 3; ++i) {
        EXPECT_FALSE(actors().BehitEffectLimit());
        actors().AddBehitEffectTime(1.5f);
    }
    EXPECT_TRUE(actors().BehitEffectLimit());
    Step(1.4);
    EXPECT_TRUE(actors().BehitEffectLimit());
    Step(0.2);
    EXPECT_FALSE(actors().BehitEffectLimit());
}

TEST_F(Registries, EntitiesAreFoundAndRemovedByKind) {
    CEntity* collection = Make<CEntity>(5, 0, 8);
    EXPECT_TRUE(entities().AddCollection(collection));
    EXPECT_FALSE(entities().AddCollection(collection));
    CEntity* portal = Make<CEntity>(5, 0, 9);
    entities().AddPortal(portal);
    EXPECT_EQ(entities().GetAllEntities(), (EntityMgr::EntityList{collection, portal}));
    EXPECT_EQ(entities().GetPortalByConfigID(9), portal);
    EXPECT_EQ(entities().GetPortalByConfigID(8), nullptr);

    struct Listener : engine::Component {
        std::vector<std::int64_t> removed;
        void On(EventArg event) { removed.push_back(event->longParameter); }
    };
    auto* listener = engine::NewObject("listener")->Add<Listener>();
    CoreEntry::gEventMgr()->AddListener(GE_SC_REMOVE_COLLECTION, EventMgr::Of(listener, &Listener::On));
    // Only the successful removal sends an event, so the listener holds 5 once after three calls.
    // The portal with the same server id stays.
    EXPECT_FALSE(entities().RemoveCollectionByServerID(4));
    EXPECT_TRUE(entities().RemoveCollectionByServerID(5));
    EXPECT_FALSE(entities().RemoveCollectionByServerID(5));
    EXPECT_EQ(listener->removed, std::vector<std::int64_t>{5});
    EXPECT_EQ(entities().GetPortalByServerID(5), portal);
}

}  // namespace
