// Casts and their steps: they do what their descriptions say, and leave nothing behind, however they end.
#include <map>
#include <numeric>
#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "assets/pools/spawn_pool.h"
#include "assets/resource_loader.h"
#include "casts.h"
#include "combat/cells/move_cells.h"
#include "combat/combat_records.h"
#include "combat/effect_components.h"
#include "combat/skill_base.h"
#include "combat/skill_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "engine/objects/scene.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "features/social/team_data.h"
#include "messages/skills.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "ui/panels/ui_event_mgr.h"
#include "view/camera/camera_base.h"
#include "view/effects/radial_blur.h"
#include "view/effects/setting_mgr.h"
#include "world/preload_pool.h"
#include "world/things/broken_object.h"

namespace {

using engine::SceneObject;
using engine::Vec3;
using Times = std::vector<double>;
const std::string kPrepare = R"(<prepareStage open="true" keepTime="0.5"/>)";

// ---- how casts go on and end

TEST_F(Casts, GoThroughTheirStagesAndReturnEverythingToThePool) {
    Skill(1, kPrepare + R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" stage="0" name="idle"/>)" +
                 Damage(R"(hitTime="0.3")"));
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0});
    Cast(*wolf, 1, {sheep});
    Run(0.2);
    EXPECT_EQ(wolf->GetCurPlayAction(), "idle");
    Run(0.4);
    EXPECT_EQ(wolf->GetCurPlayAction(), "attack");
    EXPECT_TRUE(hits.empty());
    Run(1);
    EXPECT_EQ(HitTimes(), Times{0.8});
    EXPECT_EQ(wolf->curActorState(), AS_ATTACK);  // a cast lasts 0.2 seconds longer than its clip
    Run(0.3);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
    EXPECT_EQ(wolf->m_curCastSkillID, 0) << "the next attack would count as the second one of a combo";
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, EndEarlierWhenTheirRowSaysSo) {
    Skill(1, Damage(R"(hitTime="0.1")"), "skill_end = 500");
    Fighter* wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    Run(0.6);
    EXPECT_EQ(wolf->curActorState(), AS_ATTACK);
    Run(0.2);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
}

TEST_F(Casts, MayBeginInTheMiddleOfTheirClip) {
    Skill(1, "");
    Fighter* wolf = NewFighter(1, {});
    wolf->m_actionStartPlayTime = 0.5f;
    Cast(*wolf, 1);
    Run(0.2);
    EXPECT_NEAR(wolf->GetCurActionTime("attack"), 0.7f, 0.05f);
    Run(0.6);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
}

TEST_F(Casts, ShowTheirEffectAsLongAsTheirClip) {
    Skill(1, "", "skill_end = 400");
    Row("GetSkillActionTable", 1, "animation = 'attack', skilleffect = 'Effect/cast'");
    Cast(*NewFighter(1, {}), 1);
    Run(0.9);
    EXPECT_EQ(Out(), "cast(Clone) ");
    Run(0.3);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, EndEvenWithoutAnActionRow) {
    Skill(1, "");
    Row("GetSkillActionTable", 1, "");
    Row("GetSkillTable", 1, "id = 1, skillDisplayID = 1, skill_action = '9', subtype = 1");
    Fighter* wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    Run(0.2);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, CanBeBrokenOffInEachStage) {
    Skill(
        1,
        kPrepare +
            R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" stage="0" name="idle"><efx value="Effect/cast"/></actionCell>)" +
            Damage(R"(hitTime="0.4")"),
        "stop_casting = true");
    const struct {
        const char* name;
        std::function<void(Fighter&)> act;
        bool endsEffect = false;  // at once; otherwise it plays to its end
    } breaks[] = {
        {"death", [](Fighter& actor) { actor.RequestChangeState(NewState(AS_DEATH)); }, true},
        {"a hit", [](Fighter& actor) { actor.RequestChangeState(NewState(AS_BEHIT)); }, true},
        {"the release of its states", [](Fighter& actor) { actor.ReleaseStates(); }},
        {"the end of the actor", [](Fighter& actor) { engine::Destroy(actor.object()); }},
        {"the return of its model to the pool", [](Fighter& actor) { actor.RecycleObj(); }},
        {"a deactivated model", [](Fighter& actor) { actor.SetToRecycle(); }},
    };
    Fighter* sheep = NewFighter(2, {2, 0, 0});
    for (const auto& [name, act, endsEffect] : breaks)
        for (const double moment : {0.0, 0.3, 0.7}) {
            SCOPED_TRACE(engine::Format("{0} after {1} seconds", name, moment));
            Fighter* wolf = NewFighter(1, {});
            Cast(*wolf, 1, {sheep});
            if (moment > 0) Run(moment);
            act(*wolf);
            EXPECT_TRUE(!endsEffect || Out().empty());
            Run(1.5);
            EXPECT_TRUE(hits.empty());
            EXPECT_EQ(Out(), "");
            hits.clear();
        }
}

TEST_F(Casts, ContinueAfterAHitOnTheirCasterWhenUnbreakable) {
    Skill(1, Damage(R"(hitTime="0.4")"), "subtype = 6, stop_casting = true");
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0});
    Cast(*wolf, 1, {sheep});
    Run(0.2);
    wolf->RequestChangeState(NewState(AS_BEHIT));
    EXPECT_EQ(wolf->curActorState(), AS_BEHIT);
    Run(0.6);
    EXPECT_EQ(hits.size(), 1u);
    Run(1);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, DontLetADeadCasterMove) {
    Skill(1,
          R"(<prepareStage open="true" keepTime="0.5"><isLookAtTarget value="true"/></prepareStage>
             <attackBreak prefabPath="Skill/Cell/VRN_BreakPrepareCell" stage="0" breakDamageHP="9">
                 <behitAction action="reel"/></attackBreak>)" +
              Damage(R"(hitTime="0.1")") +
              R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" syncOwnerPosition="1"><point z="5"/>
                 </positionCell>)",
          "subtype = 6");
    Skill(2,
          Damage(R"(hitTime="0.5")") +
              R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name="idle" delayTime="0.5"/>)",
          "subtype = 6");
    Fighter* sheep = NewFighter(2, {2, 0, 0});
    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        sheep->SetPosition({2, 0, 0});
        hits.clear();
        Fighter* boss = NewFighter(1, {}, AT_BOSS);
        boss->node()->SetEulerAngles(Vec3(0));
        Cast(*boss, skill, {sheep});
        Run(0.2);
        EXPECT_EQ(boss->node()->forward().x > 0.9f, skill == 1);
        boss->ChangeState(AS_DEATH);
        Fire(GE_DAMAGE_CHANGE, [&](EventParameter& p) { p.intParameter = boss->m_nEntity, p.intParameter2 = 9; });
        sheep->SetPosition({0, 0, -2});
        Run(0.6);
        EXPECT_TRUE(boss->IsPlayingAction("die001"));
        EXPECT_GT(boss->node()->forward().z, -0.5f);
        EXPECT_EQ(boss->GetPosition(), Vec3(0));
        EXPECT_EQ(hits.size(), 1u) << "its explosion, for example";
        Run(1.5);
        EXPECT_EQ(Out(), "");
        boss->RecycleObj();
    }
}

TEST_F(Casts, ShowTheClipOfALimitOnceTheyAreOver) {
    for (const char* clip : {"hit011", "hit014"}) ShipClip(clip, 1, true);
    Skill(1, kPrepare, "subtype = 6");
    for (const auto& [limit, clip] : {std::pair(2, "stand"), {6, "hit014"}, {8, "hit011"}}) {
        SCOPED_TRACE(clip);
        Fighter* wolf = NewFighter(1, {});
        Cast(*wolf, 1);
        Run(0.2);
        auto param = std::make_shared<VRN_LimitParam>();
        param->iState = limit, param->keepTime = 5000;
        wolf->OnEnterLimit(param);
        Run(0.5);
        EXPECT_TRUE(wolf->IsPlayingAction("attack"));
        Run(2);
        EXPECT_TRUE(wolf->IsPlayingAction(clip));
        wolf->RecycleObj();
    }
}

TEST_F(Casts, LetARunningCasterRunOnWhenTheyEnd) {
    Skill(1, R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="0"/>)", "subtype = 6");
    Cast(*player, 1);
    Run(0.2);
    ASSERT_TRUE(player->ChangeState(AS_RUN));
    Run(2);
    EXPECT_EQ(player->curActorState(), AS_RUN_ATTACK);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, OfAWalkingPlayerDontLeaveThePlayerFrozen) {
    ShipClip("attack_stand", 1, true);
    ShipClip("attack_run", 1, true);
    Skill(1, R"(<prepareStage open="true" keepTime="0.5"/>)", "subtype = 6, stiff_time = 900");
    for (const bool stops : {true, false}) {
        SCOPED_TRACE(stops);
        Cast(*player, 1);
        Run(0.1);
        ASSERT_TRUE(player->ChangeState(AS_RUN));
        Run(0.2);
        if (stops) player->ChangeState(AS_STAND);  // before the cast begins
        Run(0.5);
        EXPECT_TRUE(player->IsPlayingAction("attack"));
        Run(1.2);
        EXPECT_TRUE(player->IsPlayingAction(stops ? "attack_stand" : "attack_run"));
        Run(10);
        EXPECT_EQ(player->GetCurPlayAction(), stops ? "stand" : "run");
    }
}

// The local player doesn't flee, but fear ends the cast.
TEST_F(Casts, OfAFrightenedPlayerEndWithTheStance) {
    ShipClip("attack_stand", 1, true);
    Skill(1, "", "stiff_time = 900");
    Cast(*player, 1);
    Run(0.1);
    auto fear = std::make_shared<VRN_FearParam>();
    fear->iState = 1;
    fear->keepTime = 3000;
    player->OnEnterFear(fear);
    EXPECT_TRUE(player->IsPlayingAction("attack_stand"));
}

// Walking cuts a cast short once its `stiff_time` is over, also after another cast was interrupted.
TEST_F(Casts, HoldTheirCasterNoLongerThanTheirRowSays) {
    Skill(1, "", "stiff_time = 900");
    Skill(2, "", "stiff_time = 0");
    for (const bool afterAnother : {false, true}) {
        SCOPED_TRACE(afterAnother);
        if (afterAnother) {
            Cast(*player, 1);
            Run(0.5);
            EXPECT_FALSE(player->ChangeState(AS_RUN));
            player->BreakSkillWhenHit(1);
        }
        Cast(*player, 2);
        Run(0.1);
        EXPECT_TRUE(player->ChangeState(AS_RUN));
    }
}

TEST_F(Casts, GiveARunningCasterTheRunClipWhenTheyEnd) {
    Skill(1, "", "subtype = 6");
    Fighter* wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    Run(0.2);
    ASSERT_TRUE(wolf->ChangeState(AS_RUN));
    Run(0.2);
    EXPECT_TRUE(wolf->IsPlayingAction("attack"));
    Run(2);
    EXPECT_EQ(wolf->curActorState(), AS_RUN);
    EXPECT_TRUE(wolf->IsPlayingAction("run"));
}

// Effects that roll or fly on their own go on when their caster is free again, or is struck.
TEST_F(Casts, WithAMovingEffectOutlastTheirClip) {
    Skill(1, Damage(R"(hitTime="1.5")") + R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="0"/>)",
          "skill_end = 2000, stop_casting = true");
    for (const bool isStruck : {false, true}) {
        SCOPED_TRACE(isStruck);
        Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0});
        hits.clear();
        Cast(*wolf, 1, {sheep});
        Run(0.8);
        EXPECT_EQ(wolf->curActorState(), AS_ATTACK);
        if (isStruck) wolf->RequestChangeState(NewState(AS_BEHIT));
        Run(0.4);
        EXPECT_NE(wolf->curActorState(), AS_ATTACK);
        Run(1.2);
        EXPECT_EQ(HitTimes(), Times{1.5});
        EXPECT_EQ(Out(), "");
        wolf->RecycleObj();
        sheep->RecycleObj();
    }
}

TEST_F(Casts, DontStopTheClipOfTheNextCast) {
    Skill(1, "", "subtype = 6, skill_end = 500");
    Skill(2, "", "skill_end = 2000");
    ShipClip("attack", 2);
    Fighter* wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    Run(0.2);
    Cast(*wolf, 2);
    Run(0.6);
    EXPECT_EQ(wolf->curActorState(), AS_ATTACK);
    EXPECT_EQ(wolf->m_curCastSkillID, 2);
    EXPECT_TRUE(wolf->IsPlayingAction("attack"));
}

TEST_F(Casts, OfThePlayerAndItsPetShowTheNamesOfSpecialSkills) {
    std::string names;
    CoreEntry::gEventMgr()->AddListener(GE_FLY_SKILL,
                                        [&](GameEvent, EventArg event) { names += event->stringParameter; });
    Skill(1, "", "showtype = 69, name = 'Comet '");
    Skill(2, "", "showtype = 1, name = 'Strike '");
    Skill(3, "", "showtype = 69, subtype = 2, name = 'Echo '");
    auto* other = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    auto *pet = NewActor<CPetObject>(AT_PET), *othersPet = NewActor<CPetObject>(AT_PET);
    player->serverID = 5;
    pet->SetMaster(player);
    othersPet->SetMaster(other);
    for (const auto& [caster, seen] : {std::pair<CActorObject*, const char*>(player, "Comet "),
                                       {pet, "Comet "},
                                       {other, ""},
                                       {othersPet, ""}}) {
        for (const int skill : {2, 3, 1}) Cast(*caster, skill), Run(3);
        EXPECT_EQ(std::exchange(names, {}), seen) << caster->m_ActorType;
    }
}

