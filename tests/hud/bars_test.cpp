/*
 * Checks what hovers over actors: health bars, the large bar of a boss, names and their colours,
 * titles, buff icons, plates of plants, pet talk and the quest marks of NPCs. The tests change an
 * actor or shared state such as PlayerData and MapMgr, then call the actor's mHealth or fire a
 * game event, and read the components that HPBarManager shows. The manager finds a bar by its
 * actor's server id and reuses bars from a pool, so several tests look for leftovers of the last
 * owner. Trails, expiry and talk advance with Step. Rows and script functions must be in place
 * before the code that reads them runs.
 */
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/robot_player.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "assets/resource_loader.h"
#include "combat/buff.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "handlers/role_mgr.h"
#include "hud/bars/boss_bar.h"
#include "hud/bars/hp_bar_manager.h"
#include "hud/bars/name_plates.h"
#include "hud/bars/npc_head_mgr.h"
#include "hud_world.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/follow_player.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"
#include "ui/animation/transform_animation.h"
#include "ui/panels/ui_event_mgr.h"
#include "world/actor_loader.h"
#include "world/things/collection_object.h"

using engine::Vec3;

namespace {

// Gives the tests short name templates and registered listeners. Actors start with 100 health
// unless a test changes it, so Hurt(actor, 60) means a bar at 0.6.
struct Bars : WithHud<Actors> {
    void SetUp() override {
        WithHud::SetUp();
        // The templates put separators between their arguments, so that one comparison shows them
        // all: a monster's name, level and colour become "boar/0/28E600FF". Ids that are not
        // listed give an empty text.
        LuaMgr::DoString(
            R"(documents = {[1409] = '{0}/{1}/{2}', [1410] = '{0}/{1}', [1412] = '{1}/{0}', [1406] = '{0} {1}'}
                            Common.GetDoc = function(id) return documents[id] or '' end)");
        // The row that the test monsters and bosses read. With three sections, a boss at half
        // health has 0.5 * 3 = 1.5 sections left and its label says "x2".
        Row("GetMonsterCfg", 1, "hpCount = 3, hpNormal = 1");
        manager().RegisterGameEventListener();
        // Since this happens before each test, all of them also show that registering twice does
        // no harm.
        manager().RegisterGameEventListener();  // again, as for each role that enters the game
    }
    static HPBarManager& manager() { return *HPBarManager::Instance(); }
    // Null if no bar is registered under the actor's server id. Actors with the same id share the
    // answer, and a boss's large bar is not found this way.
    static HPBar* BarOf(const CActorObject& actor) { return manager().GetCurObjBar(actor.serverID); }
    // The steps of a hit: the new health, the notice to the health component, and the request to
    // show the bar for five seconds. It also serves for healing, by passing a higher value.
    static void Hurt(CActorObject& actor, std::int64_t hp) {
        actor.SetCurHp(hp);
        actor.mHealth->OnHPChange();
        actor.mHealth->ShowHPBar(5);
    }
    // The bar and the actor are seen by different cameras, so their world positions can't be
    // compared. Both are turned into screen points, after one step that lets the bar catch up.
    void ExpectOver(const engine::Component& bar, Vec3 point) {
        Step();
        const Vec3 wanted = scene->WorldToScreen(point), seen = interface->WorldToScreen(bar.node()->position());
        EXPECT_NEAR(wanted.x, seen.x, 0.1f);
        EXPECT_NEAR(wanted.y, seen.y, 0.1f);
    }
};

TEST_F(Bars, AHitShowsABarThatFollowsItsActorForAWhile) {
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    // A monster has no bar until it is first hit.
    EXPECT_FALSE(BarOf(*wolf));
    Hurt(*wolf, 60);
    HPBar* bar = BarOf(*wolf);
    ASSERT_TRUE(bar);
    EXPECT_EQ(Shown<HPBar>().size(), 1u);
    EXPECT_FLOAT_EQ(bar->ValueImage->fillAmount, 0.6f);
    EXPECT_EQ(bar->ValueImage->object()->layer,
              engine::LayerOf("UI"));  // the interface's camera draws no other one

    // Actors of these tests carry their bar 2 units above their feet. The checks then move the
    // actor and afterwards the camera alone, as either must shift the bar.
    ExpectOver(*bar, {1, 2, 0});
    wolf->node()->SetPosition({-2, 0, 3});
    ExpectOver(*bar, {-2, 2, 3});
    scene->node()->SetPosition({1, 1, -12});
    ExpectOver(*bar, {-2, 2, 3});
    // For an actor behind the camera the bar is far outside the screen, not at the mirrored place.
    wolf->node()->SetPosition({1, 0, -20});
    Step();
    EXPECT_LT(interface->WorldToScreen(bar->node()->position()).x, -200);

    const engine::SceneObject* pooled = bar->object();
    // Lets the five seconds from the hit run out. The bar is then unregistered and its object
    // switched off, but kept for the next actor.
    Step(5);
    EXPECT_FALSE(BarOf(*wolf));
    EXPECT_TRUE(Shown<HPBar>().empty());
    EXPECT_FALSE(pooled->Active());
    // The next monster gets the same pooled bar, which shows nothing of the last one.
    Fighter* boar = NewActor(AT_MONSTER, {0, 0, 0});
    boar->m_BaseAttr->Name = "boar";
    Hurt(*boar, 100);
    bar = BarOf(*boar);
    EXPECT_EQ(bar->object(), pooled);
    EXPECT_FLOAT_EQ(bar->ValueImage->fillAmount, 1);
    // The trail has to be reset as well as the health: the wolf left this bar at 0.6, which would
    // look like a hit on the boar.
    EXPECT_FLOAT_EQ(bar->MoveImage->fillAmount, 1);
    EXPECT_EQ(bar->NameText->text, "boar/0/28E600FF");
}

TEST_F(Bars, PlayersKeepTheirBarsAfterAHit) {
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    Hurt(*player, 60);
    // Longer than the five seconds asked for, after which a monster's bar would be gone.
    Step(5.1);
    EXPECT_TRUE(BarOf(*player));
}

// All robots have the server id 0.
TEST_F(Bars, EachRobotHasABar) {
    std::vector<VRN_CRobotPlayer*> robots;
    for (int i = 0; i < 3; ++i) {
        robots.push_back(NewActor<VRN_CRobotPlayer>(AT_ROBOT));
        // The bar made under the robot's first id is removed before the id changes to 0, so that
        // the new one is created under the shared id.
        robots.back()->mHealth->OnRemoveHPBar(true);
        robots.back()->serverID = 0;
        robots.back()->mHealth->OnCreateHPBar(0);
    }
    EXPECT_EQ(Shown<HPBar>().size(), 3u);
    // Removing by id alone could take the bar of another robot, or all three. Just the bar of the
    // recycled robot may go.
    robots[1]->RecycleObj();
    EXPECT_EQ(Shown<HPBar>().size(), 2u);
}

TEST_F(Bars, NpcsAreHealthy) {
    Row("GetNPCCfg", 7, engine::Format("look = {0}, scale = 1", int(AT_NPC)));
    MsgData_sSceneObjectEnterNPC smith;
    smith.Guid = 5, smith.ConfigID = 7;
    // The message is given an id and a configuration but no health, and the bar must be full all
    // the same.
    CoreEntry::gSceneLoader()->LoadNPC(smith);
    ASSERT_TRUE(manager().GetCurObjBar(5));
    EXPECT_EQ(manager().GetCurObjBar(5)->ValueImage->fillAmount, 1);
}

// A hit requests the bar again. It must stay at the mount's node then.
TEST_F(Bars, ARidersBarStaysAboveTheRider) {
    Fighter* rider = NewActor();
    engine::NewObject("Wing_E_top", rider->node())->node()->SetLocalPosition({0, 3, 0});
    Hurt(*rider, 60);
    rider->mHealth->OnNodeChange(rider->object(), "Wing_E_top");
    Hurt(*rider, 50);
    ExpectOver(*BarOf(*rider), {0, 3, 0});
    rider->mHealth->OnNodeChange(rider->object(), "E_top");
    Hurt(*rider, 40);
    ExpectOver(*BarOf(*rider), {0, 2, 0});
    // A node that can't be found makes the bar fall back to the actor's own origin, so its height
    // is 0.
    rider->mHealth->OnNodeChange(rider->object(), "no such node");
    ExpectOver(*BarOf(*rider), {0, 0, 0});
}

TEST_F(Bars, ActorsInStealthShowNoBar) {
    Fighter* thief = NewActor();
    Hurt(*thief, 60);
    thief->OnStealthState(true, false);
    Step();
    EXPECT_TRUE(Shown<HPBar>().empty());
    // A hit in stealth asks for the bar again, which must not reveal the thief.
    Hurt(*thief, 50);
    Step();
    EXPECT_TRUE(Shown<HPBar>().empty());
    // Leaving stealth brings the bar back without another hit, as the five seconds have not
    // passed.
    thief->OnStealthState(false, false);
    Step();
    EXPECT_EQ(Shown<HPBar>().size(), 1u);
}

// A change of shape creates a second actor with the same server id, and then recycles the old one.
TEST_F(Bars, AnActorThatChangesItsShapeKeepsItsBar) {
    Fighter *old = NewActor(AT_ROBOT, {1, 0, 0}), *now = NewActor(AT_ROBOT, {2, 0, 0});
    now->serverID = old->serverID;
    Hurt(*old, 60);
    HPBar* bar = BarOf(*old);
    ASSERT_TRUE(bar);
    // The new body asks for a bar while the old one still owns it under the same id. It takes over
    // the existing bar, and recycling the old body afterwards must not remove it.
    now->mHealth->OnCreateHPBar(0);
    old->RecycleObj();
    EXPECT_EQ(BarOf(*now), bar);
    ExpectOver(*bar, {2, 2, 0});
    now->mHealth->OnRemoveHPBar(true);
    EXPECT_TRUE(Shown<HPBar>().empty());
}

// Another player changes shape.
TEST_F(Bars, AnotherPlayersBarMovesToTheNewBody) {
    auto* old = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    auto* now = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {3, 0, 0});
    now->Init(AT_REMOTE_PLAYER, 1, old->serverID, "");
    now->mHealth->OnCreateHPBar(0);
    // A late node change from the old body arrives after the handover. It must not pull the bar
    // back, or recycling that body would take the bar away from the player.
    old->mHealth->OnNodeChange(old->object(), "E_top");
    old->RecycleObj();
    ASSERT_TRUE(BarOf(*now));
    EXPECT_EQ(BarOf(*now)->Actor(), now);
    now->RecycleObj();
    EXPECT_FALSE(BarOf(*now));
}

