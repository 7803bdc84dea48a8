// Hits, deaths and control effects of real monsters and players.
#include "activities/arena/arena_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/states/states_behit.h"
#include "actor/states/states_control.h"
#include "actor/states/states_death.h"
#include "actor/states/states_short.h"
#include "combat/combat_records.h"
#include "combat/effect_components.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/growth/ride_data.h"
#include "kit/map_actors.h"
#include "navigation/movers/server_player_move.h"
#include "world/preload_pool.h"

namespace {

using engine::Vec3;

// The fixture puts real monsters and players into a small world and plays time forward. A test
// asks an actor for a state, through ChangeState, a StateRequest or a control effect, lets time
// pass with Step, and then reads its state, position, clips and fired events. SetUp supplies the
// table rows and clips that the states look up, so it runs before an actor is made. The events
// gather in ear, and Told() hands them over and empties the list, so a test calls it once before
// the action to drop what came earlier.
struct States : Actors {
    static constexpr int kSkill = 5;
    static constexpr Vec3 kHere{20, 0, 20};
    // The list keeps the order of the events. The other fields hold the values of the last event
    // that had an argument: one without it leaves them as they were, and Told() doesn't reset
    // them.
    struct Ear : engine::Object {
        std::vector<int> told;  // the events that were fired, in order
        engine::Ref<engine::SceneObject> about;
        int entity = 0, model = 0;
        void Note(GameEvent ge, EventArg event) {
            told.push_back(ge);
            // The commas join the three assignments into one statement, so the check for a null
            // event guards them all.
            if (event) about = event->goParameter, entity = event->intParameter, model = event->intParameter1;
        }
    } ear;

    void SetUp() override {
        Actors::SetUp();
        Row("GetSkillTable", kSkill, "faction_limit = 4");
        Row("GetMonsterCfg", 1, "chase_speed = 4");
        // Only the first pair names its type; the other braces are converted to it. The pair 429,
        // 4 becomes the row "fval = 4" of the entry 429.
        for (const auto& [id, value] : {std::pair(428, 1), {429, 4}, {430, 2}, {431, 3}})
            Row("GetConsts", id, engine::Format("fval = {0}", value));
        for (const char* clip : {"hit014", "fit", "jump_up", "jump_down"}) ShipClip(clip, 1);
        // Only these events reach ear. A list that a test expects from Told() is therefore
        // complete for these and says nothing about others. A new expectation needs its event
        // added here first.
        for (GameEvent ge :
             {GE_SUMMON_DEATH, GE_MONSTER_DEATH, GE_PLAYER_DEATH, GE_TASK_KILL_MONSTER, GE_TASK_KILLNUM,
              GE_TASK_KILLBOSS, GE_TASK_HERONUM, GE_SWITCH_STATE_END, GE_ACTOR_CAN_BEHIT, GE_AutoUseMagicKeySkill})
            CoreEntry::gEventMgr()->AddListener(ge, EventMgr::Of(&ear, &Ear::Note));
        Step();
    }
    // The exchange leaves an empty list behind, so two calls in a row return the events only once.
    std::vector<int> Told() { return std::exchange(ear.told, {}); }
    // The time is in milliseconds, but Step takes seconds: a stun of 1000 is still on after
    // Step(0.95) and over after another Step(0.1).
    static void Stun(CActorObject& actor, float milliseconds) {
        const auto stun = std::make_shared<VRN_DizzyParam>();
        stun->keepTime = milliseconds;
        actor.OnEnterDizzy(stun);
    }
    // The caller gets the same object that the actor received, so a test can watch what the actor
    // writes to it. A sleeper that wakes up, for example, sets iState to 0. Only a freeze sets
    // bStopActor.
    static std::shared_ptr<VRN_LimitParam> Limit(CActorObject& actor, limitType kind, float milliseconds) {
        const auto limit = std::make_shared<VRN_LimitParam>();
        limit->iState = int(kind), limit->keepTime = milliseconds, limit->bStopActor = kind == limitType::Frozen;
        actor.OnEnterLimit(limit);
        return limit;
    }
};

// At a chase_speed of 4 the ten units take 2.5 s. The first 0.2 s pass before the hit, so about
// 2.3 s of walking are left when the clip ends, and the last Step(3) covers them. No second order
// to move is given: the walk goes on by itself.
TEST_F(States, AHitInterruptsAWalkingMonsterWhileTheHitClipPlays) {
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
    dynamic_cast<ServerPlayerMove&>(*wolf->m_move).OnMonsterMoveTo({kHere.x, kHere.z + 10});
    Step(0.2);
    ASSERT_TRUE(wolf->RequestChangeState(NewState(AS_BEHIT, kSkill)));
    EXPECT_EQ(wolf->curActorState(), AS_BEHIT);
    const Vec3 struck = wolf->GetPosition();
    // Without this check, a monster that had not started to walk would also pass the comparison
    // with struck below.
    EXPECT_NE(struck, kHere);
    Step(0.5);
    EXPECT_EQ(wolf->curActorState(), AS_BEHIT);
    EXPECT_TRUE(wolf->IsPlayingAction("hit001"));
    EXPECT_EQ(wolf->GetPosition(), struck);
    // This only asks. The monster stays in AS_BEHIT, so the next request is a hit during a hit.
    EXPECT_TRUE(wolf->CanChangeState(NewState(AS_ATTACK, kSkill))) << "the server may let it strike back";
    ASSERT_TRUE(wolf->RequestChangeState(NewState(AS_BEHIT, kSkill)));  // once more
    // The clip had already run for half a second, so a time below 0.1 means that it started from
    // the beginning again.
    EXPECT_LT(wolf->GetCurActionTime("hit001"), 0.1f) << "it flinches anew";
    Step(1.1);
    EXPECT_EQ(wolf->curActorState(), AS_RUN);
    Step(3);
    EXPECT_EQ(wolf->GetPosition(), kHere + Vec3(0, 0, 10));
    EXPECT_EQ(wolf->curActorState(), AS_STAND);
}

// The server walks it on only if it sends it somewhere again.
TEST_F(States, AMonsterDoesNotWalkOnWhenMoreThanAHitHasStoppedIt) {
    // These are the ways to stop a walk for good. They are over within the 1.5 s that the test
    // waits, so the monster is free to move again by then and its standing still is not just the
    // effect holding it.
    const std::pair<const char*, std::function<void(CActorObject&)>> cases[] = {
        {"knock-back", [](CActorObject& wolf) { wolf.OnHitBack(nullptr, 10, kHere.x, kHere.z, 0.1f); }},
        {"stun", [](CActorObject& wolf) { Stun(wolf, 500); }},
        {"death, then a new life",
         [](CActorObject& wolf) {
             // A plain ChangeState(AS_STAND) is refused after a death. The revival enters the
             // state by force, with a request that carries a 1.
             wolf.ChangeState(AS_DEATH);
             wolf.VRN_EnterState(NewState(AS_STAND, 1));
         }},
    };
    // With isHit the monster is struck first. A hit alone lets it walk on afterwards, so these
    // rounds show that the stronger effect cancels that continuation, too.
    for (const auto& [name, stop] : cases)
        for (const bool isHit : {false, true}) {
            SCOPED_TRACE(engine::Format("{0} {1}", name, isHit));
            auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
            dynamic_cast<ServerPlayerMove&>(*wolf->m_move).OnMonsterMoveTo({kHere.x, kHere.z + 10});
            Step(0.2);
            if (isHit) wolf->ChangeState(AS_BEHIT);
            stop(*wolf);
            Step(1.5);
            // Two places one second apart are compared, not a fixed point, as the stop may itself
            // have moved the monster. About nine units of the walk were left, more than two
            // seconds at speed 4, so a monster that walked on would still be moving now.
            const Vec3 place = wolf->GetPosition();
            Step(1);
            EXPECT_EQ(wolf->GetPosition(), place);
            EXPECT_EQ(wolf->curActorState(), AS_STAND);
        }
}

// The three moves follow one another without a reset. The walk back shows that the first
// knock-back has given the mover free again, and the second knock-back starts from where that walk
// ended.
TEST_F(MapActors, KnockedBackMonstersCanWalkAgain) {
    const Vec3 start(5, 0, 5), end(5, 0, 8);
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, start);
    wolf->OnHitBack(nullptr, 10, end.x, end.z, 0.3f);
    Step(1.5);
    // A knock-back need not end exactly on its target, so the tolerance is wider than that for the
    // walk below.
    EXPECT_LT(engine::Distance(wolf->GetPosition(), end), 0.6f);
    dynamic_cast<ServerPlayerMove&>(*wolf->m_move).OnMonsterMoveTo({start.x, start.z});
    Step(3);
    EXPECT_LT(engine::Distance(wolf->GetPosition(), start), 0.1f);
    // The target at x = 15 lies behind the wall. The monster has to stop in front of it, near x =
    // 9.5, instead of covering the whole ten units.
    wolf->OnHitBack(nullptr, 10, 15, start.z, 1);
    Step(1.5);
    EXPECT_NEAR(wolf->GetPosition().x, 9.5f, 0.6f) << "at the wall";
}

