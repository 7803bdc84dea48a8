// What the player sees on the way, at high graphics quality.
#include "activities/quests/task_mgr.h"
#include "actor/numbers.h"
#include "client/play.h"
#include "core/common_tools.h"
#include "engine/physics/physics.h"
#include "engine/physics/triangle_tree.h"
#include "engine/services/device.h"
#include "engine/show/renderer.h"
#include "hud/bars/name_plates.h"
#include "hud/bars/npc_head_mgr.h"
#include "kit/enter_scene.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "navigation/maps/scene_data_mgr.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/tip_auto_close.h"
#include "view/camera/obstacle_fader.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/setting_mgr.h"

namespace {

// Adds a t_shadow table to the client's content. Its size of 9 differs from the 4.8 that the
// shadow has on foot, so the shadow test can tell which of the two is in use.
class Sights : public Play {
protected:
    void SetUp() override {
        Play::SetUp();
        // The new table must also be listed in tables.lua, not just lie in the folder.
        Replace("Lua/Config/tables.lua", "\"t_wing\",", "\"t_wing\", \"t_shadow\",");
        engine::WriteFileAtomically(folder / "resources/Lua/Config/t_shadow.lua",
                                    std::string("return {[0] = {id = 0, size = 9}}"));
        engine::Assets::SetFolder(folder / "resources");  // or the new file isn't found
        Rest();
    }
};

// The projected shadow is drawn by a camera above the player, whose view must hold the mount, too.
TEST_F(Sights, TheShadowFitsTheRiderAndThePlayerOnFoot) {
    // Tells the client of the change as a server would and waits until the player has followed. A
    // failed ASSERT leaves only this lambda, not the test.
    const auto ride = [&](bool rides) {
        MsgData_sPlayerShowChanged change;
        change.RoleID = Me().id, change.Type = 6, change.Value = rides;
        Tell(change);
        ASSERT_TRUE(Until([&] { return Player()->IsRiding() == rides; }, 3));
        Wait(2);
    };
    // Returns 0 if there is no projector, as at quality 2.
    const auto size = [] {
        const engine::SceneObject* shadow = Player()->Get<EntityShadow>()->Projector();
        return shadow ? shadow->GetBelow<engine::Camera>()->orthographicSize : 0;
    };
    // Each round creates the projector anew by going from quality 2 to 3 and then changes between
    // riding and walking while it exists. The rounds alternate, so both the first size and the
    // later change are tested in both directions.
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
    // Only the horizontal distance counts, as the projector hangs above the player. After the run
    // it must have come along.
    const engine::Vec3 way =
        Player()->Get<EntityShadow>()->Projector()->node()->position() - Player()->GetPosition();
    EXPECT_LT(engine::Length({way.x, 0, way.z}), 1.5f);
}

// While a map loads, the ground of the last one is still there.
TEST_F(Sights, TheCampStandsOnTheHillOfItsMap) {
    // Wraps the fire in a prop, so that the camp has a thing with a child of its own. Both must
    // end at the same height: the child is carried by its parent and must not be raised a second
    // time.
    Replace("Scene/allMap/field/ridge.scene", R"({"template": "Scene/Camp/Fire", "pos": [90, 0, 54]})",
            R"({"template": "Scene/Props/on_ground", "name": "Hearth", "pos": [90, 0, 54], "children": [
                 {"template": "Scene/Camp/Fire"}]})");
    // The second visit comes straight from another map, whose ground could be mistaken for that of
    // the ridge.
    for (const int map : {kRidge, kQingyun, kRidge}) {
        Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 60)) << Lines();
        if (map != kRidge) continue;
        std::map<std::string, float> heights;
        const engine::Node& camp = *engine::Find("Camp")->node();
        // Heights are rounded to centimetres, so the maps can be compared exactly. That comparison
        // also fails if a thing is missing or there is one too many.
        for (const auto& thing : camp.Children())
            heights[thing->Name()] = std::round(thing->position().y * 100) / 100;
        EXPECT_EQ(heights, (std::map<std::string, float>{{"Hearth", 2.6f}, {"tent", 2.5f}}));
        EXPECT_NEAR(camp.Child("Hearth/Fire")->position().y, 2.6f, 0.01f);
    }
}