TEST_F(Bars, TheTrailShrinksMoreSlowlyThanTheHealth) {
    Fighter* wolf = NewActor();
    // A maximum of 10000 allows changes far below one percent, which the second half of the test
    // needs.
    wolf->SetMaxHp(10000);
    Hurt(*wolf, 10000);
    HPBar* bar = BarOf(*wolf);
    const auto trail = [&] { return bar->MoveImage->fillAmount; };
    Hurt(*wolf, 6000);
    EXPECT_FLOAT_EQ(bar->ValueImage->fillAmount, 0.6f);
    EXPECT_FLOAT_EQ(trail(), 1);
    Step(0.2);
    // The trail takes 0.3 seconds plus 0.2 for a whole bar. For the 0.4 lost here that is 0.38
    // seconds, so after 0.2 seconds it has shrunk by about 0.21, from 1 to 0.79.
    EXPECT_NEAR(trail(), 1 - 0.4f / 0.38f * 0.2f, 0.03f);
    // The bar is requested again: the trail continues.
    wolf->mHealth->ShowHPBar(5);
    Step(0.1);
    EXPECT_GT(trail(), 0.6f);
    Step(0.1);
    EXPECT_FLOAT_EQ(trail(), 0.6f);

    // 6004 of 10000 is 0.6004, just 0.0004 away from what is shown.
    Hurt(*wolf, 6004);  // the difference is too small to be shown, …
    EXPECT_FLOAT_EQ(bar->ValueImage->fillAmount, 0.6f);
    // Each of the ten hits is as small as the one before. They add up because the new value is
    // compared with the one last shown, not with the health before the hit; otherwise the bar
    // would stay at 0.6 for good.
    for (int hp = 5996; hp >= 5960; hp -= 4) Hurt(*wolf, hp);  // … but several small changes add up
    EXPECT_NEAR(bar->ValueImage->fillAmount, 0.596f, 0.001f);
    // Healing lifts the health and the trail together, since a trail below the health would make
    // no sense.
    Hurt(*wolf, 8000);
    EXPECT_FLOAT_EQ(bar->ValueImage->fillAmount, 0.8f);
    EXPECT_FLOAT_EQ(trail(), 0.8f);
}

// Armour or a buff changes only the maximum, which no event reports.
TEST_F(Bars, ShrinkWhenTheMaximumRises) {
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    Fighter* chief = NewActor(AT_BOSS);
    for (CActorObject* actor : {static_cast<CActorObject*>(player), static_cast<CActorObject*>(chief)}) {
        Hurt(*actor, 100);
        // The health stays at 100 while the maximum grows to 400, so the share falls to 0.25. The
        // bars have to notice this themselves while they update.
        actor->SetMaxHp(400);
    }
    // One second also covers the trail, which would otherwise still be on its way to 0.25.
    Step(1);
    EXPECT_FLOAT_EQ(BarOf(*player)->ValueImage->fillAmount, 0.25f);
    EXPECT_FLOAT_EQ(BarOf(*player)->MoveImage->fillAmount, 0.25f);
    ASSERT_EQ(Shown<VRN_HPBarBoss>().size(), 1u);
    EXPECT_EQ(Shown<VRN_HPBarBoss>()[0]->LastText->text, "x1");  // of 3 sections
}

TEST_F(Bars, TheBarOfABossHasSections) {
    // The value times the number of sections gives the section, counted from 0, and the part of it
    // that is filled: 0.6 * 4 = 2.4 is section 2, filled to 0.4. Full health is the exception: 1 *
    // 4 gives section 3 filled to 1, not an empty section 4.
    const struct {
        float value;
        int sections, section;
        float part;
    } cases[] = {{1, 4, 3, 1}, {0.6f, 4, 2, 0.4f}, {0.3f, 4, 1, 0.2f},
                 {0, 4, 0, 0}, {0.5f, 1, 0, 0.5f}, {1, 1, 0, 1}};
    for (const auto& c : cases) {
        const auto [section, part] = SectionOf(c.value, c.sections);
        EXPECT_EQ(section, c.section) << c.value;
        EXPECT_NEAR(part, c.part, 1e-5f) << c.value;
    }

    // Made straight from its template and not by the manager, so the test can choose the starting
    // value and the number of sections through Init.
    HPBar* bar = ResLoader::Make("UI/Templates/HPBar/ItemHPBarBoss")->Get<HPBar>();
    auto& boss = dynamic_cast<VRN_HPBarBoss&>(*bar);
    Fighter* chief = NewActor(AT_BOSS);
    chief->m_BaseAttr->Name = "chief";
    const auto setHealth = [&](int hp) {
        chief->SetCurHp(hp);
        boss.SetValue(chief->mHealth->HPProgress(), true);
    };
    // The images of this bar shrink by their width, not by a fill amount. A full section is 300
    // wide.
    const auto width = [](const engine::Ref<engine::Image>& image) { return image->rect()->size().x; };
    // 0.9 * 4 = 3.6, so the fourth section is on top and filled to 0.6, a width of 180.
    boss.Init(chief->object(), 0.9f, 4, false);
    EXPECT_EQ(boss.LastText->text, "x4");
    EXPECT_EQ(boss.NameText->text, "chief");
    EXPECT_NEAR(width(boss.ValueImage), 0.6f * 300, 0.1f);
    // 30 of 100 health is 0.3 * 4 = 1.2: the second section is on top, filled to 0.2, and the
    // first lies behind it as the background.
    setHealth(30);
    EXPECT_EQ(boss.LastText->text, "x2");
    EXPECT_TRUE(boss.BackImage->enabled());
    EXPECT_EQ(boss.BackImage->sprite, boss.TopMoveImage->sprite);  // of two colours that take turns
    EXPECT_NEAR(width(boss.ValueImage), 0.2f * 300, 0.1f);
    // The trail has two images: MoveImage lies in the current section and takes its colour,
    // TopMoveImage lies in the section above and takes the other colour.
    EXPECT_EQ(boss.MoveImage->sprite, boss.ValueImage->sprite);
    EXPECT_NE(boss.TopMoveImage->sprite, boss.ValueImage->sprite);
    // The trail shrinks by 1.4 sections. It starts in the section above.
    const double seconds = 0.3 + 0.2 * 1.4;
    Step(0.02);
    EXPECT_NEAR(width(boss.TopMoveImage), (0.6f - 1.4f / seconds * 0.02f) * 300, 1);
    // The lower image stays full until the upper one has shrunk to nothing; the two together read
    // as one trail.
    EXPECT_EQ(width(boss.MoveImage), 300);
    boss.Init(chief->object(), 0.3f, 4, true);  // the bar is requested again: the trail continues
    // 0.54 of the 0.58 seconds have passed now, so the trail must still be a little longer than
    // the health. Had Init restarted or ended it, this or the next check would fail.
    Step(seconds - 0.06);
    EXPECT_GT(width(boss.MoveImage), 0.2f * 300 + 1);
    Step(0.06);
    EXPECT_NEAR(width(boss.MoveImage), 0.2f * 300, 0.1f);
    EXPECT_EQ(width(boss.TopMoveImage), 0);
    // From 1.2 to 1.08 sections, so the hit stays within the second one.
    setHealth(27);  // the trail of a small hit doesn't reach the section above
    Step(0.02);
    EXPECT_EQ(width(boss.TopMoveImage), 0);

    // The shaking is read shortly after a change, while it would still be running. The pauses of a
    // second between the checks let an earlier one end.
    const auto shakes = [&] {
        Step(0.04);
        return boss.HurtAni->enabled();
    };
    Step(1);
    setHealth(50);  // healed
    EXPECT_FALSE(shakes());
    setHealth(40);
    EXPECT_TRUE(shakes());
    Step(1);
    // The share falls from 40 of 100 to 40 of 200, which moves the bar as a hit would. Shaking
    // must therefore depend on lost health, not on the falling share. With 0.2 * 4 = 0.8 sections,
    // the last one is on top.
    chief->m_BaseAttr->SetBasicAttrValue(BaseAttrType::MaxHP, 200);  // stronger, not hurt
    EXPECT_FALSE(shakes());
    EXPECT_EQ(boss.LastText->text, "x1");
    EXPECT_EQ(width(boss.BackImage), 0) << "there is no section behind the last one";
    setHealth(0);
    EXPECT_EQ(boss.LastText->text, "");

    // No sprites and no sections: choosing a colour by section has nothing to choose from here,
    // and the bar has to manage without background and label.
    boss.BarSprite.clear();
    boss.Init(chief->object(), 1, 0, false);
    EXPECT_FALSE(boss.BackImage->enabled());
    EXPECT_FALSE(boss.LastText->enabled());
}