// The cast interrupts whatever the player is doing.
TEST_F(States, OnlyThePlayersOwnHitsCastTheSkillOfTheMagicKey) {
    // The player stands two units higher than the monster. The direction to it is (0, 2, -3),
    // whose normalized z is about -0.83. A monster that tilted towards the player would therefore
    // miss the -1 expected below; it has to turn around its vertical axis only.
    CPlayerObject* player = NewMainPlayer(kHere + Vec3(0, 2, 0));
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere + Vec3(0, 0, 3));
    // Strikes the wolf once and tells whether an event followed. Any event that ear listens to
    // counts, so this works only as long as a hit that doesn't kill fires none of the others.
    const auto casts = [&](CActorObject* attacker, DamageDisplayType damage) {
        wolf->m_behitParam = std::make_shared<VRN_BehitParam>();
        wolf->m_behitParam->displayType = damage;
        const StateRequest hit = NewState(AS_BEHIT, kSkill);
        hit->AttackActor = attacker;
        // Creating actors and earlier hits may have left events in the list. They must be gone
        // before the hit, or they would count as a cast.
        Told();
        EXPECT_TRUE(wolf->RequestChangeState(hit));
        return !Told().empty();
    };
    EXPECT_TRUE(casts(player, DDT_NORMAL));
    EXPECT_NEAR(wolf->node()->forward().z, -1, 0.01f) << "it turns to the player, upright";
    EXPECT_FALSE(casts(player, DDT_BUFF));  // a poison works on after the player has left
    EXPECT_FALSE(casts(NewActor(AT_REMOTE_PLAYER, kHere), DDT_NORMAL));
    EXPECT_FALSE(casts(NewActor(AT_MONSTER, kHere), DDT_NORMAL));
}

TEST_F(States, AVipMonsterIsUnderAttackForAWhileAfterEachHit) {
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
    // The ordinary monster comes first and must not get the flag from a hit. The same monster then
    // becomes a VIP.
    for (const bool isVip : {false, true}) {
        wolf->IsVip = isVip;
        // The hits fall at 0, 2 and 4 s. The flag is still set just before the third one, 4 s
        // after the first, yet it is gone 3.1 s after the last. So it lasts longer than two
        // seconds and each hit starts its time anew.
        for (const double seconds : {0.0, 2.0, 2.0}) {
            Step(seconds);
            // This is read before the next hit: at 0 s there was no earlier hit that could have
            // set the flag.
            EXPECT_EQ(wolf->IsUnderAttackAsVip, isVip && seconds > 0);
            EXPECT_TRUE(wolf->RequestChangeState(NewState(AS_BEHIT, kSkill)));
            EXPECT_EQ(wolf->IsUnderAttackAsVip, isVip);
        }
        Step(3.1);
        EXPECT_FALSE(wolf->IsUnderAttackAsVip);
    }
}

TEST_F(States, AStruckMonsterFlashes) {
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
    // The material is read from the renderer at each call, because the flash replaces the first
    // entry of the list. A copy taken once would not show the change.
    const auto material = [&] { return wolf->object()->GetBelow<engine::SkinnedRenderer>()->materials[0]; };
    const auto usual = material();
    const StateRequest hit = NewState(AS_BEHIT, kSkill);
    hit->AttackActor = NewMainPlayer(kHere);
    // The second round makes sure that the first flash has put the usual material back and that a
    // later one returns to it as well.
    for (int hits = 0; hits < 2; ++hits) {
        EXPECT_TRUE(wolf->RequestChangeState(hit));
        EXPECT_NE(material(), usual);
        Step(0.3);
        EXPECT_EQ(material(), usual);
    }
}

TEST_F(States, OnlySomeHitsInterruptAMonstersCast) {
    // A monster's cast ends when the skill has stop_casting or when the hit knocks it back; one of
    // the two is enough. For AT_PVP_PLAYER neither is.
    const struct {
        ActorType type;
        bool stopsCast, isKnockBack, interrupts;
    } cases[] = {{AT_MONSTER, false, false, false},
                 {AT_MONSTER, true, false, true},
                 {AT_MONSTER, false, true, true},
                 {AT_PVP_PLAYER, true, false, false},
                 {AT_PVP_PLAYER, false, true, false}};
    for (const auto& c : cases) {
        // The cast and the hit both use kSkill, so this one row decides the case. It has to be in
        // place before the hit is requested.
        Row("GetSkillTable", kSkill, engine::Format("stop_casting = {0}", c.stopsCast ? "true" : "false"));
        Fighter* actor = NewActor(AT_MONSTER, kHere);
        // The actor is made as a monster and only its type is changed afterwards. The cases thus
        // differ in nothing but the type and the two flags.
        actor->m_ActorType = c.type;
        actor->m_curCastSkillID = kSkill;
        actor->VRN_EnterState(NewState(AS_ATTACK, kSkill));
        const StateRequest hit = NewState(AS_BEHIT, kSkill);
        hit->IsHitBack = c.isKnockBack;
        EXPECT_EQ(actor->RequestChangeState(hit), c.interrupts)
            << c.type << " " << c.stopsCast << " " << c.isKnockBack;
    }
}

// The server decides when the others strike. Their next blow may arrive before the last one is over.
TEST_F(States, OnlyThePlayersOwnBlowsWaitForTheLastOne) {
    // The list names its type because the two calls return different pointer types, from which a
    // plain braced list could not deduce a common one.
    for (CActorObject* actor :
         std::initializer_list<CActorObject*>{NewActor(AT_MONSTER, kHere), NewMainPlayer(kHere)})
        for (const bool isStiff : {true, false}) {
            ASSERT_TRUE(actor->ChangeState(AS_STAND));
            ASSERT_TRUE(actor->RequestChangeState(NewState(AS_ATTACK, kSkill)));
            actor->mActorState()->m_isEndure = isStiff;
            // Of the four combinations only one is refused: the main player while m_isEndure is
            // set. A monster may strike again in spite of the flag, and the player may as soon as
            // it is cleared.
            EXPECT_EQ(actor->CanChangeState(NewState(AS_ATTACK, kSkill)), !isStiff || !actor->IsMainPlayer());
            // The flag is taken back so that it doesn't stand in the way of the change to AS_STAND
            // that opens the next round.
            actor->mActorState()->m_isEndure = false;
        }
}

