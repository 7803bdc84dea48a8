// What casts show: effects, previews, warnings and sounds, and what they do to the camera and the clock.
#include <map>
#include <numeric>
#include <set>

#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "assets/resource_loader.h"
#include "casts.h"
#include "combat/effect_components.h"
#include "combat/skill_base.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "engine/objects/scene.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "messages/skills.h"
#include "navigation/maps/map_mgr.h"
#include "view/camera/camera_base.h"
#include "view/effects/radial_blur.h"
#include "view/effects/setting_mgr.h"

namespace {

using engine::SceneObject;
using engine::Vec3;
const std::string kPrepare = R"(<prepareStage open="true" keepTime="0.5"/>)";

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
        {Shots(R"(fireTime="0" neerDistance="9" displayWidth="2" displayLength="9")"),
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
    Skill(4, Shots(R"(neerDistance="9")", R"(num="0")", shake("0")));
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

}  // namespace