TEST_F(Bars, OneShowsWhatStopsAPreparedAttack) {
    const engine::Node& body = *manager().HPBarRoot()->Child("BreakBar/Body");
    // Sends one of the bar's events with its two arguments and tells what is seen, as "fill for
    // time", or an empty text while the bar is hidden.
    const auto after = [&](const char* event, float first = 0, float second = 0) -> std::string {
        VRN_UIEventMgr::SetArg(UIEventParam::Param1, first);
        VRN_UIEventMgr::SetArg(UIEventParam::Param2, second);
        VRN_UIEventMgr::SendEvent(event);
        if (!body.Owner()->Active()) return "";
        return engine::Format("{0} for {1}", body.Child("Damage")->Get<engine::Image>()->fillAmount,
                              body.Child("Time")->Get<engine::Text>()->text);
    };
    // The second round shows that the bar works again after it was hidden. The time is shown in
    // whole seconds, so 3.5 becomes 3, and the events for time and percent each leave the other
    // value as it was.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(after("EU_DPSBAR_SHOW", 1, 3.5f), "1 for 3");
        EXPECT_EQ(after("EU_DPSBAR_SET_TIME_VAULE", 2), "1 for 2");
        EXPECT_EQ(after("EU_DPSBAR_SET_PERCENT_VAULE", 0.5f), "0.5 for 2");
        EXPECT_EQ(after("EU_DPSBAR_HIDE"), "");
    }
}

TEST_F(Bars, TheTrailOfABossShrinksFasterAfterAStrongerHit) {
    // Replaces the fixture's row of three sections. It must come before the first hit, which
    // creates the large bar.
    Row("GetMonsterCfg", 1, "hpCount = 4");
    Fighter* chief = NewActor(AT_BOSS);
    Hurt(*chief, 100);
    ASSERT_EQ(Shown<VRN_HPBarBoss>().size(), 1u);
    const VRN_HPBarBoss& bar = *Shown<VRN_HPBarBoss>()[0];
    const auto width = [](const engine::Ref<engine::Image>& image) { return image->rect()->size().x; };
    // How far the trail reaches beyond the health, added up over both sections. MoveImage begins
    // where the health begins, so the health's width is taken off.
    const auto trail = [&] { return width(bar.TopMoveImage) + width(bar.MoveImage) - width(bar.ValueImage); };
    // From 4 sections to 1.2. The trail begins at the end of the second section, so it shrinks by 1.8 sections.
    const double seconds = 0.3 + 0.2 * 1.8;
    Hurt(*chief, 30);
    Step(seconds - 0.06);
    EXPECT_GT(trail(), 1);
    Step(0.1);
    EXPECT_NEAR(trail(), 0, 0.1f);
    // A potion ends the trail.
    Hurt(*chief, 100);
    // The hit that follows starts a new trail, and after 0.1 seconds it is still in the upper
    // section. Healing at that moment must clear both images at once.
    Step(0.1);
    Hurt(*chief, 30);
    Step(0.1);
    EXPECT_GT(width(bar.TopMoveImage), 1);
    Hurt(*chief, 95);
    Step(0.02);
    EXPECT_EQ(trail(), 0);
    EXPECT_TRUE(bar.LastText->enabled());
}

TEST_F(Bars, ABossKeepsItsOrdinaryBarWhileTheLargeOneComesAndGoes) {
    Fighter* chief = NewActor(AT_BOSS);
    // Asks for the ordinary bar, which for a boss is of the monster's type. The large bar appears
    // with the first hit.
    chief->mHealth->OnCreateHPBar(1);
    HPBar* ordinary = BarOf(*chief);
    ASSERT_TRUE(ordinary);
    EXPECT_EQ(ordinary->BarType, AT_MONSTER);
    EXPECT_FALSE(manager().IsHaveBossBar());
    Hurt(*chief, 50);
    EXPECT_TRUE(manager().IsHaveBossBar());
    // The large bar has a fixed place on the interface instead of following the boss, and it
    // exists beside the ordinary one, which BarOf goes on finding.
    const auto boss = Shown<VRN_HPBarBoss>();
    ASSERT_EQ(boss.size(), 1u);
    EXPECT_EQ(boss[0]->node()->AsRect()->anchoredPosition(), engine::Vec2(100, 290));
    EXPECT_EQ(boss[0]->LastText->text, "x2");
    // The five seconds apply to the large bar. The ordinary one outlives it.
    Step(5.1);
    EXPECT_FALSE(manager().IsHaveBossBar());
    EXPECT_EQ(BarOf(*chief), ordinary);
    Hurt(*chief, 40);
    // Removes the large bar at once, without waiting for its time to run out.
    Fire(GE_HPBAR_BOSS_DESTORY);
    EXPECT_FALSE(manager().IsHaveBossBar());
    // The scripts can suppress boss bars.
    LuaMgr::DoString("ModelManager = {PlayerModel = {ShowBossHP = function() return false end}}");
    Hurt(*chief, 30);
    EXPECT_FALSE(manager().IsHaveBossBar());
    // Death takes the ordinary bar as well.
    chief->mHealth->OnDead();
    EXPECT_FALSE(BarOf(*chief));
    EXPECT_TRUE(Shown<HPBar>().empty());
}