TEST_F(States, DeathEventsDependOnTheKindOfActor) {
    struct Case {
        ActorType type;
        bool isSummon;
        int team;
        std::vector<int> told;
    };
    // Each list is compared with its order. Team 3 adds GE_TASK_KILLNUM to what an ordinary
    // monster fires. A boss fires only GE_MONSTER_DEATH at once, since its task events come later
    // in the death clip. A summoned creature fires its own event instead of these, so it doesn't
    // count as a kill.
    for (const Case& c : {Case{AT_MONSTER, false, 2, {GE_MONSTER_DEATH, GE_TASK_KILL_MONSTER}},
                          {AT_MONSTER, false, 3, {GE_MONSTER_DEATH, GE_TASK_KILL_MONSTER, GE_TASK_KILLNUM}},
                          {AT_BOSS, false, 2, {GE_MONSTER_DEATH}},
                          {AT_MONSTER, true, 2, {GE_SUMMON_DEATH}}}) {
        auto* actor = NewActor(c.type, kHere);
        actor->m_bSummonMonster = c.isSummon;
        actor->m_TeamType = c.team;
        Told();
        EXPECT_TRUE(actor->ChangeState(AS_DEATH));
        EXPECT_EQ(Told(), c.told);
        EXPECT_EQ(ear.model, actor->m_resID) << "scripts count deaths by it";
        EXPECT_EQ(ear.about, actor->object());
        // A dead actor refuses to die again, which keeps its death events from being fired twice.
        // It also refuses to stand up without a revival.
        EXPECT_FALSE(actor->ChangeState(AS_DEATH));
        EXPECT_FALSE(actor->ChangeState(AS_STAND));
        EXPECT_EQ(actor->IsPlayingAction("die001"), !c.isSummon);
        // The collider is off right after the change of state, not only when the body has gone.
        EXPECT_FALSE(actor->m_allCollider.front()->enabled());
    }
    // The boss still has events to fire during its death clip. They pass here, and Told() drops
    // them before the player dies.
    Step(5);
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, kHere);
    Told();
    // A player's death is told in two parts: GE_TASK_HERONUM in the call itself and
    // GE_PLAYER_DEATH within the next 1.1 s. The list is emptied between the checks, so neither
    // event may show up twice.
    player->ChangeState(AS_DEATH);
    EXPECT_EQ(Told(), std::vector<int>{GE_TASK_HERONUM}) << "dungeons count players at once";
    Step(1.1);
    EXPECT_EQ(Told(), std::vector<int>{GE_PLAYER_DEATH}) << "after the death clip";
    EXPECT_EQ(ear.about, player->object());
    EXPECT_EQ(ear.entity, player->m_nEntity);
}

// The body lies still for at least 1.9 s, is more than half a unit deep at 3.0 s, and has reached
// -3 by 4.3 s. Only then does IsDeathEnd report true.
TEST_F(States, BodiesSinkUnlessTheyAreRevived) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    wolf->mHealth->OnCreateHPBar(0);
    // The lambda copies the shared pointer, because the listener is not removed and may be called
    // when the locals of this test are gone. A reference to a local bool would dangle then.
    const auto hasBar = std::make_shared<bool>(true);  // the bar of the next wolf ends after this test
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_DESTORY, [=](GameEvent, EventArg) { *hasBar = false; });
    wolf->ChangeState(AS_DEATH);
    // The health bar goes in the moment of death, long before the body starts to sink.
    EXPECT_FALSE(*hasBar);
    EXPECT_EQ(wolf->m_BaseAttr->CurHP(), 0) << "for the scripts";
    Step(1.9);
    EXPECT_EQ(wolf->GetPosition(), kHere);
    Step(1.1);
    EXPECT_LT(wolf->GetPosition().y, -0.5f);
    EXPECT_FALSE(wolf->mActorState()->IsDeathEnd());
    Step(1.3);
    EXPECT_NEAR(wolf->GetPosition().y, -3, 0.01f);
    EXPECT_TRUE(wolf->mActorState()->IsDeathEnd());

    // A monster is revived by a normal request or by force, early or while its body is sinking.
    for (const bool forced : {false, true})
        for (const double seconds : {0.2, 2.5}) {
            Fighter* fox = NewActor(AT_MONSTER, kHere);
            fox->ChangeState(AS_DEATH);
            // After 0.2 s the body still lies in its place; after 2.5 s it is on its way down.
            Step(seconds);
            if (forced)
                fox->VRN_EnterState(NewState(AS_STAND, 1));
            else
                EXPECT_TRUE(fox->RequestChangeState(NewState(AS_STAND, 1)));
            // Only the revival by request sets the flag. The forced one leaves it false, so the
            // monster can be hit at once.
            EXPECT_EQ(fox->m_isRecoverHealth, !forced) << "nobody can hit it for a moment";
            // A body that is not revived reaches its lowest point by 4.3 s. Five more seconds
            // without a change of position prove that the revival has ended the sinking and not
            // just paused it.
            const Vec3 revived = fox->GetPosition();
            Step(5);
            EXPECT_EQ(fox->GetPosition(), revived);
            EXPECT_EQ(fox->curActorState(), AS_STAND);
        }
}

TEST_F(States, SummonedCreaturesLeaveTheirModelsToOthers) {
    Fighter* ghost = NewActor(AT_MONSTER, kHere);
    ghost->m_bSummonMonster = true;
    // The pointer is kept beyond the actor's life on purpose. The model goes back to the pool
    // instead of being destroyed, and the last line expects the next monster to get this very
    // object.
    const engine::SceneObject* model = ghost->object();
    ghost->PlayAction("run");
    ASSERT_TRUE(ghost->IsPlayingAction("run"));
    ghost->ChangeState(AS_DEATH);
    EXPECT_FALSE(ghost->IsPlayingAction("run")) << "the body keeps its pose";
    // The model is still visible at 2.9 s and has gone at 4.4 s, together with the actor. A
    // summoned creature plays no death clip in this time.
    Step(2.9);
    EXPECT_TRUE(model->Active());
    Step(1.5);
    EXPECT_FALSE(model->Active());
    EXPECT_EQ(CoreEntry::gActorMgr()->GetAllActors().size(), 0u);
    EXPECT_EQ(NewActor(AT_MONSTER, kHere)->object(), model);
}

