#include "actor/actor_object_mgr.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "combat/buff.h"
#include "combat/buff_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/show/clip_player.h"
#include "features/growth/ride_data.h"
#include "features/growth/tranform_mgr.h"
#include "kit/actors.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "script/lua_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"

namespace {

constexpr int kBody = 100, kAngel = 101, kWedding = 102;  // models
constexpr std::int64_t kOwn = 77, kOther = 5;

struct Morphs : Actors {
    TranformMgr* morphs = nullptr;
    int begun = 0;  // the row of the last morph
    std::vector<std::pair<GameEvent, std::int64_t>> told;

    void SetUp() override {
        Actors::SetUp();
        LuaMgr::DoString(R"(
            ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1
            Common.GetDefaultModelId = function() return 0 end)");
        for (int model : {kBody, kAngel, kWedding})
            Row("GetModel", model, engine::Format("type = 2, skl = '{0}'", kModel));
        Row("GetPlayerInfoCfg", 1, "dress = 10");
        Row("GetEquipCfg", 10, engine::Format("vmesh1 = {0}", kBody));
        Row("GetChangeCfg", 9, engine::Format("model_id = {0}, scale = 2, scale_hb = 3", kAngel));
        Row("GetChangeCfg", 7, engine::Format("model_id = {0}", kAngel));
        Row("GetChangeCfg", 8, "model_id = 0, scale = 2");  // a morph without a model
        Row("GetBuffTable", 50, "id = 50");
        RoleData::Instance()->serverID = PlayerData::Instance()->RoleID = kOwn;
        PlayerData::Instance()->BaseAttr.SetProf(1);
        CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds
        morphs = &*CoreEntry::gMorphMgr();
        CoreEntry::gSceneObjMgr();
        Step();
        Fire(GE_BEGIN_LOADSCENE);
        Fire(GE_AFTER_LOADSCENE);
        for (GameEvent ge : {GE_SC_CHANGE_BEGIN, GE_SC_CHANGE_END})
            CoreEntry::gEventMgr()->AddListener(ge, [this](GameEvent heard, EventArg p) {
                told.emplace_back(heard, p->longParameter);
                EXPECT_EQ(p->intParameter, heard == GE_SC_CHANGE_BEGIN ? begun : 0);
            });
    }
    void Begin(std::int64_t id, int change = 9) {
        begun = change;
        auto begin = std::make_shared<MsgData_sChangeBegin>();
        begin->ID = id;
        begin->ChangeID = u32(change);
        begin->ChangeTime = 5000;
        morphs->OnChangeBegin(begin);
    }
    void End(std::int64_t id) {
        auto end = std::make_shared<MsgData_sChangeEnd>();
        end->ID = id;
        morphs->OnChangeEnd(end);
    }
    static void Enter(std::int64_t id, int change = 0) {
        MsgData_sSceneObjectEnterHuman human;
        human.Guid = id;
        human.ObjType = 4;
        human.Prof = 1;
        human.ChangeID = change;
        human.Ride = 3;
        NetWriteBuffer out;
        human.pack(out);
        const auto in = std::make_shared<NetReadBuffer>();
        in->SetBuff({out.Data(), out.Data() + out.Length()});
        in->maxpos = out.Length();
        Fire(GE_OBJ_ENTER_SCENE, [&](EventParameter& p) { p.objParameter = engine::Value(in); });
    }
    CPlayerObject* Own() {
        if (!CoreEntry::gActorMgr()->MainPlayer) CoreEntry::gSceneLoader()->LoadPlayer(kBody);
        return CoreEntry::gActorMgr()->MainPlayer.Get();
    }
    static CActorObject* Other() { return CoreEntry::gActorMgr()->GetPlayerActorByServerID(kOther); }
    static std::shared_ptr<MsgData_sSceneObjectEnterHuman> Record() {
        return std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(
            CoreEntry::gSceneObjMgr()->GetEntityData(kOther));
    }
    using Told = std::vector<std::pair<GameEvent, std::int64_t>>;
};

TEST_F(Morphs, ReplaceTheActorButKeepItsPlaceBuffsCooldownsAndSummons) {
    CPlayerObject* old = Own();
    old->node()->SetPosition({3, 0, 4});
    old->node()->SetEulerAngles({0, 90, 0});
    for (int id : {1, 2}) {
        auto buff = std::make_shared<BuffData>();
        buff->buffType = 50;
        buff->BufferInstanceID = id;
        buff->Life = 1000 * id;
        CoreEntry::gBuffMgr()->AddBuff(buff, old);
    }
    old->GetBuff(1)->bFinished = true;
    old->SetCoolDownTime(7);
    old->m_bAutoMove = true;
    const auto cooldowns = old->m_castSkillCDMap;
    const int spirit = NewActor()->m_nEntity;
    old->m_skillSummonList.push_back({.entityid = spirit, .lifeTime = 60, .deadthToKill = true});

    Begin(kOwn);
    CPlayerObject* angel = Own();
    ASSERT_NE(angel, old);
    EXPECT_EQ(angel->m_resID, kAngel);
    EXPECT_NEAR(angel->GetPosition().x, 3, 1e-3);
    EXPECT_NEAR(angel->node()->eulerAngles().y, 90, 1e-2);
    EXPECT_EQ(angel->node()->localScale(), engine::Vec3(2));
    EXPECT_EQ(angel->curActorState(), AS_FIT);
    EXPECT_FALSE(angel->GetBuff(1));
    ASSERT_TRUE(angel->GetBuff(2));
    EXPECT_EQ(angel->GetBuff(2)->mLife, 2000);
    EXPECT_EQ(angel->m_castSkillCDMap, cooldowns);
    EXPECT_TRUE(CoreEntry::gActorMgr()->GetActorByEntityID(spirit));
    EXPECT_EQ(CoreEntry::gActorMgr()->GetAllPlayerActors().size(), 1u);
    EXPECT_EQ(morphs->MorphTime(), 5000);
    EXPECT_EQ(morphs->GetMorphWeaponScale(kOwn), 3);

    Begin(kOwn);  // repeated
    EXPECT_EQ(Own(), angel);
    End(kOwn);
    EXPECT_EQ(Own()->m_resID, kBody);
    EXPECT_EQ(Own()->node()->localScale(), engine::Vec3(1));
    EXPECT_TRUE(Own()->m_bAutoMove);
    EXPECT_EQ(morphs->GetMorphWeaponScale(kOwn), 1);
    End(kOwn);
    EXPECT_EQ(told, (Told{{GE_SC_CHANGE_BEGIN, kOwn}, {GE_SC_CHANGE_END, kOwn}}));
}

TEST_F(Morphs, RemoveTheMarkersOfTheOldActor) {
    for (const char* mark : {"scence/uf_zhilingjiantou", "ui/uf_wanchengrenwu", "skill/remain/fx_zhuangzhuangbei"})
        ShipFile(engine::Format("Effect/{0}.sceneobject", mark), R"({"components": [{"class": "ClipPlayer"}]})");
    Own()->ShowMoveArrow({9, 0, 9});
    auto finished = EventParameter::Get(6);
    Own()->OnTaskFinish(finished.get());
    Own()->ShowEquipChange();
    const auto marks = [] {
        int shown = 0;
        engine::EachComponent([&](engine::Component& part) {
            const std::string& name = part.object()->name;
            shown += name.starts_with("uf_") || name.starts_with("fx_");
        });
        return shown;
    };
    EXPECT_EQ(marks(), 3);
    Begin(kOwn);
    Step();
    EXPECT_EQ(marks(), 0);
}

TEST_F(Morphs, ShowEffectsForATime) {
    for (const char* effect : {"ui/uf_huanlingheti", "skill/Fit/fx_huanlinght", "ui/uf_huanlingheti_PM"})
        ShipFile(engine::Format("Effect/{0}.sceneobject", effect), R"({"components": [{"class": "ClipPlayer"}]})");
    const auto shown = [] {
        int effects = 0;
        engine::EachComponent([&](engine::Component& part) {
            effects += part.object()->Active() && dynamic_cast<engine::ClipPlayer*>(&part) &&
                       part.object()->name.find("huanling") != std::string::npos;
        });
        return effects;
    };
    Own();
    morphs->PreLoad();
    EXPECT_EQ(shown(), 0);
    Begin(kOwn);  // for 5 seconds
    for (const auto& [seconds, effects] : {std::pair(1.5, 3), {2.0, 1}, {2.0, 0}}) {
        Step(seconds, 0.1);
        EXPECT_EQ(shown(), effects) << seconds;
    }
    End(kOwn);
    for (const bool logsOut : {false, true}) {
        Begin(kOwn);
        Step(2.5, 0.1);
        EXPECT_EQ(shown(), 1);
        logsOut ? Fire(GE_CLEANUP_USER_DATA) : End(kOwn);
        EXPECT_EQ(shown(), 0) << "the morph has ended early";
    }
}

TEST_F(Morphs, EndWithThePlayersCurrentClothes) {
    Own();
    Begin(kOwn);
    PlayerData::Instance()->BaseAttr.WeddingId = kWedding;
    End(kOwn);
    EXPECT_EQ(Own()->m_resID, kWedding);
}

TEST_F(Morphs, EndOnTimeWhenALostConnectionHidTheirEnd) {
    Own();
    Begin(kOwn);  // for 5 seconds
    Step(3, 0.1);
    morphs->OnLoginResumed();
    Step(1.5, 0.1);
    EXPECT_TRUE(morphs->IsMorphing());
    Step(1, 0.1);
    EXPECT_FALSE(morphs->IsMorphing());
    EXPECT_EQ(Own()->m_resID, kBody);

    Begin(kOwn);
    morphs->OnLoginResumed();
    End(kOwn);
    Step(4, 0.1);
    Begin(kOwn);  // the next one takes its own time, and only the server ends it
    Step(9, 0.1);
    EXPECT_TRUE(morphs->IsMorphing());
}

TEST_F(Morphs, KeepDeadPlayersDead) {
    Own();
    Begin(kOwn);
    Own()->OnDead(0, nullptr);
    End(kOwn);
    EXPECT_TRUE(Own()->IsDeath());
}

TEST_F(Morphs, ContinueOnTheNextMap) {
    Begin(kOwn);
    EXPECT_TRUE(morphs->IsMorphing());
    EXPECT_EQ(morphs->MorphModelID(), kAngel);
    CPlayerObject* player = Own();
    Fire(GE_BEGIN_LOADSCENE);
    EXPECT_EQ(morphs->GetMorphWeaponScale(kOwn), 3);
    End(kOwn);  // between two maps no actor is created
    EXPECT_EQ(Own(), player);
    EXPECT_FALSE(morphs->IsMorphing());
    Begin(kOwn, 12345);  // unknown morph
    EXPECT_FALSE(morphs->IsMorphing());
    Begin(kOwn, 7);
    EXPECT_EQ(morphs->Scale(), 1);
    End(kOwn);

    Begin(kOwn);
    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(morphs->IsMorphing()) << "the next role has its own shape";

    Begin(kOwn);
    CoreEntry::gSceneLoader()->LoadPlayer(kAngel);  // the new map creates the player in the morph's shape
    End(kOwn);
    Fire(GE_AFTER_LOADSCENE);
    EXPECT_EQ(Own()->m_resID, kBody);
    player = Own();
    Fire(GE_AFTER_LOADSCENE);
    EXPECT_EQ(Own(), player);
}

TEST_F(Morphs, ChangeOtherPlayersToo) {
    Enter(kOther);
    Step();
    ASSERT_TRUE(Other());
    const CActorObject* old = Other();
    Other()->node()->SetPosition({3, 0, 4});
    Other()->SetMaxHp(80);
    Other()->SetCurHp(30);
    End(kOther);  // nothing to end
    EXPECT_EQ(Other(), old);
    Begin(kOther);
    ASSERT_TRUE(Other());
    EXPECT_EQ(Other()->m_resID, kAngel);
    EXPECT_NEAR(Other()->GetPosition().z, 4, 1e-3);
    EXPECT_EQ(Other()->node()->localScale(), engine::Vec3(2));
    EXPECT_TRUE(morphs->IsInMorph(kOther));
    EXPECT_EQ(Record()->Ride, 0);
    EXPECT_EQ(Other()->curHp(), 30);
    Other()->m_BaseAttr->SetSpeed(4);
    auto walk = std::make_shared<MsgData_sOtherMoveTo>();
    walk->RoleID = kOther;
    walk->DestX = 100'000;
    Fire(GE_OTHER_MOVE_TO, walk);
    Step();
    EXPECT_EQ(Other()->curActorState(), AS_RUN);
    Other()->OnDead(0, nullptr);
    End(kOther);
    EXPECT_TRUE(Other()->IsDeath());
    EXPECT_EQ(Other()->m_resID, kBody);
    EXPECT_EQ(Record()->Ride, 0);
    EXPECT_EQ(told, (Told{{GE_SC_CHANGE_BEGIN, kOther}, {GE_SC_CHANGE_END, kOther}}));

    // The other player's actor stays when the morph has no model.
    old = Other();
    Begin(kOther, 8);
    EXPECT_EQ(Other(), old);
}

// The client creates another player's actor from the message that announced the player. Values that have changed
// since then must not be lost.
TEST_F(Morphs, KeepTheCurrentValuesOfOtherPlayers) {
    const auto wear = [](int type, int value) {
        auto change = std::make_shared<MsgData_sPlayerShowChanged>();
        change->RoleID = kOther;
        change->Type = type;
        change->Value = value;
        Fire(GE_SC_PLAYER_SHOW_CHANGED, change);
    };
    Row("GetEquipCfg", 11, engine::Format("vmesh1 = {0}", kWedding));
    Fire(GE_BEGIN_LOADSCENE);
    Enter(kOther);
    wear(3, 11);
    wear(15, 7);
    Fire(GE_AFTER_LOADSCENE);
    Step();
    ASSERT_TRUE(Other());
    EXPECT_EQ(Other()->m_resID, kWedding);
    EXPECT_EQ(Other()->mFaction, 7);

    Begin(kOther);
    wear(3, 10);
    Other()->m_BaseAttr->SetLevel(30);
    Other()->m_BaseAttr->SetSpeed(9);
    Other()->m_BaseAttr->SetUnitBit(3, true);
    auto buff = std::make_shared<BuffData>();
    buff->buffType = 50, buff->BufferInstanceID = 1;
    CoreEntry::gBuffMgr()->AddBuff(buff, Other());
    End(kOther);
    EXPECT_EQ(Other()->m_resID, kBody);
    EXPECT_EQ(Other()->m_BaseAttr->Level(), 30);
    EXPECT_EQ(Other()->m_BaseAttr->Speed(), 9);
    EXPECT_TRUE(Other()->m_BaseAttr->GetUnitBit(3));
    EXPECT_TRUE(Other()->GetBuff(1));
}

TEST_F(Morphs, ApplyToActorsThatAreCreatedLater) {
    Fire(GE_BEGIN_LOADSCENE);
    Enter(kOther);
    Begin(kOther);
    EXPECT_EQ(Record()->ChangeID, 9);
    End(kOther);
    EXPECT_EQ(Record()->ChangeID, 0);
    Begin(kOther);
    Fire(GE_AFTER_LOADSCENE);
    Step();
    ASSERT_TRUE(Other());
    EXPECT_EQ(Other()->m_resID, kAngel);
    EXPECT_EQ(Other()->node()->localScale(), engine::Vec3(2));
    Fire(GE_BEGIN_LOADSCENE);
    EXPECT_FALSE(morphs->IsInMorph(kOther)) << "the player stays on the last map";
}

TEST_F(Morphs, EndWhenAPlayerReturnsWithoutOne) {
    auto human = std::make_shared<MsgData_sSceneObjectEnterHuman>();
    human->Guid = kOther;
    human->Prof = 1;
    human->ChangeID = 9;
    CoreEntry::gSceneLoader()->LoadOtherPlayer(human);
    EXPECT_EQ(morphs->GetMorphWeaponScale(kOther), 3);
    human->ChangeID = 0;
    CoreEntry::gSceneLoader()->LoadOtherPlayer(human);
    EXPECT_FALSE(morphs->IsInMorph(kOther));
    LuaMgr::DoString("CoreEntry.gMorphMgr:SetInMorph(4711)");
    EXPECT_TRUE(morphs->IsInMorph(4711));
    EXPECT_EQ(morphs->GetMorphWeaponScale(4711), 1);
}

}  // namespace
