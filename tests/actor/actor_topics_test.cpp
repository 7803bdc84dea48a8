// The abilities that all kinds of actors share: clips, relations, casts, hits, control effects, buffs.
#include "activities/quests/task_mgr.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/player_data.h"
#include "actor/states/states_attack.h"
#include "actor/states/states_behit.h"
#include "actor/states/states_control.h"
#include "combat/buff.h"
#include "combat/combat_records.h"
#include "combat/skill_cast_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/show/audio.h"
#include "engine/show/curve_animator.h"
#include "engine/show/renderer.h"
#include "kit/map_actors.h"
#include "kit/wait.h"
#include "lua/script_fn.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "net/manager.h"
#include "sample_servers/game_server.h"
#include "script/lua_mgr.h"

namespace {

struct ActorTopics : Actors {
    // Records events in the order in which they are fired, each with its `intParameter`.
    struct Ear : engine::Object {
        std::vector<std::pair<GameEvent, int>> heard;
        void Hear(GameEvent ge, EventArg event) { heard.emplace_back(ge, event ? event->intParameter : 0); }
    };
    Ear& Listen(std::initializer_list<GameEvent> events) {
        auto* ear = ears_.emplace_back(std::make_unique<Ear>()).get();
        for (GameEvent ge : events) CoreEntry::gEventMgr()->AddListener(ge, EventMgr::Of(ear, &Ear::Hear));
        return *ear;
    }
    // Factions 1 and 2 are enemies, 1 and 3 are friends.
    void SetUp() override {
        Actors::SetUp();
        Row("GetCampCfg", 1, "faction1 = 1, faction2 = 2, faction3 = 1");
    }
    static std::shared_ptr<VRN_BehitParam> Hit(CActorObject* from, CActorObject* on, int hp, int skill = 0,
                                               bool client = false) {
        auto hit = std::make_shared<VRN_BehitParam>();
        hit->hp = hp;
        hit->damgageInfo = std::make_shared<VRN_DamageParam>();
        hit->damgageInfo->skillID = skill;
        hit->damgageInfo->IsClient = client;
        hit->damgageInfo->attackActor = from;
        hit->damgageInfo->behitActor = on;
        return hit;
    }

private:
    std::vector<std::unique_ptr<Ear>> ears_;
};

// ---- clips

TEST_F(ActorTopics, ClipsAreLoadedFromTheModelsFolders) {
    ShipFile("Model/moves/jump.asset", R"({"kind": "clip", "length": 3})");
    ShipClip("bow", 2);
    Row("GetModel", AT_MONSTER, "type = 2, skl = 'Model/hero/hero', animationPath = 'Model/moves'");
    Fighter* actor = NewActor();
    EXPECT_FLOAT_EQ(actor->GetActionLength("jump"), 3);
    EXPECT_FLOAT_EQ(actor->GetActionLength("bow"), 2) << "loaded from the model's own folder";
    EXPECT_FLOAT_EQ(actor->GetActionLength("nothing"), 0);
    EXPECT_FALSE(actor->IsHadAction("nothing"));

    actor->PlayAction("jump");
    actor->PlayAction("nothing");
    EXPECT_TRUE(actor->IsPlayingAction("jump"));
    EXPECT_FALSE(actor->IsPlayingAction("bow"));
    EXPECT_TRUE(actor->m_AnimationMgr->AddAction("jump")) << "the model has it already";
    actor->SetActionTime("jump", 1);
    EXPECT_FLOAT_EQ(actor->GetLeftActionTime("jump"), 2);
    actor->StopAction("bow");
    EXPECT_TRUE(actor->IsPlayingAction("jump"));
    actor->StopAction("jump");
    EXPECT_FALSE(actor->IsPlayingAction("jump"));
    actor->m_ActorType = AT_BOSS;
    actor->NormalAttackSpeedScale = 2;
    Row("GetSkillTable", 1, "showtype = 2");
    for (auto [skill, speed] : {std::pair{1, 3.0f}, {2, 1.5f}}) {
        actor->SetSkillActionSpeed("jump", 1.5f, actor->GetCurSkillDesc(skill));
        EXPECT_FLOAT_EQ(actor->m_AnimationMgr->m_Animation->Find("jump")->speed, speed);
    }
}

TEST_F(ActorTopics, RidingAndFlyingActorsPlaySpecialClips) {
    for (const char* clip : {"mount_stand", "mount_run", "mount_hit001", "fly_stand", "fly_run", "fly_hit001"})
        ShipClip(clip, 1);
    Fighter* actor = NewActor();
    auto* mount = NewActor();
    auto* wing = NewActor();
    const auto playing = [](CActorObject* a) { return a->GetCurPlayAction(); };
    const struct {
        const char *asked, *mounted, *mount, *flying, *wing;
    } kCases[] = {{"attack_run", "mount_run", "run", "fly_run", "run"},
                  {"stand", "mount_stand", "stand", "fly_stand", "stand"},
                  {"hit001", "mount_hit001", "stand", "fly_hit001", "run"},
                  {"die001", "die001", "stand", "die001", "run"}};
    for (const char* clip : {"run", "stand"}) mount->IsHadAction(clip), wing->IsHadAction(clip);
    for (const auto& c : kCases) {
        actor->mMount = mount->object();
        actor->mOnHorse = true;
        actor->PlayAction(c.asked);
        EXPECT_EQ(playing(actor), c.mounted);
        EXPECT_TRUE(mount->IsPlayingAction(c.mount)) << c.asked;
        actor->mOnHorse = false;
        actor->mWing = wing->object();
        actor->m_IsInFly = true;
        actor->PlayAction(c.asked);
        EXPECT_EQ(playing(actor), c.flying);
        EXPECT_TRUE(wing->IsPlayingAction(c.wing)) << c.asked;
    }
    actor->m_IsInFly = false;
    actor->PlayAction("run");
    EXPECT_EQ(playing(actor), "run");
}

TEST_F(ActorTopics, AttackClipsAreNotInterruptedByStandClips) {
    ShipClip("attack01", 5);
    ShipClip("attack02", 5);
    Fighter* actor = NewActor();
    actor->CastAnySkill(1);
    ASSERT_EQ(actor->curActorState(), AS_ATTACK);
    actor->PlayAction("attack01");
    Step(1);
    for (const char* clip : {"stand", "attack_stand", "attack01"}) actor->PlayAction(clip);
    EXPECT_GT(actor->GetCurActionTime("attack01"), 0.9);
    EXPECT_TRUE(actor->ComposeSkillCanCastSkill(0.9f)) << "a combo may go on from here";
    EXPECT_FALSE(actor->ComposeSkillCanCastSkill(1.2f));
    actor->PlayAction("attack02");
    EXPECT_TRUE(actor->IsPlayingAction("attack02"));
}

// The second stroke of a combo may repeat the clip of the first one.
TEST_F(ActorTopics, ClipsThatHaveEndedPlayAgain) {
    ShipClip("attack01", 1);
    Fighter* actor = NewActor();
    actor->CastAnySkill(1);
    for (int stroke = 0; stroke < 2; ++stroke) {
        actor->PlayAction("attack01");
        EXPECT_TRUE(actor->IsPlayingAction("attack01"));
        Step(1.5);
        EXPECT_FALSE(actor->IsPlayingAction("attack01"));
    }
}

TEST_F(ActorTopics, OnlyStandClipsWaitForTheEndOfAnIdleClip) {
    Fighter* actor = NewActor();
    for (const char* next : {"stand", "run"}) {
        actor->PlayAction("idle");
        Step(0.5);
        actor->PlayAction(next);
        EXPECT_EQ(actor->IsPlayingAction("idle"), next == std::string("stand"));
    }
}

TEST_F(ActorTopics, SoundsPlayUnlessEffectsAreSwitchedOff) {
    for (const char* name : {"horn", "drum"})
        ShipFile(engine::Format("sound/{0}.sound", name), R"({"kind": "audioclip", "length": 1})");
    Fighter* actor = NewActor();
    EXPECT_FALSE(actor->IsPlayingSound());
    actor->PlaySound("sound/horn");
    EXPECT_TRUE(actor->IsPlayingSound());
    CoreEntry::flags.cfg_bEaxToggle = false;
    actor->PlaySound("sound/drum");
    CoreEntry::flags.cfg_bEaxToggle = true;
    EXPECT_EQ(engine::Audio::Started().size(), 1u);
    actor->StopSound2();
    EXPECT_TRUE(actor->IsPlayingSound()) << "the other source";
    actor->StopSound();
    EXPECT_FALSE(actor->IsPlayingSound());
    actor->object()->SetActive(false);
    actor->object()->SetActive(true);
    EXPECT_FALSE(actor->IsPlayingSound()) << "the next actor on this model doesn't begin with the last sound";
    actor->PlaySound2("sound/drum");
    EXPECT_TRUE(actor->m_audioSourceBody->IsPlaying());
    actor->StopSound2();
    EXPECT_FALSE(actor->m_audioSourceBody->IsPlaying());
}

// ---- relations and attributes

TEST_F(ActorTopics, FactionsDecideWhoIsFriendOrEnemy) {
    Fighter *self = NewActor(), *enemy = NewActor(), *ally = NewActor(), *other = NewActor();
    self->mFaction = 1, enemy->mFaction = 2, ally->mFaction = 3, other->mFaction = 4;
    for (auto [aim, target] : {std::pair{1, self}, {2, ally}, {4, enemy}, {8, other}})
        for (Fighter* tried : {ally, enemy, other})
            EXPECT_EQ(self->IsSkillAim(aim, tried), tried == target) << aim;
    EXPECT_TRUE(self->IsSkillAim(1, self));
    EXPECT_FALSE(self->IsSkillAim(3, self));
    EXPECT_FALSE(self->IsSkillAim(4, nullptr));

    PlayerData::Instance()->BaseAttr.Faction = 13;
    self->mFaction = 13;
    EXPECT_FALSE(self->IsSameCamp());
    PlayerData::Instance()->BaseAttr.Faction = self->mFaction = 15;
    EXPECT_TRUE(self->IsSameCamp());

    other->mBelongID = 77;
    for (auto [type, free] : {std::pair{0, true}, {1, true}, {3, false}}) {
        other->mBelongType = type;
        EXPECT_EQ(self->CheckBelong(other), free) << type;
    }
}

TEST_F(ActorTopics, ServerAttributesUpdateTheHeadBarOnce) {
    Fighter* actor = NewActor();
    Ear& ear = Listen({GE_HPBAR_UPDATE, GE_HPBAR_CREATE, GE_HPBAR_CHANGENODE});
    constexpr int kLevel = 5, kHp = 20;
    int levelStat = 0, hpStat = 0;
    for (int stat = 0; stat < 113; ++stat) {
        if (BaseAttr::GetBasicAttrTypeFromStatType(stat) == BaseAttrType::Level) levelStat = stat;
        if (BaseAttr::GetBasicAttrTypeFromStatType(stat) == BaseAttrType::CurHP) hpStat = stat;
    }
    const auto update = [&](std::initializer_list<std::pair<int, double>> changes) {
        std::vector<std::shared_ptr<MsgData_sClientAttr>> attrs;
        for (auto [type, value] : changes) {
            attrs.push_back(std::make_shared<MsgData_sClientAttr>());
            attrs.back()->AttrType = static_cast<i8>(type);
            attrs.back()->AttrValue = value;
        }
        ear.heard.clear();
        actor->UpdateAttr(attrs);
    };
    using Heard = std::vector<std::pair<GameEvent, int>>;
    update({{levelStat, kLevel}, {hpStat, kHp}});
    EXPECT_EQ(ear.heard, (Heard{{GE_HPBAR_CREATE, 0}}));
    EXPECT_EQ(actor->curHp(), kHp);
    update({{hpStat, kHp + 1}});
    EXPECT_EQ(ear.heard, (Heard{{GE_HPBAR_UPDATE, 0}}));
    update({{hpStat, kHp + 1}});
    EXPECT_TRUE(ear.heard.empty());
}

TEST_F(ActorTopics, RecoveryRestoresHealthAndSkills) {
    Fighter* actor = NewActor(AT_MONSTER, {3, 0, 0});
    Ear& ear = Listen({GE_EVENT_REBORN, GE_UPDATE_CAMERA_POSITION_IMMEDIATE});
    Step(1);
    actor->SetCoolDownTime(7);
    actor->SetCurHp(0);
    actor->Recover(true);
    EXPECT_EQ(actor->curHp(), 100);
    EXPECT_EQ(actor->m_castSkillCDMap, (std::map<int, float>{{7, 0.0f}}));
    EXPECT_EQ(actor->GetPosition(), engine::Vec3(3, 0, 0));
    EXPECT_EQ(ear.heard, (std::vector<std::pair<GameEvent, int>>{{GE_EVENT_REBORN, -1}}));
    CActorObject* revived = nullptr;
    CoreEntry::gEventMgr()->AddListener(
        GE_EVENT_REBORN, [&](GameEvent, EventArg event) { revived = event->objParameter.As<CActorObject*>(); });
    actor->Recover(true);
    EXPECT_EQ(revived, actor);

    for (const bool isInvisible : {false, true}) {  // killed in stealth, which may end before the revival
        actor->OnStealthState(true, false);
        actor->OnDead(0, nullptr);
        actor->OnStealthState(isInvisible, false);
        EXPECT_TRUE(actor->IsHiddenBy(HiddenBy::Stealth));
        actor->Recover(false);
        EXPECT_EQ(actor->IsHiddenBy(HiddenBy::Stealth), isInvisible);
    }
}

// ---- casts

TEST_F(ActorTopics, UnknownSkillsAndDisarmPreventCasts) {
    NewMainPlayer();
    Fighter* actor = NewActor();
    Row("GetSkillTable", 1, "showtype = 2");
    Row("GetSkillTable", 2, "showtype = 3");
    EXPECT_TRUE(actor->CanCastSkill(1));
    EXPECT_FALSE(actor->IsInClientCoolDownTime(1));
    EXPECT_FALSE(actor->CanCastSkill(9)) << "no such skill";
    actor->OnEnterDisarm(std::make_shared<VRN_DisarmParam>());
    EXPECT_FALSE(actor->CanCastSkill(1));
    EXPECT_TRUE(actor->CanCastSkill(2));
}

TEST_F(ActorTopics, ThePlayerRunsToDistantTargetsBeforeCasting) {
    CPlayerObject* player = NewMainPlayer();
    Row("GetSkillTable", 1, "showtype = 3, min_dispk = 10");
    Fighter* target = NewActor(AT_MONSTER, {0, 0, 11.5f});
    player->m_SelectTargetObject = target;
    player->OnRunToAttack(1);
    EXPECT_EQ(player->curActorState(), AS_RUN_TO_ATTACK);
    EXPECT_EQ(player->m_RuncastSKillID, 1);
    target->SetPosition({0, 0, 10.5f});
    player->OnRunToAttack(1);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
    EXPECT_EQ(player->m_curCastSkillID, 1);
}

struct ChangingSkills : ActorTopics {
    void SetUp() override {
        CommonTools::textEncode = false;
        ShipFile("Data/skill/ChangeSkillDesc.xml",
                 R"(<root><r srcSkillID="1" dstSkillID="2" changeType="1"/></root>)");
        ActorTopics::SetUp();
    }
};

// A skill may have another form for distant targets. The player gets it every five seconds.
TEST_F(ChangingSkills, HaveTheirOtherFormAfterAPause) {
    CPlayerObject* player = NewMainPlayer();
    Row("GetSkillTable", 1, "min_dis = 3");
    Row("GetSkillTable", 2, "min_dis = 9");
    player->SelectTarget(NewActor(AT_MONSTER, {0, 0, 5}));
    Step(6);
    for (const int cast : {2, 1, 2}) {
        player->OnCastSkill(1);
        EXPECT_EQ(player->m_curCastSkillID, cast);
        player->SkillEnd(cast);
        Step(3);
    }
}

TEST_F(ActorTopics, TheCastOfTheLastLifeDoesntHoldTheNextActor) {
    Row("GetSkillTable", 1, "showtype = 3");
    Fighter* actor = NewActor();
    actor->CastAnySkill(1);
    actor->m_IActorState->m_isEndure = true;
    actor = NextOn(*actor);
    actor->CastAnySkill(1);
    EXPECT_TRUE(actor->ChangeState(AS_STAND));
}

TEST_F(ActorTopics, ACastThatTheServerEndsNoLongerHoldsItsCaster) {
    Row("GetSkillTable", 1, "showtype = 3");
    Fighter* actor = NewActor();
    actor->CastAnySkill(1);
    actor->m_IActorState->m_isEndure = true;
    EXPECT_FALSE(actor->ChangeState(AS_STAND));
    actor->SkillEnd(1);
    EXPECT_EQ(actor->curActorState(), AS_STAND);
}

// The upper part of a turret turns to its target. The base stays as it was built.
TEST_F(ActorTopics, TurretsTurnOnlyTheirUpperPart) {
    ShipFile("Model/turret.sceneobject", R"({"components": [
        {"class": "CMonsterObject", "fields": {"m_IsUpperAndBasePart": true}}],
        "children": [{"name": "base"}, {"name": "upper"}]})");
    Row("GetModel", 201, "type = 2, skl = 'Model/turret'");
    auto* turret = NewActor<CMonsterObject>(ActorType(201));
    turret->FaceTo({5, 0, 0});
    EXPECT_NEAR(turret->node()->forward().z, 1, 1e-5);
    EXPECT_NEAR(turret->node()->Child("base")->forward().z, 1, 1e-5);
    EXPECT_NEAR(turret->node()->Child("upper")->forward().x, 1, 1e-5);
}