// The large bars of all bosses have the same place.
TEST_F(Bars, OneBossBarIsSeenAtATime) {
    Row("GetMonsterCfg", 1, "");  // bosses with a single section
    CPlayerObject* player = NewMainPlayer();
    Fighter *chief = NewActor(AT_BOSS), *king = NewActor(AT_BOSS);
    chief->m_BaseAttr->Name = "chief";
    king->m_BaseAttr->Name = "king";
    // A boss is otherwise drawn with the model id of its type. Another id gives the king a
    // portrait of his own, so that a mix-up of the two can be seen.
    king->m_resID = 77;
    Row("GetModel", AT_BOSS, "head_icon = 'NewHp:chief'");
    Row("GetModel", 77, "head_icon = 'NewHp:king'");
    // Both bars may stay active, so the visible one is told by its scale of 1. Its label and
    // portrait are checked on the way: the sprites bear the same names as the bosses.
    const auto seen = [&] {
        Step();
        std::string names;
        for (const auto* bar : Shown<VRN_HPBarBoss>())
            if (bar->node()->localScale() == Vec3(1)) {
                names += bar->NameText->text + " ";
                EXPECT_EQ(bar->LastText->text, "x1");
                EXPECT_EQ(bar->IcoImage->sprite->name, bar->NameText->text);
            }
        return names;
    };
    MainPanelMgr::Instance()->HideOtherUIRoots(true);
    Hurt(*chief, 90);
    MainPanelMgr::Instance()->HideOtherUIRoots(false);
    EXPECT_EQ(seen(), "chief ") << "hit during a cutscene, which hides the bars";
    // Without a target, the boss hit last is seen.
    Hurt(*king, 90);
    EXPECT_EQ(seen(), "king ");
    Hurt(*chief, 80);
    EXPECT_EQ(seen(), "chief ");
    // The selected boss comes first: the chief is hit afterwards, yet the king stays visible. Once
    // the target is cleared, the last hit counts again.
    player->SelectTarget(king);
    Hurt(*chief, 70);
    EXPECT_EQ(seen(), "king ");
    player->SelectTarget(nullptr);
    EXPECT_EQ(seen(), "chief ");
    // The king's bar was covered all the while, not removed, so it can take over.
    chief->mHealth->OnDead();
    EXPECT_EQ(seen(), "king ");
}

TEST_F(Bars, OtherPlayersAreColouredByTheirRelation) {
    using Mode = PKModeType;
    using State = PKStateType;
    // The rows fix which rule wins. The same camp gives yellow even for someone who can be
    // attacked, and a hostile camp gives red even for a team mate. A team mate keeps a red or grey
    // name earned by fighting, but with a grey one the strip isn't red. A grey player who can be
    // attacked turns red in the mode against all, and stays grey in the mode against evil.
    const struct {
        PlayerSight player;
        const char* name;
        bool red;
    } cases[] = {
        {{.ownFaction = 11, .faction = 11, .canBeAttacked = true}, HPBar::YellowRgb, false},
        {{.ownFaction = 11, .faction = 12, .inOwnTeam = true}, HPBar::RedRgb, true},
        {{.ownFaction = 11, .faction = 13}, HPBar::NormalRgb, false},
        {{.ownMode = Mode::PK_MODE_GUILD, .guildsFight = true}, HPBar::RedRgb, true},
        {{.ownMode = Mode::PK_MODE_GUILD, .inOwnGuild = true, .guildsFight = true}, HPBar::NormalRgb, false},
        {{.state = State::PK_STATE_RED, .inOwnTeam = true}, HPBar::RedRgb, true},
        {{.state = State::PK_STATE_GRAY}, HPBar::GreyRgb, true},
        {{.state = State::PK_STATE_GRAY, .inOwnTeam = true}, HPBar::GreyRgb, false},
        {{.inOwnTeam = true}, HPBar::GreenRgb, false},
        {{.ownMode = Mode::PK_MODE_EVIL, .state = State::PK_STATE_GRAY, .canBeAttacked = true},
         HPBar::GreyRgb,
         true},
        {{.ownMode = Mode::PK_MODE_ALL, .state = State::PK_STATE_GRAY, .canBeAttacked = true},
         HPBar::RedRgb,
         true},
    };
    for (const auto& c : cases) {
        const PlayerColors colors = ColorsOf(c.player);
        // The added number is the index of the row, found from its address in the table, as the
        // rows have no names.
        EXPECT_STREQ(colors.name, c.name) << &c - cases;
        EXPECT_EQ(colors.redStrip, c.red) << &c - cases;
    }
}

TEST_F(Bars, ColoursFollowTheTeamTheGuildAndTheCamp) {
    constexpr std::int64_t kOwn = 7;
    CoreEntry::gSceneObjMgr();
    Step();
    PlayerData& own = *PlayerData::Instance();
    // The player's own role id must equal the server id of the main player's actor, here 7.
    own.RoleID = kOwn;
    own.CurPKMode = PKModeType::PK_MODE_ALLY;
    CPlayerObject* me = NewMainPlayer();
    me->serverID = kOwn;
    me->m_BaseAttr->Name = "Lin";
    me->mHealth->OnCreateHPBar(0);
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    player->m_BaseAttr->Name = "Mo";
    player->mFaction = 11;
    player->mHealth->OnCreateHPBar(0);
    // The colour is the last part of a player's name template, so the end of the text tells it.
    const auto isRed = [&] { return BarOf(*player)->NameText->text.ends_with(HPBar::RedRgb); };
    EXPECT_TRUE(isRed());

    auto member = std::make_shared<MsgData_sTeamRole>();
    member->RoleID = player->serverID;
    // Membership is read when the event arrives, so the team has to be filled before it is fired.
    own.TeamData().TeamID = 1;
    own.TeamData().Members = {member};
    Fire(GE_TEAM_INFO);
    EXPECT_FALSE(isRed());
    // The list of members still holds the other player. A team id of 0 must be enough to end the
    // membership.
    own.TeamData().TeamID = 0;
    Fire(GE_TEAM_INFO);
    EXPECT_TRUE(isRed());

    GuildData& guild = own.GuildData();
    guild.GuildInfo = std::make_shared<MsgData_sQueryMyGuildInfo>();
    guild.GuildInfo->GuidId = 3;
    guild.GuildName = "Cranes";
    guild.MemberList = {std::make_shared<MsgData_sRespGuildMemsVo>()};
    // Guild members are recognised by their role id in this list, in the way the team's are.
    guild.MemberList[0]->Gid = player->serverID;
    Fire(GE_GUILD_MEMBER_LIST);
    EXPECT_FALSE(isRed());
    EXPECT_EQ(TextAt(*BarOf(*me), "Layout/GuildName"), "[Cranes]");
    guild.GuildName = "Herons";
    // This event carries the health component whose label is out of date. The name itself is read
    // again from the guild data, which has to change first.
    Fire(GE_CC_UpdateGuild, [&](EventParameter& p) { p.objParameter = me->mHealth; });
    EXPECT_EQ(TextAt(*BarOf(*me), "Layout/GuildName"), "[Herons]");
    guild.ClearData();
    Fire(GE_GUILD_QUIT, 0);
    EXPECT_TRUE(isRed());
    own.CurPKMode = PKModeType::PK_MODE_GUILD;
    // In guild mode a protected player who isn't in the guild is no enemy. The type of the map,
    // changed next, overrides even this.
    player->ChangePKStatus(PKStateType::PK_STATE_PROTECTED);
    EXPECT_FALSE(isRed());
    MapMgr::Instance()->m_curMapConfigType = 25;  // in a war of the guilds, everybody else is an enemy
    Fire(GE_PLAYER_PK_MODE);
    EXPECT_TRUE(isRed());
    MapMgr::Instance()->m_curMapConfigType = 1;
    player->ChangePKStatus(PKStateType::PK_STATE_NONE);
    EXPECT_EQ(TextAt(*BarOf(*me), "Layout/GuildName"), "");

    // The row is the player's own camp and the column the other's: 1 means friend and 2 means
    // enemy. For a player of camp 12, those of camp 11 are enemies.
    Row("GetCampCfg", 11, "faction11 = 1");
    Row("GetCampCfg", 12, "faction11 = 2");
    Fighter* tower = NewActor();
    tower->mFaction = 11;
    Hurt(*tower, 50);
    // Used as a marker: if the player's bar were replaced when the camp changes, the bubble would
    // be gone.
    BarOf(*player)->ShowDialog("Hello", 9);
    for (const int camp : {11, 12, 11}) {
        auto change = std::make_shared<MsgData_sPlayerShowChanged>();
        // Type 15 announces a new camp for the role. The id is the player's own, so the relation
        // to everyone else changes at once, while the tower and the other player stay in camp 11.
        change->RoleID = kOwn, change->Type = 15, change->Value = camp;
        Fire(GE_SC_PLAYER_SHOW_CHANGED, change);
        EXPECT_EQ(isRed(), camp == 12);
        const HPBar& bar = *BarOf(*tower);
        EXPECT_EQ(bar.IsFriend, camp == 11);
        EXPECT_TRUE(bar.NameText->text.ends_with(camp == 11 ? HPBar::FriendColor : HPBar::MonsterColor));
        // The tower gets a new bar in the other style, which has to start from its current health
        // and not from full.
        EXPECT_FLOAT_EQ(bar.ValueImage->fillAmount, 0.5f);
        EXPECT_TRUE(BarOf(*player)->DialogRT->Owner()->Active()) << "only monsters get new bars";
    }
    // The player is back in camp 11 after the loop above. Now the other one moves, which must
    // change the name and the fill of the bar alike.
    for (const int camp : {12, 11}) {  // the other player changes sides
        player->ChangeFaction(camp);
        EXPECT_EQ(isRed(), camp == 12);
        EXPECT_EQ(BarOf(*player)->ValueImage->sprite->name, camp == 12 ? "NewCommonHP_Red" : "NewCommonHP_Green");
    }
    player->ChangeFaction(1);
    EXPECT_FALSE(isRed()) << "players without a camp are no enemies";
}