// Agents fight for both players in the arena.
TEST_F(Casts, OfAnAgentDontInterruptEachOther) {
    Skill(1, "", "priority = 5, min_dis = 3");
    player->m_skillBindsDict = {{0, 1}};
    player->SelectTarget(NewActor(AT_MONSTER, {51, 0, 0}));
    int casts = 0;
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, [&](GameEvent, EventArg) { ++casts; });
    player->object()->Add<PlayerAgent>();
    Run(2.5);
    EXPECT_EQ(casts, 3);
}

// Otherwise the game would stall at the first cast of each monster in a dungeon, and of the player on each map.
TEST_F(Casts, CanBeLoadedInAdvance) {
    for (int id = 1; id <= 5; ++id) {
        Pooled(engine::Format("Effect/hurt{0}", id), "");
        Skill(id, "", engine::Format("pfx_hurt = 'Effect/hurt{0}'", id));
    }
    const auto takeLoaded = [] {
        std::vector<SceneObject*> effects;
        engine::FindAny<SpawnPool>()->node()->EachBelow([&](engine::Node& node) {
            if (node.Name().starts_with("hurt")) effects.push_back(node.Owner());
        });
        std::multiset<std::string> names;
        for (SceneObject* effect : effects) {
            names.insert(effect->name);
            engine::DestroyNow(effect);  // as the next load of a map does
        }
        return names;
    };
    using Names = std::multiset<std::string>;
    Row("GetMonsterCfg", 9, "default_skill_id = 1, skill_id = '2,3', condition_skills = '7'");
    Row("GetMonsterSkillTable", 7, "skill_id = '4'");
    CoreEntry::gObjPoolMgr()->initMonsterSkillPool(9);
    EXPECT_EQ(takeLoaded(), (Names{"hurt1(Clone)", "hurt2(Clone)", "hurt3(Clone)", "hurt4(Clone)"}));

    PlayerData::Instance()->SkillData().Skills = {{1, 2}, {3, 5}};
    for (int map = 0; map < 2; ++map) {
        CoreEntry::gObjPoolMgr()->initObjectPool();
        EXPECT_EQ(takeLoaded(), (Names{"hurt2(Clone)", "hurt5(Clone)"})) << map;
    }
    EXPECT_EQ(Out(), "");
}

// The caster leaves its attack when the cast ends, also after a preview or another skill in between.
TEST_F(Casts, FreeTheirCasterWhenTheyEnd) {
    constexpr int kRefused = 2, kMagicKey = 3;
    Skill(1, Damage(R"(hitTime="0.1")"), "stiff_time = 900");
    Skill(kRefused, "");
    Skill(kMagicKey, "", "showtype = 63");
    const std::pair<const char*, std::function<void()>> meanwhile[] = {
        {"a preview",
         [&] {
             player->OnShowSkillScope(kRefused);
             Run(0.1);
             Fire(GE_NOTIFY_HIDE_SKILL_SCOPE,
                  [&](EventParameter& p) { p.intParameter = kRefused, p.goParameter = player->object(); });
         }},
        {"a preview that stays", [&] { player->OnShowSkillScope(kRefused); }},
        {"another skill", [&] { player->OnCastSkill(kRefused); }},
        {"a magic key", [&] { player->OnCastSkill(kMagicKey); }},
    };
    for (const auto& [name, act] : meanwhile) {
        SCOPED_TRACE(name);
        Cast(*player, 1);
        Run(0.3);
        act();
        EXPECT_EQ(player->curActorState(), AS_ATTACK);
        Run(1.5);
        EXPECT_EQ(player->curActorState(), AS_STAND_ATTACK);
        EXPECT_EQ(player->m_curCastSkillID, 0);
        player->OnHideSkillScope(kRefused);
        EXPECT_EQ(Out(), "");
    }
}

// The second blow of a series replaces the first one only during the first one's clip.
TEST_F(Casts, AlternateInASeriesOfAttacks) {
    ShipFile("Data/skill/ComposeSkillDesc.xml", R"(<root>
        <r srcSkillID="1" dstSkillID="1" composeSkillID="2"><action changeTime="0.4"/></r>
        <r srcSkillID="2" dstSkillID="1" composeSkillID="1"><action changeTime="0.4"/></r></root>)");
    Skill(1, "");
    Skill(2, "");
    const auto blow = [this](double later) {
        Step(later);
        player->OnCastSkill(1);
        return player->m_curCastSkillID;
    };
    for (int series = 0; series < 2; ++series) {
        EXPECT_EQ(blow(0), 1);
        EXPECT_EQ(blow(0.2), 1) << "too early";
        EXPECT_EQ(blow(0.3), 2);
        EXPECT_EQ(blow(0.5), 1);
        EXPECT_EQ(blow(2), 1) << "a new series";
        Step(2);
    }
    EXPECT_EQ(blow(0), 1);
    Step(0.2);
    ASSERT_TRUE(player->ChangeState(AS_RUN));
    EXPECT_EQ(blow(1), 1) << "the player has run away from the first blow";
}

TEST_F(Casts, StayTheCurrentCastDuringTheirSubSkills) {
    Skill(1, R"(<compositedSkillCell prefabPath="Skill/Cell/VRN_CompositedSkillCell">
                    <subSkillDesc skillId="2" delayTime="0.2"/><subSkillDesc skillId="2" delayTime="0.4"/>
                </compositedSkillCell>)",
          "subtype = 6, skill_end = 2000, stiff_time = 1000");
    Skill(2, Damage(R"(hitTime="0")"), "skill_end = 300, subtype = 6");
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0});
    Cast(*wolf, 1, {sheep});
    Run(1.5);
    EXPECT_EQ(HitTimes(), (Times{0.3, 0.5}));
    EXPECT_EQ(wolf->curActorState(), AS_ATTACK);
    EXPECT_EQ(wolf->m_curCastSkillID, 1);
    Run(1);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
    EXPECT_EQ(Out(), "");

    // The preparation of another cast keeps the caster busy, which then refuses the sub-skills.
    Skill(3, kPrepare + R"(<compositedSkillCell prefabPath="Skill/Cell/VRN_CompositedSkillCell">
                               <subSkillDesc skillId="2" delayTime="0.2"/></compositedSkillCell>)",
          "subtype = 6, stiff_time = 1000");
    Cast(*wolf, 1, {sheep});
    Run(0.1);
    Cast(*wolf, 3, {sheep});
    Run(4);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
    EXPECT_EQ(wolf->m_curCastSkillID, 0);
}

TEST_F(Casts, EnoughDamageBreaksAPreparation) {
    Skill(1, kPrepare + R"(<attackBreak prefabPath="Skill/Cell/VRN_BreakPrepareCell" stage="0" breakDamageHP="100">
                               <behitAction action="reel"/></attackBreak>)" +
                 Damage(R"(hitTime="0")"));
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0});
    const auto hurt = [](const CActorObject& actor, int damage) {
        Fire(GE_DAMAGE_CHANGE,
             [&](EventParameter& p) { p.intParameter = actor.m_nEntity, p.intParameter2 = damage; });
    };
    Cast(*wolf, 1, {sheep});
    Run(0.1);
    hurt(*wolf, 60);
    hurt(*sheep, 60);
    EXPECT_NE(wolf->GetCurPlayAction(), "reel");
    hurt(*wolf, 60);
    EXPECT_EQ(wolf->GetCurPlayAction(), "reel");
    Run(1);
    EXPECT_TRUE(hits.empty());
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
    EXPECT_EQ(Out(), "");
}

// Whatever announces the attack ends with the preparation: the mark, the boss's turning, and its next clip.
TEST_F(Casts, ABrokenPreparationAnnouncesNothing) {
    for (const char* mark : {"yuan", "changfang"})
        ShipFile(engine::Format("Effect/skill/remain/fx_yujing_{0}.sceneobject", mark), R"({"tag": "mark"})");
    Skill(1, R"(<prepareStage open="true" keepTime="2"><isLookAtTarget value="true"/></prepareStage>
                <attackBreak prefabPath="Skill/Cell/VRN_BreakPrepareCell" stage="0" breakDamageHP="100">
                    <behitAction action="reel"/></attackBreak>
                <actionCell prefabPath="Skill/Cell/VRN_ActionCell" stage="0" name="idle" delayTime="0.3">
                    <rect length="4" width="2"/></actionCell>)");
    Row("GetSkillActionTable", 1, "animation = 'attack', skillWarning = 2");
    Fighter *boss = NewFighter(1, {}, AT_BOSS), *sheep = NewFighter(2, {2, 0, 0});
    Cast(*boss, 1, {sheep});
    Run(0.2);
    EXPECT_EQ(engine::FindAllTagged("mark").size(), 2u);
    EXPECT_GT(boss->node()->forward().x, 0.9f);
    Fire(GE_DAMAGE_CHANGE, [&](EventParameter& p) { p.intParameter = boss->m_nEntity, p.intParameter2 = 100; });
    sheep->SetPosition({0, 0, 2});
    Run(0.3);
    EXPECT_EQ(boss->GetCurPlayAction(), "reel");
    EXPECT_GT(boss->node()->forward().x, 0.9f);
    EXPECT_TRUE(engine::FindAllTagged("mark").empty());
    Run(0.4);
    EXPECT_EQ(boss->curActorState(), AS_STAND);
}

TEST_F(Casts, ABarShowsWhatBreaksAPreparation) {
    Skill(1, R"(<prepareStage open="true" keepTime="2.5"/>
                <attackBreak prefabPath="Skill/Cell/VRN_BreakPrepareCell" stage="0" breakDamageHP="100">
                    <UI used="true"/></attackBreak>)");
    std::string shown;
    for (const std::string event : {"SHOW", "SET_TIME_VAULE", "SET_PERCENT_VAULE", "HIDE"})
        VRN_UIEventMgr::RegisterEvent("EU_DPSBAR_" + event, [&shown, event] {
            shown += event;
            if (event != "HIDE")
                shown += engine::Format(" {0}", VRN_UIEventMgr::GetArg(UIEventParam::Param1).As<float>());
            shown += "\n";
        });
    Fighter* boss = NewFighter(1, {}, AT_BOSS);
    for (const bool again : {false, true}) {
        SCOPED_TRACE(again);
        shown.clear();
        Cast(*boss, 1);
        Run(1.2);
        EXPECT_EQ(VRN_UIEventMgr::GetArg(UIEventParam::Param2).As<float>(), 2.5f);
        for (const int damage : {40, 70})
            Fire(GE_DAMAGE_CHANGE,
                 [&](EventParameter& p) { p.intParameter = boss->m_nEntity, p.intParameter2 = damage; });
        Run(2);
        EXPECT_EQ(shown, "SHOW 1\nSET_TIME_VAULE 1\nSET_PERCENT_VAULE 0.6\nSET_PERCENT_VAULE 0\nHIDE\n");
        EXPECT_EQ(boss->curActorState(), AS_STAND);
    }

    // Of two bosses, the bar shows the one that has begun last.
    Fighter* twin = NewFighter(1, {5, 0, 0}, AT_BOSS);
    shown.clear();
    Cast(*boss, 1);
    Run(0.6);
    Cast(*twin, 1);
    Run(0.6);
    for (const auto& [actor, damage] : {std::pair(boss, 40), {twin, 60}, {boss, 70}})
        Fire(GE_DAMAGE_CHANGE,
             [&](EventParameter& p) { p.intParameter = actor->m_nEntity, p.intParameter2 = damage; });
    Run(0.6);
    EXPECT_EQ(shown, "SHOW 1\nSHOW 1\nSET_PERCENT_VAULE 0.4\nSET_TIME_VAULE 1\n");
    Run(2);
    EXPECT_TRUE(shown.ends_with("HIDE\n"));

    // When that preparation ends, the bar returns to the one before.
    Cast(*boss, 1);
    Run(0.6);
    Cast(*twin, 1);
    Run(0.6);
    shown.clear();
    for (const auto& [actor, damage] : {std::pair(boss, 40), {twin, 100}})
        Fire(GE_DAMAGE_CHANGE,
             [&](EventParameter& p) { p.intParameter = actor->m_nEntity, p.intParameter2 = damage; });
    Run(0.1);
    EXPECT_EQ(shown, "SET_PERCENT_VAULE 0\nHIDE\nSHOW 1\nSET_TIME_VAULE 1\nSET_PERCENT_VAULE 0.6\n");
    Run(2);
    EXPECT_TRUE(shown.ends_with("HIDE\n"));
}

TEST_F(Casts, ReturnEverythingAfterFillingThePools) {
    Skill(1, R"(<compositedSkillCell prefabPath="Skill/Cell/VRN_CompositedSkillCell">
                    <subSkillDesc skillId="1"/><subSkillDesc skillId="2"/><subSkillDesc skillId="99"/>
                </compositedSkillCell>)",
          "subtype = 6");
    Skill(2, kPrepare + R"(<stealthCell prefabPath="Skill/Cell/VRN_StealthCell" stage="0"/>)" +
                 Damage(R"(hitTime="0")", R"(<frameStop time="1" prefabPath="Skill/Cell/VRN_FrameStopCellEx"/>)"));
    const auto* pool = engine::FindAny<SpawnPool>();
    EXPECT_FALSE(pool->Holds("Skill/Cell/VRN_DamageCell"));
    CoreEntry::gObjPoolMgr()->PreLoadSkill(1, 0);
    for (const char* path : {"Skill/Cell/VRN_CompositedSkillCell", "Skill/Cell/VRN_DamageCell",
                             "Skill/Cell/VRN_StealthCell", "Skill/Cell/frameStop", "Effect/cast"})
        EXPECT_TRUE(pool->Holds(path)) << path;
    Run(0.1);
    EXPECT_EQ(engine::FindAllTagged("pooled").size(), 0u);
    EXPECT_EQ(engine::Clock::Scale(), 1);
}