TEST_F(ActorTopics, CastsReportedByTheServerSelectTheirTarget) {
    Fighter *actor = NewActor(), *target = NewActor(AT_MONSTER, {4, 0, 0});
    actor->OnCastSkill(5, actor->serverID + 50, target->serverID, 0, 0);
    EXPECT_EQ(actor->curActorState(), AS_STAND) << "cast by another actor";
    actor->OnCastSkill(5, actor->serverID, target->serverID, 2000, 3000);
    EXPECT_EQ(actor->curActorState(), AS_ATTACK);
    EXPECT_TRUE(actor->m_SelectTargetObject == target);
    EXPECT_LT(engine::Distance(actor->m_CurveMovePos, {2, 0, 3}), 1e-5);
    EXPECT_NEAR(actor->node()->forward().x, 1, 1e-5);
    actor->OnCastSkill(5, actor->serverID, 1, 0, 0);
    EXPECT_FALSE(actor->m_SelectTargetObject);

    Row("GetSkillTable", 5, "showtype = 2");
    for (const bool isDisarmed : {true, false}) {
        CPlayerObject* player = NewMainPlayer();
        player->m_bDisarmState = isDisarmed;
        player->OnCastSkill(5, player->serverID, target->serverID, 0, 0);
        EXPECT_EQ(player->curActorState() == AS_ATTACK, !isDisarmed);
    }
}