TEST_F(Bars, AMonsterThatChangesItsCampLooksLikeAnyOtherOfThatCamp) {
    // Camp 14 counts as a friend like camp 11, so passing from one to the other must change
    // nothing that is seen.
    Row("GetCampCfg", 11, "faction11 = 1, faction12 = 2, faction14 = 1");
    PlayerData::Instance()->BaseAttr.Faction = 11;
    Fighter *tower = NewActor(), *chief = NewActor(AT_BOSS);
    chief->mHealth->OnCreateHPBar(1);
    // The tower goes first, while no large bar exists. The chief gets one with its first hit,
    // beside the ordinary bar asked for above.
    for (CActorObject* actor : {static_cast<CActorObject*>(tower), static_cast<CActorObject*>(chief)}) {
        Hurt(*actor, 50);
        for (const int camp : {11, 14, 12, 11}) {  // 14 is an ally
            // Remembers the colour of the large bar's top section, or null while there is none.
            // That colour tells the section and must not follow the camp.
            const auto section =
                Shown<VRN_HPBarBoss>().empty() ? nullptr : Shown<VRN_HPBarBoss>()[0]->ValueImage->sprite;
            actor->ChangeFaction(camp);
            // Looked at twice: right after the change, and again after a hit, which requests the
            // bar anew and could bring back the old style.
            for (const bool hit : {false, true}) {
                if (hit) Hurt(*actor, 50);
                const HPBar& bar = *BarOf(*actor);
                const bool enemy = camp == 12;
                EXPECT_TRUE(bar.NameText->text.ends_with(enemy ? HPBar::MonsterColor : HPBar::FriendColor));
                EXPECT_EQ(bar.ValueImage->sprite->name, enemy ? "NewCommonHP_Red" : "NewCommonHP_Green");
            }
            if (section) {
                EXPECT_EQ(Shown<VRN_HPBarBoss>()[0]->ValueImage->sprite, section);
            }
        }
    }
}

// The name line of players: rank, name, guild, and on maps for several servers the server.
TEST_F(Bars, NamesOfPlayersTellTheirRankGuildAndServer) {
    // Templates for maps shared by several servers. The player's own one takes the colour, the
    // server and the name in this order; that of others takes name, level, colour and server.
    LuaMgr::DoString("documents[1411] = '{2}@{1}/{0}' documents[1421] = '{0}/{1}/{2}@{3}'");
    Row("GetGuanZhiCfg", 3, "title_name = 'Duke', quality = 1");
    RoleMgr::Instance()->ServerId = 40;
    PlayerData::Instance()->RoleID = RoleData::Instance()->serverID = 9;
    // Differs from the guild name in the actor's attributes on purpose: the own label must come
    // from the guild data, that of others from their attributes.
    PlayerData::Instance()->GuildData().GuildName = "Cranes";
    CPlayerObject* me = NewMainPlayer();
    me->serverID = 9;
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    for (CActorObject* actor : {static_cast<CActorObject*>(me), static_cast<CActorObject*>(player)}) {
        actor->m_BaseAttr->Name = actor == me ? "Lin" : "Mo";
        actor->m_BaseAttr->Lord = 3;
        actor->m_BaseAttr->GuildName = "Herons";
        actor->m_BaseAttr->GuildID = 7;
        actor->m_BaseAttr->GroupId = 41;
    }
    // Requests each bar again before reading it, so that the texts are built anew for the current
    // type of map.
    const auto names = [&] {
        std::string lines;
        for (const CActorObject* actor : {static_cast<CActorObject*>(me), static_cast<CActorObject*>(player)}) {
            actor->mHealth->OnCreateHPBar(0);
            lines += BarOf(*actor)->NameText->text + TextAt(*BarOf(*actor), "Layout/GuildName") + " ";
        }
        return lines;
    };
    const std::string rank = "<color=#1fd7ff>[Duke]</color> ";
    EXPECT_EQ(names(), rank + "Lin/35E40C[Cranes] " + rank + "Mo/0/35E40C[Herons] ");
    MapMgr::Instance()->m_curMapType = MapMgr::Map_CrossServer;
    // The own server number is the 40 of the RoleMgr, while the other player's is the 41 of his
    // group.
    EXPECT_EQ(names(), rank + "Lin@40/35E40C[Cranes] " + rank + "Mo/0/35E40C@41[Herons] ");

    auto rename = std::make_shared<MsgData_sResPlayerNameChange>();
    // Type 2 renames a guild. The other player's label changes because his guild has the same id,
    // 7, without his bar being requested again.
    rename->Type = 2, rename->GuildID = 7, rename->Name = {'O', 'w', 'l', 's'};
    Fire(GE_PLAYER_NAME_CHANGE, rename);
    EXPECT_EQ(TextAt(*BarOf(*player), "Layout/GuildName"), "[Owls]");
}

TEST_F(Bars, OfEscortCartsShowWhetherThePlayerMayAttack) {
    Row("GetModel", 100, engine::Format("skl = '{0}'", kModel));
    // The table for carts is keyed by the DartID of the message, here 6.
    LuaMgr::DoString("Rows.GetCommonCfg = {t_kuafubiaoche = {[6] = {model = 100, hp = 9}}}");
    CoreEntry::gSceneObjMgr();
    Step();
    NewMainPlayer();
    int& mode = PlayerData::Instance()->CurPKMode;
    MsgData_sSceneObjectEnterBiaoChe es;
    es.DartID = 6, es.HP = 9, es.Level = 4;
    // The mode is changed for each of two carts, so both a cart that is already there and one that
    // arrives later must follow it.
    for (es.Guid = 21; es.Guid < 23; ++es.Guid) {
        const CActorObject& cart = *CoreEntry::gSceneLoader()->LoadBiaoChe(es)->Get<CActorObject>();
        for (const int now : {PKModeType::PK_MODE_ALL, PKModeType::PK_MODE_PEACE, PKModeType::PK_MODE_ALL}) {
            mode = now;
            Fire(GE_PLAYER_PK_MODE);
            const HPBar& bar = *BarOf(cart);
            // The peaceful mode has the value 0; in the mode against all the cart may be attacked
            // and its bar is red. The cart has no name, so its label is just a slash and the
            // level.
            EXPECT_EQ(bar.ValueImage->sprite->name, now ? "NewCommonHP_Red" : "NewCommonHP_Green");
            EXPECT_EQ(bar.NameText->text, "/4");
        }
    }
}

TEST_F(Bars, MarkupInPlayersNamesIsShownAsText) {
    for (const ActorType type : {AT_MONSTER, AT_NPC}) {  // the tables may colour the names of others
        Fighter* actor = NewActor(type);
        actor->m_BaseAttr->Name = "<b>elder</b>";
        actor->mHealth->OnCreateHPBar(0);
        EXPECT_TRUE(BarOf(*actor)->NameText->text.starts_with("<b>elder</b>"));
    }
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    // Contains markup, an ampersand and a placeholder. The angle brackets become full-width signs
    // that the text component doesn't read as tags. The placeholder must come through as plain
    // text, though the name passes through a template.
    player->m_BaseAttr->Name = "<size=90>A & {0}";
    player->m_BaseAttr->GuildName = "<b>";
    std::int64_t told = 0;
    // The listener looks the bar up itself: when the event is fired, the bar must already be
    // registered.
    CoreEntry::gEventMgr()->AddListener(GE_CC_HP_INIT, EventMgr::EventFunction([&](GameEvent, EventArg event) {
                                            told = event->longParameter;
                                            EXPECT_TRUE(BarOf(*player));
                                        }));
    player->mHealth->OnCreateHPBar(0);
    HPBar* bar = BarOf(*player);
    ASSERT_TRUE(bar);
    EXPECT_EQ(told, player->serverID);
    // The leading space comes from the template that joins rank and name, as this player's rank is
    // empty.
    EXPECT_EQ(bar->NameText->text, " ＜size=90＞A & {0}/0/35E40C");
    EXPECT_EQ(TextAt(*bar, "Layout/GuildName"), "[＜b＞]");

    bar->ShowDialog("Hello", 3);
    Step(2);
    // The second line replaces the first after 2 of its 3 seconds and brings its own time, so the
    // bubble lasts until second 5. The check at second 4 would fail if the first line's end at
    // second 3 still counted.
    bar->ShowDialog("Again", 3);
    Step(1);
    player->mHealth->OnCreateHPBar(0);  // sets up the same bar again, as a hit does
    Step(1);
    EXPECT_TRUE(bar->DialogRT->Owner()->Active());
    EXPECT_EQ(bar->DialogText->text, "Again");
    Step(1.1);
    EXPECT_FALSE(bar->DialogRT->Owner()->Active());
}

