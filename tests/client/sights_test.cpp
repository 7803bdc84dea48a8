// What the player sees on the way, at high graphics quality.
#include "activities/quests/task_mgr.h"
#include "actor/numbers.h"
#include "client/play.h"
#include "hud/bars/npc_head_mgr.h"
#include "kit/enter_scene.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/tip_auto_close.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/setting_mgr.h"

namespace {

class Sights : public Play {
protected:
    void SetUp() override {
        Play::SetUp();
        Replace("Lua/Config/tables.lua", "\"t_wing\",", "\"t_wing\", \"t_shadow\",");
        engine::WriteFileAtomically(folder / "resources/Lua/Config/t_shadow.lua",
                                    std::string("return {[0] = {id = 0, size = 9}}"));
        engine::Assets::SetFolder(folder / "resources");  // or the new file isn't found
        Rest();
    }
};

// The projected shadow is drawn by a camera above the player, whose view must hold the mount, too.
TEST_F(Sights, TheShadowFitsTheRiderAndThePlayerOnFoot) {
    const auto ride = [&](bool rides) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = Me().id, change.Type = 6, change.Value = rides;
        Tell(change);
        ASSERT_TRUE(Until([&] { return Player()->IsRiding() == rides; }, 3));
        Wait(2);
    };
    const auto size = [] {
        const engine::SceneObject* shadow = Player()->Get<EntityShadow>()->Projector();
        return shadow ? shadow->GetBelow<engine::Camera>()->orthographicSize : 0;
    };
    for (const bool rides : {true, false, true, false}) {
        SettingMgr::Instance()->SetPicSetting(2);
        ride(rides);
        EXPECT_EQ(size(), 0);
        SettingMgr::Instance()->SetPicSetting(3);
        EXPECT_FLOAT_EQ(size(), rides ? 9 : 4.8f);
        ride(!rides);
        EXPECT_FLOAT_EQ(size(), rides ? 4.8f : 9);
    }
    Player()->MoveToPos({16, 0, 44}, true);
    Wait(3);
    const engine::Vec3 way =
        Player()->Get<EntityShadow>()->Projector()->node()->position() - Player()->GetPosition();
    EXPECT_LT(engine::Length({way.x, 0, way.z}), 1.5f);
}

TEST_F(Sights, ADeadMonsterHasNoShadowAtAnyQuality) {
    const i64 id = world.With([at = Body().at](sample::GameWorld& w) {
        return w.Add(GameObject::Monster, 2001, kQingyun, at + engine::Vec2(3, 0)).id;
    });
    const auto wolf = [&] { return CoreEntry::gActorMgr()->GetActorByServerID(id); };
    ASSERT_TRUE(Until([&] { return wolf() != nullptr; }, 5));
    for (const bool dead : {false, true}) {
        if (dead) {
            MsgData_sObjDeadInfo death;
            death.ID = id;
            Tell(death);
            Wait(0.5);
        }
        for (const int quality : {1, 3, 2}) {
            SettingMgr::Instance()->SetPicSetting(quality);
            ASSERT_TRUE(wolf());
            EXPECT_EQ(wolf()->Get<EntityShadow>()->IsShown(), !dead && quality > 1);
        }
    }
}

TEST_F(Sights, TheRingTellsWhomThePlayerMayAttack) {
    MsgData_sSceneObjectEnterHuman other;
    other.Guid = 77, other.ObjType = u8(GameObject::Player), other.Mapid = MapMgr::Instance()->GetCurMapUID();
    other.PosX = i32(Body().at.x * 1000), other.PosY = i32(Body().at.y * 1000);
    other.Prof = 1, other.CurHp = other.MaxHp = 100;
    kit::EnterScene(other);
    const i64 wolf = world.With([at = Body().at](sample::GameWorld& w) {
        return w.Add(GameObject::Monster, 2001, kQingyun, at + engine::Vec2(3, 0)).id;
    });
    const auto ringOf = [](const CActorObject& actor) -> std::string {
        for (const auto& child : actor.node()->Children())
            if (child->Owner()->Active() && child->Name().starts_with("fx_select")) return child->Name();
        return "";
    };
    const auto find = [](i64 id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); };
    ASSERT_TRUE(Until([&] { return find(77) && find(wolf); }, 5));
    const CActorObject* elder = CoreEntry::gActorMgr()->GetAllNPCActors().front().Get();
    for (const int round : {1, 2}) {
        SCOPED_TRACE(round);
        for (const auto& [id, ring] : {std::pair(wolf, "fx_select(Clone)"),
                                       {77, "fx_select_lv(Clone)"},
                                       {elder->serverID, "fx_select_lv(Clone)"}}) {
            Player()->SelectTarget(find(id));
            EXPECT_EQ(ringOf(*find(id)), ring) << id;
        }
        Player()->SelectTarget(find(77));
        for (const bool fights : {true, false}) {  // the selected player becomes an enemy
            PlayerData::Instance()->CurPKMode = fights ? PKModeType::PK_MODE_ALL : PKModeType::PK_MODE_PEACE;
            Wait(1);
            EXPECT_EQ(ringOf(*find(77)), fights ? "fx_select(Clone)" : "fx_select_lv(Clone)");
        }
        Player()->SelectTarget(nullptr);
        EXPECT_EQ(ringOf(*find(77)), "");
    }
}