// ---- hits

TEST_F(Casts, HitOnlyEnemiesThatTheSkillCanReach) {
    const std::string again = R"(<repeate value="true" diff="0.2" keep="1"/>)";
    Skill(1, Damage(R"(hitTime="0.1")", again));
    Skill(2, Damage(R"(hitTime="0.1")"), "effect_1 = 2");
    Row("GetEffectTable", 2, "range = 1, distance = 3");  // hits the selected target only
    Fighter *wolf = NewFighter(1, {}), *near = NewFighter(2, {2, 0, 0}), *far = NewFighter(2, {9, 0, 0}),
            *friendly = NewFighter(1, {1, 0, 0});
    Cast(*wolf, 1, {near, far, friendly});
    Run(1.3);
    EXPECT_EQ(HitTimes(), (Times{0.1, 0.1, 0.3, 0.3}));
    for (const Hit& hit : hits) EXPECT_NE(hit.target, friendly);

    const struct {
        CActorObject* selected;
        std::size_t struck;
    } cases[] = {{near, 1}, {far, 0}, {friendly, 0}};
    for (const auto& c : cases) {
        hits.clear();
        Cast(*wolf, 2, {c.selected, near});
        Run(1.3);
        EXPECT_EQ(hits.size(), c.struck) << c.selected->GetPosition().x;
    }
}

TEST_F(Casts, ProjectilesFlyAndStrike) {
    const auto fire = [](const char* attributes, const char* bullet) {
        return engine::Format(R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine"
            fireTime="0.1" flyTime="2" neerDistance="30" bThroughFlag="0" flySpeed="1" {0}>
            <bullet {1}/></fireFlyAttack>)",
                              attributes, bullet);
    };
    const std::string plain = R"(prefab="Skill/VRN_Bullet" angle="20" )";
    Skill(1, fire("", (plain + R"(num="1")").c_str()));
    Skill(2, fire(R"(projectile="60")", (plain + R"(num="1" bTraceTarget="1")").c_str()));
    Skill(3, fire(R"(TanTanLeCount="3" TanTanLeDis="4")", R"(prefab="Skill/VRN_TanTanLe" angle="0" num="1")"));
    Skill(4, fire("", (plain + R"(num="3")").c_str()));
    Fighter *archer = NewFighter(1, {}, AT_BOSS), *first = NewFighter(2, {5, 0, 0}),
            *second = NewFighter(2, {5, 0, 3});

    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        hits.clear();
        Cast(*archer, skill, {first});
        Run(1.4);
        ASSERT_EQ(hits.size(), 1u);
        EXPECT_EQ(hits[0].target, first);
    }
    Fighter* third = NewFighter(2, first->GetPosition());  // but each shot hits only one of the two
    hits.clear();
    Cast(*archer, 1, {first});
    Run(1.4);
    EXPECT_EQ(hits.size(), 1u);
    hits.clear();
    Cast(*archer, 3, {first});  // hits the first, the second, and the first again
    Run(0.8);
    EXPECT_EQ(hits.size(), 1u);
    ASSERT_TRUE(engine::FindTagged("bullet"));
    EXPECT_TRUE(engine::FindTagged("bullet")->node()->ChildAt(0)->Owner()->Active()) << "its effect";
    Run(1.7);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(hits[1].target, second);
    EXPECT_EQ(hits[2].target, first);
    auto stun = std::make_shared<VRN_DizzyParam>();
    stun->keepTime = 9000;
    for (Fighter* stunned : {first, third}) stunned->OnEnterDizzy(stun);
    hits.clear();
    Cast(*archer, 3, {second});  // leaps to a stunned one only when there is nobody else
    Run(2.5);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_NE(hits[1].target, second);
    EXPECT_EQ(hits[2].target, second);

    Cast(*archer, 4);
    Run(0.16);
    std::multiset<int> yaws;
    for (const auto& bullet : engine::FindAllTagged("bullet"))
        yaws.insert(int(std::round(std::remainder(bullet->node()->eulerAngles().y, 360))));
    EXPECT_EQ(yaws, (std::multiset{-20, 10, 30}));
    Run(3);
    EXPECT_TRUE(engine::FindAllTagged("bullet").empty());
    EXPECT_EQ(Out(), "");
}

// The next cast uses the same objects of the pool.
TEST_F(Casts, TheShotsThatTheyCarryEndWithThem) {
    constexpr int kBreakable = 1, kUnbreakable = 2;
    for (const int skill : {kBreakable, kUnbreakable})
        Skill(
            skill,
            R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1" flyTime="9"
                  neerDistance="30" bThroughFlag="1" flySpeed="0"><bullet prefab="Skill/VRN_Bullet" angle="0" num="2"
                  bAttachToSkill="1"/></fireFlyAttack>)",
            skill == kUnbreakable ? "skill_end = 300, subtype = 6" : "skill_end = 300, stop_casting = true");
    Fighter* wolf = NewFighter(1, {});
    const auto shots = [] { return engine::FindAllTagged("bullet").size(); };
    for (const auto& [skill, broken] :
         {std::pair(kBreakable, false), {kBreakable, true}, {kUnbreakable, false}, {kBreakable, false}}) {
        SCOPED_TRACE(testing::Message() << skill << " " << broken);
        Cast(*wolf, skill);
        Run(0.06);
        EXPECT_EQ(shots(), 0u);
        Run(0.14);
        EXPECT_EQ(shots(), 2u);
        EXPECT_EQ(engine::FindTagged("bullet")->node()->localPosition(), Vec3(0));
        if (broken) wolf->RequestChangeState(NewState(AS_BEHIT));
        Run(1.5);
        EXPECT_EQ(shots(), 0u);
    }
}

TEST_F(Casts, AShotLeapsBetweenEnemiesWhoStandTogether) {
    Skill(1,
          R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1" flyTime="2"
        neerDistance="30" bThroughFlag="0" flySpeed="1" TanTanLeCount="4" TanTanLeDis="3">
        <bullet prefab="Skill/VRN_TanTanLe" angle="0" num="1"/></fireFlyAttack>)");
    Fighter *archer = NewFighter(1, {}, AT_BOSS), *first = NewFighter(2, {5, 0, 0}),
            *second = NewFighter(2, {5, 0, 0.3f});
    Cast(*archer, 1, {first});
    Run(2.5);
    std::vector<CActorObject*> struck;
    for (const Hit& hit : hits) struck.push_back(hit.target);
    EXPECT_EQ(struck, (std::vector<CActorObject*>{first, second, first, second}));
}

TEST_F(Casts, AreRefusedInSafeAreasWhenTheirRowSaysSo) {
    Row("GetMapCfg", 1, "safearea = '0,0,0,0,10,10,10,10,0'");
    MapMgr::Instance()->EnterMapId = 1;
    Skill(1, "");
    Skill(2, "", "target_cast = 5");
    Fighter *caster = NewFighter(1, {5, 0, 5}), *target = NewFighter(2, {20, 0, 5});
    caster->m_SelectTargetObject = target;
    EXPECT_EQ(caster->CheckSkillTarget(1), 0);
    EXPECT_EQ(caster->CheckSkillTarget(2), -7);
    caster->SetPosition({15, 0, 5});
    EXPECT_EQ(caster->CheckSkillTarget(2), 0);
}

// The bullets fly through the target, which steps aside in some cases.
TEST_F(Casts, RepeatedHitsKeepTheirTargetsDuringTheNextCast) {
    Skill(1, Damage(R"(hitTime="0.1")", R"(<repeate value="true" diff="0.2" keep="4"/>)"), "subtype = 6");
    Skill(2, Damage(R"(hitTime="0.1")"));
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0}), *goat = NewFighter(2, {0, 0, 2});
    Cast(*wolf, 1, {sheep});
    Run(0.4);
    Cast(*wolf, 2, {goat});
    Run(0.4);
    sheep->mFaction = 1;  // no enemy any more
    Run(1);
    std::multiset<std::pair<int, CActorObject*>> struck;
    for (const Hit& hit : hits) struck.emplace(hit.skill, hit.target);
    EXPECT_EQ(struck, (std::multiset<std::pair<int, CActorObject*>>{
                          {1, sheep}, {1, sheep}, {1, sheep}, {1, sheep}, {2, goat}}));
}

// The target of a homing shot dies, or the shot only heals it.
TEST_F(Casts, HomingShotsDontStayInABody) {
    int skill = 0;
    for (const int arc : {0, 60})
        for (const bool heals : {false, true}) {
            SCOPED_TRACE(engine::Format("arc {0}, heals {1}", arc, heals));
            Skill(++skill,
                  engine::Format(R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine"
                      fireTime="0.1" flyTime="3" neerDistance="30" bThroughFlag="0" flySpeed="1" projectile="{0}">
                      <bullet prefab="Skill/VRN_Bullet" angle="0" num="1" bTraceTarget="1"/></fireFlyAttack>)",
                                 arc),
                  heals ? "faction_limit = 2" : "");
            Fighter *archer = NewFighter(1, {}, AT_BOSS), *target = NewFighter(heals ? 1 : 2, {0, 0, 8});
            Cast(*archer, skill, {target});
            Run(0.3);
            if (!heals) target->ChangeState(AS_DEATH);
            Run(1.2);
            for (const auto& shot : engine::FindAllTagged("bullet"))
                EXPECT_GT(engine::Distance(shot->node()->position(), {0, 0, 8}), 2);
            EXPECT_TRUE(hits.empty());
            Run(2);
            archer->RecycleObj();
        }
}

TEST_F(Casts, ProjectilesFollowTheirDescription) {
    const struct {
        const char* flags;
        bool stepsAside;
        float flyTime;
        int end;  // end of the cast, in milliseconds
        std::size_t hits;
        bool flies;  // bullets still fly when the cast is over
    } cases[] = {
        {"", false, 2, 700, 1, true},
        {"", false, 2, 150, 1, true},  // they arrive after the end of the cast
        {R"(bAttackMoreThanOnce="1")", false, 2, 700, 2, true},
        {"", true, 2, 700, 0, true},
        {R"(bTraceTarget="1")", true, 2, 700, 1, true},
        {R"(bAttachToSkill="1")", false, 2, 700, 1, false},
        {R"(bEndTheSkillWhenDisappear="1")", false, 0.6f, 3000, 1, false},
    };
    ShipFile("Effect/cast.sceneobject", R"({"pos": [0, 9, 0], "rot": [0, 90, 0]})");
    NewFighter(2, {0, 0, 10});  // behind the archer
    int skill = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(engine::Format("{0} {1}", c.flags, c.stepsAside));
        Skill(++skill,
              engine::Format(R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine"
                  fireTime="0.1" flyTime="{1}" neerDistance="30" bThroughFlag="1" flySpeed="1">
                  <bullet prefab="Skill/VRN_Bullet" angle="0" num="2" {0}/></fireFlyAttack>)",
                             c.flags, c.flyTime),
              engine::Format("skill_end = {0}", c.end));
        Fighter *archer = NewFighter(1, {0, 0, 20}, AT_BOSS), *target = NewFighter(2, {0, 0, 24});
        hits.clear();
        Cast(*archer, skill, {target});
        Run(0.2);
        for (const auto& shot : engine::FindAllTagged("bullet")) {
            ASSERT_EQ(shot->node()->ChildCount(), 1u) << "the effect of the skill";
            EXPECT_EQ(shot->node()->ChildAt(0)->localPosition(), Vec3(0));
            EXPECT_EQ(shot->node()->ChildAt(0)->localRotation(), engine::Quat(1, 0, 0, 0));
        }
        if (c.stepsAside) target->SetPosition({3, 0, 24});
        Run(0.8);
        EXPECT_EQ(hits.size(), c.hits);
        EXPECT_EQ(!engine::FindAllTagged("bullet").empty(), c.flies);
        EXPECT_EQ(archer->curActorState(), AS_STAND);
        Run(3);
        engine::DestroyNow(archer->object());
        engine::DestroyNow(target->object());
    }
}

TEST_F(Casts, OfTheLocalPlayerHitThosePlayersWhomThePKModeAllows) {
    Skill(1, Damage(R"(hitTime="0.1")"));
    Skill(2, R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1"
                    flyTime="1" neerDistance="30" bThroughFlag="0" flySpeed="1">
                    <bullet prefab="Skill/VRN_Bullet" angle="0" num="1"/></fireFlyAttack>)");
    player->mFaction = 1;
    auto* rival = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 4});
    for (const int mode : {PKModeType::PK_MODE_ALL, PKModeType::PK_MODE_PEACE})
        for (const int camp : {1, 2})
            for (const int skill : {1, 2}) {
                SCOPED_TRACE(engine::Format("mode {0}, camp {1}, skill {2}", mode, camp, skill));
                PlayerData::Instance()->CurPKMode = mode;
                rival->mFaction = camp;
                rival->m_curHP = 0;
                hits.clear();
                Cast(*player, skill, {rival});
                Run(1.5);
                EXPECT_EQ(hits.size(), mode == PKModeType::PK_MODE_ALL ? 1u : 0u);
            }
}