TEST_F(ActorTopics, AreaSkillsHitTheSelectedTargetAndTheEnemiesNearestToIt) {
    Fighter* caster = NewActor();
    caster->mFaction = 1;
    std::vector<std::int64_t> ids;
    for (float x : {5.0f, 9.0f, 6.0f, 7.0f, 50.0f, 5.5f}) {
        Fighter* monster = NewActor(AT_MONSTER, {x, 0, 0});
        monster->mFaction = x == 5.5f ? 3 : 2;  // the last monster is a friend
        ids.push_back(monster->serverID);
        if (x == 5) caster->m_SelectTargetObject = monster;
    }
    Fighter* body = NewActor(AT_MONSTER, {4, 0, 0});  // as far from the selected target as the nearest enemy
    body->mFaction = 2;
    body->ChangeState(AS_DEATH);
    Row("GetSkillTable", 1, "e_type_1 = 1, effect_1 = 10");
    caster->m_curSkillDesc = caster->GetCurSkillDesc(1);
    const std::pair<int, std::vector<std::int64_t>> kCases[] = {
        {0, {ids[0]}}, {1, {ids[0]}}, {3, {ids[0], ids[2], ids[3]}}, {9, {ids[0], ids[2], ids[3], ids[1]}}};
    for (const auto& [most, expected] : kCases) {
        Row("GetEffectTable", 10, engine::Format("range = 1, distance = 20, max_num = {0}", most));
        caster->ChooseSkillTarget();
        EXPECT_EQ(caster->m_TargetList, expected) << most;
    }
}

TEST_F(ActorTopics, ThePlayerKeepsTheTargetWhenOthersLeave) {
    CPlayerObject* player = NewMainPlayer();
    Fighter *target = NewActor(), *other = NewActor();
    player->SelectTarget(target);
    other->RecycleObj();
    EXPECT_EQ(player->m_SelectTargetObject, target);
    target->RecycleObj();
    EXPECT_FALSE(player->m_SelectTargetObject);
}

struct CastRequests : MapActors {};

// A polymorphed player walks, a stunned one doesn't.
TEST_F(CastRequests, PlayersWalkAsFarAsTheirStateAllows) {
    for (const ACTOR_STATE state : {AS_STAND, AS_DIZZY, AS_SHEEP}) {
        SCOPED_TRACE(state);
        player->SetPosition({1.5f, 0, 1.5f});
        const auto stun = std::make_shared<VRN_DizzyParam>();
        const auto sheep = std::make_shared<VRN_SheepParam>();
        stun->keepTime = sheep->keepTime = 500;
        sheep->iState = 1;
        if (state == AS_DIZZY) player->OnEnterDizzy(stun);
        if (state == AS_SHEEP) player->OnEnterSheep(sheep);
        ASSERT_EQ(player->curActorState(), state);
        EXPECT_EQ(player->MoveToPos({1.5f, 0, 8.5f}, true), state != AS_DIZZY);
        Step(0.25);
        Step(0.25);
        EXPECT_EQ(player->GetPosition().z > 2, state != AS_DIZZY);
        player->StopMove(false);
        Step(1);
    }
}