TEST_F(States, HaveSounds) {
    constexpr int kLeaves = 970010, kArrives = 970011, kHit = 7;
    for (const int id : {kLeaves, kArrives, kHit, kHit + 1}) {
        ShipFile(engine::Format("sound/{0}.sound", engine::ToText(id)), R"({"kind": "audioclip", "length": 1})");
        Row("GetAudioDesc", id,
            engine::Format("triggerRatio = 100, fileName_0 = 'sound/{0}'", engine::ToText(id)));
    }
    for (const char* death : {"die01", "die02", "hit_girl", "hit_youth1"})
        ShipFile(engine::Format("Sound/hit/{0}.sound", death), R"({"kind": "audioclip", "length": 1})");
    // heard is the number of sounds that the test has accounted for so far, over its whole length.
    std::size_t heard = 0;
    // Returns the name of the newest sound and demands that exactly one has started since the last
    // call. It must be called once for each expected sound: a missing sound, an additional one or
    // a skipped call makes the counts differ from there on.
    const auto last = [&] {
        const auto& started = engine::Audio::Started();
        EXPECT_EQ(started.size(), ++heard);
        // A failed EXPECT doesn't leave the function, so back() needs this guard when nothing has
        // been played yet.
        return started.empty() ? "" : started.back().clip->name;
    };
    CPlayerObject* player = NewMainPlayer(kHere);
    // bParam tells the two halves of the jump apart: true leaves the map, false arrives on one.
    // The two seconds at the end of the round let the jump finish before the next request.
    for (const bool leaves : {true, false}) {
        const StateRequest jump = NewState(AS_SWITCH_SCENE);
        jump->bParam = leaves;
        ASSERT_TRUE(player->RequestChangeState(jump));
        EXPECT_EQ(last(), std::to_string(leaves ? kLeaves : kArrives));
        Step(2);
    }
    // Blades and staffs sound different, so monsters have a sound for each profession.
    Row("GetMonsterCfg", 1, engine::Format("hit_sound = {0}, {1}", "{[2] = 7", "[3] = 8}"));
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
    for (const int job : {2, 3}) {
        // The attacker is the main player, whose profession comes from PlayerData. Profession 2
        // gives sound 7 and profession 3 gives sound 8, hence job + 5 below.
        PlayerData::Instance()->BaseAttr.SetProf(job);
        const auto damage = std::make_shared<VRN_DamageParam>();
        damage->attackActor = player, damage->behitActor = wolf;
        wolf->m_behitParam = std::make_shared<VRN_BehitParam>();
        wolf->m_behitParam->damgageInfo = damage;
        ASSERT_TRUE(wolf->RequestChangeState(NewState(AS_BEHIT, kSkill)));
        EXPECT_EQ(last(), std::to_string(job + 5));
    }
    wolf->ChangeState(AS_DEATH);
    Step(0.6);
    // Two death sounds were shipped, and the monster may use either. Only the common start of
    // their names is checked.
    EXPECT_TRUE(last().starts_with("die"));
    for (const auto& [job, cry] : {std::pair(1, "hit_girl"), {3, "hit_youth1"}}) {
        // The profession is set before the other player is made, and its cry follows it: 1 gives
        // hit_girl and 3 gives hit_youth1.
        PlayerData::Instance()->BaseAttr.SetProf(job);
        NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER)->ChangeState(AS_DEATH);
        Step(0.6);
        EXPECT_EQ(last(), cry);
    }
}

TEST_F(States, ABossDropsItsTreasureWhenItsDeathClipSaysSo) {
    // The sound and the clip last nine seconds, so both are still running when they are examined
    // four seconds after the death.
    ShipFile("sound/chest.sound", R"({"kind": "audioclip", "length": 9})");
    ShipClip("drop", 9);
    // playOnWake is off. The treasure is therefore silent until the game starts its sound, which
    // makes the check of IsPlaying depend on cfg_bEaxToggle and not on the asset.
    ShipFile("Effect/skill/remain/fx_luobaoxiang.sceneobject", R"({"components": [
        {"class": "ClipPlayer", "fields": {"defaultClip": {"asset": "Model/hero/drop", "kind": "clip"}}},
        {"class": "AudioSource", "fields": {"playOnWake": false,
            "clip": {"asset": "sound/chest", "kind": "audioclip"}}}]})");
    // The clip calls TimeScaleEnd after one second. The treasure hangs on this call, and the model
    // shares the clip with ordinary monsters, which the end of the test makes use of.
    ShipFile("Model/hero/die001.asset", R"({"kind": "clip", "length": 3, "calls": [[1, "TimeScaleEnd"]]})");
    for (const bool hasSound : {true, false}) {
        CoreEntry::flags.cfg_bEaxToggle = hasSound;
        Fighter* boss = NewActor(AT_BOSS, kHere);
        boss->ChangeState(AS_DEATH);
        // GE_MONSTER_DEATH is fired inside ChangeState. Dropping it here leaves only the delayed
        // events for the two checks below.
        Told();
        Step(2);
        EXPECT_EQ(Told(), std::vector<int>());
        Step(2);
        EXPECT_EQ(Told(), (std::vector<int>{GE_TASK_KILL_MONSTER, GE_TASK_KILLBOSS}));
        engine::SceneObject* treasure = engine::Find("fx_luobaoxiang(Clone)");  // finds active objects only
        ASSERT_TRUE(treasure);
        EXPECT_EQ(treasure->node()->position(), kHere);
        // Four seconds have passed since the death. A clip that has run for about 2.1 of them
        // began some 1.9 s after it, so the time before the treasure appeared must not count.
        EXPECT_NEAR(treasure->Get<engine::ClipPlayer>()->Find("drop")->time, 2.1f, 0.1f) << "since it is visible";
        EXPECT_EQ(treasure->Get<engine::AudioSource>()->IsPlaying(), hasSound);
        // Destroyed at once, or the search of the next round and the one for the ordinary monster
        // at the end would find this treasure again.
        engine::DestroyNow(treasure);
    }
    NewActor(AT_MONSTER, kHere)->ChangeState(AS_DEATH);
    Step(4);
    EXPECT_FALSE(engine::Find("fx_luobaoxiang(Clone)")) << "ordinary monsters may have the model of a boss";
}

// Scripts let the player appear with any clip, also with one that it plays later.
TEST_F(States, APlayerWhoAppearsCantBeHitForAMoment) {
    ShipClip("idle", 3);
    CPlayerObject* player = NewMainPlayer(kHere);
    auto* clips = player->Get<engine::ClipPlayer>();
    // The clip is played at the speed that makes it last one second: the three seconds of idle
    // need a speed of 3, while the one second of fit needs none. The checks at 0.8 s and 1.1 s can
    // therefore be the same for the three cases.
    for (const auto& [state, clip, speed] :
         {std::tuple(AS_ENTER, "idle", 3.0f), {AS_ENTER, "stand", 0.5f}, {AS_FIT, "fit", 1.0f}}) {
        SCOPED_TRACE(clip);
        player->m_strEnterAction = clip;
        Told();
        ASSERT_TRUE(player->ChangeState(state));
        Step(0.8);
        EXPECT_TRUE(player->IsPlayingAction(clip));
        EXPECT_EQ(clips->Find(clip)->speed, speed);
        EXPECT_TRUE(player->m_isRecoverHealth);
        EXPECT_FALSE(player->m_allCollider.front()->enabled());
        // The player can't run away from the appearance. Otherwise the end of the state, which
        // makes it vulnerable again, could be skipped.
        EXPECT_FALSE(player->ChangeState(AS_RUN));
        EXPECT_EQ(Told(), std::vector<int>());
        Step(0.3);
        EXPECT_TRUE(player->m_allCollider.front()->enabled());
        EXPECT_EQ(player->curActorState(), AS_STAND);
        // The speed belongs to the clip and would stay. If it weren't reset, a later use of idle
        // would run three times too fast.
        EXPECT_EQ(clips->Find(clip)->speed, 1);
        EXPECT_FALSE(player->m_isRecoverHealth);
        // The event comes once and only at the end; the check at 0.8 s found none.
        EXPECT_EQ(Told(), std::vector<int>{GE_ACTOR_CAN_BEHIT});
    }
}

TEST_F(States, HitsAreShownDuringAStun) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    for (int round = 0; round < 2; ++round) {  // a second stun must show hits, too
        Stun(*wolf, 1000);
        EXPECT_TRUE(wolf->IsPlayingAction("hit014"));
        EXPECT_FALSE(wolf->ChangeState(AS_RUN));
        // The hit falls 0.05 s before the end of the stun. Its request is refused, as the actor
        // stays in AS_DIZZY, and still its clip is shown.
        Step(0.95);
        EXPECT_FALSE(wolf->RequestChangeState(NewState(AS_BEHIT, kSkill)));
        EXPECT_TRUE(wolf->IsPlayingAction("hit001"));
        EXPECT_EQ(wolf->curActorState(), AS_DIZZY);
        // The hit clip has only just begun, but the stun ends at its own time: the hit neither
        // prolongs it nor takes its place.
        Step(0.1);
        EXPECT_EQ(wolf->curActorState(), AS_STAND);
        wolf->ChangeState(AS_RUN);
        // Two seconds are more than enough for a hit to end. If the shown hit had left something
        // waiting for that end, the run would be cut short here.
        Step(2);
        EXPECT_EQ(wolf->curActorState(), AS_RUN);  // the hit has no delayed effect
    }
}