TEST_F(Sights, ADeadMonsterHasNoShadowAtAnyQuality) {
    // The position is read before With is entered, and only the id comes back, so the test keeps
    // no reference into the server's world.
    const i64 id = world.With([at = Body().at](sample::GameWorld& w) {
        return w.Add(GameObject::Monster, 2001, kQingyun, at + engine::Vec2(3, 0)).id;
    });
    // Looks the actor up again on each call instead of keeping a pointer to it.
    const auto wolf = [&] { return CoreEntry::gActorMgr()->GetActorByServerID(id); };
    ASSERT_TRUE(Until([&] { return wolf() != nullptr; }, 5));
    for (const bool dead : {false, true}) {
        if (dead) {
            // Only the client hears of this death; the monster in the server's world is left as it
            // is.
            MsgData_sObjDeadInfo death;
            death.ID = id;
            Tell(death);
            Wait(0.5);
        }
        // The order goes up to 3 and back to 2, so a lower quality must also take back what a
        // higher one has switched on. In the second pass, no change of quality may give the dead
        // monster its shadow back.
        for (const int quality : {1, 3, 2}) {
            SettingMgr::Instance()->SetPicSetting(quality);
            ASSERT_TRUE(wolf());
            EXPECT_EQ(wolf()->Get<EntityShadow>()->IsShown(), !dead && quality > 1);
            EXPECT_EQ(engine::Device().castShadows, quality == 3);
        }
    }
}

TEST_F(Sights, TheRingTellsWhomThePlayerMayAttack) {
    MsgData_sSceneObjectEnterHuman other;
    // This player exists only in the client: the message brings it in without the server's world.
    // Positions are sent in thousandths of a metre.
    other.Guid = 77, other.ObjType = u8(GameObject::Player), other.Mapid = MapMgr::Instance()->GetCurMapUID();
    other.PosX = i32(Body().at.x * 1000), other.PosY = i32(Body().at.y * 1000);
    other.Prof = 1, other.CurHp = other.MaxHp = 100;
    kit::EnterScene(other);
    const i64 wolf = world.With([at = Body().at](sample::GameWorld& w) {
        return w.Add(GameObject::Monster, 2001, kQingyun, at + engine::Vec2(3, 0)).id;
    });
    // Returns the name of the active ring below the actor, or an empty string. Both kinds of ring
    // start with fx_select, and a ring that was only switched off doesn't count.
    const auto ringOf = [](const CActorObject& actor) -> std::string {
        for (const auto& child : actor.node()->Children())
            if (child->Owner()->Active() && child->Name().starts_with("fx_select")) return child->Name();
        return "";
    };
    const auto find = [](i64 id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); };
    ASSERT_TRUE(Until([&] { return find(77) && find(wolf); }, 5));
    const CActorObject* elder = CoreEntry::gActorMgr()->GetAllNPCActors().front().Get();
    // The second round selects the same actors again, after their rings have been shown and hidden
    // once.
    for (const int round : {1, 2}) {
        SCOPED_TRACE(round);
        // fx_select marks those who may be attacked, here the wolf. The other player, in peace
        // mode, and the elder get fx_select_lv.
        for (const auto& [id, ring] : {std::pair(wolf, "fx_select(Clone)"),
                                       {77, "fx_select_lv(Clone)"},
                                       {elder->serverID, "fx_select_lv(Clone)"}}) {
            Player()->SelectTarget(find(id));
            EXPECT_EQ(ringOf(*find(id)), ring) << id;
        }
        Player()->SelectTarget(find(77));
        // The selection stays the same while the mode changes, so the ring has to be exchanged
        // without a new call of SelectTarget. The second pass returns to peace, which the next
        // round relies on.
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
    // Returns the text of the note, or an empty string if the dialog is missing or hidden.
    const auto note = [] {
        auto* dialog = dynamic_cast<TipAutoClose*>(MainPanelMgr::Instance()->GetDialog("TipAutoClose"));
        return dialog && dialog->IsShown() ? dialog->Note->text : "";
    };
    // The map type decides what happens at the end of the countdown: with 12 the client asks for a
    // revival, with 49 the player stays dead. The case without revival comes last because no
    // living player is left after it.
    for (const bool revives : {true, false}) {
        ConfigDataMgr::Instance()->Map().GetMapConfig(kQingyun).Set("type", revives ? 12 : 49);
        Kill();
        EXPECT_TRUE(Until([&] { return note() == "You revive in 10 s"; }, 5)) << note();
        // 3.5 of the 10 seconds have passed, and the remaining 6.5 are shown as 6. The half second
        // keeps the check away from the moment at which the number changes.
        Wait(3.5);
        EXPECT_EQ(note(), "You revive in 6 s");
        EXPECT_TRUE(Player()->IsDeath());
        // 10.5 seconds in all, just past the end of the countdown.
        Wait(7);
        EXPECT_EQ(note(), "");
        EXPECT_EQ(Player()->IsDeath(), !revives);
    }
    const auto requests = world.server.Requests();
    // Finds the first request for a revival; its bytes must equal those of a packed message with
    // the expected type.
    const auto revival = std::ranges::find(requests, MsgData_cRevive::kId, &sample::GameRequest::cmd);
    ASSERT_NE(revival, requests.end());
    MsgData_cRevive free;
    free.ReviveType = 2, free.MoneyType = 1;
    EXPECT_EQ(revival->body, sample::Pack(free));
}