TEST_F(CastRequests, ContainTheTargetOnlyWhenTheSkillAimsAtIt) {
    LuaMgr::DoString("Net = {OnRegisterMsgType = function() end, OnDispatchMsg = function() end}");
    sample::GameServer server;
    NetMgr& net = *CoreEntry::netMgr();
    net.connect(NetMgr::game, "127.0.0.1", server.Port());
    engine::Clock::SetScale(0);  // the game's time stands still, or the connection could time out
    ASSERT_TRUE(kit::WaitFor([&] {
        Step(0.1, 0.1);
        return net.IsNetConnectted() && server.Connections() > 0;
    }));
    engine::Clock::SetScale(1);
    Step();

    Fighter* other = NewActor();
    Fighter* target = NewActor(AT_MONSTER, player->GetPosition() + engine::Vec3(5, 0, 0));
    for (CActorObject* actor : {static_cast<CActorObject*>(player), static_cast<CActorObject*>(other)}) {
        actor->mFaction = 1;
        actor->m_SelectTargetObject = target;
    }
    target->mFaction = 2;
    Row("GetEffectTable", 10, "range = 1, distance = 9, max_num = 1");
    Row("GetEffectTable", 11, "range = 3");
    Row("GetEffectTable", 12, "skill_eff = 1, skill_param = 'far,2'");
    Row("GetSkillTable", 1, "e_type_1 = 1, effect_1 = 10");
    Row("GetSkillTable", 2, "e_type_1 = 1, effect_1 = 11");
    Row("GetSkillTable", 3, "e_type_1 = 2");
    Row("GetSkillTable", 4, "showtype = 3");
    Row("GetEffectTable", 13, "skill_eff = 1, skill_param = '9,2'");
    Row("GetSkillTable", 5, "e_type_1 = 3, effect_1 = 12");
    Row("GetSkillTable", 6, "e_type_1 = 3, effect_1 = 13");
    const std::pair<i64, f64> kNone{0, 1.5}, kTarget{target->serverID, 6.5}, kBeforeTarget{0, 5.5};
    const std::map<int, std::pair<i64, f64>> expected{{1, kTarget}, {2, kNone}, {3, kNone}, {6, kBeforeTarget},
                                                      {8, kTarget}, {9, kNone}, {11, kNone}};
    Row("GetSkillTable", 7, "e_type_1 = 2");
    Row("GetEffectTable", 14, "range = 2");
    Row("GetSkillTable", 8, "e_type_1 = 1, effect_1 = 14");
    Row("GetSkillTable", 9, "e_type_1 = 2, showtype = 63, cd = 100, group_cd = 3000, group_cd_id = 4");
    Row("GetSkillTable", 10, "e_type_1 = 2, showtype = 63, group_cd_id = 4");  // cools down together with the 9th
    Row("GetSkillTable", 11, "showtype = 97, e_type_1 = 2");                   // breaks off the cast before
    other->OnCastSkill(7);  // sends no request: only the local player's casts do
    for (int skill : {1, 2, 3, 4, 5, 6, 8, 9, 10}) {
        player->RequestChangeState(NewState(AS_STAND));
        player->OnCastSkill(skill);
    }
    player->RequestChangeState(NewState(AS_STAND));
    player->OnCastSkill(3);
    for (int presses = 0; presses < 2; ++presses) player->OnRunToAttack(11);
    constexpr int kLast = 1234;  // follows the requests of the casts
    net.send(kLast);
    ASSERT_TRUE(kit::WaitFor([&] { return Step(), server.Count(kLast) == 1; }));
    std::map<int, std::pair<i64, f64>> sent;
    std::vector<i32> broken;
    for (const auto& request : server.Requests()) {
        NetReadBuffer body;
        body.Init(request.body, 0, i32(request.body.size()));
        if (request.cmd == MsgData_cInterruptCast::kId) broken.push_back(body.Read<i32>());
        if (request.cmd == MsgData_cCastMagic::kId) {
            const i32 skill = body.Read<i32>();
            body.Read<i32>();  // level
            const i64 aimed = body.Read<i64>();
            sent[skill] = {aimed, body.Read<f64>()};
            body.Read<f64>();  // z
            body.Read<f32>();  // own x
            body.Read<f32>();  // own z
            EXPECT_NEAR(body.Read<f32>(), engine::kPi / 2, 1e-5) << "the player looks at the target";
            const i8 targets = body.Read<i8>();
            EXPECT_EQ(targets, skill == 1) << "the others have no range";
            EXPECT_TRUE(!targets || body.Read<i64>() == target->serverID);
        }
    }
    EXPECT_EQ(sent, expected);
    EXPECT_EQ(broken, std::vector{3}) << "a second press breaks off nothing";
}

// ---- cooldowns shared by a group of skills

TEST_F(ActorTopics, SkillsOfAGroupCoolDownTogether) {
    Fighter* actor = NewActor();
    Row("GetSkillTable", 1, "cd = 2500, group_cd_id = 4");
    Row("GetSkillTable", 2, "cd = 2499, group_cd_id = 4");
    actor->SetShareCoolDownTime(1, 4, 3000);
    Step(2);
    EXPECT_TRUE(actor->IsInShareCDTime(2));
    EXPECT_NEAR(actor->QueryShareCDOverTime(2), 1000, 1);
    actor->UpdateShareCDOverTime();
    EXPECT_EQ(actor->GetShareSkillCDTime(actor->GetCurSkillDesc(2)), 3000);
    Step(1.1);
    EXPECT_FALSE(actor->IsInShareCDTime(1));
    EXPECT_EQ(actor->QueryShareCDOverTime(1), 0);
    actor->UpdateShareCDOverTime();
    EXPECT_EQ(actor->GetShareSkillCDTime(actor->GetCurSkillDesc(2)), 0);
    EXPECT_FALSE(actor->IsInShareCDTime(99));

    actor->SkillCDScale = 0.5f;
    EXPECT_EQ(actor->GetSkillCDTime(1), 1250);
    EXPECT_EQ(actor->GetSkillCDTime(2), 1249);
}

// ---- hits