TEST_F(Bars, APetsNameContainsItsCurrentMaster) {
    Row("GetHeroCfg", 1, "name = 'Fox'");
    LuaMgr::DoString("documents[1413] = '{0} of {1}'");
    constexpr std::int64_t kMaster = 999;
    auto* pet = NewActor<CPetObject>(AT_PET);
    pet->SetMaster(kMaster);
    pet->mHealth->OnCreateHPBar(0);
    // A level change rebuilds the pet's label, which makes it look for its master again.
    const auto name = [&] {
        pet->mHealth->OnPetLevelChange();
        return BarOf(*pet)->NameText->text;
    };
    EXPECT_EQ(name(), "Fox");
    auto* master = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);  // the master appears later
    master->m_BaseAttr->Name = "Lin";
    master->serverID = kMaster;
    EXPECT_EQ(name(), "Fox of Lin");
    // The master leaves, and its pooled object is used for another player.
    CoreEntry::gActorMgr()->RemoveActor(master);
    // Had the pet kept a pointer to its master, it would now be named after a stranger. It has to
    // search by id among the actors that are present.
    master->serverID = 1000;
    EXPECT_EQ(name(), "Fox");

    auto human = std::make_shared<MsgData_sSceneObjectEnterHuman>();
    human->Guid = kMaster;
    human->WeddingId = AT_REMOTE_PLAYER;  // the id of the model
    human->RoleName = {'M', 'o'};
    CoreEntry::gSceneLoader()->LoadOtherPlayer(human);
    // Read without a level change: the arrival of the master must by itself refresh the pet's
    // label.
    EXPECT_EQ(BarOf(*pet)->NameText->text, "Fox of Mo");
}

TEST_F(Bars, APooledBarShowsNothingOfItsLastActor) {
    CPlayerObject* player = NewMainPlayer();
    player->serverID = 9;
    player->mHealth->OnCreateHPBar(0);
    HPBar* bar = BarOf(*player);
    ASSERT_TRUE(bar);
    // Kept for comparison: the bar of another player has a different fill, and the robot at the
    // end must get this one back.
    const auto fill = bar->ValueImage->sprite;
    const engine::SceneObject* pooled = bar->object();
    // The player's own health strip is hidden here, which the next user of the bar must not
    // inherit.
    EXPECT_FALSE(bar->ValueImage->node()->Parent()->Owner()->Active());
    player->mHealth->OnRemoveHPBar(true);
    auto* friendly = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    friendly->m_BaseAttr->Name = "Mo";
    friendly->m_BaseAttr->GuildName = "Herons";
    friendly->mHealth->OnCreateHPBar(0);
    bar = BarOf(*friendly);
    ASSERT_EQ(bar->object(), pooled);
    EXPECT_NE(bar->ValueImage->sprite, fill);
    EXPECT_EQ(TextAt(*bar, "Layout/GuildName"), "[Herons]");
    // Sixty seconds, so the bubble can't run out by itself. When it is gone for the robot,
    // recycling has cleared it.
    bar->ShowDialog("Hello", 60);
    friendly->mHealth->OnRemoveHPBar(true);

    Fighter* robot = NewActor(AT_ROBOT);
    robot->m_BaseAttr->Name = "Bot";
    robot->m_BaseAttr->SetLevel(1);
    robot->mHealth->OnCreateHPBar(0);
    bar = BarOf(*robot);
    ASSERT_EQ(bar->object(), pooled);
    EXPECT_FALSE(bar->DialogRT->Owner()->Active());
    EXPECT_TRUE(bar->ValueImage->node()->Parent()->Owner()->Active());
    EXPECT_EQ(bar->ValueImage->sprite, fill);
    EXPECT_EQ(bar->NameText->text, "Bot/1");
    EXPECT_EQ(TextAt(*bar, "Layout/GuildName"), "");
    // A level of 0 is left out together with its separator.
    robot->m_BaseAttr->SetLevel(0);  // as a patrol of two players
    robot->mHealth->OnCreateHPBar(0);
    EXPECT_EQ(BarOf(*robot)->NameText->text, "Bot");
}

TEST_F(Bars, AMapShowsTitlesOrFlags) {
    // Replaces the whole lookup: titles 1 and 8 have a picture and an effect, and anything else
    // has no row.
    LuaMgr::DoString(R"(ConfigData.CommonConfig.GetCommonCfg = function(name, id)
        local rows = {[1] = {icon = 'NewHp:chief', effect = 'Effect/ui/uf_zhanli'},
            [8] = {icon = 'NewHp:king', effect = 'Effect/ui/uf_wanchengrenwu'}}
        return name == 't_title' and rows[id] or nil end)");
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    player->m_BaseAttr->HeroTitle = 1;
    // Sends an event about the player by server id, with a number and a picture. The flag goes by
    // its picture and is shown even with a number of 0, while the killer's mark goes by the
    // number.
    const auto tell = [&](GameEvent event, int shown, const char* picture) {
        Fire(event, [&](EventParameter& p) {
            p.longParameter = player->serverID, p.intParameter = shown, p.stringParameter = picture;
        });
    };
    // Sets the map's row, rebuilds the bar and sends both marks, then lists the parts that are
    // visible. The marks are sent each time, so a missing part was held back by the map's
    // settings.
    const auto show = [&](const char* map) {
        Row("GetMapCfg", 0, map);
        player->mHealth->OnCreateHPBar(0);
        HPBar& bar = *BarOf(*player);
        tell(GE_CC_UpdateFlag, 0, "NewHp:king");
        tell(GE_CC_UpdateKiller, 1, "NewHp:king");
        std::string parts;
        const auto add = [&](const engine::Ref<engine::Image>& part, const char* name) {
            if (part->object()->Active()) parts += name;
        };
        add(bar.ImageHeroTitle, "title ");
        add(bar.FlagImage, "flag ");
        if (bar.BuffRT->Owner()->Active()) parts += "buffs ";
        add(bar.BuffImages[0], "killer ");
        return parts;
    };
    // With showTitle at 0 the map shows titles, and then neither flag nor buffs, even though
    // showBuff is 1. With 1 the flag takes the title's place.
    EXPECT_EQ(show("showTitle = 0, showBuff = 1"), "title ");
    EXPECT_EQ(BarOf(*player)->ImageHeroTitle->sprite->name, "chief");
    EXPECT_EQ(BarOf(*player)->ImageHeroTitle->rect()->size(), engine::Vec2(64));
    // The one child is the title's effect. Changing the title must remove it before adding the
    // next, or the effects would pile up.
    EXPECT_EQ(BarOf(*player)->ImageHeroTitle->node()->ChildCount(), 1u);
    for (const int title : {8, 1, 8}) {  // the effect of the last title goes
        player->mHealth->OnHeroTitleChange(title);
        Step();
        EXPECT_EQ(BarOf(*player)->ImageHeroTitle->node()->ChildCount(), 1u);
    }
    engine::Ref effect = BarOf(*player)->ImageHeroTitle->node()->ChildAt(0);
    EXPECT_EQ(effect->Name(), "uf_wanchengrenwu(Clone)");
    // Creating the bar reads the title from the attributes, so it has to be stored there for each
    // return in the loop below.
    player->m_BaseAttr->HeroTitle = 8;
    for (const bool takesOff : {true, false, true}) {  // the player leaves, and comes back with the title
        EXPECT_TRUE(effect->Owner()->Active());
        if (takesOff) player->mHealth->OnHeroTitleChange(0);
        // Taking the title off merely hides its effect. Removing the bar destroys it, hidden or
        // not, after which the reference is empty.
        EXPECT_EQ(effect->Owner()->Active(), !takesOff);
        player->mHealth->OnRemoveHPBar(true);
        EXPECT_FALSE(effect);
        player->mHealth->OnCreateHPBar(0);
        effect = BarOf(*player)->ImageHeroTitle->node()->ChildAt(0);
        ASSERT_TRUE(effect);
    }
    EXPECT_EQ(show("showTitle = 1, showBuff = 1"), "flag buffs killer ");
    player->mHealth->OnRemoveHPBar(true);
    auto* next = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);  // gets the same bar
    EXPECT_FALSE(BarOf(*next)->BuffImages[0]->object()->Active()) << "the next player is no killer";
    // Gives the bar back so that the first player can get it again.
    next->RecycleObj();
    EXPECT_EQ(show("showTitle = 1, showBuff = 1"), "flag buffs killer ");
    // The buff list is changed here without telling the bar, so 0.6 seconds are allowed for it to
    // look again before the icons are counted.
    const auto icons = [&] {
        Step(0.6);
        return std::ranges::count_if(BarOf(*player)->BuffImages,
                                     [](const auto& i) { return i->object()->Active(); });
    };
    // Row 1 earns an icon. Row 2 fails by its showIcon and row 3 by its type.
    Row("GetBuffTable", 1, "showIcon = true, buff_type = 2, icon = 'NewHp:king'");
    Row("GetBuffTable", 2, "showIcon = false, buff_type = 2, icon = 'NewHp:king'");
    Row("GetBuffTable", 3, "showIcon = true, buff_type = 1, icon = 'NewHp:king'");
    const auto addBuff = [&](int row) {
        player->buffList.push_back(std::make_shared<Buff>(BuffData{}, player, player));
        player->buffList.back()->desc = ConfigDataMgr::Instance()->Skill().GetBuffConfig(row);
    };
    // With five buffs the count is 1 + 3 = 4, as the rest find no place. The hidden ones stand
    // first in the list, where they would use up places if they were counted.
    for (const int buffs : {0, 2, 5, 1}) {  // the killer's mark, and places for 3 buffs
        player->buffList.clear();
        for (const int hidden : {2, 3}) addBuff(hidden);
        for (int i = 0; i < buffs; ++i) addBuff(1);
        EXPECT_EQ(icons(), 1 + std::min(buffs, 3));
    }
    player->mHealth->OnCreateHPBar(0);  // as after a new level
    Step();
    EXPECT_TRUE(BarOf(*player)->BuffImages[1]->object()->Active()) << "the icon doesn't flicker";
    tell(GE_CC_UpdateKiller, 1, "NewHp:king");
    player->buffList.clear();
    // Takes the killer's mark off by sending 0, so with the list empty no icon is left.
    tell(GE_CC_UpdateKiller, 0, "");
    EXPECT_EQ(icons(), 0);
    // Without buffs on the map, the killer's mark is gone too, as it stands among their icons.
    EXPECT_EQ(show("showTitle = 1, showBuff = 0"), "flag ");
    tell(GE_CC_UpdateFlag, 0, "");
    EXPECT_FALSE(BarOf(*player)->FlagImage->object()->Active());

    // The local player's title comes from the scripts.
    Row("GetMapCfg", 0, "showTitle = 0");
    LuaMgr::DoString("ModelManager = {HeroTitleModel = {IDWear = 1}}");
    CPlayerObject* own = NewMainPlayer();
    own->serverID = 9;
    own->mHealth->OnCreateHPBar(0);
    const auto title = BarOf(*own)->ImageHeroTitle;
    EXPECT_TRUE(title->object()->Active());
    own->SetInvisiable();
    // Building the bar again must not bring the title of an invisible player back.
    own->mHealth->OnCreateHPBar(0);  // as after a new level
    EXPECT_FALSE(title->object()->Active());
    own->SetVisiable();
    EXPECT_TRUE(title->object()->Active());
}