// The local player's cast shows the hits on its own targets, and the server's report shows all others.
TEST_F(Casts, EachPlayerWhomTheLocalPlayerStrikesShowsTheHitOnce) {
    ShipFile("Effect/hurt.sceneobject", "{}");
    Skill(1, Damage(R"(hitTime="0.1")", R"(<repeate value="true" diff="0.3" keep="4"/>)"),
          "subtype = 6, pfx_hurt = 'Effect/hurt', behitEfxPos = 1");
    Skill(2, Damage(R"(hitTime="0.1")"), "pfx_hurt = 'Effect/hurt', behitEfxPos = 1");
    PlayerData::Instance()->CurPKMode = PKModeType::PK_MODE_ALL;
    auto* first = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {51, 0, 0});
    auto* second = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 1});
    const auto shown = [](const CActorObject* actor) {
        return actor->node()->DeepFindChild("E_Root")->Children().size();
    };
    const auto showsReport = [&](int skill, const CActorObject* target) {
        const std::size_t before = shown(target);
        auto report = std::make_shared<MsgData_sCastEffect>();
        report->CasterID = player->serverID, report->TargetID = target->serverID, report->SkillID = skill;
        Fire(GE_SC_SKILLEFFECT, report);
        return shown(target) > before;
    };
    Step();  // the manager listens from now on
    const auto cast = [&](int skill, CActorObject* target) {
        player->SelectTarget(target);
        player->OnCastSkill(skill);
    };
    cast(1, first);
    EXPECT_FALSE(showsReport(1, first)) << "the answer comes before the next frame";
    Run(0.2);
    EXPECT_EQ(shown(first), 1u);
    EXPECT_FALSE(showsReport(1, first));
    EXPECT_TRUE(showsReport(1, second));
    cast(2, second);  // while the first cast goes on
    Run(0.3);
    EXPECT_EQ(shown(first), 2u);
    EXPECT_EQ(shown(second), 2u);
    EXPECT_FALSE(showsReport(1, first));
    EXPECT_TRUE(showsReport(1, second));
    EXPECT_FALSE(showsReport(2, second));
    EXPECT_TRUE(showsReport(2, player));  // a skill on the player itself has no target
}

// The server has accepted the target of another player's cast, by PK modes that this client doesn't know.
TEST_F(Casts, ProjectilesOfOtherPlayersStrikeTheTargetWhomTheServerNames) {
    Skill(1, R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1"
                    flyTime="1" neerDistance="30" bThroughFlag="0" flySpeed="1">
                    <bullet prefab="Skill/VRN_Bullet" angle="0" num="1"/></fireFlyAttack>)");
    auto* archer = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 8});
    auto* friendly = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 4});  // stands in between
    for (CActorObject* actor : {static_cast<CActorObject*>(player), static_cast<CActorObject*>(friendly)}) {
        actor->mFaction = 1;
        actor->m_curHP = 0;
    }
    archer->mFaction = 1;
    archer->OnCastSkill(1, archer->serverID, player->serverID, 50000, 0);
    Run(1.5);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].target, player);
}

TEST_F(Casts, OfTheLocalPlayerGoToThoseWhomTheSkillIsFor) {
    Row("GetCampCfg", 1, "faction2 = 2, faction3 = 1");
    Skill(1, Damage(R"(hitTime="0.1")"), "min_dispk = 9");
    Skill(2, Damage(R"(hitTime="0.1")"), "min_dispk = 2, faction_limit = 2");
    player->mFaction = 1;
    player->m_SkillSelectDis = 10;
    auto* stranger = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 12});
    auto* friendly = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, -1.5f});
    Fighter* wolf = NewFighter(2, {53, 0, 0});
    stranger->mFaction = 1, friendly->mFaction = 3;
    const auto member = std::make_shared<MsgData_sTeamRole>();
    member->RoleID = friendly->serverID;
    TeamData::Instance()->Members = {member};
    Step();
    enum { Attack = 1, Heal = 2 };
    struct {
        const char* name;
        int skill;
        CActorObject *selected, *selectedThen, *struck;
        int mode = PKModeType::PK_MODE_PEACE;
        int team = 0;
    } const cases[] = {
        {"an attack, but the selected player is no enemy", Attack, stranger, wolf, wolf},
        {"a heal for a friend", Heal, friendly, friendly, friendly},
        {"a heal while an enemy is selected", Heal, wolf, wolf, nullptr},
        {"a heal without a selected actor", Heal, nullptr, nullptr, nullptr},
        {"a heal while a player is selected who may be attacked", Heal, friendly, friendly, nullptr,
         PKModeType::PK_MODE_ALL},
        {"a heal for a member of the own team who may be attacked", Heal, friendly, friendly, friendly,
         PKModeType::PK_MODE_ALL, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        PlayerData::Instance()->CurPKMode = c.mode;
        TeamData::Instance()->TeamID = c.team;
        player->SelectTarget(c.selected);
        hits.clear();
        friendly->m_curHP = wolf->m_curHP = 0;
        Fire(GE_NOTIFY_CAST_SKILL,
             [&](EventParameter& p) { p.intParameter = c.skill, p.goParameter = player->object(); });
        EXPECT_EQ(player->curActorState(), AS_ATTACK);
        EXPECT_EQ(player->m_SelectTargetObject.Get(), c.selectedThen);
        Run(1.5);
        ASSERT_EQ(hits.size(), c.struck ? 1u : 0u);
        if (!hits.empty()) {
            EXPECT_EQ(hits[0].target, c.struck);
        }
    }
}

// Other clients learn the target from the server.
TEST_F(Casts, LookTheSameOnTheScreensOfTheCasterAndOfOthers) {
    Row("GetModel", 900, "skl = 'Model/hero/hero', type = 2");
    Skill(1, R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1"
                    flyTime="1" neerDistance="30" bThroughFlag="0" flySpeed="1">
                    <bullet prefab="Skill/VRN_Bullet" angle="90" num="2" bTraceTarget="1"/></fireFlyAttack>
                <summonCell prefabPath="Skill/Cell/VRN_SummonCell" posType="6">
                    <npc npcID="900" count="1" dis="1" killBefore="0" lifeTime="0.5"/></summonCell>
                <positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="0" attachToActor="1"/>)",
          "min_dispk = 20");
    player->mFaction = 1;
    auto* other = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 0});
    for (CActorObject* caster : std::initializer_list<CActorObject*>{player, other}) {
        SCOPED_TRACE(caster == player ? "own cast" : "reported cast");
        Fighter* target = NewFighter(2, {50, 0, 8});
        hits.clear();
        if (caster == player) {
            player->SelectTarget(target);
            player->OnRunToAttack(1);
        } else {
            other->OnCastSkill(1, other->serverID, target->serverID, 50000, 8000);
        }
        Run(0.06);
        const Vec3 place = target->GetPosition();
        EXPECT_EQ(caster->State<AttackState>()->m_curSkillBase->node()->position(), place);
        EXPECT_EQ(std::ranges::count_if(CoreEntry::gActorMgr()->GetAllMonsterActors(),
                                        [&](const auto& actor) { return actor && actor->m_bSummonMonster; }),
                  1)
            << "allies who appear at the target";
        target->SetPosition({56, 0, 3});  // the projectiles follow it
        Run(1.5);
        ASSERT_FALSE(hits.empty());
        EXPECT_EQ(hits[0].target, target);
        target->RecycleObj();
    }
}

TEST_F(Casts, BreakOnlyThePropsThatTheyReach) {
    Skill(1, R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1"
                    flyTime="1" neerDistance="30" bThroughFlag="0" flySpeed="1">
                    <bullet prefab="Skill/VRN_Bullet" angle="0" num="1"/></fireFlyAttack>)");
    Skill(2, R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell"><curve offsetAngle="0" length="2">
                    <damageCell hitTime="0.2" width="2" length="6"/></curve></curveDamage>)");
    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        engine::RigidBody* pieces[2];
        for (int i = 0; i < 2; ++i) {
            engine::SceneObject* crate = engine::NewObject("crate");
            crate->Add<CBrokenObject>();
            crate->node()->SetPosition({50 + 20 * i, 1, 5});
            engine::SceneObject* piece = engine::NewObject("piece", crate->node());
            piece->Add<engine::BoxCollider>()->size = Vec3(2);
            pieces[i] = piece->Add<engine::RigidBody>();
        }
        Run(0.1);
        Cast(*player, skill);
        Run(1.5);
        EXPECT_FALSE(pieces[0]->isKinematic);
        EXPECT_TRUE(pieces[1]->isKinematic);
        engine::DestroyNow(pieces[0]->node()->Parent()->Owner());
    }
}

TEST_F(Casts, ProjectilesHitEachActorOnTheirWayOnceInLongFrames) {
    Skill(1, R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1"
                    flyTime="2" neerDistance="30" bThroughFlag="1" bAttackMoreThanOnce="1" flySpeed="2.5">
                    <bullet prefab="Skill/VRN_Bullet" angle="0" num="1"/></fireFlyAttack>)");
    Fighter* archer = NewFighter(1, {}, AT_BOSS);
    for (float distance = 8; distance < 14; distance += 0.6f) {
        Fighter *target = NewFighter(2, {0, 0, distance}), *grazed = NewFighter(2, {0.6f, 0, distance - 2});
        hits.clear();
        Cast(*archer, 1, {target});
        Step(2, 0.2);
        ASSERT_EQ(hits.size(), 2u) << distance;
        EXPECT_EQ(hits[0].target, grazed);
        EXPECT_EQ(hits[1].target, target);
        target->RecycleObj();
        grazed->RecycleObj();
    }
}

TEST_F(Casts, RollingEffectsTurnBackFromActorsAlsoInLongFrames) {
    Pooled("Skill/Cell/VRN_PositionCell", R"({"class": "VRN_PositionCell"},
        {"class": "SphereCollider", "fields": {"radius": 0.3, "isTrigger": true}})");
    Skill(1, R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="30"><point/>
                    <point z="9" skipWhenTouch="1"/><point z="2" skipWhenTouch="1"/></positionCell>)");
    for (const double frame : {0.02, 0.25})
        for (const float distance : {4.0f, 5.0f, 7.0f, 9.0f, 9.5f}) {
            SCOPED_TRACE(engine::Format("{0} {1}", frame, distance));
            Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {0, 0, distance - 1.5f});
            sheep->object()->GetBelow<engine::CapsuleCollider>()->center.z = 1.5f;  // as on models of long animals
            Cast(*wolf, 1);
            const auto place = [] {
                const auto* cell = engine::FindAny<VRN_PositionCell>();
                return cell ? cell->node()->position().z : 0;
            };
            float farthest = 0, last = 0;
            for (double time = 0; time < 1; time += frame) {
                Step(frame, frame);
                farthest = std::max(farthest, place());
                if (place() < last) {
                    EXPECT_LT(engine::FindAny<VRN_PositionCell>()->node()->forward().z, 0) << "it rolls ahead";
                }
                last = place();
            }
            EXPECT_LT(farthest, distance + 0.6f);
            EXPECT_NEAR(place(), 2, 0.1f);
            wolf->RecycleObj();
            sheep->RecycleObj();
        }
}

// The cast ends on time, and a projectile may jump over its target in each frame.
TEST_F(Casts, HitAsOftenInLongFrames) {
    const std::string repeats = R"(hitTime="0.1"><repeate value="true" diff="0.1" keep="8"/></damage>)";
    const auto shot = [](const char* kind, const char* attributes, const char* bullet) {
        return engine::Format(R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine"
                                     fireTime="0" flyTime="3" neerDistance="20" {1}>
                                     <bullet prefab="Skill/{0}" angle="0" num="1" {2}/></fireFlyAttack>)",
                              kind, attributes, bullet);
    };
    const std::string carries = R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="20"
        delayMovingTime="0"><point/><point z="12"/></positionCell>)";
    const struct {
        std::string cells;
        int near, far;  // hits
    } cases[] = {
        {R"(<damage prefabPath="Skill/Cell/VRN_DamageCell" type="1" )" + repeats, 9, 9},
        {R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" )" + repeats, 9, 9},
        {shot("VRN_TanTanLe", R"(bThroughFlag="0" flySpeed="2" TanTanLeCount="5" TanTanLeDis="9")", ""), 3, 2},
        {shot("VRN_Bullet", R"(bThroughFlag="1" flySpeed="2")", R"(bTraceTarget="1")"), 1, 1},
        {shot("VRN_Bullet", R"(bThroughFlag="1" flySpeed="2")", R"(bTraceTarget="1" bAttackMoreThanOnce="1")"), 1,
         0},
        {shot("VRN_Bullet", R"(bThroughFlag="0" flySpeed="2" projectile="60")", R"(bTraceTarget="1")"), 1, 0},
        {shot("VRN_Bullet", R"(bThroughFlag="0" flySpeed="2" projectile="60")", ""), 1, 0},
        {shot("VRN_Bullet", R"(bThroughFlag="1" flySpeed="0")", R"(bAttachToSkill="1" bAttackMoreThanOnce="1")") +
             carries,
         1, 1},
    };
    Fighter *wizard = NewFighter(1, {}, AT_BOSS), *near = NewFighter(2, {0, 0, 5}),
            *far = NewFighter(2, {0, 0, 8});
    int skill = 0;
    for (const auto& c : cases) {
        Skill(++skill, c.cells, "skill_end = 2000");
        for (const double frame : {0.02, 0.1, 0.2, 0.33}) {
            hits.clear();
            Cast(*wizard, skill, {near, far});
            if (frame > 0.3) {  // a single long frame during the flight
                Step(0.1, 0.02);
                Step(frame, frame);
            }
            Step(4, frame > 0.3 ? 0.02 : frame);
            EXPECT_EQ(std::ranges::count(hits, near, &Hit::target), c.near) << skill << ", frames of " << frame;
            EXPECT_EQ(std::ranges::count(hits, far, &Hit::target), c.far) << skill << ", frames of " << frame;
        }
    }
}