TEST_F(ActorTopics, HitsReduceHealthAndFireEvents) {
    Fighter *attacker = NewActor(), *actor = NewActor();
    actor->m_curHP = 100;
    Ear& ear = Listen({GE_EVENT_CURE, GE_EVENT_DIE, GE_DAMAGE_CHANGE});
    using Heard = std::vector<std::pair<GameEvent, int>>;
    const auto after = [&](int hp, bool client) {
        ear.heard.clear();
        actor->OnDamage(hp, 9, false, Hit(attacker, actor, hp, 9, client));
        return ear.heard;
    };
    EXPECT_EQ(after(0, true), Heard{}) << "no damage, no event";
    EXPECT_EQ(after(60, false), (Heard{{GE_DAMAGE_CHANGE, actor->m_nEntity}}));
    EXPECT_EQ(after(-10, true), (Heard{{GE_EVENT_CURE, 9}}));
    actor->RecoverHealth(1);
    EXPECT_EQ(after(60, false), Heard{}) << "protected from damage";
    Step(1.1);
    EXPECT_EQ(after(50, true), (Heard{{GE_EVENT_DIE, 9}}));

    constexpr auto kLeast = std::numeric_limits<std::int64_t>::min();
    actor->m_curHP = kLeast;
    after(1, false);
    EXPECT_EQ(actor->m_curHP, kLeast);

    actor->m_curHP = 100;
    int told = 0;
    const auto expect = [&](GameEvent ge, CActorObject* first, CActorObject* second) {
        CoreEntry::gEventMgr()->AddListener(ge, [=, &told](GameEvent, EventArg event) {
            SCOPED_TRACE(ge);
            ++told;
            EXPECT_EQ(event->goParameter, first->object());
            EXPECT_EQ(event->objParameter.As<CActorObject*>(), first);
            EXPECT_EQ(event->goParameter1, second->object());
            EXPECT_EQ(event->objParameter1.As<CActorObject*>(), second);
            if (ge == GE_EVENT_CURE) return;
            EXPECT_EQ(event->intParameter1, 93);
            EXPECT_EQ(event->intParameter2, 7);
        });
    };
    expect(GE_EVENT_CURE, actor, attacker);
    expect(GE_DAMAGE_CHANGE, actor, attacker);
    expect(GE_EVENT_DOUBLEDAMAGE, attacker, actor);
    CoreEntry::gEventMgr()->AddListener(GE_DAMAGE_CHANGE, [](GameEvent, EventArg event) {
        EXPECT_EQ(event->objParameter2.As<std::shared_ptr<VRN_BehitParam>>()->hp, 7);
    });
    const auto critical = Hit(attacker, actor, 7, 9);
    critical->displayType = DDT_DOUBLE;
    actor->OnDamage(7, 9, false, critical);
    after(-7, true);
    EXPECT_EQ(told, 3);

    Fighter* victim = NewActor();
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_KILL, [&](GameEvent, EventArg event) {
        ++told;
        EXPECT_EQ(event->goParameter, attacker->object());
        EXPECT_EQ(event->objParameter.As<CActorObject*>(), victim);
    });
    victim->OnDead(9, attacker, Hit(attacker, victim, 7, 9));
    EXPECT_EQ(told, 4);

    EXPECT_FALSE(actor->OnDamage(1, 9, false, Hit(nullptr, actor, 1)));
    auto late = Hit(attacker, actor, 1);
    attacker->RecycleObj();
    EXPECT_FALSE(actor->OnDamage(1, 9, false, late)) << "the attacker has left";
}

TEST_F(ActorTopics, OnlySkillsAgainstEnemiesMakeMonstersReelAndFlash) {
    CPlayerObject* attacker = NewMainPlayer();
    Row("GetMapCfg", 1, "type = 1");
    Row("GetMapCfg", 2, "type = 1, escape = 1");
    Row("GetSkillTable", 1, "faction_limit = 4");
    Row("GetSkillTable", 2, "faction_limit = 2");
    const struct {
        int map, skill;
        ActorType type;
        ACTOR_STATE state;
    } kCases[] = {{1, 1, AT_MONSTER, AS_BEHIT},
                  {1, 2, AT_MONSTER, AS_STAND},
                  {1, 1, AT_BOSS, AS_STAND},
                  {2, 1, AT_MONSTER, AS_STAND},
                  {3, 1, AT_MONSTER, AS_STAND}};
    for (const auto& c : kCases) {
        MapMgr::Instance()->EnterMapId = c.map;
        Fighter* actor = NewActor(c.type);
        actor->OnSkillBeHit(Hit(attacker, actor, 1, c.skill));
        EXPECT_EQ(actor->curActorState(), c.state) << c.map << c.skill << c.type;
        EXPECT_EQ(actor->mIsBehitBrighten, c.state == AS_BEHIT);
    }
}

// Scripts ask for the attacker. The dialog for dead players shows its name.
TEST_F(ActorTopics, RememberWhoHitThemLast) {
    Fighter* attacker = NewActor();
    for (const ActorType type : {AT_MONSTER, AT_BOSS, AT_REMOTE_PLAYER}) {
        SCOPED_TRACE(type);
        Fighter* actor = NewActor(type);
        const StateRequest hit = NewState(type == AT_REMOTE_PLAYER ? AS_DEATH : AS_BEHIT, 9);
        hit->AttackActor = attacker;
        actor->RequestChangeState(hit);
        actor->ChangeState(AS_STAND);
        EXPECT_EQ(actor->m_hitActorObject, attacker);
        EXPECT_EQ(actor->m_curBeHitSkillID, 9);
    }
}

// Neither players nor bosses reel, but everybody sounds struck.
TEST_F(ActorTopics, HitsOfThePlayerSound) {
    for (const int sound : {1, 2}) {
        ShipFile(engine::Format("sound/hit{0}.sound", sound), R"({"kind": "audioclip", "length": 1})");
        Row("GetAudioDesc", sound, engine::Format("triggerRatio = 100, fileName_0 = 'sound/hit{0}'", sound));
    }
    Row("GetMapCfg", 1, "type = 1");
    Row("GetMonsterCfg", 1, "hit_sound = {1, 1, 1, 1}");
    Row("GetSkillTable", 1, "faction_limit = 4, behit_sound = 2");
    MapMgr::Instance()->EnterMapId = 1;
    PlayerData::Instance()->BaseAttr.SetProf(1);
    CPlayerObject* player = NewMainPlayer();
    for (const ActorType type : {AT_MONSTER, AT_BOSS, AT_REMOTE_PLAYER}) {
        const std::size_t before = engine::Audio::Started().size();
        Fighter* actor = NewActor(type);
        actor->OnSkillBeHit(Hit(player, actor, 1, 1));
        ASSERT_EQ(engine::Audio::Started().size(), before + 1) << type;
        EXPECT_EQ(engine::Audio::Started().back().clip->name, type == AT_REMOTE_PLAYER ? "hit2" : "hit1");
    }
}

TEST_F(ActorTopics, HitEffectsReturnToTheirPool) {
    for (const char* path : {"Effect/skill/hurt/fx_beiji03", "Effect/mine"})
        ShipFile(std::string(path) + ".sceneobject", R"({"name": "hurt"})");
    for (int i = 1; i <= 5; ++i)
        ShipFile("Effect/skill/hurt/fodder_blood0" + std::to_string(i) + ".sceneobject",
                 R"({"components": [{"class": "CurveAnimator"}]})");
    Row("GetSkillTable", 1, "faction_limit = 2, behitEfxPos = 1");
    Row("GetSkillTable", 2, "pfx_hurt = 'Effect/mine;Effect/missing', behitEfxPos = 2");
    Fighter* actor = NewActor();
    const auto shown = [&](const char* node) {
        int count = 0;
        for (const auto& child : actor->node()->DeepFindChild(node)->Children()) count += child->Owner()->Active();
        return count;
    };
    actor->OnPlayBehitEfx(1);
    actor->OnPlayBehitEfx(2);
    EXPECT_EQ(shown("E_Root"), 2) << "the first skill has chosen the node";
    EXPECT_TRUE(engine::FindAny<engine::CurveAnimator>()) << "the blood effect is shown";
    Step(1.6);
    EXPECT_EQ(shown("E_Root"), 0);
    EXPECT_FALSE(engine::FindAny<engine::CurveAnimator>());

    actor->SetHidden(HiddenBy::DisplayLimit, true);
    actor->OnPlayBehitEfx(1);
    EXPECT_EQ(shown("E_Root"), 0) << "hits on players who are hidden in a crowd";
}