// Not every server offers the next quest at once, which would also update the mark.
TEST_F(Sights, AnNpcHasAQuestionMarkUntilTheQuestIsHandedIn) {
    constexpr int kQuest = 1;
    // Looks at the icons of all NPCs, so it is true if any one of them shows the mark.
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
    // Takes any message with an id field, fills in the quest and gives the client time to react.
    const auto tell = [&](auto record) {
        record.id = kQuest;
        Tell(record);
        Wait(0.3);
    };
    const auto offers = [] { return engine::Find("Offer")->node()->Child("Mark")->Owner()->Active(); };
    // The client must know the quest before its offer can be checked.
    ASSERT_TRUE(Until([] { return bool(TaskMgr::Instance()->GetCurTaskMsg(kQuest)); }, 5));
    Wait(0.3);
    EXPECT_TRUE(offers());
    TaskMgr::Instance()->Send_CS_AcceptQuest(kQuest);
    Wait(0.3);
    EXPECT_FALSE(offers());
    EXPECT_FALSE(isMarked());
    travel(kRidge);
    // Counts two gathered herbs on the server while the player is on another map. The herb is
    // never added to the world; only its kind matters here. On the return to the first map, the
    // quest is ready and the NPC must show its mark.
    world.With([id = Me().id](sample::GameWorld& w) {
        GameObject herb;
        herb.kind = 4001;
        for (int i = 0; i < 2; ++i)
            w.EachPart([&](sample::GamePart& part) { part.OnGather(w.players.at(id), herb); });
    });
    travel(kQingyun);
    EXPECT_TRUE(isMarked());
    // Only the client is told of the end, so the mark has to go because of this message alone.
    tell(MsgData_sFinishQuestResult());
    EXPECT_FALSE(isMarked());

    // State 2 makes the quest ready again, so that giving it up can be tested in the same way as
    // finishing it.
    MsgData_sQueryUpdate ready;
    ready.state = 2;
    tell(ready);
    EXPECT_TRUE(isMarked());
    tell(MsgData_sGiveupQuestResult());
    EXPECT_FALSE(isMarked());
}