// The target is recycled during the flight, and another actor gets its model.
TEST_F(Casts, ProjectilesForgetARecycledTarget) {
    const auto fire = [](const char* attributes, const char* bullet) {
        return engine::Format(R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine"
            fireTime="0.1" flyTime="3" neerDistance="30" bThroughFlag="0" flySpeed="1" {0}>
            <bullet num="1" angle="0" {1}/></fireFlyAttack>)",
                              attributes, bullet);
    };
    Skill(1, fire("", R"(prefab="Skill/VRN_Bullet" bTraceTarget="1")"));
    Skill(2, fire(R"(TanTanLeCount="3" TanTanLeDis="4")", R"(prefab="Skill/VRN_TanTanLe")"));
    Fighter* archer = NewFighter(1, {}, AT_BOSS);
    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        Fighter* target = NewFighter(2, {0, 0, 8});
        const engine::Ref<SceneObject> model = target->object();
        Cast(*archer, skill, {target});
        Run(0.3);
        ASSERT_EQ(engine::FindAllTagged("bullet").size(), 1u);
        target->RecycleObj();
        Fighter* next = NewFighter(2, {9, 0, -5});
        ASSERT_EQ(next->object(), model.Get());
        Run(4);
        EXPECT_TRUE(hits.empty());
        EXPECT_TRUE(engine::FindAllTagged("bullet").empty());
        next->RecycleObj();
    }
}

TEST_F(Casts, LightningLeapsFromEnemyToEnemy) {
    Skill(1, R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" hitTime="0.1">
                    <dizzyState keepTime="300"/></damage>)",
          "effect_1 = 2");
    Row("GetEffectTable", 2, "range = 2, distance = 3");
    Fighter* wizard = NewFighter(1, {});
    Fighter *b = NewFighter(2, {6, 0, 0}), *a = NewFighter(2, {3, 0, 0});
    NewFighter(2, {20, 0, 0});
    NewFighter(2, {4, 0, 0})->ChangeState(AS_DEATH);
    Cast(*wizard, 1);
    Run(0.3);
    EXPECT_EQ(a->curActorState(), AS_DIZZY);
    EXPECT_TRUE(std::ranges::any_of(a->Get<engine::ClipPlayer>()->Each(),
                                    [](const auto& clip) { return clip->speed == 1.5f; }));
    EXPECT_NE(b->curActorState(), AS_DIZZY);
    Run(2.7);
    EXPECT_EQ(HitTimes(), (Times{0.1, 0.4}));
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].target, a);
    EXPECT_EQ(hits[1].target, b);
    b->RecycleObj();
    hits.clear();
    Cast(*wizard, 1);
    Run(3);
    EXPECT_EQ(hits.size(), 1u);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, LightningIsShownAtItsActorsOnly) {
    Skill(1, R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" hitTime="0.1"/>)", "effect_1 = 2");
    Row("GetEffectTable", 2, "range = 2, distance = 3");
    Pooled("Effect/scence/fx_shandian", R"({"class": "LineRenderer"})");
    const struct {
        int disappears;  // the enemy that disappears between the two leaps
        std::set<int> leaps;
    } cases[] = {{-1, {10, 13}}, {0, {16}}, {1, {10}}};
    for (const bool hasChest : {true, false})
        for (const auto& c : cases) {
            SCOPED_TRACE(testing::Message() << hasChest << " " << c.disappears);
            Fighter* actors[] = {NewFighter(2, {13, 0, 0}), NewFighter(2, {16, 0, 0}), NewFighter(1, {10, 0, 0})};
            for (const Fighter* actor : actors)
                if (engine::Node* chest = hasChest ? nullptr : actor->GetChestSocket())
                    engine::DestroyNow(chest->Owner());
            Cast(*actors[2], 1);
            Run(0.2);
            if (c.disappears >= 0) actors[c.disappears]->RecycleObj();
            actors[2]->OnStealthState(true, true);
            Run(0.4);
            std::set<int> leaps;
            for (const auto& object : engine::FindAllTagged("pooled"))
                if (object->name == "fx_shandian(Clone)") {
                    leaps.insert(int(object->node()->position().x));
                    EXPECT_GE(object->node()->position().y, 1) << "at the feet of an invisible actor";
                    EXPECT_EQ(object->node()->rotation(), engine::Quat(1, 0, 0, 0));  // of the line's own points
                    EXPECT_EQ(object->Get<engine::LineRenderer>()->positions,
                              (std::vector{Vec3(0), Vec3(c.disappears == 0 ? 0 : 3, 0, 0)}));
                }
            EXPECT_EQ(leaps, c.leaps);
            Run(3);
            for (int i = 0; i < 3; ++i)
                if (i != c.disappears) actors[i]->RecycleObj();
        }
}

TEST_F(Casts, ACurveStrikesOneRectangleAfterTheOther) {
    const std::string segment =
        R"(<curve offsetAngle="0" length="2"><damageCell hitTime="0.25" width="2" length="1.5"/></curve>)";
    Skill(1,
          R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell">)" + segment + segment + "</curveDamage>");
    Fighter* wolf = NewFighter(1, {}, AT_BOSS);
    Fighter *near = NewFighter(2, {0, 0, 1}), *far = NewFighter(2, {0, 0, 3});
    NewFighter(2, {0, 0, -0.5f});
    NewFighter(1, {0, 0, 1});
    Cast(*wolf, 1);
    Run(1.5);
    EXPECT_EQ(HitTimes(), (Times{0.3, 0.6}));
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].target, near);
    EXPECT_EQ(hits[1].target, far);
}

TEST_F(Casts, TheHitsOfACurveOutliveTheCastUnlessItIsBrokenOff) {
    const std::string segment =
        R"(<curve offsetAngle="0" length="0"><damageCell hitTime="0.28" width="2" length="2"/></curve>)";
    Skill(1,
          R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell">)" + segment + segment + segment +
              "</curveDamage>",
          "skill_end = 200");
    NewFighter(2, {0, 0, 1});
    const struct {
        const char* name;
        std::function<void(Fighter&)> act;
        Times hits;
    } cases[] = {
        {"the end", [](Fighter&) {}, {0.3, 0.6, 0.9}},
        {"the end that the server reports",
         [](Fighter& chief) {
             auto end = std::make_shared<MsgData_sCastEnd>();
             end->CasterID = chief.serverID, end->SkillID = 1;
             Fire(GE_SC_OTHER_CASTSKILL_END, end);
             EXPECT_EQ(chief.curActorState(), AS_STAND);
         },
         {0.3, 0.6, 0.9}},
        {"the caster's death", [](Fighter& chief) { chief.ChangeState(AS_DEATH); }, {0.3}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        hits.clear();
        Fighter* chief = NewFighter(1, {}, AT_BOSS);
        Cast(*chief, 1);
        Run(0.36);
        c.act(*chief);
        Run(1.2);
        EXPECT_EQ(HitTimes(), c.hits);
        EXPECT_EQ(Out(), "");
    }
}

TEST_F(Casts, HitAnEnemyOnceInEachCastWhenTheCasterRunsIntoIt) {
    Skill(1, R"(<colliderDamage prefabPath="Skill/Cell/VRN_CollideDamageCell"/>)");
    Fighter *wolf = NewFighter(1, {}), *boss = NewFighter(2, {}, AT_BOSS);
    const auto collide = [&] {
        Fire(GE_MOVE_COLLIDE_TARGET, [&](EventParameter& p) { p.goParameter = boss->object(); });
    };
    for (int cast = 0; cast < 2; ++cast) {
        Cast(*wolf, 1);
        Run(0.1);
        collide();
        collide();
        EXPECT_EQ(hits.size(), cast + 1u);
        Run(1.5);
    }
    NewFighter(2, {}, AT_BOSS);
    collide();
    EXPECT_EQ(hits.size(), 2u);
}

// ---- visible effects

TEST_F(Casts, PartsOfAnEffectAreAttachedToTheCasterAndRemoved) {
    ShipFile("Effect/cast.sceneobject",
             R"({"tag": "pooled", "children": [{"name": "glow", "pos": [0, 5, 0], "rot": [0, 90, 0],
        "components": [{"class": "VRN_EffectPointAttach", "fields": {"m_attachPointEnum": 11}}]}]})");
    Skill(1, "");
    Fighter* wolf = NewFighter(1, {});
    engine::Node* spine = wolf->node()->DeepFindChild("E_Spine");
    for (const bool broken : {false, true, false}) {
        Cast(*wolf, 1);
        Run(0.3);
        ASSERT_EQ(spine->Children().size(), 1u);
        EXPECT_EQ(spine->Children()[0]->localPosition(), Vec3(0));
        EXPECT_EQ(spine->Children()[0]->localRotation(), engine::Quat(1, 0, 0, 0));
        if (broken) wolf->RequestChangeState(NewState(AS_DEATH));
        Run(1.5);
        EXPECT_TRUE(spine->Children().empty());
        if (broken) spine = (wolf = NewFighter(1, {}))->node()->DeepFindChild("E_Spine");
    }
    Skill(2, "", "subtype = 6");  // a cast that goes on when its caster dies
    Cast(*wolf, 2);
    Run(0.3);
    EXPECT_EQ(spine->Children().size(), 1u);
    wolf->RecycleObj();
    EXPECT_TRUE(spine->Children().empty());
    Run(0.02);
    EXPECT_EQ(engine::FindAny<VRN_SkillBase>(), nullptr) << "effects would stay where the caster was";
    Run(2);
    wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    Run(0.3);
    engine::DestroyNow(wolf->object());  // with the part: the next use of the effect has a new one
    Run(2);
    wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    Run(0.3);
    spine = wolf->node()->DeepFindChild("E_Spine");
    EXPECT_EQ(spine->ChildCount(), 1u);
    Run(2);
    EXPECT_EQ(Out(), "");
    Cast(*wolf, 1);
    Run(0.3);
    Fire(GE_FuBen_exit);  // destroys all effects
    Run(0.02);
    EXPECT_EQ(spine->ChildCount(), 0u);
}

// The effect plays on after the cast.
TEST_F(Casts, EffectsOfAHiddenCasterStayHidden) {
    ShipFile("Effect/cast.sceneobject", R"({"children": [{"name": "glow", "tag": "effect",
        "components": [{"class": "VRN_EffectPointAttach", "fields": {"m_attachPointEnum": 11}}]}]})");
    Skill(1, "", "skill_end = 500");
    Row("GetSkillActionTable", 1, "animation = 'attack', skilleffect = 'Effect/cast', skillEfxLength = 2");
    Fighter* wolf = NewFighter(1, {});
    for (int use = 0; use < 2; ++use) {
        Cast(*wolf, 1);
        Run(0.3);
        const auto glow = engine::FindAny<VRN_EffectPointAttach>();
        ASSERT_TRUE(glow && glow->object()->Active());
        wolf->HideSelf();
        Run(1);
        EXPECT_FALSE(glow->object()->Active());
        wolf->ShowSelf();
        Run(2);
    }
    wolf->HideSelf();
    Cast(*wolf, 1);
    Run(0.3);
    wolf->ShowSelf();  // an attack may reveal it a moment later
    const auto glow = engine::FindAny<VRN_EffectPointAttach>();
    ASSERT_TRUE(glow && glow->object()->Active());
    EXPECT_EQ(glow->node()->Parent()->Name(), "E_Spine");
}

// The caster and its target step aside after 0.2 seconds.
TEST_F(Casts, ShowTheirEffectsWhenAndWhereTheirRowSays) {
    for (const std::string name : {"a", "a_S", "b", "b_S"}) Pooled("Effect/" + name, "");
    Skill(1, "");
    auto* other = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    auto* pet = NewActor<CPetObject>(AT_PET);
    pet->SetMaster(other);
    auto* ownPet = NewActor<CPetObject>(AT_PET);
    player->serverID = 77;
    ownPet->SetMaster(player);
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {});
    const struct {
        CActorObject* caster;
        const char *row, *seen;  // "NAME x PLACE, direction, parent" of each effect
        double after = 0.04;     // when they appear
        bool hasTarget = true;
    } cases[] = {
        {wolf, "skilleffect2 = 'Effect/b'", "a 0 0 90 -, b 0 0 90 -, "},
        {wolf, "resetRotation = true", "a 0 0 0 -, "},
        {wolf, "skillEfxDelay = 0.4", "a 1 0 90 -, ", 0.44},
        {wolf, "skillEfxDelay = 0.4, skillEfxPos = 1", "a 0 5 90 -, ", 0.44},
        {wolf, "skillEfxDelay = 0.4, skillEfxPos = 1", "a 0 0 90 -, ", 0.44, false},
        {wolf, "isBind = true", "a 0 0 90 hero(Clone), "},
        {wolf, "isBind = true, hangPoint = 'E_Spine', hangPoint2 = 'E_top', skilleffect2 = 'Effect/b'",
         "a 0 0 90 E_Spine, b 0 0 90 E_top, "},
        {wolf, "isBind = true, hangPoint = 'E_Spine', skillEfxPos = 1", "a 0 5 90 E_Spine, "},
        {other, "skilleffect2 = 'Effect/b'", "a_S 0 0 90 -, b_S 0 0 90 -, "},
        {pet, "", ""},  // of another player
        {ownPet, "", "a 0 0 90 -, "},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.row);
        Row("GetSkillActionTable", 1,
            engine::Format("animation = 'attack', skilleffect = 'Effect/a', skillEfxLength = 0.8, {0}", c.row));
        c.caster->SetPosition({0, 0, 0});
        c.caster->node()->SetEulerAngles({0, 90, 0});
        sheep->SetPosition({0, 0, 5});
        Cast(*c.caster, 1, c.hasTarget ? std::vector<CActorObject*>{sheep} : std::vector<CActorObject*>());
        const auto seen = [&] {
            std::set<std::string> effects;
            for (const auto& effect : engine::FindAllTagged("pooled")) {
                const engine::Node& node = *effect->node();
                EXPECT_EQ(node.localScale(), Vec3(1));
                if (effect->name.find("(Clone)") < 4)
                    effects.insert(
                        engine::Format("{0} {1} {2} {3} {4}, ", effect->name.substr(0, effect->name.find('(')),
                                       node.position().x, node.position().z, std::round(node.eulerAngles().y),
                                       node.Parent() ? node.Parent()->Name() : "-"));
            }
            return std::accumulate(effects.begin(), effects.end(), std::string());
        };
        if (c.after > 0.2) {
            Run(0.2);
            c.caster->SetPosition({1, 0, 0});
            sheep->SetPosition({0, 0, 6});
            Run(c.after - 0.24);
            EXPECT_EQ(seen(), "");
        }
        Run(0.06);
        EXPECT_EQ(seen(), c.seen);
        Run(0.7);
        EXPECT_EQ(seen(), c.seen);
        Run(1);
        EXPECT_EQ(seen(), "");
    }
}