TEST_F(ActorTopics, HitEffectsAreWhereTheSkillSaysInTheirOwnSize) {
    Row("GetMapCfg", 22, "type = 22");
    MapMgr::Instance()->EnterMapId = 22;  // hits also burst a shield there
    for (const char* path : {"Effect/mine", "Effect/skill/dun/yinbao_01", "Effect/skill/dun/yinbao_02"})
        ShipFile(std::string(path) + ".sceneobject", "{}");
    const struct {
        ActorType type;
        int place;
        const char *node, *shield;
    } kCases[] = {{AT_MONSTER, 1, "E_Root", "yinbao_01"},
                  {AT_MONSTER, 2, "DM_mount", "yinbao_01"},
                  {AT_BOSS, 2, "DM_mount", "yinbao_02"}};
    Fighter* attacker = NewActor();
    for (const auto& [type, place, node, shield] : kCases) {
        Row("GetSkillTable", 1,
            engine::Format("faction_limit = 2, pfx_hurt = 'Effect/mine', behitEfxPos = {0}", place));
        Fighter* actor = NewActor(type);
        actor->node()->SetLocalScale(engine::Vec3(2));
        actor->OnSkillBeHit(Hit(attacker, actor, 1, 1));
        std::set<std::string> shown;
        for (const auto& child : actor->node()->DeepFindChild(node)->Children()) {
            if (child->Name() == "Bip001") continue;
            shown.insert(child->Name());
            EXPECT_EQ(child->localScale(), engine::Vec3(1));
            EXPECT_EQ(child->localPosition(), engine::Vec3(0));
        }
        EXPECT_EQ(shown, (std::set<std::string>{"mine(Clone)", std::string(shield) + "(Clone)"})) << place;
    }
}

// Hidden actors are hit by shots that strike everybody in an area.
TEST_F(ActorTopics, ShotsFlyToTheChest) {
    for (const bool isHidden : {false, true}) {
        Fighter* actor = NewActor();
        if (isHidden) actor->HideSelf();
        EXPECT_FLOAT_EQ(actor->GetBehitEfxPosition().y, 1.3f);
    }
}

TEST_F(ActorTopics, AFlashRestoresTheOriginalMaterial) {
    Fighter* actor = NewActor();
    auto& worn = actor->m_allSkinnedMesh.at(0)->materials.at(0);
    for (int look = 0; look < 2; ++look) {
        const auto before = worn = std::make_shared<engine::Material>();
        actor->SetBrightenShader();
        actor->SetBrightenShader();
        EXPECT_EQ(worn->GetColor("_fBrightenColor").r, 0.7f);
        actor->CancelBrightenShader();
        EXPECT_EQ(worn, before);
    }
}

TEST_F(ActorTopics, AFigureShinesUntilAScriptEndsIt) {
    Fighter* actor = NewActor();
    auto& worn = actor->m_allSkinnedMesh.at(0)->materials.at(0);
    worn = std::make_shared<engine::Material>();
    for (const bool isHit : {false, true}) {
        actor->SetBrightenColor();
        if (isHit) actor->SetBrightenShader();
        EXPECT_GT(worn->GetColor("_fBrightenColor").r, 0);
        actor->CancleBrightenColor();
        actor->CancelBrightenShader();
        EXPECT_EQ(worn->GetColor("_fBrightenColor").r, 0) << isHit;
    }
}

TEST_F(ActorTopics, ScriptsChangeTheShadersOfActors) {
    Fighter* actor = NewActor();
    auto& skin = *actor->m_allSkinnedMesh.at(0);
    skin.materials.push_back(std::make_shared<engine::Material>(engine::Shader::Find("OrvekMobile/Character")));
    ScriptGlobals().Set("actor", engine::Value(actor));
    const auto call = [](const char* code) { return LuaMgr::DoString(code).at(0).As<bool>(); };
    const auto shaders = [&] {
        std::string names;
        for (const auto& material : skin.materials)
            names += (material->shader ? material->shader->name : "-") + " ";
        return names;
    };
    const std::string usual = "OrvekMobile/Character ", clear = "OrvekMobile/CharacterAlpha ";
    EXPECT_TRUE(call("return actor:AddShader('OrvekMobile/CharacterAlpha')"));
    EXPECT_EQ(shaders(), clear + usual);
    EXPECT_EQ(skin.materials[0]->GetColor("_Color").g, 0.3f);
    EXPECT_TRUE(call("return actor:RemoveShader('OrvekMobile/CharacterAlpha')"));
    EXPECT_EQ(shaders(), "- " + usual);
    EXPECT_TRUE(call("return actor:ChangeShader('OrvekMobile/CharacterAlpha')"));
    EXPECT_EQ(shaders(), clear + clear);
    for (const char* change : {"Add", "Remove", "Change"})
        EXPECT_FALSE(call(engine::Format("return actor:{0}Shader('Nothing')", change).c_str()));
    EXPECT_EQ(shaders(), clear + clear);
}

TEST_F(ActorTopics, ActorsFlashInTheirOwnTextures) {
    Fighter *wolf = NewActor(), *boar = NewActor();
    const auto worn = [](Fighter* actor) { return actor->m_allSkinnedMesh.at(0)->materials.at(0); };
    const auto flash = [&](Fighter* actor, float texture) {
        actor->m_allSkinnedMesh.at(0)->materials.at(0) = std::make_shared<engine::Material>();
        worn(actor)->Set("_MainTex", texture);
        actor->SetBrightenShader();
    };
    flash(wolf, 1);
    flash(boar, 2);
    EXPECT_EQ(worn(wolf)->Get("_MainTex").As<float>(), 1);
    EXPECT_EQ(worn(boar)->Get("_MainTex").As<float>(), 2);
}

// ---- control effects

template <class T>
std::shared_ptr<T> For(float keepTime, int state) {
    auto param = std::make_shared<T>();
    param->keepTime = keepTime;
    param->iState = state;
    return param;
}

TEST_F(ActorTopics, FearAndPolymorphForbidAttacks) {
    Fighter* actor = NewActor();
    actor->OnEnterFear(For<VRN_FearParam>(0, 0));
    EXPECT_EQ(actor->curActorState(), AS_STAND);
    actor->OnEnterFear(For<VRN_FearParam>(3000, 1));
    EXPECT_EQ(actor->curActorState(), AS_FEAR);
    EXPECT_EQ(actor->m_limitParam->iState, 10);
    actor->OnEnterFear(For<VRN_FearParam>(0, 0));
    EXPECT_EQ(actor->curActorState(), AS_STAND);
    EXPECT_EQ(actor->m_limitParam->iState, 0);

    Fighter* boss = NewActor(AT_BOSS);
    boss->OnEnterSheep(For<VRN_SheepParam>(3000, 1));
    EXPECT_FALSE(boss->m_SheepParam);
    boss->OnEnterSheep(For<VRN_SheepParam>(0, 0));
    EXPECT_TRUE(boss->m_SheepParam);
}

TEST_F(ActorTopics, ASecondDisarmRestartsItsTimer) {
    Fighter* actor = NewActor();
    actor->OnEnterDisarm(For<VRN_DisarmParam>(3000, 0));
    Step(2);
    actor->OnEnterDisarm(For<VRN_DisarmParam>(3000, 0));
    Step(2);
    EXPECT_TRUE(actor->m_bDisarmState);
    Step(1.1);
    EXPECT_FALSE(actor->m_bDisarmState);
}

// ---- buffs

struct BuffList : ActorTopics {
    void SetUp() override {
        ActorTopics::SetUp();
        actor = NewActor();
    }
    void Add(std::int64_t id, int type) {
        auto data = std::make_shared<BuffData>();
        data->BufferInstanceID = id;
        data->buffType = type;
        actor->Addbuff(data, actor, true);
    }
    std::string Ids(bool alive = false) {
        std::string ids;
        for (const auto& buff : actor->buffList)
            if (!alive || !buff->bFinished) ids += std::to_string(buff->mBuffId);
        return ids;
    }
    Fighter* actor = nullptr;
};

