// The server's enter and leave messages become scene objects.
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "kit/actors.h"
#include "messages/scene.h"
#include "world/actor_msg_mgr.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"

namespace {

constexpr int kWolf = 2001;

struct Spawner : Actors {
    void SetUp() override {
        Actors::SetUp();
        Row("GetMonsterCfg", kWolf, "modelId = 2, scale = 1, name = 'wolf', level = 3");
        CoreEntry::gSceneObjMgr();
        Step();
        Fire(GE_BEGIN_LOADSCENE);
    }
    static void EnterWolf(std::int64_t id, std::int64_t map = 0, float x = 5) {
        MsgData_sSceneObjectEnterMonster wolf;
        wolf.Guid = id;
        wolf.Mapid = map;
        wolf.ObjType = 2;
        wolf.PosX = int(x * 1000);
        wolf.ConfigID = kWolf;
        wolf.CurHp = wolf.MaxHp = 50;
        NetWriteBuffer out;
        wolf.pack(out);
        const auto in = std::make_shared<NetReadBuffer>();
        in->SetBuff({out.Data(), out.Data() + out.Length()});
        in->maxpos = out.Length();
        Fire(GE_OBJ_ENTER_SCENE, [&](EventParameter& p) { p.objParameter = engine::Value(in); });
    }
    static void Leave(std::int64_t id) {
        auto leave = std::make_shared<MsgData_sSceneObjectLeaveNotify>();
        leave->ObjectID = std::uint64_t(id);
        leave->ObjectType = 2;
        Fire(GE_OBJ_LEAVE_SCENE, leave);
    }
    static void Kill(std::int64_t id) {
        auto death = std::make_shared<MsgData_sObjDeadInfo>();
        death->ID = id;
        Fire(GE_SC_OBJ_DEAD, death);
    }
    static CActorObject* Wolf(std::int64_t id) { return CoreEntry::gActorMgr()->GetMonsterActorByServerID(id); }
};

TEST_F(Spawner, ObjectsAppearOnceAndOnlyWhenTheirMapIsThere) {
    EnterWolf(1);
    EnterWolf(1);
    EnterWolf(2, 77);  // of another map
    Step();
    EXPECT_FALSE(Wolf(1));
    Fire(GE_AFTER_LOADSCENE);
    Step();
    ASSERT_TRUE(Wolf(1));
    EnterWolf(1);
    Step();
    EXPECT_EQ(CoreEntry::gActorMgr()->GetAllMonsterActors().size(), 1u);
    EXPECT_NEAR(Wolf(1)->GetPosition().x, 5, 1e-3);
    EXPECT_EQ(Wolf(1)->curHp(), 50);
    EXPECT_EQ(Wolf(1)->curActorState(), AS_STAND);
}

TEST_F(Spawner, ADeathMayComeBeforeItsActor) {
    EnterWolf(1);
    Kill(1);
    Kill(2);
    Leave(2);  // it comes again later, alive
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(2);
    Step();
    Step();
    ASSERT_TRUE(Wolf(1) && Wolf(2));
    EXPECT_TRUE(Wolf(1)->IsDeath());
    EXPECT_FALSE(Wolf(2)->IsDeath());
}

TEST_F(Spawner, TheDyingLeaveWhenTheirDeathHasBeenSeen) {
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    EnterWolf(2);
    Step();
    int removed = 0;
    CoreEntry::gEventMgr()->AddListener(GE_ACTOR_REMOVE, [&](GameEvent, EventArg) { ++removed; });
    Leave(2);
    EXPECT_FALSE(Wolf(2));
    EXPECT_EQ(removed, 1);
    Kill(1);
    Leave(1);
    Step();
    EXPECT_TRUE(Wolf(1));
    for (int i = 0; i < 100; ++i) Step(0.1);
    EXPECT_FALSE(Wolf(1));
}

TEST_F(Spawner, ClearingTakesEverybodyButTheMainPlayer) {
    CPlayerObject* player = NewMainPlayer();
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    Step();
    EnterWolf(2);
    Fire(GE_OBJ_CLEAR);
    Step();
    EXPECT_FALSE(Wolf(1) || Wolf(2));
    EXPECT_EQ(CoreEntry::gActorMgr()->GetPlayerActorByServerID(player->serverID), player);
    EXPECT_TRUE(player->object()->Active());
}

}  // namespace