// The camera of the interface draws only the layer of shown panels.
TEST_F(Sights, EffectsOnTheMainPanelAreDrawn) {
    // The panel is looked up once, when the lambda is created, but the effect on each call, as it
    // may not exist yet. Being active isn't enough: on another layer, the effect would be there
    // but never drawn.
    const auto isDrawn = [&panel = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()](const char* effect) {
        const engine::Node* shown = panel.Child(effect);
        return shown && shown->Owner()->Active() && shown->Owner()->layer == engine::LayerOf("UI");
    };
    for (const int round : {1, 2}) {
        SCOPED_TRACE(round);
        Change(true);
        EXPECT_TRUE(Until([&] { return isDrawn("uf_huanlingheti(Clone)"); }, 3));
        // The temporary owner of the parameter lives until the end of the statement, so the raw
        // pointer is valid during this call only.
        Player()->OnTaskFinish(EventParameter::Get(6).get());
        EXPECT_TRUE(isDrawn("uf_wanchengrenwu(Clone)"));
        Change(false);
        // Gives the effects of this round time to end, so the next one doesn't pass because of
        // leftovers.
        Wait(5);
    }
}

TEST_F(Sights, PortalsSayWhereTheyLead) {
    // Collects the texts of all visible portal signs. A multiset keeps duplicates, so two signs
    // with the same name would be noticed. The same component may sit on other objects, hence the
    // check of the name.
    const auto signs = [] {
        std::multiset<std::string> names;
        engine::EachComponent([&](engine::Component& component) {
            const auto* plate = dynamic_cast<VRN_CollectionInfo*>(&component);
            if (plate && plate->object()->Active() && plate->object()->name == "ItemPortalInfo")
                names.insert(plate->NameText->text);
        });
        return names;
    };
    EXPECT_TRUE(signs().empty());  // the portals of the first map are too far away
    // The way back must leave no sign of the ridge behind.
    for (const auto& [map, names] : {std::pair(kRidge, std::multiset<std::string>{"Qingyun"}), {kQingyun, {}}}) {
        Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 30)) << Lines();
        Wait(1);
        EXPECT_EQ(signs(), names);
    }
}

// A mesh of the scenery, at the place where it is when this is created.
struct Scenery {
    // Turns the place of the shape into an origin and a matrix whose columns are the scene's axes
    // seen from the shape. A scene point p then becomes origin + turn * p, without asking the node
    // again for each of the many rays.
    explicit Scenery(const engine::MeshRenderer& shape) : renderer(&shape) {
        const auto own = [&](engine::Vec3 point) { return shape.node()->ToLocal(point); };
        origin = own({0, 0, 0});
        turn = {own({1, 0, 0}) - origin, own({0, 1, 0}) - origin, own({0, 0, 1}) - origin};
    }
    // Whatever surrounds the camera or the player hides nothing: a crown, or a fire.
    bool HidesBody(engine::Vec3 feet, engine::Vec3 toCamera) const {
        // The ray's direction is the whole way and not a unit vector, so a hit is a fraction of
        // that way. Something 3 metres along a way of 12 gives 0.25, and 1 or more lies behind the
        // goal. The direction is a difference of points, so it needs the matrix but not the
        // origin.
        const auto isBetween = [&](engine::Vec3 from, engine::Vec3 to) {
            const auto hit = renderer->mesh->Tree().Enter({origin + turn * from, turn * (to - from)});
            return hit && *hit < 1;
        };
        // The ray must enter the shape from both ends. If the camera is inside a crown, the ray
        // from the camera only leaves it, so the second direction alone isn't enough.
        const auto hides = [&](engine::Vec3 part) {
            const engine::Vec3 body = feet + part, camera = feet + toCamera;
            return isBetween(camera, body) && isBetween(body, camera);
        };
        // The sides count, too: a thin pole hides nobody.
        return hides({0, 0.4f, 0}) && hides({0.15f, 0.8f, -0.15f}) && hides({-0.15f, 0.8f, 0.15f}) &&
               hides({0, 1.6f, 0});
    }
    const engine::MeshRenderer* renderer;
    engine::Vec3 origin;  // of the scene, in the shape's own space
    glm::mat3 turn;       // from the scene's space into the shape's own
};