TEST_F(BuffList, RemovesBuffsByIdEffectAndTypeMask) {
    for (int type : {1, 2, 4, 6})
        Row("GetBuffTable", type, engine::Format("id = {0}, buff_type = {0}, action_type = {1}", type, type / 2));
    Add(0, 1);
    Add(5, 99);
    EXPECT_EQ(Ids(), "") << "a buff needs an id and a row";
    int id = 0;
    for (int type : {1, 2, 4, 6, 2}) Add(++id, type);
    EXPECT_EQ(Ids(), "12345");
    EXPECT_TRUE(actor->RemoveBuff(std::int64_t(4)));
    EXPECT_FALSE(actor->RemoveBuff(std::int64_t(9)));
    EXPECT_EQ(Ids(true), "1235");
    EXPECT_TRUE(actor->RemoveSpecialTypeBuff(BuffEffectType::EFFECT, 3));
    EXPECT_EQ(Ids(true), "125");
    EXPECT_TRUE(actor->RemoveBuff(6, 0));
    EXPECT_EQ(Ids(true), "15");
    EXPECT_FALSE(actor->RemoveBuff(8, 0));
    actor->ClearBuff();
    EXPECT_EQ(Ids(), "");

    for (int i = 1; i <= 8; ++i) Add(i, 4);
    EXPECT_TRUE(actor->RemoveSpecialTypeBuff(BuffEffectType::EFFECT, 7));
    EXPECT_EQ(Ids(true).size(), 1u);
    actor->ClearBuff();
    for (int i = 1; i <= 5; ++i) Add(i, 4);
    EXPECT_TRUE(actor->RemoveBuff(4, 1));
    EXPECT_EQ(Ids(true), "345");
}

TEST_F(BuffList, FloatingTextsNameTheBuffsOfTheLocalPlayer) {
    CPlayerObject* player = NewMainPlayer();
    Row("GetBuffTable", 1, "id = 1, buff_type = 2, buffword = 1, name = 'Haste'");
    Row("GetBuffTable", 2, "id = 2, buff_type = 1, buffword = 1");
    Row("GetBuffTable", 3, "id = 3, buff_type = 1, buffword = 0, name = 'Secret'");
    std::string shown;
    CoreEntry::gEventMgr()->AddListener(GE_FLYTEXT, [&](GameEvent, EventArg event) {
        shown += engine::Format("{0} {1} ", event->objParameter.As<std::string>(), event->intParameter2);
    });
    std::int64_t id = 0;
    const auto add = [&](CActorObject* carrier, CActorObject* target, int type, bool showsText) {
        auto data = std::make_shared<BuffData>();
        data->BufferInstanceID = ++id;
        data->buffType = type;
        carrier->Addbuff(data, target, showsText);
    };
    for (const int type : {1, 2, 3}) add(player, player, type, true);
    EXPECT_EQ(shown, "Haste 2 ");
    add(player, player, 1, false);
    add(actor, actor, 1, true);
    EXPECT_EQ(shown, "Haste 2 ") << "not wanted, and not the player's";
}

TEST_F(BuffList, BuffsCanEndWithTheirActor) {
    Row("GetBuffTable", 1, "id = 1, buff_type = 1");
    for (const int id : {1, 2, 3}) Add(id, 1);
    LuaMgr::DoString(engine::Format("CoreEntry.gActorMgr:GetActorByServerID({0}):BuffOnDie()", actor->serverID));
    EXPECT_EQ(Ids(), "");
}

TEST_F(BuffList, ANewBuffReplacesOthersByPriorityAndMutex) {
    Row("GetBuffTable", 1, "id = 1, buff_type = 2, priority = 5");
    Row("GetBuffTable", 2, "id = 2, buff_type = 2, priority = 1");
    Row("GetBuffTable", 3, "id = 3, buff_type = 2, priority = 3");
    Row("GetBuffTable", 4, "id = 4, buff_type = 2, mutex = 7");
    Row("GetBuffTable", 5, "id = 5, buff_type = 2, mutex = 7");
    Row("GetBuffTable", 6, "id = 6, buff_type = 2, priority = 3");
    const struct {
        std::vector<int> worn;
        int added;
        bool covered;
        const char* left;
    } kCases[] = {{{1, 2}, 3, false, "1"}, {{2, 1}, 3, true, "2"},
                  {{3}, 3, true, "1"},     {{3}, 6, false, ""},  // of the same priority
                  {{1, 4}, 5, false, "1"}, {{}, 1, false, ""}};
    for (const auto& c : kCases) {
        actor->ClearBuff();
        int id = 0;
        for (int type : c.worn) Add(++id, type);
        EXPECT_EQ(actor->ReplaceBuffWithType(c.added, nullptr, 8), c.covered);
        EXPECT_EQ(Ids(), c.left);
    }
}

TEST_F(BuffList, KeepsTheNumberThatAScriptGivesToABuff) {
    Row("GetBuffTable", 1, "id = 1, buff_type = 2");
    ScriptGlobals().Set("actor", engine::Value(actor));
    const auto number = [](const char* code) { return LuaMgr::DoString(code).at(0).As<int>(); };
    Add(7, 1);
    EXPECT_EQ(number("return actor:GetBuff(7).TempParameter"), 0);
    EXPECT_EQ(number("actor:ReplaceBuffWithType(1, nil, 8) return actor:GetBuff(7).TempParameter"), 8);
    EXPECT_EQ(number(R"(
        local buff = BuffData()
        buff.BufferInstanceID, buff.buffType = 9, 1
        actor:AddbuffWithTempParameter(buff, nil, 5, false)
        return actor:GetBuff(9).TempParameter)"),
              5);
}

// ---- moves along curves, and calls by scripts

TEST_F(ActorTopics, EachCurveMoveHasItsOwnNumber) {
    Fighter* actor = NewActor();
    EXPECT_EQ(actor->UseCurveData2("hit001", 2, nullptr), 1);
    EXPECT_EQ(actor->UseCurveData3("hit001", {1, 0, 1}, nullptr), 2);
    EXPECT_EQ(actor->UseCurveData3("hit001", {0, 0, 0}, nullptr), -1) << "this clip doesn't move the actor";
    actor->CanotCurveMove();
    EXPECT_EQ(actor->UseCurveData2("hit001", 2, nullptr), -1);
    EXPECT_EQ(actor->m_useCurveMoveUUID, 2);
}

TEST_F(ActorTopics, KnockBacksThrowActorsAsFarAsTheySay) {
    for (const float distance : {2.0f, 5.0f}) {
        Fighter* actor = NewActor(AT_MONSTER, {8, 0, 8});
        actor->UseCurveData1("dash", distance, true);
        Step(1);
        EXPECT_LT(engine::Distance(actor->GetPosition(), {8, 0, 8 - distance}), 0.1f);
        actor->SetPosition(engine::Vec3(8, 0, 8));
        actor->UseCurveData2("dash", distance, std::make_shared<VRN_CurveMoveParam>());
        Step(1);
        EXPECT_LT(engine::Distance(actor->GetPosition(), {8, 0, 8 - distance}), 0.1f);
    }
}

TEST_F(ActorTopics, ScriptsEnterStatesInWhichTheActorHasNeverBeen) {
    ScriptGlobals().Set("actor", engine::Value(NewActor()));
    LuaMgr::DoString(R"(
        entered = 0
        for id = 1, 22 do
            local state = actor:GetActorState(id)
            if state then
                state:OnEnter(actor)
                state:FrameUpdate()
                assert(state.m_state == id and state.m_actor == actor)
                entered = entered + 1
            end
        end)");
    EXPECT_GT(ScriptGlobals().Get<int>("entered"), 5);
}

