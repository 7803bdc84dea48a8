// How the skill manager applies the server's messages to the actors, and how it looks skills up.
#include "combat/skill_mgr.h"

#include "actor/base_attr.h"
#include "actor/kinds/other_player.h"
#include "actor/player_hp.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/actors.h"
#include "messages/skills.h"
#include "script/lua_mgr.h"

namespace {

class Skills : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        player = NewMainPlayer();
        Step();  // the skill manager listens from its first frame on
    }
    template <class Record>
    static void Tell(GameEvent ge, const Record& record) {
        Fire(ge, EventParameter::Get(std::make_shared<Record>(record)));
    }
    CPlayerObject* player = nullptr;
};

TEST_F(Skills, TheServersDamageIsAppliedToItsTarget) {
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    std::map<int, int> hurt;  // damage by entity
    CoreEntry::gEventMgr()->AddListener(
        GE_DAMAGE_CHANGE, [&](GameEvent, EventArg event) { hurt[event->intParameter] += event->intParameter2; });
    const auto strike = [&](i64 caster, i64 target, double damage) {
        MsgData_sCastEffect effect;
        effect.CasterID = caster, effect.TargetID = target, effect.Damage = damage, effect.DamagaType = DDT_NORMAL;
        Tell(GE_SC_SKILLEFFECT, effect);
    };
    strike(player->serverID, wolf->serverID, 10.9);
    strike(wolf->serverID, player->serverID, 7);
    strike(12345, wolf->serverID, 50);  // unknown actors are ignored
    strike(player->serverID, 12345, 50);
    EXPECT_EQ(hurt, (std::map{std::pair(wolf->m_nEntity, 10), {player->m_nEntity, 7}}));
}

// Nobody has selected the wolf, and the player's own client hasn't seen it struck.
TEST_F(Skills, WhoeverThePlayerStrikesShowsAHealthBar) {
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    std::vector<VRN_PlayerHP*> shown;
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg event) {
        shown.push_back(event->objParameter.As<VRN_PlayerHP*>());
    });
    for (const auto& [caster, target] : {std::pair<CActorObject*, CActorObject*>(wolf, player), {player, wolf}}) {
        EXPECT_TRUE(shown.empty());
        MsgData_sCastEffect effect;
        effect.CasterID = caster->serverID, effect.TargetID = target->serverID, effect.Damage = 5;
        Tell(GE_SC_SKILLEFFECT, effect);
    }
    EXPECT_EQ(shown, std::vector{wolf->Health()});
}

TEST_F(Skills, ScriptsLetAPoisonHurt) {
    Row("GetSkillTable", 7, "faction_limit = 4");
    Row("GetMapCfg", 0, "");
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    const auto poison = std::make_shared<VRN_DamageParam>();
    poison->skillID = 7;
    poison->attackActor = player, poison->behitActor = wolf;
    CoreEntry::gSkillMgr()->OnBuffDamage(poison);
    EXPECT_EQ(wolf->curActorState(), AS_BEHIT);
    EXPECT_EQ(wolf->m_behitParam->displayType, DDT_BUFF);
}

TEST_F(Skills, APlayerWhoStrikesTheLocalPlayerBecomesItsTarget) {
    std::vector<CActorObject*> told;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_PK_HURT, [&](GameEvent, EventArg event) {
        told.push_back(event->objParameter.As<CActorObject*>());
    });
    ShipFile("Effect/common/fx_select_lv.sceneobject", R"({"tag": "ring"})");
    CActorObject *wolf = NewActor(), *rogue = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    for (CActorObject* attacker : {wolf, rogue}) {
        MsgData_sCastEffect effect;
        effect.CasterID = attacker->serverID, effect.TargetID = player->serverID, effect.Damage = 5;
        Tell(GE_SC_SKILLEFFECT, effect);
        EXPECT_EQ(player->m_SelectTargetObject, attacker == rogue ? rogue : nullptr);
    }
    EXPECT_EQ(told, std::vector{rogue});
    ASSERT_TRUE(engine::FindTagged("ring"));
    EXPECT_EQ(engine::FindTagged("ring")->node()->Parent(), rogue->node());
    player->SelectTarget(nullptr);
    EXPECT_FALSE(engine::FindTagged("ring"));
}