TEST_F(Sights, InDungeonsTheDeadPlayerSeesACountdown) {
    const auto note = [] {
        auto* dialog = dynamic_cast<TipAutoClose*>(MainPanelMgr::Instance()->GetDialog("TipAutoClose"));
        return dialog && dialog->IsShown() ? dialog->Note->text : "";
    };
    for (const bool revives : {true, false}) {
        ConfigDataMgr::Instance()->Map().GetMapConfig(kQingyun).Set("type", revives ? 12 : 49);
        Kill();
        EXPECT_TRUE(Until([&] { return note() == "You revive in 10 s"; }, 5)) << note();
        Wait(3.5);
        EXPECT_EQ(note(), "You revive in 6 s");
        EXPECT_TRUE(Player()->IsDeath());
        Wait(7);
        EXPECT_EQ(note(), "");
        EXPECT_EQ(Player()->IsDeath(), !revives);
    }
    const auto requests = world.server.Requests();
    const auto revival = std::ranges::find(requests, MsgData_cRevive::kId, &sample::GameRequest::cmd);
    ASSERT_NE(revival, requests.end());
    MsgData_cRevive free;
    free.ReviveType = 2, free.MoneyType = 1;
    EXPECT_EQ(revival->body, sample::Pack(free));
}

// Not every server offers the next quest at once, which would also update the mark.
TEST_F(Sights, AnNpcHasAQuestionMarkUntilTheQuestIsHandedIn) {
    constexpr int kQuest = 1;
    const auto isMarked = [] {
        bool marked = false;
        engine::EachComponent([&](engine::Component& component) {
            if (const auto* icon = dynamic_cast<VRN_NPCHeadIcon*>(&component)) marked |= icon->wenhao->Active();
        });
        return marked;
    };
    const auto travel = [&](int map) {
        Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 30)) << Lines();
        Wait(1);
    };
    const auto tell = [&](auto record) {
        record.id = kQuest;
        Tell(record);
        Wait(0.3);
    };
    ASSERT_TRUE(Until([] { return bool(TaskMgr::Instance()->GetCurTaskMsg(kQuest)); }, 5));
    TaskMgr::Instance()->Send_CS_AcceptQuest(kQuest);
    Wait(0.3);
    EXPECT_FALSE(isMarked());
    travel(kRidge);
    world.With([id = Me().id](sample::GameWorld& w) {
        GameObject herb;
        herb.kind = 4001;
        for (int i = 0; i < 2; ++i)
            w.EachPart([&](sample::GamePart& part) { part.OnGather(w.players.at(id), herb); });
    });
    travel(kQingyun);
    EXPECT_TRUE(isMarked());
    tell(MsgData_sFinishQuestResult());
    EXPECT_FALSE(isMarked());

    MsgData_sQueryUpdate ready;
    ready.state = 2;
    tell(ready);
    EXPECT_TRUE(isMarked());
    tell(MsgData_sGiveupQuestResult());
    EXPECT_FALSE(isMarked());
}

// The camera of the interface draws only the layer of shown panels.
TEST_F(Sights, EffectsOnTheMainPanelAreDrawn) {
    const auto isDrawn = [&panel = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()](const char* effect) {
        const engine::Node* shown = panel.Child(effect);
        return shown && shown->Owner()->Active() && shown->Owner()->layer == engine::LayerOf("UI");
    };
    for (const int round : {1, 2}) {
        SCOPED_TRACE(round);
        Change(true);
        EXPECT_TRUE(Until([&] { return isDrawn("uf_huanlingheti(Clone)"); }, 3));
        Player()->OnTaskFinish(EventParameter::Get(6).get());
        EXPECT_TRUE(isDrawn("uf_wanchengrenwu(Clone)"));
        Change(false);
        Wait(5);
    }
}

}  // namespace