TEST_F(Casts, HideNoShadowOfTheNextActorOnTheModel) {
    Skill(1, R"(<stealthCell prefabPath="Skill/Cell/VRN_StealthCell" disappearTime="0" duration="5"/>)");
    ShipFile("Effect/common/fx_shadow.sceneobject", "{}");
    SettingMgr::Instance()->SetPicSetting(2);  // with shadows
    Fighter* wolf = NewFighter(1, {});
    const auto hasShadow = [&] {
        const engine::Node* shadow = wolf->node()->Child("fx_shadow(Clone)");
        return shadow && shadow->Owner()->Active();
    };
    Cast(*wolf, 1);
    Run(0.1);
    EXPECT_FALSE(hasShadow());
    wolf->RecycleObj();
    wolf->object()->SetActive(true);
    wolf->Init(AT_MONSTER, 1, 5000, "");
    EXPECT_TRUE(hasShadow());
}

TEST_F(Casts, AnEffectInAModelFollowsThisModel) {
    engine::Node* all = engine::NewObject("All")->node();
    for (const float x : {1, 2}) {
        engine::Node* model = engine::NewObject("model", all)->node();
        engine::NewObject("E_top", model)->node()->SetPosition({x, 2, 0});
        auto* glow = engine::NewObject("glow", model)->Add<VRN_EffectPointAttach>();
        glow->m_attachPointEnum = AttachPoint::E_top;
        LentParts::TakeBackFrom(*model->Owner());  // it belongs to no effect
        Run(0.1);
        EXPECT_EQ(glow->node()->position(), Vec3(x, 2, 0));
    }
}

TEST_F(Casts, AfterImagesDontShowWhereAHiddenActorIs) {
    Fighter* wolf = NewFighter(1, {});
    wolf->object()->GetBelow<engine::SkinnedRenderer>()->bones = {wolf->node()};
    wolf->object()->Add<VRN_EffectRemains>();
    const auto images = [&] {
        Run(0.2);
        return std::ranges::count_if(wolf->node()->Child("__imagenodes")->Children(),
                                     [](const auto& image) { return image->Owner()->Active(); });
    };
    EXPECT_EQ(images(), 3);
    for (int frame = 0; frame < 5; ++frame) {
        wolf->SetPosition({float(frame), 0, 0});
        Step();
    }
    std::map<float, float> poses;  // by their alpha: the older, the fainter
    for (const auto& image : wolf->node()->Child("__imagenodes")->Children()) {
        const auto* renderer = image->Get<engine::MeshRenderer>();
        poses[renderer->materials[0]->color().a] = renderer->mesh->snapshot.bones.at(0).x;
    }
    EXPECT_EQ(poses, (std::map<float, float>{{0.25f, 2}, {0.5f, 3}, {0.75f, 4}}));
    auto silk = std::make_shared<engine::Material>();
    silk->Set("_MainTex", "silk");
    wolf->object()->GetBelow<engine::SkinnedRenderer>()->materials = {silk, silk};
    EXPECT_EQ(images(), 3);
    for (const auto& image : wolf->node()->Child("__imagenodes")->Children()) {
        const auto& worn = image->Get<engine::MeshRenderer>()->materials;
        ASSERT_EQ(worn.size(), 2u) << "the new clothes";
        EXPECT_EQ(worn[1]->Get("_MainTex").As<std::string>(), "silk");
    }
    wolf->OnStealthState(true, false);
    EXPECT_EQ(images(), 0);
    wolf->OnStealthState(false, false);
    EXPECT_EQ(images(), 3);
    wolf->Get<VRN_EffectRemains>()->frameCount = 2;
    EXPECT_EQ(images(), 2);
}

TEST_F(Casts, APreviewShowsTheRangeAndDoesNothingElse) {
    ShipFile("Effect/skill/remain/fx_yujing_yuanlan.sceneobject", R"({"tag": "mark"})");
    Skill(7, Damage(R"(hitTime="0")", R"(<fun angle="360" radius="3"/>)") +
                 R"(<stealthCell prefabPath="Skill/Cell/VRN_StealthCell" disappearTime="0" duration="9"/>
                    <actionCell prefabPath="Skill/Cell/VRN_ActionCell" name="idle"/>
                    <cameraZoom prefabPath="Skill/Cell/VRN_CameraZoomCell" playTime="0" distance="1"/>
                    <positionCell prefabPath="Skill/Cell/VRN_PositionCell" syncOwnerPosition="1">
                        <point x="0" y="0" z="5"/></positionCell>)");
    NewFighter(2, {1, 0, 0});
    player->mFaction = 1;
    const Vec3 place = player->GetPosition();
    const auto aim = [&](GameEvent ge) {
        Fire(ge, [&](EventParameter& p) { p.intParameter = 7, p.goParameter = player->object(); });
    };
    Run(0.02);
    aim(GE_NOTIFY_SHOW_SKILL_SCOPE);
    Run(0.3);
    EXPECT_EQ(engine::FindAllTagged("mark").size(), 1u);
    EXPECT_NE(player->GetCurPlayAction(), "idle");
    EXPECT_EQ(player->GetPosition(), place);
    EXPECT_TRUE(hits.empty());
    aim(GE_NOTIFY_HIDE_SKILL_SCOPE);
    Run(0.1);
    EXPECT_TRUE(engine::FindAllTagged("mark").empty());
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, APreviewHasTheSizeAndPlaceOfTheHit) {
    const std::string round = "fx_yujing_yuanlan", fan = "fx_yujing_shanxinglan", strip = "fx_yujing_changfanglan";
    for (const std::string& mark : {round, fan, strip})
        ShipFile("Effect/skill/remain/" + mark + ".sceneobject", R"({"tag": "mark"})");
    const std::string sector = Damage(R"(hitTime="0")", R"(<fun angle="90" radius="6"/>)");
    const struct {
        std::string cells, mark;
        Vec3 at, size;  // from the player, who looks along the x axis
        const char* area = "range = 2";
    } cases[] = {
        {Damage(R"(hitTime="0")", R"(<fun angle="360" radius="3"/>)"), round, {0, 0.35f, 0}, Vec3(7.2f)},
        {sector, fan, {0, -0.3605f, 0}, Vec3(6.18f)},
        {kPrepare + Damage(R"(stage="0" hitTime="0")", R"(<fun angle="360" radius="3"/>)"),
         round,
         {0, 0.35f, 0},
         Vec3(7.2f)},
        {sector, round, {0, 0.35f, 0}, Vec3(14.4f), "range = 1"},
        {R"(<damage prefabPath="Skill/Cell/VRN_DamageCell" type="2" hitTime="0">
                <rect length="10" width="2" offDistance="5"/></damage>)",
         strip,
         {5, 0.35f, 0},
         {4, 0, 10}},
        {R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0" flyTime="1"
                neerDistance="9" bThroughFlag="0" flySpeed="1" displayWidth="2" displayLength="9">
                <bullet prefab="Skill/VRN_Bullet" angle="0" num="1"/></fireFlyAttack>)",
         strip,
         {0, 0.35f, 0},
         {2, 0, 9}},
    };
    player->node()->SetEulerAngles({0, 90, 0});
    int skill = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.cells);
        Skill(++skill, c.cells);
        Row("GetEffectTable", skill, c.area);
        player->OnShowSkillScope(skill);
        Run(0.06);
        const auto marks = engine::FindAllTagged("mark");
        ASSERT_EQ(marks.size(), 1u);
        const engine::Node& mark = *marks[0]->node();
        EXPECT_EQ(marks[0]->name, c.mark + "(Clone)");
        EXPECT_LT(engine::Distance(mark.position() - player->GetPosition(), c.at), 0.001f);
        EXPECT_LT(engine::Distance(mark.localScale(), c.size), 0.001f);
        EXPECT_GT(mark.forward().x, 0.99f);
        player->OnHideSkillScope(skill);
    }
}

TEST_F(Casts, APreviewFollowsTheCasterUntilTheNextCastBegins) {
    ShipFile("Effect/skill/remain/fx_yujing_changfanglan.sceneobject", R"({"tag": "mark"})");
    Skill(1, R"(<damage prefabPath="Skill/Cell/VRN_DamageCell" type="2" hitTime="0.1">
                    <rect length="4" width="1" offDistance="3"/></damage>)");
    Cast(*player, 1);
    Run(0.3);
    player->OnShowSkillScope(1);
    Run(2);
    EXPECT_NE(player->curActorState(), AS_ATTACK);
    player->SetPosition({60, 0, 0});
    const auto marks = engine::FindAllTagged("mark");
    ASSERT_EQ(marks.size(), 1u);
    EXPECT_LT(engine::Distance(marks[0]->node()->position(), {60, 0.35f, 3}), 0.01f);
    EXPECT_EQ(marks[0]->node()->localScale(), Vec3(2, 0, 4));
    Cast(*player, 1);
    Run(0.1);
    EXPECT_TRUE(engine::FindAllTagged("mark").empty());
    Run(2);
    player->OnShowSkillScope(1);
    Run(0.1);
    EXPECT_EQ(engine::FindAllTagged("mark").size(), 1u);
    player->ReleaseStates();  // as when a morph gives the player another body
    EXPECT_EQ(Out(), "");
    player->OnShowSkillScope(1);
    player->ChangeState(AS_DEATH);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, PlayTheSoundsOfTheirRowAndOfTheirActions) {
    for (const int sound : {1, 2, 3, 4}) {
        ShipFile(engine::Format("sound/{0}.sound", sound), R"({"kind": "audioclip", "length": 9})");
        Row("GetAudioDesc", sound, engine::Format("triggerRatio = 100, fileName_0 = 'sound/{0}'", sound));
    }
    Skill(1, R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name="" delayTime="0.5">
                    <sound1 value="3"/><sound2 value="4"/></actionCell>)",
          "sound_id = 1, talk_sound_id = 2");
    Fighter* wolf = NewFighter(1, {});
    Cast(*wolf, 1);
    std::string heard;
    for (const double seconds : {0.3, 0.5}) {
        const std::size_t before = engine::Audio::Started().size();
        Run(seconds);
        for (std::size_t i = before; i < engine::Audio::Started().size(); ++i)
            heard += engine::Audio::Started()[i].clip->name + " ";
        heard += "| ";
    }
    EXPECT_EQ(heard, "1 2 | 3 4 | ");
    EXPECT_TRUE(wolf->IsPlayingSound());
    Run(1);
    EXPECT_FALSE(wolf->IsPlayingSound() || wolf->m_audioSourceBody->IsPlaying());

    Skill(2, "", "subtype = 6, skill_end = 600");
    Cast(*wolf, 2);
    Run(0.3);
    Cast(*wolf, 1);
    Run(0.8);  // the end of the first cast leaves the sounds of the second alone
    EXPECT_TRUE(wolf->IsPlayingSound());
}

TEST_F(Casts, AnEffectOnTheCasterOutlivesTheCast) {
    ShipFile("Effect/aura.sceneobject", R"({"tag": "pooled", "children": [{"name": "glow",
        "components": [{"class": "VRN_EffectPointAttach", "fields": {"m_attachPointEnum": 11}}]}]})");
    Skill(1,
          R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name=""><efx value="Effect/aura"/></actionCell>)",
          "skill_end = 200");
    for (const bool recycled : {false, true}) {
        Row("GetSkillActionTable", 1, "animation = 'attack', skillEfxLength = 2");
        Fighter* wolf = NewFighter(1, {});
        const engine::Node* spine = wolf->node()->DeepFindChild("E_Spine");
        Cast(*wolf, 1);
        Run(1);
        EXPECT_EQ(wolf->curActorState(), AS_STAND);
        wolf->SetPosition({7, 0, 0});
        Run(0.04);
        const auto effects = engine::FindAllTagged("pooled");
        ASSERT_EQ(effects.size(), 1u);
        EXPECT_EQ(effects[0]->node()->position(), Vec3(7, 0, 0));
        EXPECT_EQ(spine->ChildCount(), 1u);
        if (recycled)
            wolf->RecycleObj();
        else
            EXPECT_EQ((Run(1.2), spine->ChildCount()), 0u);
        Run(0.02);
        EXPECT_EQ(Out(), "");
    }
}

