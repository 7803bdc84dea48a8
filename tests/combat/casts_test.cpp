// Casts and their steps: they do what their descriptions say, and leave nothing behind, however they end.
#include <set>

#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "assets/pools/spawn_pool.h"
#include "casts.h"
#include "combat/combat_records.h"
#include "combat/effect_components.h"
#include "combat/skill_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/scene.h"
#include "navigation/agents/player_agent.h"
#include "ui/panels/ui_event_mgr.h"
#include "view/camera/camera_base.h"
#include "view/effects/radial_blur.h"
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
        Shots(R"(neerDistance="9" bThroughFlag="1")",
              R"(angle="20" num="2" bAttachToSkill="1" bEndTheSkillWhenDisappear="1")"),
        Shots(R"(neerDistance="9" TanTanLeCount="4" TanTanLeDis="9")", R"(prefab="Skill/VRN_TanTanLe")"),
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