// The effect is pooled: whatever happened to it before, the next stun shows all of it.
TEST_F(States, TheStarsOfAStunAreVisibleWhileItsActorIs) {
    // The file turns the stars by 90 degrees and enlarges them three times. Neither may be seen on
    // the actor, so both values differ from what the test expects there.
    ShipFile("Effect/skill/buff/fx_bf_xuanyun.sceneobject", R"({"children": [{"name": "stars", "tag": "effect",
        "rot": [90, 0, 0], "scale": [3, 3, 3],
        "components": [{"class": "VRN_EffectPointAttach", "fields": {"m_attachPointEnum": 12}}]}]})");
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    const auto stun = [this](CActorObject* actor) {
        Stun(*actor, 1000);
        Step(0.1);
    };
    // Inactive objects are visited as well, so the count includes only those that are active. Each
    // match adds 1, and a component of another class makes the cast null and adds 0.
    const auto stars = [] {
        int count = 0;
        engine::EachComponent([&](engine::Component& component) {
            count += dynamic_cast<VRN_EffectPointAttach*>(&component) && component.object()->Active();
        });
        return count;
    };
    stun(wolf);
    EXPECT_EQ(stars(), 1);
    const engine::Node* part = wolf->node()->DeepFindChild("stars");
    ASSERT_TRUE(part);
    // With the rotation from the file, the upward axis would lie flat and its distance from kUp
    // would be about 1.41.
    EXPECT_LT(engine::Distance(part->rotation() * engine::kUp, engine::kUp), 0.01f) << "they circle upright";
    EXPECT_LT(engine::Distance(part->position(), kHere + Vec3(0, 2, 0)), 0.01f) << "above the head";
    EXPECT_EQ(part->lossyScale(), Vec3(1)) << "as large as the actor";
    // Together with the 0.1 s inside the lambda this makes 1.1 s, just beyond the stun. The next
    // stun then reuses the effect.
    Step(1);
    EXPECT_EQ(stars(), 0);
    stun(wolf);
    EXPECT_EQ(stars(), 1);
    wolf->HideSelf();
    EXPECT_EQ(stars(), 0);
    Step(1);
    // A stun that begins while the actor is hidden must keep its stars back and show them with the
    // actor, if it still lasts by then.
    stun(wolf);
    EXPECT_EQ(stars(), 0) << "stunned while hidden";
    wolf->ShowSelf();
    EXPECT_EQ(stars(), 1);
    wolf->HideSelf();
    // Now the stun runs out during the hiding. Showing the actor again must not bring back stars
    // that are over.
    Step(1);
    wolf->ShowSelf();
    EXPECT_EQ(stars(), 0) << "the stun is over";
    stun(wolf);
    EXPECT_EQ(stars(), 1);
    wolf->RecycleObj();
    EXPECT_EQ(stars(), 0) << "the actor has left";
    Fighter* boar = NewActor(AT_MONSTER, kHere);
    stun(boar);
    EXPECT_EQ(stars(), 1);
    // The first stun of the boar would end at 1.0 s; the second begins at 0.6 s and lasts until
    // 1.6 s. The check after the next step falls at 1.4 s: the end of the first stun must not
    // remove the stars, and the second must not have added another set.
    Step(0.5);
    stun(boar);
    EXPECT_EQ(stars(), 1) << "a longer stun";
    Step(0.7);
    EXPECT_EQ(stars(), 1);
    boar->OnDead(0, nullptr);
    EXPECT_EQ(stars(), 1) << "they end at their own time";
    boar->ForceToRevive();
    // The stars from before the death would last until 1.6 s, and it is about 1.5 s when they are
    // counted. A single set means that the new stun has taken over the old one.
    stun(boar);
    EXPECT_EQ(stars(), 1);
}

TEST_F(States, AFrozenActorNoLongerLooksAround) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    wolf->PlayAction("idle");
    Limit(*wolf, limitType::Frozen, 3000);
    EXPECT_TRUE(wolf->IsPlayingAction("stand"));
}

TEST_F(States, AskingWhetherAHitIsAllowedChangesNothing) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    const StateRequest hit = NewState(AS_BEHIT, kSkill);
    const auto sleep = Limit(*wolf, limitType::Sleep, 1000);
    // If the question itself woke the sleeper, the request below would find nobody asleep. Only
    // the request may set iState to 0.
    EXPECT_TRUE(wolf->CanChangeState(hit));
    EXPECT_TRUE(wolf->RequestChangeState(hit)) << "it must still be asleep";
    EXPECT_EQ(sleep->iState, 0);

    Limit(*wolf, limitType::Frozen, 1000);
    EXPECT_FALSE(wolf->RequestChangeState(hit)) << "only sleepers wake up";

    Stun(*wolf, 1000);
    // During a stun a refused request still plays hit001, but a mere question must not, so the
    // clip of the stun goes on.
    EXPECT_FALSE(wolf->CanChangeState(hit));
    EXPECT_TRUE(wolf->IsPlayingAction("hit014"));
}

TEST_F(States, PlayersRunDifferentlyAfterAnAttack) {
    for (const char* clip : {"attack_stand", "attack_run"}) ShipClip(clip, 1, true);
    CPlayerObject* player = NewMainPlayer(kHere);
    // These two values put the player into its fighting mode without a blow. The same states,
    // AS_STAND and AS_RUN, then choose the clips with attack_ in front.
    player->m_IsInAttack = true;
    player->m_AttackCD = 10;
    player->ChangeState(AS_STAND);
    EXPECT_TRUE(player->IsPlayingAction("attack_stand"));
    player->ChangeState(AS_RUN);
    EXPECT_TRUE(player->IsPlayingAction("attack_run"));
}

// A root forbids only running. It doesn't free the actor from the stun, and goes on after it.
TEST_F(States, ARootDuringAStunOutlastsIt) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Stun(*wolf, 1000);
    Limit(*wolf, limitType::Move, 3000);
    EXPECT_EQ(wolf->curActorState(), AS_DIZZY);
    // Both effects begin together, and the root counts its three seconds from then on. At 1.2 s
    // the stun is over and the root still forbids running; at 3.2 s the root is over, too. If it
    // began only after the stun, it would last until about 4 s.
    Step(1.2);
    EXPECT_NE(wolf->curActorState(), AS_DIZZY);
    EXPECT_FALSE(wolf->RequestChangeState(NewState(AS_RUN)));
    Step(2);
    EXPECT_TRUE(wolf->RequestChangeState(NewState(AS_RUN)));
}