// Otherwise it would appear again with the next cast, which uses the same pooled object.
TEST_F(Casts, AnEffectAtThePlaceOfTheCastEndsWithIt) {
    ShipFile("Effect/aura.sceneobject", R"({"tag": "aura"})");
    Skill(1, R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name="idle" shouldAttachToOwner="0">
                    <efx value="Effect/aura"/><speed value="2"/><setStartTime value="0.4"/></actionCell>)",
          "skill_end = 200");
    Row("GetSkillActionTable", 1, "animation = 'attack', skillEfxLength = 5");
    Fighter* wolf = NewFighter(1, {});
    for (int cast = 0; cast < 2; ++cast) {
        Cast(*wolf, 1);
        Run(0.1);
        EXPECT_EQ(engine::FindAllTagged("aura").size(), 1u) << cast;
        EXPECT_EQ(wolf->Get<engine::ClipPlayer>()->Find("idle")->speed, 2);
        EXPECT_GT(wolf->GetCurActionTime("idle"), 0.4f);
        Run(0.5);
        EXPECT_TRUE(engine::FindAllTagged("aura").empty());
    }
    // Unless the row says how long an effect lasts, it ends with its curves.
    ShipFile("Effect/ray.sceneobject", R"({"tag": "ray", "components": [
        {"class": "CurveAnimator", "fields": {"delay": 0.4, "duration": 0.6}}]})");
    Skill(2, R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name=""><efx value="Effect/ray"/>
                    <speed value="2"/></actionCell>)");
    Row("GetSkillActionTable", 2, "animation = 'attack'");
    Cast(*wolf, 2);
    Run(0.4);
    EXPECT_TRUE(engine::FindTagged("ray"));
    Run(0.3);
    EXPECT_FALSE(engine::FindTagged("ray"));
}

TEST_F(Casts, AWarningEndsWithItsCast) {
    ShipFile("Effect/skill/remain/fx_yujing_yuan.sceneobject",
             R"({"tag": "mark", "children": [{"name": "liquan"}]})");
    const auto marks = [] { return engine::FindAllTagged("mark").size(); };
    Skill(1, "", "skill_end = 900");
    Skill(2, "", "skill_end = 900, subtype = 6");  // unbreakable
    for (const int skill : {1, 2}) Row("GetSkillActionTable", skill, "animation = 'attack', skillWarning = 2");
    const struct {
        const char* name;
        std::function<void(Fighter&)> act;
        int skill = 1;
    } ends[] = {
        {"the end", [&](Fighter&) { Run(1); }},
        {"a run", [](Fighter& boss) { boss.ChangeState(AS_RUN); }},
        {"death", [](Fighter& boss) { boss.ChangeState(AS_DEATH); }},
        {"the end of an unbreakable cast",
         [&](Fighter& boss) {
             boss.ChangeState(AS_DEATH);
             Run(0.6);
             EXPECT_EQ(marks(), 1u) << "the blow is still to come";
             Run(0.4);
         },
         2},
        {"the return of its model to the pool", [](Fighter& boss) { boss.RecycleObj(); }, 2},
    };
    Fighter* sheep = NewFighter(2, {2, 0, 0});
    for (const auto& end : ends) {
        SCOPED_TRACE(end.name);
        Fighter* boss = NewFighter(1, {}, AT_BOSS);
        Cast(*boss, end.skill, {sheep});
        Run(0.3);
        ASSERT_EQ(marks(), 1u);
        const engine::Node* fill = engine::FindTagged("mark")->node()->Child("liquan");
        EXPECT_NEAR(fill->localScale().x, 0.14f, 0.03f);  // fills the mark within two seconds
        end.act(*boss);
        Run(0.04);
        EXPECT_EQ(marks(), 0u);
        Run(1);
    }
}

TEST_F(Casts, TheMarkOfAnAttackFillsEachTime) {
    ShipFile("Effect/skill/remain/fx_yujing_changfang.sceneobject", R"({"tag": "mark", "children": [
        {"name": "liquan", "components": [{"class": "TweenScale", "fields": {"from": [0, 0, 0]}}]}]})");
    Skill(
        1,
        R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name=""><rect length="4" width="2"/></actionCell>)");
    Fighter* wolf = NewFighter(1, {});
    for (int cast = 0; cast < 3; ++cast) {
        Cast(*wolf, 1);
        Run(0.5);
        const auto marks = engine::FindAllTagged("mark");
        ASSERT_EQ(marks.size(), 1u);
        EXPECT_NEAR(marks[0]->node()->ChildAt(0)->localScale().x, 0.5f, 0.05f) << cast;
        if (cast == 0) Run(1);  // the second cast is interrupted by the third
    }
}

TEST_F(Casts, OfOtherPlayersAreHiddenBeyondTheDisplayLimit) {
    ShipFile("Effect/cast_S.sceneobject", R"({"tag": "shown"})");
    ShipFile("Effect/key.sceneobject", R"({"tag": "shown"})");
    Skill(1, "");
    Skill(2, "", "showtype = 63");  // a magic key
    Row("GetSkillActionTable", 2, "skilleffect = 'Effect/key', skillEfxLength = 0.5");
    Row("GetMapCfg", 1, "show_pvp = true");
    engine::RegisterScene("VRN_SceneLoad", [] {});
    MapMgr::Instance()->DoEnterScene(1);
    Run(0.1);
    auto* other = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    for (const bool isShown : {true, false}) {
        isShown ? other->ShowSkill() : other->HideSkill();
        for (const int skill : {1, 2}) {
            auto cast = std::make_shared<MsgData_sCastBegan>();
            cast->CasterID = other->serverID, cast->SkillID = skill;
            Fire(GE_SC_OTHER_CASTSKILL_BEGIN, cast);
            Run(0.2);
            EXPECT_EQ(engine::FindAllTagged("shown").size(), isShown ? 1u : 0u) << skill;
            Run(2);
        }
    }
}

// Each cast plays the weapon's clip from its beginning, and ends it. Otherwise the blade burns.
TEST_F(Casts, WeaponsPlayAlong) {
    for (const char* clip : {"burn", "spin"})
        ShipFile(engine::Format("Model/arms/{0}.asset", clip), R"({"kind": "clip", "length": 1, "loop": true})");
    const std::string blade = R"("components": [{"class": "ClipPlayer", "fields": {
        "defaultClip": {"asset": "Model/arms/burn", "kind": "clip"}}}])";
    ShipFile("Model/arms/axe.sceneobject", "{" + blade + "}");
    ShipFile(
        "Model/arms/daggers.sceneobject",
        engine::Format(R"({"children": [{"name": "DM_R_wuqi01", {0}}, {"name": "DM_L_wuqi01", {0}}]})", blade));
    Row("GetModel", 201, "skl = 'Model/arms/axe'");
    Row("GetModel", 202, "skl = 'Model/arms/daggers'");
    Skill(1, "");
    Skill(2, "");
    Row("GetSkillActionTable", 1, "animation = 'attack', ani_weapon = 'spin'");
    Row("GetSkillActionTable", 2, "animation = 'idle'");
    for (const int weapon : {201, 202}) {
        SCOPED_TRACE(weapon);
        Fighter* hero = NewFighter(1, {});
        hero->m_BaseAttr->SetProf(weapon == 202 ? 4 : 1);
        hero->ChangeWeapon(weapon);
        std::vector<engine::ClipPlayer*> blades{hero->mRightWeapon->Get<engine::ClipPlayer>()};
        if (weapon == 202) blades.push_back(hero->mLeftWeapon->Get<engine::ClipPlayer>());
        const auto expect = [&](const char* clip, float time) {
            for (engine::ClipPlayer* player : blades) {
                EXPECT_TRUE(player->IsPlaying(clip)) << clip;
                const auto spin = player->Find("spin");
                EXPECT_NEAR(spin ? spin->time : 0, time, 0.05f);
            }
        };
        Run(0.1);
        expect("burn", 0);
        Cast(*hero, 1);
        Run(0.5);
        expect("spin", 0.5f);
        Cast(*hero, 1);
        Run(0.2);
        expect("spin", 0.2f);
        Cast(*hero, 2);
        Run(0.2);
        expect("burn", 0);
        Cast(*hero, 1);
        Run(1.3);
        expect("burn", 0);

        blades[0]->defaultClip = std::make_shared<engine::Clip>();  // it only flashes when it is drawn
        Cast(*hero, 1);
        Run(1.3);
        EXPECT_FALSE(blades[0]->IsPlaying());
    }
}

// ---- effects on the camera and the clock

TEST_F(Casts, AStruckBossMovesFasterForAMoment) {
    Skill(1, Damage(R"(hitTime="0.1")", R"(<frameStop time="9" prefabPath="Skill/Cell/VRN_FrameStopCell"/>)"));
    Fighter* boss = NewFighter(2, {2, 0, 0}, AT_BOSS);
    player->mFaction = 1;
    boss->PlayAction("idle");
    const auto speed = [&] { return boss->Get<engine::ClipPlayer>()->Find("idle")->speed; };
    Cast(*player, 1, {boss});
    Run(0.2);
    EXPECT_EQ(speed(), 1.5f);
    boss->PlayAction("run");  // the speed of the first clip must be reset, not this one's
    Run(0.3);
    EXPECT_EQ(speed(), 1);
    boss->PlayAction("idle");
    Cast(*player, 1, {boss});
    Run(0.2);
    EXPECT_EQ(speed(), 1.5f);
    player->ReleaseStates();  // the cast is broken off
    EXPECT_EQ(speed(), 1);
}

TEST_F(Casts, AHitThatStopsTheClockStartsItAgain) {
    Skill(1, Damage(R"(hitTime="0.1")", R"(<frameStop time="0.3" prefabPath="Skill/Cell/VRN_FrameStopCellEx"/>)"));
    Fighter* boss = NewFighter(2, {2, 0, 0}, AT_BOSS);
    player->mFaction = 1;
    for (const bool broken : {false, true}) {
        Cast(*player, 1, {boss});
        Run(0.2);
        EXPECT_EQ(engine::Clock::Scale(), 0);
        if (broken)
            player->ReleaseStates();
        else
            Run(0.3);
        EXPECT_EQ(engine::Clock::Scale(), 1);
        Run(2);
    }
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, AHitDoesntEndASlowMotion) {
    Skill(1, Damage(R"(hitTime="0.1")", R"(<frameStop time="0.3" prefabPath="Skill/Cell/VRN_FrameStopCellEx"/>)"));
    Fighter* boss = NewFighter(2, {2, 0, 0}, AT_BOSS);
    player->mFaction = 1;
    ASSERT_TRUE(VRN_TimeScaleTool::SetValue(0.5f));
    Cast(*player, 1, {boss});
    Run(4);
    EXPECT_EQ(hits.size(), 1u);
    EXPECT_EQ(engine::Clock::Scale(), 0.5f);
    VRN_TimeScaleTool::ResetValue();
}

TEST_F(Casts, ShowTheHealthOfThoseWhomTheLocalPlayerStrikes) {
    Skill(1, Damage(R"(hitTime="0.1")"));
    player->mFaction = 1;
    Fighter *wolf = NewFighter(2, {50, 0, 2}), *selected = NewFighter(2, {50, 0, 3});
    const auto hidden = std::make_shared<std::map<VRN_PlayerHP*, double>>();  // bars also go after the test
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_DESTORY, [hidden](GameEvent, EventArg event) {
        (*hidden)[event->objParameter.As<std::shared_ptr<VRN_PlayerHP>>().get()] = engine::Clock::Now();
    });
    Cast(*NewFighter(1, {50, 0, 1}), 1, {wolf});
    Run(6);
    EXPECT_TRUE(hidden->empty());
    hits.clear();
    Cast(*player, 1, {selected, wolf});
    Run(6);
    ASSERT_EQ(hits.size(), 2u);
    ASSERT_EQ(hidden->size(), 1u);
    EXPECT_NEAR(hidden->at(wolf->Health()) - hits[0].time, 5, 0.1);
}

TEST_F(Casts, TheCameraShakesForTheLocalPlayersHits) {
    SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    auto* mode = camera->Add<VRN_ICameraBase>();
    auto* blur = camera->Add<VRN_RadialBlur>();
    blur->SetEnabled(false);
    const auto shake = [](const char* whenHit) {
        return engine::Format(
            R"(<cameraShake prefabPath="Skill/Cell/VRN_CameraShakeCell" activeWhenHit="{0}" blurtime="0.3"/>)",
            whenHit);
    };
    Skill(1, Damage(R"(hitTime="0.1")", shake("0")));
    Skill(2, Damage(R"(hitTime="0.1")", shake("1")));  // only when it hits somebody
    Cast(*player, 1);
    Run(0.3);
    EXPECT_TRUE(mode->m_cameraShake() && blur->enabled());
    Run(0.4);
    EXPECT_FALSE(mode->m_cameraShake() || blur->enabled());
    Run(1);
    Cast(*player, 1);
    Run(0.3);
    player->ReleaseStates();
    Run(0.02);
    EXPECT_FALSE(mode->m_cameraShake());
    Cast(*player, 2);
    Run(0.3);
    EXPECT_FALSE(mode->m_cameraShake());
    Cast(*NewFighter(1, {}), 1);
    Run(0.3);
    EXPECT_FALSE(mode->m_cameraShake());
    Skill(4,
          R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1" flyTime="1"
                    neerDistance="9" bThroughFlag="0" flySpeed="1">)" +
              shake("0") + "</fireFlyAttack>");
    for (CActorObject* shooter : std::initializer_list<CActorObject*>{player, NewFighter(1, {})}) {
        Cast(*shooter, 4);
        Run(0.3);
        EXPECT_EQ(bool(mode->m_cameraShake()), shooter == player) << "when the shot is fired";
        Run(1.5);
    }
    player->mFaction = 1;
    Skill(3, Damage(R"(hitTime="0.1")", shake("1")), "effect_1 = 3");  // hits only the selected enemy
    Row("GetEffectTable", 3, "range = 1, distance = 10");
    Cast(*player, 3);
    Run(0.3);
    EXPECT_FALSE(mode->m_cameraShake());
    Fighter* wolf = NewFighter(2, {50, 0, 2});
    for (const int skill : {2, 3}) {
        Cast(*player, skill, {wolf});
        Run(0.3);
        EXPECT_TRUE(mode->m_cameraShake()) << skill;
        Run(1.5);
        EXPECT_FALSE(mode->m_cameraShake()) << skill;
    }
}