TEST_F(ActorTopics, ScriptsControlActors) {
    Fighter* actor = NewActor();
    ScriptGlobals().Set("actor", engine::Value(actor));
    LuaMgr::DoString(R"(
        local disarm = VRN_DisarmParam()
        disarm.keepTime = 3000
        actor:OnEnterDisarm(disarm)
        tag = actor:ForbidToUseSkill()
        actor:TurnAround(90)
        attack, index = actor:GetNextNormalAttack(0)
        removed = actor:RemoveBuff(5) or actor:RemoveBuff(5, 1)
        actor:PlayAction('run'))");
    EXPECT_TRUE(actor->m_bDisarmState);
    EXPECT_EQ(actor->actorLimitList.size(), 1u);
    EXPECT_NEAR(actor->node()->forward().x, 1, 1e-5);
    EXPECT_EQ(ScriptGlobals().Get<int>("attack"), 3000001);
    EXPECT_TRUE(actor->IsPlayingAction("run"));
    Ear& ear = Listen({GE_HPBAR_UPDATE});
    LuaMgr::DoString("actor:AllowToUseSkill(tag) actor:ActRevive()");
    EXPECT_TRUE(ear.heard.empty());
    Step(1.1);
    EXPECT_EQ(ear.heard.size(), 1u) << "revived a second later";
    EXPECT_TRUE(actor->actorLimitList.empty());
    LuaMgr::DoString(R"(
        nobody = actor:GetSelTargetID()
        actor:CastAnySkill(1)
        actor:SkillEnd(1)
        actor:DelayCastSkill())");  // repeats the cast
    EXPECT_EQ(ScriptGlobals().Get<int>("nobody"), 0);
    EXPECT_EQ(actor->curActorState(), AS_ATTACK);
}

// ---- locks against input, and normal attacks

TEST_F(ActorTopics, InputLocksAreCountedAndTheAttackLockExpires) {
    Fighter* actor = NewActor();
    for (int i = 0; i < 2; ++i) actor->ReqirueCanNotBeControlledByInput();
    actor->ReleaseCanNotBeControlledByInput();
    EXPECT_FALSE(actor->CanBeControlledByInput());
    for (int i = 0; i < 2; ++i) actor->ReleaseCanNotBeControlledByInput();
    EXPECT_TRUE(actor->CanBeControlledByInput());
    actor->ReqirueCanNotBeControlledByInput();
    EXPECT_FALSE(actor->CanBeControlledByInput()) << "extra releases don't count";

    actor->ReqirueCanNotBeControlledByInputFromNormalAttack();
    Step(0.9);
    EXPECT_FALSE(actor->CanBeControlledByInputFromNormalAttack);
    Step(0.2);
    EXPECT_TRUE(actor->CanBeControlledByInputFromNormalAttack);
}

TEST_F(ActorTopics, NormalAttacksFormACycle) {
    Fighter* actor = NewActor();
    actor->normaAttackNum = 3;
    int index = 1;
    for (int attack : {3000003, 3000001, 3000002}) EXPECT_EQ(actor->GetNextNormalAttack(index), attack);
    actor->normaAttackNum = 0;
    EXPECT_EQ(actor->GetNextNormalAttack(index), 0);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(actor->SwitchNormalAttack(3), 0);
}

// ---- notes that scripts make on actors

struct ActorNotes : ActorTopics {
    void SetUp() override {
        ActorTopics::SetUp();
        me = NewActor(), other = NewActor();
    }
    // Runs a script that knows the two actors, and returns its result as text.
    std::string Script(const std::string& code) {
        const auto find = [](const Fighter* actor) {
            return engine::Format("CoreEntry.gActorMgr:GetActorByServerID({0})", actor->serverID);
        };
        const auto results =
            LuaMgr::DoString(engine::Format("local me, other = {0}, {1} {2}", find(me), find(other), code));
        return results.empty() ? "" : results[0].As<std::string>();
    }
    std::string Partners() {
        return Script("return tostring(me.m_BuffDuelActor) .. ' ' .. tostring(me.m_BuffDamageTransfer)");
    }
    Fighter *me = nullptr, *other = nullptr;
};

TEST_F(ActorNotes, OfBuffsExpire) {
    const struct {
        const char *begins, *holds;
    } kCases[] = {
        {"me:SetBuffDamageReduction(30, 2)", "me.m_BuffDamageReduction == 30"},
        {"me:SetBuffDuelActor(other.thisSceneObject, 2)", "me.m_BuffDuelActor == other.thisSceneObject"},
        {"me:SetBuffDamageTransfer(other.thisSceneObject, 2)", "me.m_BuffDamageTransfer == other.thisSceneObject"},
    };
    for (const auto& [begins, note] : kCases) {
        SCOPED_TRACE(begins);
        const auto holds = [&, note = note] { return Script(engine::Format("return tostring({0})", note)); };
        for (int times = 0; times < 2; ++times) {  // the second call restarts the time
            Script(begins);
            Step(1.5);
            EXPECT_EQ(holds(), "true");
        }
        Step(0.6);
        EXPECT_EQ(holds(), "false");
    }
}

TEST_F(ActorNotes, TellWhatThePlayerDoesByItself) {
    for (const bool fights : {false, true})
        for (const int quest : {0, 1}) {
            CoreEntry::gAutoAIMgr()->SetAutoFight(fights);
            TaskMgr::Instance()->RunTaskType = quest;
            Script("me:SetAutostate(0) me:UpdateAutoState()");
            EXPECT_EQ(me->m_Player_atuostate == M_PLAYER_AUTO_GUAJI, fights && !quest);
        }
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
}

TEST_F(ActorNotes, ForgetPartnersThatDieOrLeave) {
    const char* kBegin =
        "me:SetBuffDuelActor(other.thisSceneObject, 99) me.m_BuffDamageTransfer = other.thisSceneObject";
    Script(kBegin);
    other->OnDead(0, nullptr);
    EXPECT_TRUE(Partners().starts_with("nil SceneObject")) << Partners();
    other = NewActor();
    Script(kBegin);
    other = NextOn(*other);
    EXPECT_EQ(Partners(), "nil nil");
}

TEST_F(ActorNotes, EndWithTheLifeOfTheActor) {
    const auto notes = [&] {
        return Script(R"(
            me.m_castSkillCDMap[7] = me.m_castSkillCDMap[7] or 0
            return table.concat({tostring(me.IsGod), tostring(me.m_IsGod), tostring(me.bUserBehit), me.m_Player_atuostate,
                                 me.m_BuffDamageReduction, me.m_castSkillCDMap[7]}, " "))");
    };
    const std::string fresh = notes();
    Step(1);
    Script(
        "me.IsGod, me.bUserBehit = true, false me:SetAutostate(1) me:SetBuffDamageReduction(5, 2) "
        "me:SetCoolDownTime(7)");
    EXPECT_EQ(notes(), "false true false 1 5 1.0");
    Script("me:ResetBehit()");
    EXPECT_TRUE(notes().starts_with("false true true 1 5"));
    me = NextOn(*me);
    EXPECT_EQ(notes(), fresh);
    Script("me.m_BuffDamageReduction = 6");
    Step(2);
    EXPECT_TRUE(notes().ends_with("6 0.0")) << "reset by the life before";
}

}  // namespace