TEST_F(Bars, ANewSceneRecyclesAllBars) {
    std::vector<Fighter*> wolves;
    for (int i = 0; i < 10; ++i) {
        wolves.push_back(NewActor());
        Hurt(*wolves.back(), 50);
    }
    // The boss brings the eleventh bar, its large one, which counts as an HPBar too.
    Hurt(*NewActor(AT_BOSS), 50);
    EXPECT_EQ(Shown<HPBar>().size(), 11u);
    Row("GetCollectCfg", 1, "name = 'Herb'");
    for (const int id : {77, 78}) {
        auto* plant = engine::NewObject("herb")->Add<VRN_CCollectionObject>();
        plant->Init(0, 1, id, "");
        plant->TriggerCreate();
        manager().OnCreatePetTalk(NewActor(AT_PET));
        // Two plates for wolves besides those of the two plants make four.
        Fire(GE_MAGICKEY_INFO_CREATE,
             [&](EventParameter& p) { p.objParameter = engine::Value(wolves[std::size_t(id - 77)]); });
    }
    EXPECT_EQ(Shown<VRN_CollectionInfo>().size(), 4u);
    EXPECT_EQ(Shown<VRN_TalkTipPet>().size(), 2u);
    Fire(GE_BEGIN_LOADSCENE, EventParameter::Get());
    EXPECT_TRUE(Shown<HPBar>().empty());
    EXPECT_TRUE(Shown<VRN_CollectionInfo>().empty());
    EXPECT_TRUE(Shown<VRN_TalkTipPet>().empty());
    // Counted after everything was recycled. The ten wolves are then hit again, and an unchanged
    // number of children proves that no new bar was made.
    const std::size_t made = HPBarManager::Instance()->HPBarRoot()->ChildCount();
    for (Fighter* wolf : wolves) Hurt(*wolf, 40);
    EXPECT_EQ(HPBarManager::Instance()->HPBarRoot()->ChildCount(), made);

    // Events for actors without a bar, or without a valid actor, are ignored.
    NewActor(AT_PVP_PLAYER)->mHealth->ShowHPBar(5);
    Fire(GE_HPBAR_CREATE);
    Fire(GE_HPBAR_DESTORY, [&](EventParameter& p) { p.objParameter = engine::Value(wolves[0]); });
    EXPECT_EQ(Shown<HPBar>().size(), 10u);
}

TEST_F(Bars, TemplatesMayLackAllParts) {
    // Puts a template with nothing but its root component in place of the real one, so each
    // reference to a part inside it stays empty.
    const auto ship = [&](const char* name, const char* component) {
        ShipFile(engine::Format("UI/Templates/HPBar/Item{0}.sceneobject", name),
                 engine::Format(R"({"rect": {}, "components": [{"class": "{0}"}]})", component));
    };
    for (const char* kind : {"HPBarPlayer", "HPBarMonster", "HPBarMonsterFriend", "HPBarNPC"}) ship(kind, "HPBar");
    ship("HPBarBoss", "VRN_HPBarBoss");
    ship("CollectionInfo", "VRN_CollectionInfo");
    ship("MagickeyInfo", "VRN_CollectionInfo");
    ship("TalkPet", "VRN_TalkTipPet");
    // Flags and buffs are switched on so that their code meets the missing parts too.
    Row("GetMapCfg", 0, "showTitle = 1, showBuff = 1");
    Row("GetCollectCfg", 1, "name = 'Herb'");
    CPlayerObject* player = NewMainPlayer();
    player->serverID = 9;
    // One actor for each kind of bar and way of naming. The pet has to stay third, as it is picked
    // by its index further down.
    std::vector<CActorObject*> actors{player, NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER),
                                      NewActor<CPetObject>(AT_PET), NewActor<CNpcObject>(AT_NPC)};
    for (const ActorType type : {AT_MONSTER, AT_BOSS, AT_ROBOT}) actors.push_back(NewActor(type));
    auto* plant = engine::NewObject("herb")->Add<VRN_CCollectionObject>();
    plant->Init(0, 1, 77, "");
    plant->TriggerCreate();
    for (CActorObject* actor : actors) {
        actor->m_BaseAttr->Name = "Mo";
        // The second value is a hit on an existing bar, which also runs the code for trails.
        for (const int hp : {90, 10}) {
            actor->SetCurHp(hp);
            actor->mHealth->ShowHPBar(5);
            actor->mHealth->OnHeroTitleChange(1);
            actor->mHealth->OnPetLevelChange();
            for (const GameEvent ge : {GE_CC_UpdateKiller, GE_CC_UpdateFlag})
                Fire(ge, [&](EventParameter& p) {
                    p.longParameter = actor->serverID, p.intParameter = 1, p.stringParameter = "NewHp:king";
                });
            Step(0.1);
        }
        // A boss that was merely hit has just its large bar, which BarOf doesn't find.
        ASSERT_TRUE(actor->m_ActorType == AT_BOSS || BarOf(*actor));
        if (HPBar* bar = BarOf(*actor)) bar->ShowDialog("Hello", 1);
    }
    manager().OnCreatePetTalk(actors[2]);
    // There is no check at the end: the test passes if dialogs, trails and talk run for a second
    // without a fault.
    Step(1);
}