TEST_F(MapActors, AKnockDownThrowsTheActorOnce) {
    ShipClip("hit014", 1);
    const Vec3 start(5, 0, 5);
    Fighter* wolf = NewActor(AT_MONSTER, start);
    // The second round starts from the same place and must give the same distances. Anything left
    // over from the first throw would add to them.
    for (int round = 0; round < 2; ++round) {
        wolf->SetPosition(start);
        // Each round uses a new object, since the actor keeps the one it gets and may write to it.
        const auto limit = std::make_shared<VRN_LimitParam>();
        limit->iState = int(limitType::Hitdown), limit->keepTime = 1000, limit->param = 3;
        wolf->OnEnterLimit(limit);
        Step(0.5);
        EXPECT_TRUE(wolf->IsPlayingAction("hit014"));
        // Halfway through the second the actor is about halfway, so it slides there and doesn't
        // jump. It ends some 2.7 units away and stands up by itself.
        EXPECT_NEAR(engine::Distance(wolf->GetPosition(), start), 1.4f, 0.2f);
        Step(0.6);
        EXPECT_NEAR(engine::Distance(wolf->GetPosition(), start), 2.7f, 0.1f);
        EXPECT_EQ(wolf->curActorState(), AS_STAND);
    }
}

TEST_F(States, PolymorphedAndFrightenedActorsRunOnlyWhileTheyMove) {
    constexpr int kSheep = 77;
    ShipFile("Model/sheep/sheep.sceneobject", R"({"tag": "sheep", "components": [{"class": "ClipPlayer"}]})");
    for (const char* clip : {"run", "stand"})  // separate files: the template doesn't list them
        ShipFile(engine::Format("Model/sheep/{0}.asset", clip), R"({"kind": "clip", "length": 1, "loop": true})");
    ShipClip("hit002", 0.2f);
    Row("GetModel", kSheep, "skl = 'Model/sheep/sheep', scaleX = 2, scaleY = 2, scaleZ = 2");
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
    auto sheep = std::make_shared<VRN_SheepParam>();
    sheep->iResID = kSheep;
    auto fear = std::make_shared<VRN_FearParam>();
    // Equal limits leave no choice of distance: a frightened actor flees three units.
    fear->minDistance = fear->maxDistance = 3;
    for (const bool isSheep : {true, false}) {
        SCOPED_TRACE(isSheep);
        // One branch is converted to the base class by hand, because a conditional needs a common
        // type for its two sides. The settings below then serve both effects.
        const std::shared_ptr<VRN_TimerStateParam> param =
            isSheep ? std::shared_ptr<VRN_TimerStateParam>(sheep) : fear;
        param->iState = 1;
        param->keepTime = 4000;
        isSheep ? wolf->OnEnterSheep(sheep) : wolf->OnEnterFear(fear);
        // The sheep is an object of its own with its own clips, while a frightened wolf keeps its
        // model. The clip is therefore looked up on whichever of them is shown.
        const auto plays = [&](const char* clip) {
            return isSheep ? engine::FindAllTagged("sheep").at(0)->Get<engine::ClipPlayer>()->IsPlaying(clip)
                           : wolf->IsPlayingAction(clip);
        };
        Step(0.1);
        EXPECT_TRUE(plays("stand"));
        for (const auto& shown : engine::FindAllTagged("sheep")) EXPECT_EQ(shown->node()->lossyScale(), Vec3(2));
        // Hiding the wolf must hide the sheep, for either reason, and showing it must bring
        // exactly one back. In the round with fear there is no sheep to be found at any time.
        for (const HiddenBy reason : {HiddenBy::Scripts, HiddenBy::DisplayLimit}) {
            wolf->SetHidden(reason, true);
            Step(0.1);
            EXPECT_TRUE(engine::FindAllTagged("sheep").empty());
            wolf->SetHidden(reason, false);
            Step(0.1);
            EXPECT_EQ(engine::FindAllTagged("sheep").size(), isSheep ? 1u : 0u);
        }
        // The sheep walks from kHere to four units ahead, and the frightened wolf walks the same
        // way back, so each round has about one second of movement. The run clip shows during it
        // and the stand clip after the 1.5 s.
        dynamic_cast<ServerPlayerMove&>(*wolf->m_move).OnMonsterMoveTo({kHere.x, kHere.z + (isSheep ? 4 : 0)});
        Step(0.1);
        EXPECT_TRUE(plays("run"));
        Step(1.5);
        EXPECT_TRUE(plays("stand"));
        for (const auto& shown : engine::FindAllTagged("sheep"))
            EXPECT_EQ(shown->node()->position(), wolf->GetPosition());
        // The hit must not make the actor turn to another side. A sheep doesn't flinch at all; a
        // frightened wolf shows hit002, which takes 0.2 s and is over at the second check.
        const Vec3 ahead = wolf->node()->forward();
        wolf->RequestChangeState(NewState(AS_BEHIT, kSkill));
        Step(0.1);
        EXPECT_EQ(wolf->node()->forward(), ahead) << "fear turns it once in a second";
        EXPECT_TRUE(plays(isSheep ? "stand" : "hit002"));
        Step(0.2);
        EXPECT_TRUE(plays("stand"));
        // The clip alone would suggest that the effect is over, but only 2.4 of its 4 seconds have
        // passed. The next three seconds take it past its end.
        EXPECT_NE(wolf->curActorState(), AS_STAND);
        Step(3);
        EXPECT_EQ(wolf->curActorState(), AS_STAND);
    }

    wolf->SetHidden(HiddenBy::Scripts, true);
    // This effect ends while the wolf is hidden. The sheep still has to go back to the pool with
    // its clips stopped, as the object taken from there shows.
    sheep->keepTime = 500;
    wolf->OnEnterSheep(sheep);
    Step(1);
    const engine::SceneObject* next = CoreEntry::gObjPoolMgr()->ObtainObject(kSheep, false);
    ASSERT_TRUE(next);
    EXPECT_FALSE(next->Get<engine::ClipPlayer>()->IsPlaying()) << "the next actor with this model starts anew";
}

// Only the client's own movers find a path for it. The server moves all other actors.
TEST_F(MapActors, FrightenedArenaOpponentsRunAround) {
    ArenaMgr::Instance()->SetIsArenaFight(true);
    auto* opponent = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    // At this speed three units take 0.3 s, so the opponent has long arrived when its distance is
    // measured at 0.9 s. After 1.9 s the fear of one second is over.
    opponent->SetSpeed(10);
    auto fear = std::make_shared<VRN_FearParam>();
    fear->minDistance = fear->maxDistance = 3;
    fear->iState = 1;
    fear->keepTime = 1000;
    for (int round = 0; round < 5; ++round) {
        opponent->SetPosition({5, 0, 10});
        opponent->OnEnterFear(fear);
        Step(0.9);
        EXPECT_NEAR(engine::Distance(opponent->GetPosition(), {5, 0, 10}), 3, 1);
        Step(1);
        EXPECT_EQ(opponent->curActorState(), AS_STAND);
    }
    fear->iState = 1;
    fear->keepTime = 4000;
    opponent->OnEnterFear(fear);
    for (int second = 0; second < 4; ++second) {
        const Vec3 place = opponent->GetPosition();
        // The steps are a little shorter than a second. Four of them make 3.92 s, so the last
        // comparison still falls within the four seconds of fear.
        Step(0.98);
        EXPECT_NE(opponent->GetPosition(), place) << "it runs elsewhere in each second";
    }
}