TEST_F(Skills, ScriptsHearOfDoubleDamageByTheLocalPlayer) {
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    std::vector<std::pair<int, int>> heard;  // skill and damage
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_DOUBLEDAMAGE, [&](GameEvent, EventArg event) {
        heard.emplace_back(event->intParameter, event->intParameter2);
        EXPECT_EQ(event->goParameter, player->object());
        EXPECT_EQ(event->goParameter1, wolf->object());
    });
    for (const auto& [skill, type] : {std::pair(7, DDT_NORMAL), {8, DDT_DOUBLE}, {9, DDT_NORMAL}}) {
        MsgData_sCastEffect effect;
        effect.CasterID = player->serverID, effect.TargetID = wolf->serverID;
        effect.SkillID = skill, effect.Damage = skill * 10, effect.DamagaType = type;
        Tell(GE_SC_SKILLEFFECT, effect);
    }
    EXPECT_EQ(heard, (std::vector{std::pair(8, 80)}));
}

TEST_F(Skills, TheServerEndsOnlyTheCastThatItNames) {
    for (const int skill : {7, 8}) Row("GetSkillTable", skill, "showtype = 1, skillDisplayID = 1");
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    const auto end = [&](int skill) {
        MsgData_sCastEnd message;
        message.CasterID = wolf->serverID, message.SkillID = skill;
        Tell(GE_SC_OTHER_CASTSKILL_END, message);
        return wolf->curActorState();
    };
    wolf->OnCastSkill(7, wolf->serverID, player->serverID, 0, 0);
    EXPECT_EQ(end(8), AS_ATTACK);
    EXPECT_EQ(end(7), AS_STAND);
    wolf->OnCastSkill(7, wolf->serverID, player->serverID, 0, 0);
    wolf->RequestChangeState(AS_RUN);
    EXPECT_EQ(end(7), AS_RUN);
}

// The server also reports the player's own casts, and those of actors that have just left.
TEST_F(Skills, ReportedCastsAreThoseOfOtherActors) {
    Row("GetSkillTable", 7, "showtype = 1, skillDisplayID = 1");
    Fighter* wolf = NewActor(AT_MONSTER, {1, 0, 0});
    for (const i64 caster : {player->serverID, i64(12345), wolf->serverID}) {
        MsgData_sCastBegan cast;
        cast.CasterID = caster, cast.SkillID = 7;
        Tell(GE_SC_OTHER_CASTSKILL_BEGIN, cast);
    }
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_EQ(wolf->curActorState(), AS_ATTACK);
}

TEST_F(Skills, WithoutACastShowTheirEffectWhereTheirRowSays) {
    ShipFile("Effect/aura.sceneobject", "{}");
    Row("GetSkillTable", 1, "showtype = 96, skill_action = '1'");
    Fighter* wolf = NewActor(AT_MONSTER, {3, 0, 0});
    player->SelectTarget(wolf);
    player->node()->SetEulerAngles({0, 90, 0});
    const struct {
        const char* row;
        const engine::Node* parent;
        engine::Vec3 at;
        float yaw = 90;
    } cases[] = {{"skillEfxPos = 0", nullptr, {0, 0, 0}},
                 {"skillEfxPos = 0, resetRotation = true", nullptr, {0, 0, 0}, 0},
                 {"skillEfxPos = 1", nullptr, {3, 0, 0}},
                 {"skillEfxPos = 2", nullptr, {0, 0, 0}},
                 {"skillEfxPos = 0, isBind = true", player->node(), {0, 0, 0}},
                 {"skillEfxPos = 0, isBind = true, resetRotation = true", player->node(), {0, 0, 0}},
                 {"skillEfxPos = 1, isBind = true", wolf->node(), {3, 0, 0}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.row);
        Row("GetSkillActionTable", 1, "skilleffect = 'Effect/aura', skillEfxLength = 0.5, " + std::string(c.row));
        Fire(GE_NOTIFY_CAST_SKILL,
             [&](EventParameter& p) { p.intParameter = 1, p.goParameter = player->object(); });
        EXPECT_EQ(player->curActorState(), AS_STAND);
        const engine::SceneObject* aura = engine::Find("aura(Clone)");
        ASSERT_TRUE(aura);
        EXPECT_EQ(aura->node()->position(), c.at);
        EXPECT_NEAR(aura->node()->eulerAngles().y, c.yaw, 0.1f);
        EXPECT_TRUE(!c.parent || aura->node()->Parent() == c.parent);
        Step(0.6);
        EXPECT_FALSE(engine::Find("aura(Clone)"));
    }
}