TEST_F(Bars, PlantsHaveNamesAndPetsTalk) {
    Row("GetCollectCfg", 1, "name = 'Herb'");
    Row("GetHeroTalkCfg", 1, "words = 'Hello, you!'");
    // The pet waits 10 seconds, talks for 3, and then waits again. Lines therefore begin at
    // seconds 10, 10 + 13 = 23 and 36.
    Row("GetConsts", 574, "val1 = 10, val2 = 3");
    LuaMgr::DoString("ConfigData.HeroConfig.GetHeroTalkCount = function() return 1 end");
    auto* pet = NewActor<Fighter>(AT_PET);
    manager().OnCreatePetTalk(pet);
    const auto talk = Shown<VRN_TalkTipPet>();
    ASSERT_EQ(talk.size(), 1u);
    std::vector<int> spoke;  // the seconds in which a line appeared
    bool talking = false;
    // 380 steps of 0.1 seconds make 38 seconds, enough for the third line.
    for (int i = 0; i < 380; ++i) {
        Step(0.1, 0.1);
        // The bubble is switched on and off with its root. A line is noted when the root goes from
        // off to on, as the whole second i / 10.
        const bool now = talk[0]->RootRT->Owner()->Active();
        if (now && !talking) {
            spoke.push_back(i / 10);
            EXPECT_EQ(talk[0]->ContentText->text, "Hello, you!");
        }
        talking = now;
    }
    EXPECT_EQ(spoke, (std::vector<int>{10, 23, 36}));
    EXPECT_EQ(talk[0]->RootRT->size(), engine::Vec2(230, 38)) << "wide enough for the line";
    pet->node()->SetPosition({1, 0, 2});
    ExpectOver(*talk[0], {1, 2, 2});
    manager().OnDestroyPetTalk(pet);
    EXPECT_TRUE(Shown<VRN_TalkTipPet>().empty());
    auto* next = NewActor<CPetObject>(AT_PET);
    manager().OnCreatePetTalk(next);
    // Recycling the pet is enough here. Nobody asks for its bubble to be removed.
    next->RecycleObj();
    EXPECT_TRUE(Shown<VRN_TalkTipPet>().empty()) << "nobody talks once it has left";

    PlayerData::Instance()->RoleID = 5;
    Row("GetHeroCfg", 7, engine::Format("model = '{0}', scale = 1", int(AT_PET)));
    for (const int owner : {4, 5, 6}) {
        MsgData_sSceneObjectEnterPet hero;
        hero.Guid = 70 + owner, hero.ConfigID = 7, hero.Job = 1, hero.Owner = owner;
        CoreEntry::gSceneLoader()->LoadPet(hero);
        // The owners 4 and 6 are other players. The count rises to 1 with owner 5 and must still
        // be 1 after owner 6.
        EXPECT_EQ(Shown<VRN_TalkTipPet>().size(), owner < 5 ? 0 : 1) << "only the player's own pet talks";
    }

    for (const int use : {1, 2}) {
        Fire(GE_MAGICKEY_INFO_CREATE, [&](EventParameter& p) { p.objParameter = engine::Value(pet); });
        ASSERT_EQ(Shown<VRN_CollectionInfo>().size(), 1u);
        EXPECT_EQ(Shown<VRN_CollectionInfo>()[0]->NameText->text, "") << use;
        // Spoils the text before the plate goes back to the pool. In the second round it must be
        // empty again.
        Shown<VRN_CollectionInfo>()[0]->NameText->text = "old";
        Fire(GE_MAGICKEY_INFO_DESTORY, [&](EventParameter& p) { p.objParameter = engine::Value(pet); });
    }

    engine::SceneObject* herb = engine::NewObject("herb");
    engine::SceneObject* leaves = engine::NewObject("leaves", herb->node());
    // The node lies one level deeper, below the leaves, and still has to be found.
    engine::NewObject("E_top", leaves->node())->node()->SetPosition({1, 3, 0});
    auto* plant = herb->Add<VRN_CCollectionObject>();
    plant->Init(0, 1, 77, "");
    plant->TriggerCreate();
    ASSERT_EQ(Shown<VRN_CollectionInfo>().size(), 1u);
    EXPECT_EQ(Shown<VRN_CollectionInfo>()[0]->NameText->text, "Herb");
    ExpectOver(*Shown<VRN_CollectionInfo>()[0], {1, 3, 0});
    // Switching the plant off removes its name without any event from the test.
    herb->SetActive(false);
    EXPECT_TRUE(Shown<VRN_CollectionInfo>().empty());
}

TEST_F(Bars, NpcsHaveAQuestionMarkWhileAQuestCanBeHandedIn) {
    engine::SceneObject* mark = engine::NewObject("mark");
    auto* icon = mark->Add<VRN_NPCHeadIcon>();
    icon->wenhao = engine::NewObject("question", mark->node());
    // The template itself stays inactive so that it isn't counted as a mark. The copies have to be
    // switched on.
    mark->SetActive(false);
    auto* smith = NewActor<CNpcObject>(AT_NPC, {1, 0, 0});  // its configuration id is 1
    auto* marks = engine::NewObject("marks")->Add<VRN_NPCHeadMgr>();
    marks->logoTemplate = mark;
    marks->grid = engine::NewObject("grid");
    // The smith exists already and is found when the marks start. The guard comes later and has to
    // be announced.
    Step();
    auto* guard = NewActor<CNpcObject>(AT_NPC, {5, 0, 0});
    guard->m_ConfigID = 8;
    marks->OnModelEventUpdate(guard);
    // Lists the visible question marks as "configuration id:x", so "8:5" is the guard at x 5.
    // Height and scale are checked on the way, as a copy may take both from its parent.
    const auto seen = [&] {  // where there is a mark
        Step();
        std::string places;
        for (const auto* shown : Shown<VRN_NPCHeadIcon>())
            if (shown->wenhao->Active()) {
                EXPECT_EQ(shown->node()->position().y, 2);
                EXPECT_EQ(shown->node()->localScale(), Vec3(1));
                places += engine::Format("{0}:{1} ", shown->object()->name, shown->node()->position().x);
            }
        return places;
    };
    TaskMgr& quests = *TaskMgr::Instance();
    // Gives quest 1 a state for one NPC and fires the update. State 1 shows nothing and state 2
    // shows the mark. States set by earlier calls remain, so after the guard's update both NPCs
    // have one.
    const auto update = [&](int state, int npc = 1) {
        quests.questList[1] = std::make_shared<MsgData_sQuestInfo>();
        quests.npcList[npc][1] = state;
        Fire(GE_CC_TaskUpdate, EventParameter::Get());
        return seen();
    };
    EXPECT_EQ(seen(), "");
    EXPECT_EQ(update(1), "");
    EXPECT_EQ(update(2), "1:1 ");
    EXPECT_EQ(update(2, 8), "1:1 8:5 ");
    smith->node()->SetPosition({3, 0, 0});
    EXPECT_EQ(seen(), "1:3 8:5 ");
    marks->OnModelRemoveUpdate(smith);
    EXPECT_EQ(seen(), "8:5 ");
    marks->OnModelEventUpdate(smith);  // the NPC comes back
    EXPECT_EQ(seen(), "1:3 8:5 ");
    // The NPCs' entries still say 2. The marks must go because the quest itself no longer exists.
    quests.questList.erase(1);
    Fire(GE_CC_TaskUpdate, EventParameter::Get());
    EXPECT_EQ(seen(), "");
}

TEST_F(Bars, AMagicKeysPlateIsRemovedWithTheKeyOrItsMaster) {
    for (const bool masterLeaves : {false, true}) {
        SCOPED_TRACE(masterLeaves);
        auto* master = NewActor<Fighter>(AT_PVP_PLAYER);
        // Setting the master is enough: the key asks for its plate while it updates, without an
        // event from the test.
        auto* key = engine::NewObject("key")->Add<FollowPlayer>();
        key->Master = master;
        Step(0.1);
        ASSERT_EQ(Shown<VRN_CollectionInfo>().size(), 1u);
        // Destroys one of the two outright, without recycling it first. The plate must vanish by
        // the next step, whichever of them is left.
        engine::DestroyNow(masterLeaves ? master->object() : key->object());
        Step(0.1);
        EXPECT_TRUE(Shown<VRN_CollectionInfo>().empty());
    }
}

}  // namespace