// Not even the revival continues the move.
TEST_F(MapActors, WhoeverDiesDuringAMoveStaysThere) {
    const Vec3 start(5, 0, 5), away(5, 0, 13);
    // The three moves go eight units and would take longer than the 0.2 s after which the actor
    // dies, so each of them is cut off halfway.
    const std::pair<const char*, std::function<void(CActorObject&)>> moves[] = {
        {"dash", [&](CActorObject& actor) { actor.UseCurveData3("dash", away, nullptr); }},
        {"knock-back", [&](CActorObject& actor) { actor.OnHitBack(nullptr, 10, away.x, away.z, 0.8f); }},
        {"throw", [](CActorObject& actor) { actor.DobehitedFly(0.8f, 8, nullptr); }},
    };
    for (const auto& [name, move] : moves) {
        SCOPED_TRACE(name);
        Fighter* wolf = NewActor(AT_MONSTER, start);
        move(*wolf);
        Step(0.2);
        ASSERT_TRUE(wolf->ChangeState(AS_DEATH));
        const Vec3 place = wolf->GetPosition();
        EXPECT_NE(place, start);
        Step(0.8);
        // Only the height may change: an actor that dies in the air comes down to the ground, but
        // goes no further sideways. At this point the body has not begun to sink yet.
        EXPECT_EQ(wolf->GetPosition(), Vec3(place.x, 0, place.z));
        wolf->VRN_EnterState(NewState(AS_STAND, 1));
        Step(1);
        EXPECT_EQ(wolf->GetPosition(), Vec3(place.x, 0, place.z));
    }
}

TEST_F(States, PetrifiedActorsCantEvenDie) {
    auto* wolf = NewActor<CMonsterObject>(AT_MONSTER, kHere);
    // AS_STONE refuses every change that is asked for here, even death, which other states have to
    // let through.
    EXPECT_TRUE(wolf->ChangeState(AS_STONE));
    EXPECT_FALSE(wolf->ChangeState(AS_DEATH));
    EXPECT_FALSE(wolf->ChangeState(AS_STAND));
}

// Scripts may request any state by its number alone.
TEST_F(MapActors, APlayerCanRunAfterEachStateThatAScriptHasRequested) {
    for (int state = AS_ENTER; state < AS_COUNT; ++state) {
        SCOPED_TRACE(state);
        // The result isn't checked, because a state may refuse to follow the one before it. What
        // counts is that the forced AS_STAND below leaves nothing behind that forbids running, not
        // even after AS_DEATH.
        player->ChangeState(ACTOR_STATE(state));
        Step(0.5);
        player->VRN_EnterState(NewState(AS_STAND));
        EXPECT_TRUE(player->ChangeState(AS_RUN));
    }
}

TEST_F(MapActors, AnAimingPlayerTurnsInsteadOfWalkingUntilItCasts) {
    int hidden = 0;
    CoreEntry::gEventMgr()->AddListener(
        GE_NOTIFY_HIDE_SKILL_SCOPE,
        EventMgr::EventFunction([&](GameEvent, EventArg event) { hidden = event->intParameter; }));
    // The walk must be under way before the aiming starts, to show that aiming stops it. Later the
    // same player is told to move in a direction and only turns.
    player->MoveToPos({1.5f, 0, 9.5f}, true);
    Step(0.5);
    ASSERT_TRUE(player->IsPlayingAction("run"));
    ASSERT_TRUE(player->RequestChangeState(NewState(AS_AIMING, 5)));
    Step(0.1);
    EXPECT_TRUE(player->IsPlayingAction("stand"));
    const Vec3 place = player->GetPosition();
    player->MoveToDir({1, 0, 0});
    Step(0.5);
    EXPECT_EQ(player->GetPosition(), place);
    EXPECT_LT(engine::Distance(player->node()->forward(), {1, 0, 0}), 0.01f);
    // Aiming doesn't give way to standing, so hidden is still 0. The attack is let through, and
    // its event names the skill whose scope is to be hidden, 5.
    EXPECT_FALSE(player->ChangeState(AS_STAND));
    EXPECT_EQ(hidden, 0);
    EXPECT_TRUE(player->RequestChangeState(NewState(AS_ATTACK, 5)));
    EXPECT_EQ(hidden, 5);
}

TEST_F(States, CutsceneStatesDismountThePlayer) {
    Row("GetModel", 101, "skl = 'Model/horse'");
    Row("GetHorseCfg", 1, "model3 = 101");
    ShipFile("Model/horse.sceneobject", R"({"components": [{"class": "ClipPlayer"}]})");
    CPlayerObject* player = NewMainPlayer(kHere);
    for (const ACTOR_STATE state : {AS_STORY_STAND, AS_STORY_PLAY_ANIM, AS_STORY_PLAY_ANIM_LOOP}) {
        // The state of the previous round is left by force, so that the player can mount again.
        player->VRN_EnterState(NewState(AS_STAND));
        // The qualified call runs the version of CActorObject, whatever CPlayerObject has under
        // the same name.
        player->CActorObject::FuckHorse(1);
        Step(2);
        ASSERT_TRUE(player->IsRiding());
        const StateRequest request = NewState(state);
        request->animInStory = "idle";
        Fighter* boss = NewActor(AT_BOSS, kHere);
        // The boss gets the same request first. If the state dismounted the main player no matter
        // who entered it, the player would lose its mount here.
        boss->VRN_EnterState(request);
        EXPECT_EQ(boss->curActorState(), state);
        EXPECT_TRUE(player->IsRiding()) << "only the boss plays";
        player->VRN_EnterState(request);
        EXPECT_FALSE(player->IsRiding()) << state;
        EXPECT_TRUE(player->IsPlayingAction("idle")) << state;
        Step(1.5);
        // By now idle has reached its end once. AS_STORY_PLAY_ANIM stops there, while the other
        // two states go on playing it.
        EXPECT_EQ(boss->IsPlayingAction("idle"), state != AS_STORY_PLAY_ANIM) << "again and again";
    }
}

TEST_F(States, RunnersShowTheirRunClipAndLeaveFootprints) {
    ShipFile("Effect/foot.sceneobject", R"({"tag": "print"})");
    ShipClip("attack", 3);
    // The entry 5 is the style that each runner is given below.
    LuaMgr::DoString("Rows.GetCommonCfg.t_footprint = {[5] = {effect = 'Effect/foot'}}");
    for (const bool keepsClip : {false, true}) {
        SCOPED_TRACE(keepsClip);
        // With subtype 6 the runner keeps the clip of its skill while it moves; with 1 the run
        // clip replaces it at once.
        Row("GetSkillTable", kSkill, engine::Format("subtype = {0}", keepsClip ? 6 : 1));
        auto* runner = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, kHere);
        runner->FootPrintStye(5);
        runner->PlayAction("attack");
        runner->m_curCastSkillID = kSkill;
        ASSERT_TRUE(runner->ChangeState(AS_RUN));
        EXPECT_EQ(runner->IsPlayingAction("run"), !keepsClip);
        Step(1.4);
        EXPECT_GE(engine::FindAllTagged("print").size(), 4u);
        // This makes 3.4 s since the attack clip began. It lasts three seconds, so a runner that
        // kept it has to change to the run clip by now.
        Step(2);
        EXPECT_TRUE(runner->IsPlayingAction("run"));
        runner->m_IsInAttack = true;
        runner->m_AttackCD = 10;
        // AS_RUN is requested, but a fighting actor ends up in AS_RUN_ATTACK. That state has to
        // leave footprints of its own accord.
        ASSERT_TRUE(runner->ChangeState(AS_RUN));
        ASSERT_EQ(runner->curActorState(), AS_RUN_ATTACK);
        Step(2.5);
        EXPECT_GE(engine::FindAllTagged("print").size(), 4u) << "also in a fight";
        runner->RecycleObj();
        Step(3);
    }
}