engine::Vec3 ToCamera(engine::Vec3 feet) {
    return CoreEntry::gCameraMgr()->MainCamera()->node()->position() - feet;
}

// Wherever the player can walk, the camera sees the player, unless it fades out what is in between.
TEST_F(Sights, NoSceneryHidesThePlayer) {
    // Tries each whole metre of every map, without moving the player there.
    for (const int map : {kQingyun, kRidge, kArena, kCamp, 1005}) {
        SCOPED_TRACE(map);
        if (map != kQingyun) Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 30)) << Lines();
        // The result is ignored on purpose: this only gives a running plot time to end.
        Until([] { return !PlotAniMgr::Instance()->CurID(); }, 30);
        Wait(2);
        // Measured once per map and then added to each place, as the camera keeps the same offset
        // from the player.
        const engine::Vec3 toCamera = ToCamera(Player()->GetPosition());
        std::vector<Scenery> scenery;
        // Gathers what is drawn as scenery. Meshes that belong to an entity, such as the player,
        // are left out.
        engine::EachComponent([&](engine::Component& component) {
            const auto* shape = dynamic_cast<engine::MeshRenderer*>(&component);
            if (shape && shape->ActiveAndEnabled() && shape->mesh && !shape->object()->GetAbove<CEntity>())
                scenery.emplace_back(*shape);
        });
        std::map<std::string, std::string> hidden;
        for (int x = 1; x < 100; ++x)
            for (int z = 1; z < 100; ++z) {
                engine::Vec3 at(x, 0, z);
                if (VRN_SceneDataMgr::Instance()->IsBlocked(at)) continue;
                at.y = CommonTools::GetTerrainHeight(at);
                // Undoes the fading for the last place. Otherwise a shape faded there would still
                // count as faded here.
                ObstacleFader::BringBack();
                // Lets the fader work as if the camera followed a player at this place.
                ObstacleFader::Check(at + toCamera, at + engine::kUp, engine::Vec3(0), false);
                for (const Scenery& shape : scenery)
                    if (shape.HidesBody(at, toCamera) && !ObstacleFader::IsFaded(*shape.renderer->object()))
                        hidden[shape.renderer->object()->name] += engine::Format(" {0},{1}", x, z);
            }
        // Reports each kind of shape once, with all its places, and goes on with the next map.
        for (const auto& [what, where] : hidden) ADD_FAILURE() << what << " hides the player at" << where;
    }
}

// Fading takes some time, in which the player runs on.
TEST_F(Sights, TheGateFadesBeforeItHidesTheRunningPlayer) {
    const auto* gate = engine::Find("Gate/gate")->Get<engine::MeshRenderer>();
    const Scenery shape(*gate);
    // The first run leads to the gate's one side, the others through to the far side and back.
    for (const engine::Vec3& goal : {engine::Vec3(26, 0, 40), {42, 0, 40}, {26, 0, 40}}) {
        int hidden = 0;
        Player()->MoveToPos(goal, true);
        // Until calls this again and again on the way, so it also serves to count the moments in
        // which the player is hidden. Here the real position of the camera is used, since it may
        // lag behind the running player.
        const auto arrives = [&] {
            const engine::Vec3 feet = Player()->GetPosition();
            // Below this opacity the gate counts as seen through, even if the fading hasn't ended.
            const bool isClear = gate->object()->opacity < 0.6f;
            if (!isClear && shape.HidesBody(feet, ToCamera(feet))) ++hidden;
            return engine::Distance(feet, goal) < 1;
        };
        ASSERT_TRUE(Until(arrives, 30)) << Player()->GetPosition().x;
        EXPECT_EQ(hidden, 0) << "frames on the way to " << goal.x;
    }
}

}  // namespace