TEST_F(Skills, HitActorsWithinTheRangeOfTheirEffect) {
    engine::Node* from = engine::NewObject("from")->node();
    engine::Node* to = engine::NewObject("to")->node();
    const struct {
        const char* row;
        engine::Vec3 at;
        bool inside;
    } cases[] = {
        {"range = 1, distance = 5", {5.4f, 9, 0}, true},  // the height is ignored, the target's radius counts
        {"range = 1, distance = 5", {5.6f, 0, 0}, false},
        {"range = 2, distance = 5", {-3, 0, -4}, true},
        {"range = 2, distance = 5", {-3, 0, -4.7f}, false},
        {"range = 3, distance = 5, angle = 90", {0, 0, 4}, true},
        {"range = 3, distance = 5, angle = 90", {4, 0, 3.5f}, true},  // inside because of the target's radius
        {"range = 3, distance = 5, angle = 90", {4, 0, 0}, false},
        {"range = 3, distance = 5, angle = 90", {0, 0, 5.6f}, false},
        {"range = 3, distance = 5, angle = 90", {0, 0, -0.3f}, true},  // the target touches the caster
        {"range = 4, distance = 2, angle = 6", {0.9f, 0, 5.9f}, true},
        {"range = 4, distance = 2, angle = 6", {1.2f, 0, 3}, false},
        {"range = 4, distance = 2, angle = 6", {-0.9f, 0, 0.1f}, true},
        {"range = 4, distance = 2, angle = 6", {0, 0, 3}, true},
        {"range = 4, distance = 2, angle = 6", {0, 0, 6.1f}, false},
        {"range = 4, distance = 2, angle = 6", {0, 0, -0.1f}, false},
        {"range = 5, distance = 5", {0, 0, 5.4f}, true},
        {"range = 9, distance = 5", {0, 0, 0}, false},
        {"", {0, 0, 0}, false},
    };
    int id = 0;
    for (const auto& c : cases) {
        Row("GetEffectTable", ++id, c.row);
        for (const float origin : {0.0f, 700.0f, -2000.0f})  // also on large maps
            for (const float yaw : {0.0f, 50.0f, 200.0f}) {
                from->SetPosition({origin, 0, origin});
                from->SetEulerAngles({0, yaw, 0});
                to->SetPosition(from->ToWorld(c.at));
                EXPECT_EQ(CoreEntry::gSkillMgr()->IsSkillDamageRange(id, from, to, 0.5f), c.inside)
                    << c.row << " " << c.at.x << " " << c.at.z << " at " << origin << ", turned by " << yaw;
            }
    }
    EXPECT_FALSE(CoreEntry::gSkillMgr()->IsSkillDamageRange(999, from, to, 0.5f));
}

TEST_F(Skills, ScriptsReadTheThreeEffectsOfASkill) {
    Row("GetSkillTable", 1, "e_type_1 = 1, effect_1 = 4, effect_2 = 5, effect_3 = 6");
    Row("GetSkillTable", 2, "e_type_1 = 2, effect_1 = 4");  // its effects are buffs
    for (const int effect : {4, 5, 6}) Row("GetEffectTable", effect, engine::Format("distance = {0}", effect));
    std::string found;
    for (const int skill : {1, 2})
        for (int index = 0; index <= 4; ++index)
            found += std::to_string(CoreEntry::gSkillMgr()->GetSkillEffect(skill, index).GetOr<int>("distance"));
    EXPECT_EQ(found, "0456000000");
}

TEST_F(Skills, PlayersWhoHaveAdvancedShowOtherEffects) {
    Row("GetSkillTable", 1, "skill_action = '1', subtype = 1");
    Row("GetSkillTable", 2, "skill_action = '1', subtype = 2");
    Row("GetSkillActionTable", 1, "skilleffect = 'first', transfer_skilleffect = 'second#third'");
    LuaMgr::DoString("ModelManager = {TransformModel = {GetSkillLevel = function() return 2 end}}");
    Fighter* wolf = NewActor();
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(1);
    const auto path = [&](CActorObject* actor, int skill, int level) {
        return VRN_SkillMgr::GetEffectPath(actor, skill, action, level);
    };
    EXPECT_EQ(path(wolf, 1, 0), "first");
    EXPECT_EQ(path(player, 1, 0), "third");
    EXPECT_EQ(path(player, 2, 0), "first");
    player->mBaseAttr()->TransferLevel = 1;
    EXPECT_EQ(path(player, 2, 0), "second");
    player->mBaseAttr()->TransferLevel = 3;  // the row has no effect for this level
    EXPECT_EQ(path(player, 2, 0), "first");
    EXPECT_EQ(path(nullptr, 2, 2), "third");
    EXPECT_EQ(path(player, 9, 0), "");
}

}  // namespace