TEST_F(States, AMountRunsWithItsRiderAndStandsStillAfterwards) {
    ShipFile("Model/horse/horse.sceneobject", R"({"components": [{"class": "ClipPlayer"}]})");
    for (const char* clip : {"run", "stand"})
        ShipFile(engine::Format("Model/horse/{0}.asset", clip), R"({"kind": "clip", "length": 1, "loop": true})");
    Row("GetModel", 101, "skl = 'Model/horse/horse'");
    Row("GetHorseCfg", 1, "model0 = 101, model3 = 101");
    // san_walk gives the rider a clip that the horse doesn't have. The horse must not try to
    // follow it and has to run with its own clip.
    Row("GetModel", AT_LOCAL_PLAYER, engine::Format("type = 1, skl = '{0}', san_walk = 'fit'", kModel));
    CPlayerObject* player = NewMainPlayer(kHere);
    player->CActorObject::FuckHorse(1);
    Step(1);
    ASSERT_TRUE(player->IsRiding());
    const auto* horse = player->mMount->Get<engine::ClipPlayer>();
    // The player stops once from each of the two ways to run. Both have to end the looping sound
    // and bring the horse to a stand.
    for (const ACTOR_STATE ends : {AS_RUN, AS_RUN_ATTACK}) {
        SCOPED_TRACE(ends);
        player->ChangeState(AS_RUN);
        Step(0.2);
        EXPECT_TRUE(horse->IsPlaying("run")) << "also when the rider has a clip of its own for walking";
        player->m_IsInAttack = ends == AS_RUN_ATTACK;  // or it would run as usual in the next frame
        player->m_AttackCD = 10;
        player->ChangeState(ends);
        Step(0.3);
        EXPECT_TRUE(player->Get<engine::AudioSource>()->loop);
        player->ChangeState(AS_STAND);
        EXPECT_FALSE(player->Get<engine::AudioSource>()->loop) << "the sound of running ends";
        Step();
        // The horse is checked in ten frames in a row, because a wrong clip might show up only in
        // one of them after the stop.
        for (int frame = 0; frame < 10; ++frame) {
            Step(0.02);
            EXPECT_TRUE(horse->IsPlaying("stand"));
        }
    }
}

TEST_F(States, AStunOrFreezeDuringTheLandingHoldsThePlayerAfterIt) {
    CPlayerObject* player = NewMainPlayer(kHere);
    for (const bool isStun : {false, true}) {
        SCOPED_TRACE(isStun);
        ASSERT_TRUE(player->ChangeState(AS_SWITCH_SCENE));
        // The effect begins in the middle of the landing and has to wait for it: the state remains
        // AS_SWITCH_SCENE until the landing is over.
        Step(0.5);
        if (isStun)
            Stun(*player, 3000);
        else
            Limit(*player, limitType::Frozen, 3000);
        EXPECT_EQ(player->curActorState(), AS_SWITCH_SCENE);
        Step(1);
        EXPECT_EQ(player->curActorState(), isStun ? AS_DIZZY : AS_LIMIT);
        EXPECT_FALSE(player->ChangeState(AS_RUN));
        // The three seconds count from the effect's own start at 0.5 s, so it ends at 3.5 s. The
        // player is still held at 3.4 s and free at 3.6 s. Counting from the end of the landing
        // would hold it longer.
        Step(1.9);
        EXPECT_FALSE(player->ChangeState(AS_RUN));
        Step(0.2);
        EXPECT_TRUE(player->ChangeState(AS_RUN));
        player->ChangeState(AS_STAND);
    }
}

// The end of a later freeze lets an actor go on with a stun that isn't over yet.
TEST_F(States, AStunEndsWithADeath) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Stun(*wolf, 9000);
    wolf->ChangeState(AS_DEATH);
    ASSERT_TRUE(wolf->RequestChangeState(NewState(AS_STAND, 1)));
    // The stun of nine seconds would have more than eight left when this freeze ends. If the death
    // had not removed it, the actor would fall back into it and couldn't run.
    Limit(*wolf, limitType::Frozen, 500);
    EXPECT_FALSE(wolf->ChangeState(AS_RUN));
    Step(0.6);
    EXPECT_TRUE(wolf->ChangeState(AS_RUN));
}

// The next actor with the same model isn't frozen when its first stun ends.
TEST_F(States, AFreezeEndsWhenItsActorLeaves) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Limit(*wolf, limitType::Frozen, 9000);
    EXPECT_FALSE(wolf->ChangeState(AS_RUN));
    // The freeze still has almost all of its nine seconds left when the wolf is replaced. The new
    // actor takes over the model but must be held by nothing except its own stun.
    wolf = NextOn(*wolf, kHere);
    Stun(*wolf, 500);
    EXPECT_FALSE(wolf->ChangeState(AS_RUN));
    Step(0.6);
    EXPECT_TRUE(wolf->ChangeState(AS_RUN));
}

TEST_F(States, ARiderMountsAgainAfterTheJump) {
    ShipFile("Model/horse.sceneobject", R"({"components": [{"class": "ClipPlayer"}]})");
    Row("GetModel", 101, "skl = 'Model/horse'");
    Row("GetHorseCfg", 1, "model3 = 101");
    CPlayerObject* player = NewMainPlayer(kHere);
    for (const bool rides : {true, false}) {
        PlayerData::Instance()->RideData().RideID = 1;
        // RideState holds what the player wants and is set to match the real mount. The jump
        // always dismounts, and only a player who was riding may sit on the horse again
        // afterwards.
        PlayerData::Instance()->RideData().RideState = rides;
        player->CActorObject::FuckHorse(rides);
        Step(1);
        ASSERT_TRUE(player->ChangeState(AS_SWITCH_SCENE));
        EXPECT_FALSE(player->IsRiding());
        Step(2);
        EXPECT_EQ(player->IsRiding(), rides);
    }
}

TEST_F(States, TheCircleOfAGathererDisappearsWhenItStops) {
    ShipFile("Effect/skill/dun/fx_buff_caiji_001.sceneobject", R"({"tag": "circle"})");
    CPlayerObject* player = NewMainPlayer(kHere);
    player->collectTime = 3;
    // AS_DEATH comes last, since a dead player could not start to gather again.
    for (const ACTOR_STATE next : {AS_RUN, AS_STAND, AS_DEATH}) {
        player->ChangeState(AS_COLLECT);
        ASSERT_EQ(engine::FindAllTagged("circle").size(), 1u);
        EXPECT_EQ(engine::FindTagged("circle")->node()->position(), player->GetPosition());
        // Only one of the three seconds of gathering has passed, so it is the new state that
        // removes the circle and not the end of the work.
        Step(1);
        player->ChangeState(next);
        EXPECT_TRUE(engine::FindAllTagged("circle").empty()) << next;
    }
}

// The change of maps waits for the event at the end of the jump, even if the player dies.
TEST_F(States, TheJumpOutOfAMapAlwaysFiresItsEndEvent) {
    ShipFile("Effect/skill/dun/fx_buff_caiji_001.sceneobject", R"({"tag": "circle"})");
    CPlayerObject* player = NewMainPlayer(kHere);
    // The round with the death comes last, because the player isn't revived. A living player can't
    // cut the jump short by running, but death does end it early.
    for (const bool dies : {false, true}) {
        const StateRequest leave = NewState(AS_SWITCH_SCENE);
        leave->bParam = true;
        ASSERT_TRUE(player->RequestChangeState(leave));
        EXPECT_TRUE(player->IsPlayingAction("jump_up"));
        EXPECT_FALSE(player->ChangeState(AS_RUN));
        EXPECT_EQ(engine::FindAllTagged("circle").size(), 1u) << "on the ground";
        Told();
        if (dies) player->ChangeState(AS_DEATH);
        Step(1.4);
        const auto events = Told();
        // The events are counted, not compared as a whole, since the death fires some of its own.
        // Exactly one is required: none would leave the change of maps waiting, and the death must
        // not add a second one.
        EXPECT_EQ(std::count(events.begin(), events.end(), GE_SWITCH_STATE_END), 1);
        EXPECT_TRUE(engine::FindAllTagged("circle").empty());
    }
}

}  // namespace