TEST_F(Casts, TheCameraZoomsAndBlursForTheLocalPlayer) {
    SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    auto* mode = camera->Add<VRN_ICameraBase>();
    auto* blur = camera->Add<VRN_RadialBlur>();
    blur->SetEnabled(false);
    Skill(1, R"(<cameraZoom prefabPath="Skill/Cell/VRN_CameraZoomCell" playTime="0.2" distance="3" blurStart="0.4"
                    blurDuration="0.4"/>)");
    for (CActorObject* caster :
         {static_cast<CActorObject*>(player), static_cast<CActorObject*>(NewFighter(1, {}))}) {
        std::string seen;
        float furthest = 0;
        Cast(*caster, 1);
        for (int tenth = 0; tenth < 10; ++tenth) {
            Run(0.1);
            furthest = std::max(furthest, camera->node()->position().z);
            seen += mode->m_cameraZoom() ? blur->enabled() ? '*' : 'z' : blur->enabled() ? 'b' : '.';
        }
        EXPECT_EQ(seen, caster == player ? "..zz**bb.." : "..........");
        EXPECT_EQ(furthest, caster == player ? 3 : 0);
        EXPECT_EQ(camera->node()->position(), Vec3(0)) << "the zoom is over";
        Run(1);
    }
    Skill(2, R"(<cameraZoom prefabPath="Skill/Cell/VRN_CameraZoomCell" playTime="0" distance="3" blurStart="0"
                    blurDuration="0.4"/>)");
    Cast(*player, 2);
    Run(0.2);
    EXPECT_TRUE(mode->m_cameraZoom() && blur->enabled());
    player->ReleaseStates();
    Run(0.02);
    EXPECT_FALSE(mode->m_cameraZoom() || blur->enabled());
    EXPECT_EQ(camera->node()->position(), Vec3(0));
}

// Two zones overlap. Each hides a cloud of dust, which plays for a second.
TEST_F(Casts, TheGroundShakesWhileThePlayerStandsInOneOfItsZones) {
    SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    auto* mode = camera->Add<VRN_ICameraBase>();
    const auto newZone = [](const char* name, int x) {
        return engine::Format(R"({"name": "{0}", "pos": [{1}, 0, 0], "components": [
            {"class": "SphereCollider", "fields": {"radius": 3, "isTrigger": true}},
            {"class": "VRN_ExplosionNode", "fields": {"mEffectGo": {"node": "{0}/Dust"}}}], "children": [
            {"name": "Dust", "tag": "dust", "components": [{"class": "ParticleSystem", "fields": {"duration": 1}}]}]})",
                              name, x);
    };
    ShipFile("Quake.sceneobject", R"({"components": [{"class": "VRN_ExplosionMgr", "fields": {
        "mAniCurve": [[0, 1], [0.5, 1]]}}], "children": [)" +
                                      newZone("A", 10) + ", " + newZone("B", 14) + "]}");
    SceneObject* quake = ResLoader::Make("Quake");
    const struct {
        int x;
        std::size_t dust;
        bool shakes;
    } walk[] = {{0, 0, false}, {9, 1, true}, {12, 2, true}, {9, 1, true}, {0, 0, false}, {15, 1, true}};
    for (const auto& place : walk) {
        SCOPED_TRACE(place.x);
        player->SetPosition({place.x, 0, 0});
        Run(0.6);  // the last shake may go on
        EXPECT_EQ(engine::FindAllTagged("dust").size(), place.dust);
        int shaken = 0;
        for (int tenth = 0; tenth < 20; ++tenth) {
            Run(0.1);
            shaken += mode->m_cameraShake();
        }
        EXPECT_NEAR(shaken, place.shakes ? 10 : 0, 2);  // half of the time
    }
    SceneObject* zone = quake->node()->Child("B")->Owner();
    for (SceneObject* part : {quake, zone}) {
        while (!mode->m_cameraShake()) Run(0.1);
        part->SetActive(false);
        EXPECT_EQ(mode->m_cameraShake(), part == zone) << "the last shake of a zone may go on";
        player->SetPosition({0, 0, 0});
        Run(0.1);
        part->SetActive(true);
        Run(2);
        EXPECT_FALSE(mode->m_cameraShake());
        EXPECT_TRUE(engine::FindAllTagged("dust").empty());
        player->SetPosition({15, 0, 0});
        Run(0.6);
    }
    player->CancelCollider();  // as when it dies
    Run(0.6);
    EXPECT_EQ(engine::FindAllTagged("dust").size(), 1u);
    player->RecycleObj();  // it gets a new body elsewhere
    Run(0.6);
    EXPECT_TRUE(engine::FindAllTagged("dust").empty());
}

// ---- many casts at once

TEST_F(Casts, EndWithTheirScene) {
    engine::RegisterScene("next", [] {});
    Skill(1, Damage(R"(hitTime="0.1")", R"(<frameStop time="9" prefabPath="Skill/Cell/VRN_FrameStopCellEx"/>)"));
    const engine::Ref<Fighter> boss = NewFighter(2, {2, 0, 0}, AT_BOSS);
    player->mFaction = 1;
    Cast(*player, 1, {boss.Get()});
    Run(0.2);
    EXPECT_EQ(engine::Clock::Scale(), 0);
    engine::LoadScene("next");
    Run(0.1);
    ASSERT_FALSE(boss);
    EXPECT_EQ(engine::Clock::Scale(), 1);

    hits.clear();
    player = NewMainPlayer();
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0});
    Cast(*wolf, 1, {sheep});
    Run(1.5);
    EXPECT_EQ(HitTimes(), Times{0.1});
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, LeaveNothingBehindAfterThousandsOfRandomEnds) {
    SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    auto* mode = camera->Add<VRN_ICameraBase>();
    auto* blur = camera->Add<VRN_RadialBlur>();
    blur->SetEnabled(false);
    const std::string steps[] = {
        Damage(R"(hitTime="0.1")", R"(<repeate value="true" diff="0.1" keep="5"/>
            <frameStop time="0.05" prefabPath="Skill/Cell/VRN_FrameStopCellEx"/>
            <cameraShake prefabPath="Skill/Cell/VRN_CameraShakeCell" activeWhenHit="0" blurtime="0.2"/>)"),
        R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" hitTime="0.1"/>)",
        R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1" flyTime="1"
            neerDistance="9" bThroughFlag="1" flySpeed="1"><bullet prefab="Skill/VRN_Bullet" angle="20" num="2"
            bAttachToSkill="1" bEndTheSkillWhenDisappear="1"/></fireFlyAttack>)",
        R"(<fireFlyAttack prefabPath="Skill/Cell/VRN_FireflyCell" firePosObj="E_Spine" fireTime="0.1" flyTime="1"
            neerDistance="9" bThroughFlag="0" flySpeed="1" TanTanLeCount="4" TanTanLeDis="9">
            <bullet prefab="Skill/VRN_TanTanLe" angle="0" num="1"/></fireFlyAttack>)",
        R"(<actionCell prefabPath="Skill/Cell/VRN_ActionCell" name="idle" delayTime="0.1"><efx value="Effect/cast"/>
            <rect length="4" width="2"/></actionCell>)",
        R"(<compositedSkillCell prefabPath="Skill/Cell/VRN_CompositedSkillCell">
            <subSkillDesc skillId="1" delayTime="0.1"/><subSkillDesc skillId="2" delayTime="0.2"/>
            </compositedSkillCell>)",
        R"(<colliderDamage prefabPath="Skill/Cell/VRN_CollideDamageCell"><endCarryOffTargetTime value="0.3"/>
            </colliderDamage>)",
        R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell"><curve offsetAngle="90" length="1">
            <damageCell hitTime="0.2" width="4" length="4"/></curve></curveDamage>)",
        R"(<stealthCell prefabPath="Skill/Cell/VRN_StealthCell" disappearTime="0.1" duration="0.3"/>)",
        R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="3"><point x="1" endSkill="1"/></positionCell>)",
        R"(<cameraZoom prefabPath="Skill/Cell/VRN_CameraZoomCell" playTime="0.1" distance="1" blurStart="0"
            blurDuration="0.2"/>)",
        R"(<damage prefabPath="Skill/Cell/VRN_ThrowCell" type="1" hitTime="0.1"><fun angle="360" radius="5"/></damage>)",
        R"(<damage prefabPath="Skill/Cell/VRN_FocusAttackCell" type="1" hitTime="0.1"><fun angle="360" radius="5"/>
            </damage>)",
        R"(<summonCell prefabPath="Skill/Cell/VRN_SummonCell" posType="1"><npc npcID="900" count="2" dis="1"
            killBefore="1" lifeTime="0.5" deadthToKill="true" summonType="1"/></summonCell>)",
        R"(<moveAttack prefabPath="Skill/Cell/VRN_CurveMoveCell" moveDistance="3"><isCarryOffTarget value="true"/>
            <isStopForTarget value="true"/></moveAttack>)",
        R"(<immune prefabPath="Skill/Cell/VRN_ImmuneCell" startTime="0.1" keepTime="0.3"/>)",
        R"(<buffFactoryCell prefabPath="Skill/Cell/VRN_BuffFactoryCell" radius="3" delay="0.1"/>)",
        R"(<forceFactoryCell prefabPath="Skill/Cell/VRN_ForceFactoryCell" radius="3" speed="2" delay="0.1"
            lastTime="0.5" isAoe="1"/>)",
        R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="3" attachToActor="1" syncRotation="1"/>)",
    };
    for (const char* mark : {"fx_yujing_yuan", "fx_yujing_changfang"})
        Pooled("Effect/skill/remain/" + std::string(mark), "");
    Row("GetModel", 900, "skl = 'Model/hero/hero', type = 2");
    const std::string broken = R"(<attackBreak prefabPath="Skill/Cell/VRN_BreakPrepareCell" stage="0"
        breakDamageHP="50"><behitAction action="reel"/><UI used="true"/></attackBreak>)";
    int skills = 0;
    for (const std::string& step : steps)
        for (const bool prepares : {false, true}) {
            ++skills;
            Skill(skills, (prepares ? R"(<prepareStage open="true" keepTime="0.2"/>)" + broken : "") + step,
                  skills % 7 == 0 ? "subtype = 6, stop_casting = true" : "stop_casting = true");
            Row("GetSkillActionTable", skills,
                "animation = 'attack', skilleffect = 'Effect/cast', skillEfxLength = 0.6, skillWarning = 0.5");
        }

    std::vector<Fighter*> actors;
    const auto birth = [&](int k) {
        return NewFighter(1 + k % 2, {float(k % 5), 0, float(k / 5)}, k % 6 == 0 ? AT_BOSS : AT_MONSTER);
    };
    for (int k = 0; k < 20; ++k) actors.push_back(birth(k));
    player->mFaction = 1;
    const auto draw = [](std::size_t count) { return std::size_t(engine::Random::Int(0, int(count))); };
    int casts = 0;
    for (int frame = 0; frame < 2500; ++frame) {
        for (int k = 0; k < 4; ++k) {
            const std::size_t index = draw(actors.size());
            Fighter*& actor = actors[index];
            CActorObject* target = actors[draw(actors.size())];
            switch (draw(16)) {
                case 0:
                    actor->RequestChangeState(NewState(AS_BEHIT));
                    break;
                case 1:
                    actor->SkillEnd(0);
                    break;
                case 2:
                    if (draw(4)) break;
                    actor->RequestChangeState(NewState(AS_DEATH));
                    [[fallthrough]];
                case 3:
                    if (draw(4)) break;
                    if (draw(2))
                        actor->RecycleObj();  // the next actor uses its model
                    else
                        engine::Destroy(actor->object());
                    actor = birth(int(index));
                    break;
                case 4:
                    Fire(GE_MOVE_COLLIDE_TARGET, [&](EventParameter& p) { p.goParameter = target->object(); });
                    break;
                case 5:
                    Fire(GE_DAMAGE_CHANGE,
                         [&](EventParameter& p) { p.intParameter = actor->m_nEntity, p.intParameter2 = 30; });
                    break;
                default: {
                    CActorObject& caster = draw(8) ? static_cast<CActorObject&>(*actor) : *player;
                    Cast(caster, 1 + int(draw(std::size_t(skills))), {target, actors[draw(actors.size())]});
                    ++casts;
                }
            }
        }
        if (frame % 500 == 250) Fire(GE_FuBen_exit);  // the pools are created again
        Run(0.02);
    }
    EXPECT_GT(casts, 5000);
    EXPECT_GT(hits.size(), 500u);
    Run(5);
    EXPECT_GT(seen_.size(), 100u);
    EXPECT_EQ(Out(), "");
    EXPECT_EQ(engine::Clock::Scale(), 1);
    EXPECT_FALSE(mode->m_cameraShake() || mode->m_cameraZoom() || blur->enabled());
    EXPECT_TRUE(engine::FindAllTagged("bullet").empty());
    EXPECT_EQ(OpenCalls(), "");
    EXPECT_TRUE(player->CanBeControlledByInput());
    for (const Fighter* actor : actors) EXPECT_FALSE(actor->m_isRecoverHealth);
    hits.clear();
    for (Fighter* actor : actors)
        Fire(GE_MOVE_COLLIDE_TARGET, [&](EventParameter& p) { p.goParameter = actor->object(); });
    EXPECT_TRUE(hits.empty());
}

}  // namespace
