// The looks of an actor: mount, weapon, wing, clothes and everything else attached to it. None of it may stay on
// the pooled model.
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/robot_player.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "hud/bars/npc_head_mgr.h"
#include "kit/actors.h"
#include "navigation/maps/map_mgr.h"
#include "script/lua_mgr.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/quality_parts.h"
#include "view/effects/setting_mgr.h"
#include "world/actor_loader.h"
#include "world/preload_pool.h"
#include "world/things/status_object.h"

namespace {

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

// The fixture adds a few config rows and model files to Actors, and the tests refer to them by id:
// mounts 1 to 3 use models 101, 102 and 999, weapons are 201 and 202, the wing is 203, and the
// other decorations use id 5. A test that needs a variant ships further rows, or ships one of
// these ids again, before it uses them.
struct Looks : Actors {
    void SetUp() override {
        Actors::SetUp();
        // GetDefaultModelId returns kind * 1000, so a test decides whether a fallback exists by
        // shipping that id or not, such as 9000 for weapons. GetMinglunModelID adds 500, so
        // ChangeMinglun(5) needs model 505. ChangeZhenFa(5) passes through two tables: ui_show_sen
        // = 1 selects the first row of t_model, and its skl is Effect/circle.
        LuaMgr::DoString(R"(
            ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1
            Common.GetDefaultModelId = function(kind) return kind * 1000 end
            ConfigData.MingLunConfig.GetMinglunModelID = function(id) return id + 500 end
            Rows.GetCommonCfg.t_spirit = {[5] = {model = 205}, [6] = {model = 0}}
            Rows.GetCommonCfg.t_equiplord = {[5] = {show_asset_path = 'Model/lord'}}
            Rows.GetCommonCfg.t_zhenfa = {[5] = {ui_show_sen = 1}}
            Rows.GetCommonCfg.t_model = {{skl = 'Effect/circle'}}
            Rows.GetCommonCfg.t_footprint = {
                [5] = {effect = 'Effect/print', trail_Effect = 'Effect/trail', trail_Effect_new = 'Effect/feet'}})");
        // The effects are empty objects, because the tests find them by node name, count them, or
        // read whether they are active.
        for (const char* effect : {"circle", "print", "trail", "feet", "zuoqi/Mount_vfx"})
            ShipFile(std::string("Effect/") + effect + ".sceneobject", "{}");
        ShipFile("Model/lord.sceneobject", "{}");
        // The horse carries its saddle node Horse_E_back one level below Saddle. The wolf has no
        // such node, so its rider hangs directly on the mount's own node.
        Model(101, "horse", R"({"components": [{"class": "ClipPlayer"}], "children": [
            {"name": "Saddle", "pos": [0, 1, 0], "children": [{"name": "Horse_E_back"}]}]})");
        Model(102, "wolf", "{}");
        Row("GetHorseCfg", 1, "model3 = 101");
        Row("GetHorseCfg", 2, "model3 = 102");
        // Model 999 has neither a row nor a file here, which makes mount 3 the one that can't be
        // loaded.
        Row("GetHorseCfg", 3, "model3 = 999");
        Model(201, "sword", "{}");
        // The blades are a single model with a right and a left node, which ChangeWeapon divides
        // between the hands of an actor with prof 4.
        Model(202, "blades", R"({"children": [{"name": "DM_R_wuqi01"}, {"name": "DM_L_wuqi01"}]})");
        // Three different factors show whether each axis of the row's scale reaches the wing.
        Model(203, "wing", R"({"components": [{"class": "ClipPlayer"}]})", "scaleX = 2, scaleY = 3, scaleZ = 4");
        Model(205, "key", "{}");
        Model(505, "wheel", "{}");
    }
    // Ships a model file together with the GetModel row that points to it. The extra fields are
    // written as in a Lua table, for example "castShadow = 'blade'"; without them the row ends in
    // a comma, which Lua accepts there. A second call with the same id puts another model behind
    // it, as the test about wings after a ride does with 101.
    void Model(int id, const std::string& name, const std::string& body, const std::string& fields = {}) {
        ShipFile("Model/" + name + ".sceneobject", body);
        Row("GetModel", id, "skl = 'Model/" + name + "', " + fields);
    }
    // The skin of the robe names two bones. Bip001 exists in the actor's body as well, but Tail
    // doesn't, so ChangeClothes finds a node for the first and leaves the second null.
    void ShipRobe() {
        ShipFile("Model/silk.mat", R"({"shader": "OrvekMobile/Character"})");
        Model(301, "robe", R"({"children": [
            {"name": "cloth", "components": [{"class": "SkinnedRenderer", "fields": {
                "bones": [{"node": "DM_mount/Bip001"}, {"node": "DM_mount/Tail"}],
                "materials": [{"asset": "Model/silk", "kind": "material"}],
                "mesh": {"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "triangles": [0, 1, 2]}}}]},
            {"name": "DM_mount", "children": [{"name": "Bip001"}, {"name": "Tail"}]}]})");
    }
    // Each clip lasts one second, and the waiting times in the tests follow from that: Step(0.5)
    // ends in the middle of mounting or dismounting, Step(1.1) just after it.
    void ShipRidingClips() {
        ShipClip("mount_up", 1);
        ShipClip("mount_down", 1);
        ShipClip("mount_stand", 1);
        ShipClip("mount_run", 1);
    }
    // Puts on one part of each kind. The ids must match the rows of SetUp, where the last five
    // kinds share the number 5.
    void Dress(CActorObject& actor) {
        actor.FuckHorse(1);
        actor.ChangeWeapon(201);
        actor.ChangeWing(203);
        actor.ChangeFaBao(5);
        actor.ChangeLord(5);
        actor.ChangeMinglun(5);
        actor.ChangeZhenFa(5);
        actor.FootPrintStye(5);
    }
    // Counts inactive nodes too, so a part that was merely hidden instead of being removed still
    // changes the number.
    static std::size_t Nodes(const CActorObject& actor) {
        std::size_t count = 0;
        actor.node()->EachBelow([&](Node&) { ++count; });
        return count;
    }
    // The parent of DM_mount tells whether an actor rides: it is the actor's own node on foot, and
    // the saddle or the node of the mount during a ride.
    static Node* Bones(const CActorObject& actor) { return actor.node()->DeepFindChild("DM_mount"); }
};

TEST_F(Looks, RecyclingRemovesEverythingThatAnActorWears) {
    CoreEntry::gObjPoolMgr()->PushToPool(AT_MONSTER, 5, false);
    Fighter* actor = NewActor();
    // Taken before anything is worn. After each life the model has to return to exactly this
    // number.
    const std::size_t bare = Nodes(*actor);
    for (int life = 0; life < 3; ++life) {
        Dress(*actor);
        Step();
        EXPECT_TRUE(actor->mMount && actor->mRightWeapon && actor->mWing && actor->mFaBao && actor->m_LordGo &&
                    actor->mMinglun && actor->mZhenFa && actor->footEffect);
        EXPECT_TRUE(Bones(*actor)->Parent()->Name() == "Horse_E_back");
        EXPECT_EQ(actor->m_LordGo->node()->Parent(), actor->node());
        // In the second life a delayed recycling is still pending when the next actor takes over
        // the model. Its timer must end with that life, or it would hide the model of the new
        // actor during the steps below.
        if (life == 1) actor->SetToRecycleDelay();

        actor = NextOn(*actor);
        // Footprint effects go away by themselves after some time, so the nodes are counted only
        // after two seconds.
        Step(2);
        EXPECT_EQ(Bones(*actor)->Parent(), actor->node());
        EXPECT_EQ(Nodes(*actor), bare) << life;
        Step(2);
        EXPECT_TRUE(actor->object()->Active()) << "a delayed call of the last life has hidden the model";
        EXPECT_TRUE(Bones(*actor)->Owner()->Active());
    }
}

// The effects that an actor has worn return to their pools, and others may wear them by now.
TEST_F(Looks, TheNextActorOnAModelLeavesOthersTheirEffects) {
    // The first actor gives its effects back, and the second one may then get the same objects
    // from the pools. The third actor takes off parts that it has never put on. If it still held
    // references from the first life, these calls would switch off what the second actor is
    // wearing.
    Fighter *actor = NewActor(), *other = NewActor();
    Dress(*actor);
    actor->RecycleObj();
    Dress(*other);
    actor = NewActor();
    for (auto change : {&CActorObject::ChangeZhenFa, &CActorObject::FootPrintStye, &CActorObject::ChangeFaBao,
                        &CActorObject::ChangeLord, &CActorObject::ChangeMinglun, &CActorObject::ChangeWing})
        (actor->*change)(0);
    Step();
    for (const auto& part :
         {other->mZhenFa, other->footEffect, other->mFaBao, other->m_LordGo, other->mMinglun, other->mWing})
        EXPECT_TRUE(part && part->Active());
}

// Lists every node with its place and state.
std::string Picture(const CActorObject& actor) {
    // The set sorts the lines, so the order of nodes below their parents has no influence on the
    // comparison. Nodes with equal lines are merged into one.
    std::set<std::string> all;
    actor.node()->EachBelow([&](Node& node) {
        const Vec3 at = node.localPosition(), size = node.localScale();
        auto* skin = node.Get<engine::SkinnedRenderer>();
        // A renderer gets a line only when it is disabled, so the extra line in a failed
        // comparison names the node that stayed invisible.
        for (const auto& renderer : node.Owner()->GetAll<engine::Renderer>())
            if (!renderer->enabled()) all.insert(node.Name() + " is invisible\n");
        // Clothes that stay on are noticed by the address of the mesh and the number of bones, and
        // a shader left over from stealth or brightening by the shader's name. ActiveSelf is used
        // instead of Active so that the line of the switched-off node itself changes, not just
        // those below it.
        all.insert(engine::Format("{0} {1} {2} {3} {4} {5} {6} {7} {8}\n", node.Name(), node.Owner()->ActiveSelf(),
                                  at.x, at.y, at.z, size.x, skin ? skin->OwnMaterial()->shader->name : "",
                                  skin ? std::uintptr_t(skin->mesh.get()) : 0, skin ? skin->bones.size() : 0));
    });
    std::string text;
    for (const std::string& line : all) text += line;
    // Speeds changed by SetActionSpeed are kept in the clip player and not in a node, so they are
    // listed separately.
    for (const auto& clip : actor.Get<engine::ClipPlayer>()->Each())
        if (clip->speed != 1) text += clip->name + " has another speed\n";
    return text;
}

// Each life applies up to six random changes, then hands the model to the next actor and compares
// its Picture with that of the first one. The story holds the indices into moments, so a failure
// can be repeated by hand: "4 0 8" stands for HideEffect, Dress and SetToRecycleDelay.
TEST_F(Looks, ModelsLookNewAfterRandomChanges) {
    ShipRidingClips();
    ShipRobe();
    CoreEntry::gObjPoolMgr()->PushToPool(AT_MONSTER, 5, false);
    // The reference is tested before each moment and before NextOn, so an actor whose delayed
    // recycling has already run isn't touched again; NewActor then takes its place.
    engine::Ref<Fighter> actor = NewActor();
    const std::string picture = Picture(*actor);
    // Int leaves out its upper bound, as its use for indices into this array requires. Mounts
    // therefore range from 0, which dismounts, to 3, which can't be loaded, and the wing is either
    // 0 or 203.
    const std::function<void()> moments[] = {
        [&] { Dress(*actor); },
        [&] { actor->FuckHorse(engine::Random::Int(0, 4)); },
        [&] { actor->SetInvisiable(); },
        [&] { actor->SetVisiable(); },
        [&] { actor->HideEffect(); },
        [&] { actor->OnStealthState(engine::Random::Int(0, 2), false); },
        [&] { actor->SetBrightenShader(); },
        [&] { actor->SetActionSpeed("stand", 3); },
        [&] { actor->SetToRecycleDelay(); },
        [&] { actor->ChangeWing(engine::Random::Int(0, 2) * 203); },
        [&] { actor->ChangeClothes(301); },
        [&] { Step(0.15); },
    };
    for (int life = 0; life < 300; ++life) {
        // The types alternate because the local player takes another path through mounting, with a
        // run-up and clips, while remote players mount at once.
        actor->m_ActorType = life % 2 ? AT_LOCAL_PLAYER : AT_REMOTE_PLAYER;
        std::string story;
        for (int i = 0; i < 6 && actor; ++i) {
            const int moment = engine::Random::Int(0, int(std::size(moments)));
            story += engine::ToText(moment) + " ";
            moments[moment]();
        }
        actor = actor ? NextOn(*actor) : NewActor();
        Step(0.6);  // footprints disappear by themselves
        ASSERT_EQ(Picture(*actor), picture) << story;
    }
}

TEST_F(Looks, HidingCoversAllPartsAndShowingRestoresThem) {
    Fighter* actor = NewActor();
    const auto* helmet = engine::NewObject("helmet", actor->node())->Add<engine::MeshRenderer>();
    // Init runs again, with the same serverID, so that the actor takes in the helmet, which was
    // added after its creation.
    actor->Init(AT_MONSTER, 1, actor->serverID, "");
    Dress(*actor);
    SceneObject* glow = engine::NewObject("glow", actor->node());
    glow->tag = "effect";
    // Records the titles that are announced: hiding sends 0, and showing sends HeroTitle again,
    // which gives 0, 7 by the end.
    std::vector<int> titles;
    CoreEntry::gEventMgr()->AddListener(GE_CC_ChangeHeroTitle,
                                        [&](GameEvent, EventArg event) { titles.push_back(event->intParameter); });
    actor->m_BaseAttr->HeroTitle = 7;
    actor->SetInvisiable();
    EXPECT_EQ(titles, std::vector{0});
    // The formation is chosen while the actor is hidden. Nothing may appear at this moment, but
    // mZhenFa has to exist after SetVisiable.
    actor->m_BaseAttr->ZhenFa = 5;
    actor->ChangeZhenFa(5);
    // On a hidden actor this call doesn't take the wheel off: mMinglun is still set in the check
    // below.
    actor->ChangeMinglun(0);
    // The wing is already hidden with its actor here, and this call doesn't outlast SetVisiable,
    // after which the wing is active again.
    actor->HideWing();
    EXPECT_FALSE(actor->mZhenFa || actor->footEffect || glow->ActiveSelf() || helmet->enabled());
    EXPECT_TRUE(actor->mMinglun);
    for (const auto& part : {actor->mMount, actor->mWing, actor->mFaBao, actor->m_LordGo})
        EXPECT_FALSE(part->ActiveSelf());
    EXPECT_TRUE(actor->mOnHorse);

    actor->SetVisiable();
    EXPECT_EQ(titles, (std::vector{0, 7}));
    EXPECT_TRUE(actor->mZhenFa && glow->ActiveSelf() && helmet->enabled());
    for (const auto& part : {actor->mMount, actor->mWing, actor->mFaBao, actor->m_LordGo})
        EXPECT_TRUE(part->ActiveSelf());

    // The actor counts as visible here, yet one of its renderers was switched off from outside.
    // ShowSelf must therefore enable the renderers even if its own state says that nothing is
    // hidden.
    const auto& body = actor->m_allSkinnedMesh.at(0);
    body->SetEnabled(false);  // by a cutscene, for example
    actor->ShowSelf();
    EXPECT_TRUE(body->enabled());
}

TEST_F(Looks, ScriptsHideAndShowSingleParts) {
    Fighter* actor = NewActor();
    Dress(*actor);
    ScriptGlobals().Set("actor", engine::Value(actor));
    // Each name completes a pair of script methods, so "Horse" leads to HideHorse and ShowHorse.
    // The object beside it is the one that the pair switches; for HideEffect and ShowEffect this
    // is Bip001.
    const std::pair<const char*, SceneObject*> kParts[] = {
        {"Horse", actor->mMount.Get()},
        {"Wing", actor->mWing.Get()},
        {"Magic", actor->mFaBao.Get()},
        {"Effect", actor->node()->DeepFindChild("Bip001")->Owner()}};
    for (const auto& [name, part] : kParts) {
        SCOPED_TRACE(name);
        const auto call = [name = name](const char* verb) {
            LuaMgr::DoString(engine::Format("actor:{0}{1}()", verb, name));
        };
        const auto expectOthersAnd = [&](bool shown) {
            // With shown = false, the tested part must be inactive and the other three active.
            // With shown = true, all four must be active.
            for (const auto& other : kParts) EXPECT_EQ(other.second->ActiveSelf(), other.second != part || shown);
        };
        call("Hide");
        expectOthersAnd(false);
        // Hiding and showing the whole actor must not bring back a part that a script has hidden,
        // so the two states have to be kept apart.
        actor->HideSelf();
        actor->ShowSelf();
        expectOthersAnd(false);
        actor->HideSelf();
        // While the actor is hidden, this call only withdraws the script's wish. The part itself
        // comes back with ShowSelf.
        call("Show");
        EXPECT_FALSE(part->ActiveSelf());
        actor->ShowSelf();
        expectOthersAnd(true);
        call("Hide");
        call("Show");
        expectOthersAnd(true);
    }
}

TEST_F(Looks, PartsPutOnWhileHiddenAppearWithTheirActor) {
    Fighter* actor = NewActor();
    actor->HideSelf();
    // HideSelf ran before these parts existed, so each of them has to take on the hidden state
    // when it is put on.
    Dress(*actor);
    for (const bool shown : {false, true}) {
        if (shown) actor->ShowSelf();
        for (const auto& part : {actor->mMount, actor->mWing, actor->mFaBao, actor->m_LordGo})
            EXPECT_EQ(part->ActiveSelf(), shown) << part->name;
    }
}

TEST_F(Looks, EachDecorationReplacesTheOneBefore) {
    // Id 7 gives each kind a second look made from another model than id 5, so a switch between
    // them must really exchange objects.
    LuaMgr::DoString(R"(
        Rows.GetCommonCfg.t_spirit[7] = {model = 206}
        Rows.GetCommonCfg.t_equiplord[7] = {show_asset_path = 'Effect/feet'}
        Rows.GetCommonCfg.t_zhenfa[7] = {ui_show_sen = 2}
        Rows.GetCommonCfg.t_model[2] = {skl = 'Effect/feet'}
        Rows.GetCommonCfg.t_footprint[7] = {trail_Effect_new = 'Effect/circle'})");
    Model(206, "mirror", "{}");
    Model(507, "bigger wheel", "{}");
    Fighter* actor = NewActor();
    // Counts what can be seen of the decorations. The key isn't attached below the actor and is
    // looked up by name; the others are active nodes below it. A part that survives its
    // replacement makes the sum too high, and a lost one makes it too low.
    const auto shown = [&] {
        Step();
        int count = bool(engine::Find("key(Clone)")) + bool(engine::Find("mirror(Clone)"));
        actor->node()->EachBelow([&](Node& node) { count += node.Owner()->Active(); });
        return count;
    };
    const int bare = shown();
    using C = CActorObject;
    const std::pair<const char*, void (C::*)(int)> kKinds[] = {{"key", &C::ChangeFaBao},
                                                               {"lord", &C::ChangeLord},
                                                               {"wheel", &C::ChangeMinglun},
                                                               {"circle", &C::ChangeZhenFa},
                                                               {"footprints", &C::FootPrintStye}};
    // The ids 5, 7, 5, 0, 7, 0 cover a first use, a replacement, the way back, taking off, and
    // putting on again from nothing. Each id other than 0 must add exactly one object to the bare
    // actor.
    for (const auto& [name, change] : kKinds)
        for (const int id : {5, 7, 5, 0, 7, 0}) {
            (actor->*change)(id);
            EXPECT_EQ(shown(), bare + (id != 0)) << name << id;
        }
}

TEST_F(Looks, ScriptsCanRemoveAnActorAfterASecond) {
    Fighter* actor = NewActor();
    // The model is remembered separately, because the actor can't be asked for it after its
    // removal.
    const SceneObject* model = actor->object();
    const std::int64_t id = actor->serverID;
    LuaMgr::DoString(engine::Format("CoreEntry.gActorMgr:GetActorByServerID({0}):SetToRecycleDelay()", id));
    // The body disappears at once, but the actor stays registered until the delay has passed, so a
    // search by id still finds it.
    EXPECT_FALSE(Bones(*actor)->Owner()->Active());
    EXPECT_EQ(CoreEntry::gActorMgr()->GetActorByServerID(id), actor);
    Step(1.1);
    EXPECT_FALSE(CoreEntry::gActorMgr()->GetActorByServerID(id));
    EXPECT_FALSE(model->Active());
}

// An actor may be hidden for several reasons. It is shown when the last one has ended.
TEST_F(Looks, ActorsAreShownOnlyWhenNoReasonHidesThem) {
    Row("GetModel", 900, "skl = 'Model/wolf', scaleX = 1, scaleY = 1, scaleZ = 1");
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    player->ChangeWing(203);
    // There is one flag for each reason, and each change updates its flag as the player should. No
    // time passes in the loop, so a difference comes from the order of the changes and not from a
    // timer.
    bool scripts = false, stealth = false, sheep = false, limit = false, cast = false;
    const std::function<void()> changes[] = {
        [&] { (scripts = !scripts) ? player->HideSelf() : player->ShowSelf(); },
        [&] {
            player->OnStealthState(!stealth, false);
            // Stealth that is requested during a polymorph doesn't take hold: while sheep is true
            // the flag stays false, whatever the call asked for. The end of the polymorph must
            // then show the player.
            stealth = !stealth && !sheep;
        },
        [&] {
            auto param = std::make_shared<VRN_SheepParam>();
            param->iResID = 900;
            // Both fields get the same number. 0 ends the polymorph, and 100000 starts one that
            // doesn't run out during the test. Starting it also ends a running stealth, which is
            // why that flag is cleared below.
            param->iState = param->keepTime = sheep ? 0 : 100000;
            player->OnEnterSheep(param);
            sheep = !sheep;
            stealth = false;
        },
        [&] { (limit = !limit) ? player->HideModel() : player->ShowModel(); },
        [&] { player->SetHidden(HiddenBy::Cast, cast = !cast); },
    };
    // Collects the indices of the changes as digits, so "02" means that scripts hid the player and
    // a polymorph followed.
    std::string story;
    for (int step = 0; step < 500; ++step) {
        const int change = engine::Random::Int(0, int(std::size(changes)));
        story += engine::ToText(change);
        changes[change]();
        const bool seen = !(scripts || stealth || sheep || limit || cast);
        // The body is checked through its renderer and the wing through its object, since hiding
        // switches them in these two different ways.
        ASSERT_EQ(player->m_allSkinnedMesh.at(0)->enabled(), seen) << story;
        ASSERT_EQ(player->mWing->ActiveSelf(), seen) << story;
    }
}

// The mount's skeleton has nodes of the same names as the player's.
TEST_F(Looks, PlayersWhoMountWhileHiddenAreShownCompletely) {
    // The deer has its own Bip001 and Horse_E_back side by side, so a search by name below the
    // actor can meet a node of the mount before the one of the player.
    Model(103, "deer", R"({"children": [{"name": "Bip001"}, {"name": "Horse_E_back"}]})");
    Row("GetHorseCfg", 4, "model3 = 103");
    Fighter* actor = NewActor(AT_REMOTE_PLAYER);
    actor->ChangeWeapon(201);
    // The first round mounts and the second dismounts, both while the actor is hidden. Active also
    // depends on the nodes above the weapon, so the check fails if one of its parents stays
    // switched off.
    for (const int mount : {4, 0}) {
        actor->SetInvisiable();
        actor->FuckHorse(mount);
        EXPECT_FALSE(actor->mRightWeapon->Active()) << mount;
        actor->SetVisiable();
        EXPECT_TRUE(actor->mRightWeapon->Active()) << mount;
    }
}

TEST_F(Looks, FootEffectsOfMonstersAreHiddenWithThem) {
    Row("GetMonsterCfg", 1, "foot_pfx = 'Effect/circle'");
    auto* monster = NewActor<CMonsterObject>();
    // Looks at active nodes only, so a circle that is hidden but still attached counts as 0.
    const auto circles = [&] {
        int count = 0;
        monster->node()->EachBelow(
            [&](Node& node) { count += node.Owner()->Active() && node.Name().starts_with("circle"); });
        return count;
    };
    EXPECT_EQ(circles(), 1);
    const Node* circle = monster->node()->Child("circle(Clone)");
    EXPECT_EQ(circle->localPosition(), Vec3(0, 0.1f, 0));
    EXPECT_EQ(circle->localScale(), Vec3(0.45f)) << "fits the monster, whose radius is 0.5";
    monster->OnStealthState(true, false);
    EXPECT_EQ(circles(), 0);
    monster->OnStealthState(false, false);
    EXPECT_EQ(circles(), 1);
    monster->RecycleObj();
    EXPECT_EQ(circles(), 0);
}

TEST_F(Looks, FateWheelsAreHiddenWithTheirOwner) {
    Model(506, "bigger wheel", "{}");
    Fighter* actor = NewActor(AT_REMOTE_PLAYER);
    actor->ChangeMinglun(5);
    // The first round chooses the wheel that is already worn, the second a new one, both while the
    // owner is hidden. In either case ShowSelf must show the wheel with the latest id.
    for (const int wheel : {5, 6}) {
        actor->HideSelf();
        EXPECT_FALSE(actor->mMinglun->ActiveSelf());
        actor->ChangeMinglun(wheel);
        actor->ShowSelf();
        EXPECT_EQ(actor->mCurMinglunID, wheel);
        EXPECT_TRUE(actor->mMinglun->ActiveSelf());
    }
    Fighter* simple = NewActor();  // as other players are on crowded maps
    // The flag has to be set before the change, because ChangeMinglun looks at it and then creates
    // no wheel.
    simple->m_IsSimple = true;
    simple->ChangeMinglun(5);
    EXPECT_FALSE(simple->mMinglun);
}

// The shadow of a hidden actor returns to the pool, and another actor takes it.
TEST_F(Looks, ActorsWhoAreShownAgainHaveAShadow) {
    ShipFile("Effect/common/fx_shadow.sceneobject", R"({"components": [{"class": "MeshRenderer"}]})");
    SettingMgr::Instance()->SetPicSetting(2);  // with shadows
    Fighter* actors[] = {NewActor(), NewActor()};
    // Both actors are hidden before either is shown, so both shadows lie in the pool and each
    // actor may get the one of the other. The renderer must be enabled again whoever wore the
    // shadow before.
    for (Fighter* actor : actors) actor->HideSelf();
    for (Fighter* actor : actors) {
        actor->ShowSelf();
        const Node* shadow = actor->node()->Child("fx_shadow(Clone)");
        ASSERT_TRUE(shadow);
        EXPECT_TRUE(shadow->Get<engine::MeshRenderer>()->enabled());
    }
}

TEST_F(Looks, AllKindsOfActorsGetAShadowWhenTheGraphicsAreRaised) {
    ShipFile("Effect/common/fx_shadow.sceneobject", "{}");
    SettingMgr::Instance()->SetPicSetting(1);
    // The list creates its six actors at setting 1, before the loop begins, so a shadow can't come
    // from their creation. From the second round on the setting is still 2 at first; lowering it
    // must remove the shadow, and raising it must bring it back.
    for (const CActorObject* actor : std::initializer_list<CActorObject*>{
             NewActor(), NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER), NewActor<CNpcObject>(AT_NPC),
             NewActor<CPetObject>(AT_PET), NewActor<VRN_CRobotPlayer>(AT_ROBOT), NewMainPlayer()}) {
        SettingMgr::Instance()->SetPicSetting(1);
        EXPECT_FALSE(actor->node()->Child("fx_shadow(Clone)"));
        SettingMgr::Instance()->SetPicSetting(2);
        EXPECT_TRUE(actor->node()->Child("fx_shadow(Clone)")) << actor->m_ActorType;
    }
}

TEST_F(Looks, PolymorphEndsTheStealthOfThePlayer) {
    Row("GetModel", 900, "skl = 'Model/wolf', scaleX = 1, scaleY = 1, scaleZ = 1");
    CPlayerObject* player = NewMainPlayer();
    player->OnStealthState(true, true);
    EXPECT_FALSE(player->mVisiable);
    // The long time starts the polymorph and 0 ends it.
    for (const float time : {100000.0f, 0.0f}) {
        auto param = std::make_shared<VRN_SheepParam>();
        param->iResID = 900;
        param->keepTime = time;
        param->iState = time != 0;
        player->OnEnterSheep(param);
        // At first the player stays invisible because of the polymorph. At its end the player is
        // visible, although nothing has called OnStealthState(false): the stealth from before
        // isn't resumed.
        EXPECT_EQ(player->mVisiable, time == 0);
    }
}

TEST_F(Looks, DismountingKeepsTheDeathClip) {
    ShipClip("mount_stand", 1);
    Fighter* actor = NewActor(AT_REMOTE_PLAYER);
    actor->FuckHorse(1);
    ASSERT_TRUE(actor->ChangeState(AS_DEATH));
    // Dismounting chooses a clip for the new posture. For a dead actor it must leave die001 alone,
    // or the body would stand up.
    actor->FuckHorse(0);
    EXPECT_TRUE(actor->IsPlayingAction("die001")) << actor->GetCurPlayAction();
}

TEST_F(Looks, OtherPlayersMountAndDismountAtOnce) {
    // The clips are shipped so that the missing ride animation below is due to the type of the
    // actor and not to missing files.
    ShipRidingClips();
    Fighter* actor = NewActor(AT_REMOTE_PLAYER);
    actor->FuckHorse(0);
    EXPECT_FALSE(actor->IsRiding());
    actor->FuckHorse(1);
    EXPECT_TRUE(actor->IsRiding());
    EXPECT_FALSE(actor->isRideAni);
    // Keeps hold of the horse to show that it is loaded only once: a repeated request changes
    // nothing, and dismounting merely hides it, so the next ride uses the same object.
    const engine::Ref<SceneObject> horse = actor->mMount;
    actor->FuckHorse(1);
    EXPECT_EQ(actor->mMount, horse);
    actor->FuckHorse(0);
    EXPECT_FALSE(horse->ActiveSelf());
    EXPECT_EQ(Bones(*actor)->Parent(), actor->node());
    actor->FuckHorse(1);
    EXPECT_EQ(actor->mMount, horse);

    actor->FuckHorse(2);  // the model of the wolf has no saddle
    EXPECT_EQ(Bones(*actor)->Parent(), actor->mMount->node());
    actor->FuckHorse(3);   // neither this mount nor a default one exists
    actor->GetUpHorse(3);  // a script tries it all the same
    EXPECT_FALSE(actor->IsRiding());
    EXPECT_EQ(Bones(*actor)->Parent(), actor->node());
    // The failed attempt must leave the actor properly on foot, so that the next mount works as
    // usual.
    actor->FuckHorse(2);
    EXPECT_TRUE(actor->IsRiding());
    actor->FuckHorse(0);
    // The clip follows the state of the actor. One who runs goes directly to mount_run when
    // mounting, and back to run when dismounting, without a standing clip in between.
    actor->ChangeState(AS_RUN);
    actor->FuckHorse(2);
    EXPECT_EQ(actor->GetCurPlayAction(), "mount_run");
    actor->FuckHorse(0);
    EXPECT_TRUE(actor->IsPlayingAction("run"));
}

TEST_F(Looks, RequestsToMountWaitForTheEndOfALoad) {
    Fighter* actor = NewActor(AT_REMOTE_PLAYER);
    // Two requests arrive during each load, and the later one counts. While the load lasts, the
    // actor keeps its earlier state: on foot in the first round, where last is 1, and riding in
    // the second, where last is 0. That is why the first check compares with !last.
    for (const int last : {1, 0}) {
        MapMgr::Instance()->IsLoading = true;
        for (const int mount : {2, last}) actor->FuckHorse(mount);
        Step();
        EXPECT_EQ(actor->IsRiding(), !last);
        MapMgr::Instance()->IsLoading = false;
        Step();
        EXPECT_EQ(actor->IsRiding(), last == 1);
        // The skin never becomes 2, since the earlier request was dropped without being carried
        // out, and dismounting in the second round leaves the number at 1.
        EXPECT_EQ(actor->mCurRideSkin, 1);
    }
}

TEST_F(Looks, TheMountRunsToTheLocalPlayerFirst) {
    ShipRidingClips();
    // The template of the horse lists no clips, so its run and stand come from files in the same
    // folder, Model.
    for (const char* clip : {"run", "stand"})
        ShipFile(engine::Format("Model/{0}.asset", clip), R"({"kind": "clip", "length": 1})");
    Row("GetHorseCfg", 1, "model3 = 101, model0 = 101, sound = 9");
    Row("GetAudioDesc", 9, "triggerRatio = 100, fileName_0 = 'sound/neigh'");
    ShipFile("sound/neigh.sound", R"({"kind": "audioclip", "length": 1})");
    const auto dust = [] { return bool(engine::Find("Mount_vfx(Clone)")); };
    // The remote player goes first, while there is neither dust nor sound yet, so anything found
    // after this call would be due to it.
    NewActor(AT_REMOTE_PLAYER)->FuckHorse(1);
    EXPECT_FALSE(dust());
    EXPECT_TRUE(engine::Audio::Started().empty());
    CActorObject* player = NewActor<Fighter>(AT_LOCAL_PLAYER);
    player->FuckHorse(1);
    EXPECT_TRUE(dust());
    EXPECT_EQ(engine::Audio::Started().size(), 1u) << "the mount neighs";
    EXPECT_TRUE(player->isRideAni);
    EXPECT_TRUE(player->IsPlayingAction("mount_up"));
    EXPECT_TRUE(player->mMount->Get<engine::ClipPlayer>()->IsPlaying("run"));
    // The horse starts 20 behind the player, in the player's own coordinates, and arrives within
    // the one second of mount_up. After 0.5 seconds it is therefore near -10.
    EXPECT_EQ(player->mMount->node()->localPosition(), Vec3(0, 0, -20));
    Step(0.5);
    EXPECT_NEAR(player->mMount->node()->localPosition().z, -10, 1);
    // During the run-up the bones stay on the player's node and only the horse moves. The player
    // gets into the saddle when the horse has arrived.
    EXPECT_EQ(Bones(*player)->Parent(), player->node());
    Step(0.6);
    EXPECT_FALSE(player->isRideAni);
    EXPECT_EQ(Bones(*player)->Parent()->Name(), "Horse_E_back");
    EXPECT_TRUE(player->IsPlayingAction("mount_stand"));

    player->FuckHorse(0);
    // The player leaves the saddle at once, but the horse stays visible for about the second that
    // mount_down lasts, and is then hidden at its normal place.
    EXPECT_EQ(Bones(*player)->Parent(), player->node());
    EXPECT_TRUE(player->mMount->ActiveSelf());
    Step(1.1);
    EXPECT_FALSE(player->mMount->ActiveSelf());
    EXPECT_EQ(player->mMount->node()->localPosition(), Vec3(0));
    // Another dismount without a ride must not make the hidden horse appear again.
    player->FuckHorse(0);
    EXPECT_FALSE(player->mMount->ActiveSelf());
}

TEST_F(Looks, AMountThatIsCalledBackStays) {
    ShipRidingClips();
    CPlayerObject* player = NewMainPlayer();
    for (const bool isStunned : {false, true}) {
        SCOPED_TRACE(isStunned);
        player->FuckHorse(1);
        Step(1.1);
        player->FuckHorse(0);
        Step(0.5);
        auto stun = std::make_shared<VRN_DizzyParam>();
        stun->keepTime = 300;
        if (isStunned) player->OnEnterDizzy(stun);
        // The dismount half a second ago is still waiting to hide the horse. Mounting again has to
        // cancel that, or the horse would vanish from under its rider during the next two seconds.
        player->FuckHorse(1);
        EXPECT_EQ(player->isRideAni, !isStunned) << "a stunned player is mounted at once";
        Step(2);
        EXPECT_TRUE(player->IsRiding() && player->mMount->Active());
        EXPECT_EQ(player->mMount->node()->localPosition(), Vec3(0));
        player->FuckHorse(0);
        Step(1.1);
    }
}

TEST_F(Looks, RunningPlayersSoundLikeTheirMount) {
    Row("GetHorseCfg", 1, "model3 = 101, run_sound = 7");
    Row("GetHorseCfg", 2, "model3 = 102, run_sound = 8");
    // The index is the id of the mount. Entry 0 is the sound of steps on foot, and entries 1 and 2
    // match the run_sound of the rows above.
    const std::pair<int, const char*> kSounds[] = {{200005, "steps"}, {7, "hoofs"}, {8, "paws"}};
    for (const auto& [id, name] : kSounds) {
        Row("GetAudioDesc", id, engine::Format("triggerRatio = 100, fileName_0 = 'sound/{0}'", name));
        ShipFile(engine::Format("sound/{0}.sound", name), R"({"kind": "audioclip", "length": 1})");
    }
    Row("GetHorseCfg", 3, "model3 = 102");  // makes no sound
    CPlayerObject* player = NewMainPlayer();
    // Tells for each clip in how many frames it was playing. A frame lasts 0.02 seconds, so two
    // seconds without a pause give 100.
    const auto heard = [&](double seconds) {
        std::map<std::string, int> frames;
        const engine::AudioSource& source = *player->m_audioSource;
        for (; seconds > 0; seconds -= 0.02) {
            Step();
            if (source.IsPlaying()) ++frames[source.clip->name];
        }
        return frames;
    };
    for (const int mount : {0, 1, 2, 0, 1}) {
        player->FuckHorse(mount);
        player->RequestChangeState(AS_RUN);
        // The first moments are left out, so that a sound from before the change doesn't mix with
        // the new one.
        heard(0.3);
        const std::size_t started = engine::Audio::Started().size();
        const auto run = heard(2);
        // A sound that is started anew in every frame would also seem to play all the time, so the
        // number of starts is limited as well.
        EXPECT_LE(engine::Audio::Started().size() - started, 6u) << "steps have a rhythm";
        ASSERT_EQ(run.size(), 1u);
        const auto& [sound, frames] = *run.begin();
        EXPECT_TRUE(sound.ends_with(kSounds[mount].second)) << sound;
        // A mount sounds without a gap, 100 frames in two seconds. On foot the source is silent
        // about half of the time, hence 50 with a wide tolerance.
        EXPECT_NEAR(frames, mount ? 100 : 50, mount ? 1 : 15) << "with pauses on foot";
        player->RequestChangeState(AS_STAND);
        EXPECT_TRUE(heard(1).empty());
        // This sound uses the same source as the running. Its clip lasts one second, or 50 frames;
        // more would mean that a loop set for the mount is still in force.
        player->PlaySound("sound/steps");
        const auto once = heard(2);
        ASSERT_EQ(once.size(), 1u);
        EXPECT_NEAR(once.begin()->second, 50, 2) << "other sounds aren't repeated";
    }

    player->RequestChangeState(AS_RUN);
    // Mount 3 has no run_sound and must silence both the steps and the mount before it. It has no
    // entry in kSounds either, which is why it is compared with an empty string below.
    for (const int mount : {0, 1, 3, 2, 0, 3}) {  // the player runs on during each change
        player->FuckHorse(mount);
        heard(0.3);
        std::string sounds;
        for (const auto& [sound, frames] : heard(1)) sounds += sound;
        // The names of the clips are joined, so two different sounds within the same second would
        // fail the comparison too.
        EXPECT_EQ(sounds, mount == 3 ? "" : kSounds[mount].second);
    }
}

TEST_F(Looks, TheMountNeighsEveryHalfMinute) {
    // Format fills in the number three times: mount 2 gets model 102 and sound 2.
    for (const int mount : {1, 2})
        Row("GetHorseCfg", mount, engine::Format("model3 = 10{0}, model0 = 10{0}, sound = {0}", mount));
    for (const char* name : {"neigh", "growl"}) {
        ShipFile(engine::Format("sound/{0}.sound", name), R"({"kind": "audioclip", "length": 1})");
        Row("GetAudioDesc", name == std::string("neigh") ? 1 : 2,
            engine::Format("triggerRatio = 100, fileName_0 = 'sound/{0}'", name));
    }
    CPlayerObject* player = NewMainPlayer();
    // Returns the names of the clips that were started in the given time, each followed by a
    // blank, so repeated sounds remain visible.
    const auto heard = [&](double seconds) {
        const std::size_t before = engine::Audio::Started().size();
        Step(seconds, 0.1);
        std::string sounds;
        for (std::size_t i = before; i < engine::Audio::Started().size(); ++i)
            sounds += engine::Audio::Started()[i].clip->name + " ";
        return sounds;
    };
    EXPECT_EQ(heard(40), "");
    for (const int mount : {1, 2}) {
        player->FuckHorse(mount);
        // The first sound comes about 30 seconds after mounting and the next one 30 seconds later.
        // Counted from mounting, it is quiet until 29, a sound has come by 31, it is quiet until
        // 59, and the same sound has come again by 62. A change of mount starts the count anew.
        EXPECT_EQ(heard(29), "");
        const std::string first = heard(2);
        EXPECT_NE(first.find(mount == 1 ? "neigh" : "growl"), first.npos) << first;
        EXPECT_EQ(heard(28), "");
        EXPECT_EQ(heard(3), first);
    }
    // Back on the same mount, the growl comes within five seconds instead of after half a minute,
    // whether the pause was short or longer than that. Switching the mount's object off and on
    // isn't a new ride and makes no sound.
    for (const double pause : {5, 40}) {
        player->FuckHorse(0);
        EXPECT_EQ(heard(pause), "");
        player->FuckHorse(2);
        EXPECT_EQ(heard(5), "growl ") << "on the same mount again";
        player->mMount->SetActive(false);  // as when the player is hidden for a while
        player->mMount->SetActive(true);
        EXPECT_EQ(heard(5), "");
    }
}

// Also when a blow, for example, ends the run-up.
TEST_F(Looks, OrdersWaitUntilThePlayerHasMounted) {
    ShipRidingClips();
    CPlayerObject* player = NewMainPlayer();
    for (const bool falls : {false, true}) {
        player->FuckHorse(1);
        Step(0.5);
        int begun = 0;
        // The order returns false as long as the run-up lasts, and so it is tried again later.
        // Once it can run, ++begun yields 1, which counts as true and finishes it. A second run
        // would raise begun to 2.
        EXPECT_TRUE(player->TakeOrder([&] { return !player->isRideAni && ++begun; }));
        Step();
        EXPECT_EQ(begun, 0);
        // An order that waits already counts as automatic movement.
        EXPECT_TRUE(player->AutoPathFind());
        // This ends the run-up halfway. The order must then begin soon, without waiting for the
        // rest of the second, so 0.1 seconds have to be enough.
        if (falls) player->GetDownHorse(true);
        Step(falls ? 0.1 : 0.6);
        Step();
        EXPECT_EQ(begun, 1);
        EXPECT_EQ(player->IsRiding(), !falls);
        // Applies to the interrupted run-up as well: the horse mustn't stay where it was, about 10
        // behind the player.
        EXPECT_EQ(player->mMount->node()->localPosition(), Vec3(0));
        player->FuckHorse(0);
        Step(1.1);
    }
}

TEST_F(Looks, ANewOrderReplacesTheOneThatWaits) {
    ShipRidingClips();
    CPlayerObject* player = NewMainPlayer();
    // Four things drop a waiting order: another order, a walk, a stop, and recycling the player.
    // The last one assigns a new player to the variable, which the lambdas hold by reference, so
    // the steps after it act on the new player.
    const std::function<void()> kNext[] = {[&] { player->TakeOrder([] { return true; }); },
                                           [&] {
                                               player->MoveToPos({5, 0, 5}, true);
                                           },
                                           [&] { player->StopMove(true); },
                                           [&] {
                                               player->RecycleObj();
                                               player = NewMainPlayer();
                                           }};
    for (const auto& next : kNext) {
        player->FuckHorse(1);
        Step(0.5);
        int begun = 0;
        EXPECT_TRUE(player->TakeOrder([&] { return !player->isRideAni && ++begun; }));
        next();
        EXPECT_FALSE(player->AutoPathFind());
        // Together with the half second above this makes 1.2 seconds, which is past the end of the
        // run-up. If begun is still 0, the order was dropped and isn't merely late.
        Step(0.7);
        EXPECT_EQ(begun, 0);
        player->FuckHorse(0);
        Step(1.1);
    }
}

TEST_F(Looks, WeaponsAreAttachedToTheHands) {
    Fighter* actor = NewActor();
    Node* right = actor->node()->DeepFindChild("DM_R_Hand");
    actor->ChangeWeapon(201);
    EXPECT_EQ(actor->mRightWeapon->node()->Parent(), right);
    // With prof 4 the model is divided: its left node becomes mLeftWeapon. The right hand still
    // has a single child, so the sword from before must be gone.
    actor->m_BaseAttr->SetProf(4);
    actor->ChangeWeapon(202);
    Step();
    EXPECT_EQ(right->ChildCount(), 1u);
    EXPECT_EQ(actor->mLeftWeapon->name, "DM_L_wuqi01");
    actor->m_BaseAttr->SetProf(1);
    actor->ChangeWeapon(777);  // no such model, and no default one
    EXPECT_EQ(actor->mCurWeapon, 202);
    // This is the default for weapons, 9 * 1000 from GetDefaultModelId in SetUp. Now that it
    // exists, the same request succeeds, and mCurWeapon holds the id of the default instead of
    // 777.
    Model(9000, "club", "{}");
    actor->ChangeWeapon(777);
    EXPECT_EQ(actor->mCurWeapon, 9000);

    Fighter* pet = NewActor(AT_PET);
    pet->ChangeWeapon(201);
    EXPECT_FALSE(pet->mRightWeapon);

    // The field castShadow names the child that is moved to the layer of the main player. The
    // other child must not follow it.
    Model(204, "spear", R"({"children": [{"name": "blade"}, {"name": "glow"}]})", "castShadow = 'blade'");
    CPlayerObject* player = NewMainPlayer();
    player->ChangeWeapon(204);
    for (const char* part : {"blade", "glow"})
        EXPECT_EQ(player->mRightWeapon->node()->Child(part)->Owner()->layer == engine::LayerOf("mainplayer"),
                  part == std::string("blade"))
            << "only the blade casts a shadow";
}

// The clips of weapons are files in the folder of their model, as those of other models are.
TEST_F(Looks, WeaponsPlayTheClipsOfSkills) {
    ShipFile("Model/arms/swing.asset", R"({"kind": "clip", "length": 1})");
    constexpr const char* kArm = R"("components": [{"class": "ClipPlayer"}])";
    // Format replaces {0} and leaves other braces as they are, so {{0}} becomes kArm within one
    // pair of braces, which is a complete JSON object.
    Model(211, "arms/axe", engine::Format("{{0}}", kArm));
    Model(212, "arms/daggers",
          engine::Format(R"({"children": [{"name": "DM_R_wuqi01", {0}}, {"name": "DM_L_wuqi01", {0}}]})", kArm));
    Fighter* actor = NewActor();
    const auto swings = [](const engine::Ref<SceneObject>& weapon) {
        return weapon && weapon->Get<engine::ClipPlayer>()->IsPlaying("swing");
    };
    // Each weapon comes twice, with the other kind in between, so its clips must also be found
    // when it has been worn before.
    for (const int weapon : {211, 212, 211, 212}) {
        actor->m_BaseAttr->SetProf(weapon == 212 ? 4 : 1);
        actor->ChangeWeapon(weapon);
        // Empty names must not start a clip.
        actor->PlayWeaponAction("", "");
        EXPECT_FALSE(swings(actor->mRightWeapon));
        actor->PlayWeaponAction("swing", "swing");
        EXPECT_TRUE(swings(actor->mRightWeapon)) << weapon;
        EXPECT_TRUE(weapon == 211 || swings(actor->mLeftWeapon));
    }
}

TEST_F(Looks, WingsMoveOnlyWhileTheirWearerLives) {
    ShipFile("Model/flap.asset", R"({"kind": "clip", "length": 1, "wrap": "loop"})");
    // Both wings have the same looping default clip, so changing from 203 to 204 is a real change
    // and the same check works for both.
    for (const int id : {203, 204})
        Model(id, "wing", R"({"components": [{"class": "ClipPlayer", "fields": {
            "defaultClip": {"asset": "Model/flap", "kind": "clip"}}}]})");
    Fighter* actor = NewActor();
    const auto moves = [&] { return actor->mWing->Get<engine::ClipPlayer>()->IsPlaying("flap"); };
    actor->ChangeWing(203);
    for (int life = 0; life < 2; ++life) {
        EXPECT_TRUE(moves());
        actor->OnDead(0, nullptr);
        EXPECT_FALSE(moves());
        actor->ChangeWing(204);  // as for players who were dead before they came into view
        EXPECT_FALSE(moves());
        // The wing on the actor now was put on or kept while dead and stands still. Reviving has
        // to set it in motion, which the start of the second round checks.
        actor->StartRevive();
    }
}

TEST_F(Looks, WingsStayVisibleWhenAChangeIsRefused) {
    Fighter* actor = NewActor();
    actor->ChangeWing(203);
    EXPECT_EQ(actor->mWing->node()->localScale(), Vec3(2, 3, 4));
    actor->ChangeWing(203);
    // The repeated ChangeWing before this must not confuse the state of the wing: hiding and
    // showing it still works.
    actor->HideWing();
    actor->ShowWing();
    EXPECT_TRUE(actor->mWing->ActiveSelf());
    // During a morph ChangeWing is refused, even with 0, so the wing stays on.
    CoreEntry::gMorphMgr()->SetInMorph(actor->serverID, 1);
    actor->ChangeWing(0);
    EXPECT_TRUE(actor->mWing);
}

TEST_F(Looks, ClothesUseTheBonesOfTheBody) {
    ShipRobe();
    Fighter* actor = NewActor();
    actor->ChangeClothes(301);
    auto* body = CActorObject::GetSkinnedMeshRenderer(actor->node());
    ASSERT_EQ(body->bones.size(), 2u);
    EXPECT_EQ(body->bones[0], actor->node()->DeepFindChild("Bip001"));
    // The body has no Tail. Its place in the list is kept as null, because the vertices of a
    // skinned mesh refer to bones by index, and a shorter list would shift the ones behind it.
    EXPECT_FALSE(body->bones[1]);
    EXPECT_EQ(body->materials.size(), 1u);
    ASSERT_TRUE(body->mesh);
    EXPECT_EQ(body->mesh->triangles.size(), 3u);
    EXPECT_EQ(actor->mClothes, 301);
    // There is no model 302 here, so the robe stays on and mClothes keeps its number.
    actor->ChangeClothes(302);
    EXPECT_EQ(actor->mClothes, 301);

    Fighter* wolf = NewActor();
    CoreEntry::gMorphMgr()->SetInMorph(wolf->serverID, 1);
    wolf->ChangeClothes(301);
    EXPECT_FALSE(CActorObject::GetSkinnedMeshRenderer(wolf->node())->mesh) << "a player in this shape wears none";
}

// At low graphics quality, a model uses the materials that it lists for it.
struct CheapMaterials : Looks {
    // Both models list paint for low quality but have different materials otherwise: silk for the
    // robe 301 and the hero's skin for 302. The tests pass 302 as the type of an actor, which
    // makes it the body, and then dress it in 301.
    void SetUp() override {
        Looks::SetUp();
        ShipFile("Model/silk.mat", R"({"shader": "OrvekMobile/Character"})");
        Model(301, "robe", R"({"children": [{"name": "body", "components": [
            {"class": "SkinnedRenderer", "fields": {"materials": [{"asset": "Model/silk", "kind": "material"}]}},
            {"class": "VRN_MaterialQuality", "fields": {"mats": [{"asset": "Model/paint", "kind": "material"}]}}]}]})");
        ShipFile("Model/paint.mat", R"({"shader": "OrvekMobile/Character"})");
        Model(302, "cheap", R"({"components": [{"class": "ClipPlayer"}], "children": [
            {"name": "body", "components": [
                {"class": "SkinnedRenderer", "fields": {"materials": [{"asset": "Model/hero/skin", "kind": "material"}]}},
                {"class": "VRN_MaterialQuality", "fields": {"mats": [{"asset": "Model/paint", "kind": "material"}]}}]},
            {"name": "DM_mount", "children": [{"name": "Bip001"}]}]})");
    }
    // The setting belongs to a shared instance and would outlast the test, so it is put back to 2
    // for the tests that follow.
    void TearDown() override {
        SettingMgr::Instance()->SetPicSetting(2);
        Looks::TearDown();
    }
    // Returns a reference to the material in use, so callers can compare addresses to tell whether
    // two looks share one material.
    static const engine::Material& MaterialOf(const CActorObject& actor) {
        return *CActorObject::GetSkinnedMeshRenderer(actor.node())->materials.at(0);
    }
};

TEST_F(CheapMaterials, ReturnWithThePooledModel) {
    auto* actor = NewActor(ActorType(302));
    const auto look = [&](int quality) {
        SettingMgr::Instance()->SetPicSetting(quality);
        return &MaterialOf(*actor);
    };
    const engine::Material *fine = look(2), *cheap = look(1);
    EXPECT_NE(fine, cheap);
    // The model is recycled once at low and once at high quality while it wears the robe, which
    // brings its own list of materials. The next actor must find both the fine and the cheap
    // material of the body again, whichever was in use at that moment.
    for (const int quality : {1, 2}) {
        look(quality);
        actor->ChangeClothes(301);
        EXPECT_NE(look(2), fine);
        look(quality);
        actor = NextOn(*actor);
        EXPECT_EQ(look(2), fine);
        EXPECT_EQ(look(1), cheap);
    }
}

TEST_F(CheapMaterials, KeepTheLocalPlayerInStealthHalfTransparent) {
    auto* player = NewActor<CPlayerObject>(ActorType(302));
    // The type was 302 during creation in order to choose the body. It is replaced afterwards,
    // because the half transparent look is meant for the local player.
    player->m_ActorType = AT_LOCAL_PLAYER;
    // Apart from the first, each change puts another material on the body in the middle of the
    // stealth. The new material has to take over the transparent shader and the alpha of 0.5, and
    // the end of the stealth has to restore the normal shader on whichever material is then in
    // use.
    const std::function<void()> kChanges[] = {[] {}, [] { SettingMgr::Instance()->SetPicSetting(1); },
                                              [&] { player->ChangeClothes(301); },
                                              [] { SettingMgr::Instance()->SetPicSetting(2); }};
    for (const auto& change : kChanges) {
        player->OnStealthState(true, false);
        change();
        EXPECT_EQ(MaterialOf(*player).shader->name, "OrvekMobile/CharacterAlpha");
        EXPECT_EQ(MaterialOf(*player).Get("_BodyAlpha").As<float>(), 0.5f);
        player->OnStealthState(false, false);
        EXPECT_EQ(MaterialOf(*player).shader->name, "OrvekMobile/Character");
    }
}

TEST_F(Looks, DecorationsCopeWithMissingRows) {
    Fighter* actor = NewActor();
    actor->ChangeFaBao(5);
    const engine::Ref<SceneObject> key = actor->mFaBao;
    // There is no row 6, so the key that is worn stays.
    actor->ChangeFaBao(6);
    EXPECT_EQ(actor->mFaBao, key);
    LuaMgr::DoString("Rows.GetCommonCfg.t_spirit[7] = {model = 777}");
    Model(2000, "lantern", "{}");  // the default model
    actor->ChangeFaBao(7);
    EXPECT_EQ(actor->mFaBao->name, "lantern(Clone)");
    Model(777, "mirror", "{}");  // is downloaded now
    Fighter* other = NewActor();
    // The default model isn't remembered for id 7: once 777 exists, both actors get the mirror.
    // The first actor takes its turn twice, so objects that it has just given back are covered
    // too.
    for (Fighter* owner : {other, actor, actor}) {
        owner->ChangeFaBao(0);
        owner->ChangeFaBao(7);
        EXPECT_EQ(owner->mFaBao->name, "mirror(Clone)");
    }
    actor->ChangeLord(5);
    // Without a row the old object is taken off and the new id is still recorded. The key above
    // and the footprints below behave differently and keep what they have.
    actor->ChangeLord(77);
    EXPECT_FALSE(actor->m_LordGo);
    EXPECT_EQ(actor->m_LordId, 77);
    actor->ChangeZhenFa(5);
    actor->ChangeZhenFa(0);
    EXPECT_FALSE(actor->mZhenFa);
    actor->FootPrintStye(5);
    actor->FootPrintStye(77);
    EXPECT_TRUE(actor->footEffect);
    // This row has prints but no trail_Effect_new, so the effect at the feet must go and nothing
    // takes its place.
    LuaMgr::DoString("Rows.GetCommonCfg.t_footprint[6] = {effect = 'Effect/print'}");
    actor->FootPrintStye(6);
    EXPECT_FALSE(actor->footEffect);
}

TEST_F(Looks, RunningPlayersLeaveFootprints) {
    auto prints = [] {
        int count = 0;
        engine::EachComponent([&](engine::Component& c) { count += c.object()->name.starts_with("print"); });
        return count;
    };
    Step(1);
    // Monsters leave no prints, even when they are given a style.
    Fighter* wolf = NewActor(AT_MONSTER);
    wolf->FootPrintStye(5);
    EXPECT_EQ(prints(), 0);
    Fighter* player = NewActor(AT_REMOTE_PLAYER, {3, 0, 4});
    player->FootPrintStye(5);
    EXPECT_EQ(engine::Find("print(Clone)")->node()->position(), Vec3(3, 0.1f, 4));
    // The print stays on the ground where it was made, while the trail is attached to the player
    // and moves along.
    EXPECT_TRUE(engine::Find("trail(Clone)")->node()->IsBelow(player->node()));
    for (int frame = 0; frame < 50; ++frame) {  // one second
        player->LoadFootPrint();
        Step();
    }
    // LoadFootPrint was called 50 times, but there are only four prints. As the player stands
    // still, it is time and not distance that separates them.
    EXPECT_EQ(prints(), 4);
    Step(2.1);
    EXPECT_EQ(prints(), 0);
    EXPECT_FALSE(engine::Find("trail(Clone)"));
}

TEST_F(Looks, HeadBarsOfHitActorsDisappearAfterATime) {
    // Writes the events down in order: + for a created bar and - for a removed one, each with its
    // number. It is a component because EventMgr::Of binds the listener to one.
    struct Bars : engine::Component {
        std::string told;
        void On(GameEvent ge, EventArg event) {
            told += (ge == GE_HPBAR_CREATE ? "+" : "-") + std::to_string(event->intParameter);
        }
    };
    auto* bars = engine::NewObject("bars")->Add<Bars>();
    Fighter* actor = NewActor();
    auto* player = engine::NewObject("player")->Add<CPlayerObject>();
    player->SetEnabled(false);  // when enabled, it would drop its target, which isn't registered
    CoreEntry::gActorMgr()->MainPlayer = player;
    for (GameEvent ge : {GE_HPBAR_CREATE, GE_HPBAR_DESTORY})
        CoreEntry::gEventMgr()->AddListener(ge, EventMgr::Of(bars, &Bars::On));
    VRN_PlayerHP& bar = *actor->Health();
    bar.ShowHPBar(0);
    EXPECT_EQ(bars->told, "");
    bar.ShowHPBar(5);
    // A shorter request must not cut the longer one: the bar is still there after 4.5 seconds and
    // gone after 5.5. Each request announces the bar again, hence two times +0.
    // OnRemoveHPBar(false) doesn't end it early either.
    bar.ShowHPBar(1);
    bar.OnRemoveHPBar(false);
    Step(4.5);
    EXPECT_EQ(bars->told, "+0+0");
    Step(1);
    EXPECT_EQ(bars->told, "+0+0-0");

    // The bar of the selected target stays: two seconds pass after a request for one second, and
    // no removal is recorded.
    player->m_SelectTargetObject = actor;
    bar.ShowHPBar(1);
    Step(2);
    EXPECT_EQ(bars->told, "+0+0-0+0");
    bar.ShowHPBar(1);
    // With true the bar goes at once, even for the selected target, and the event carries 1
    // instead of 0.
    bar.OnRemoveHPBar(true);
    EXPECT_EQ(bars->told, "+0+0-0+0+0-1");
}

TEST_F(Looks, HeadBarsFollowTheirActor) {
    // All listeners write into one string, so the order of the events is checked along with their
    // contents. Mounting moves the bar to Wing_E_top and dismounting moves it back to E_top; the
    // numbers after that are the faction, the kind of belonging and its owner.
    std::string told;
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CHANGENODE,
                                        [&](GameEvent, EventArg event) { told += event->stringParameter + " "; });
    CoreEntry::gEventMgr()->AddListener(
        GE_CC_ChangeFacion, [&](GameEvent, EventArg event) { told += std::to_string(event->intParameter); });
    CoreEntry::gEventMgr()->AddListener(GE_CC_ChangeBelong, [&](GameEvent, EventArg event) {
        told += engine::Format(" {0} of {1}", event->intParameter, event->longParameter);
    });
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_PKSTATUS, [&](GameEvent, EventArg) { told += " PK"; });
    Fighter* actor = NewActor(AT_REMOTE_PLAYER);
    actor->FuckHorse(1);
    actor->FuckHorse(0);
    actor->ChangeFaction(7);
    actor->ChangeMonsterBelong(Belong_Guild, 8);
    NewMainPlayer()->ChangePKStatus(1);
    EXPECT_EQ(told, "Wing_E_top E_top 7 3 of 8 PK");
}

TEST_F(Looks, ShadowsAndMaterialsFollowTheQualitySetting) {
    ShipFile("Effect/common/fx_shadow.sceneobject", "{}");
    ShipFile("Effect/common/fx_shadow_pro.sceneobject",
             R"({"components": [{"class": "CameraLock"}], "children": [{"components": [{"class": "Camera"}]}]})");
    Row("GetShadowCfg", 0, "size = 7");
    auto* player = engine::NewObject("player")->Add<CPlayerObject>();
    player->SetEnabled(false);
    Fighter* wolf = NewActor();
    for (CActorObject* actor : {static_cast<CActorObject*>(wolf), static_cast<CActorObject*>(player)})
        actor->object()->GetOrAdd<EntityShadow>()->Init(actor, 1);
    auto shadowOf = [](CActorObject* actor) {
        auto* shadow = actor->object()->Get<EntityShadow>();
        shadow->ChangeShow(1);
        return shadow;
    };
    auto* renderer = wolf->object()->GetBelow<engine::SkinnedRenderer>();
    auto* quality = renderer->object()->Add<VRN_MaterialQuality>();
    const auto fine = renderer->materials;
    quality->mats = {std::make_shared<engine::Material>()};
    // Setting 1 has cheap materials and no shadow, 2 has a simple shadow, and 3 adds a projected
    // one for the player but not for the wolf. In the order 1, 3, 2 the fine materials must return
    // after the first case, and the projector must go away after the second.
    struct Case {
        int setting;
        bool blob, projected;
    };
    for (const Case& c : {Case{1, false, false}, {3, true, true}, {2, true, false}}) {
        SettingMgr::Instance()->SetPicSetting(c.setting);
        EXPECT_EQ(renderer->materials, c.setting == 1 ? quality->mats : fine);
        EXPECT_EQ(shadowOf(wolf)->IsShown(), c.blob);
        EXPECT_FALSE(shadowOf(wolf)->Projector());
        EXPECT_EQ(shadowOf(player)->Projector() != nullptr, c.projected);
    }
}

TEST_F(Looks, MagicKeysFollowTheirOwner) {
    Fighter* actor = NewActor();
    actor->ChangeFaBao(5);
    const Node* key = actor->mFaBao->node();
    EXPECT_EQ(key->localScale(), Vec3(1));
    auto distance = [&] { return engine::Distance(key->position(), actor->GetPosition()); };
    Step();
    // The key appears about 3 away from its owner and then comes a little closer.
    EXPECT_NEAR(distance(), 3, 0.2);
    Step(1);
    EXPECT_LT(distance(), 2.8f);
    actor->node()->SetPosition({6, 0, 0});
    Step(0.1);
    // Shortly after a move of 6 the key is still more than 4 away, and it catches up within two
    // seconds. After the leap to 60 it is less than 1 away within 0.3 seconds, so a long distance
    // isn't covered at the same pace.
    const float far = distance();
    Step(2);
    EXPECT_GT(far, 4);
    EXPECT_LT(distance(), 2.9f);
    actor->node()->SetPosition({60, 0, 0});
    Step(0.3);
    EXPECT_LT(distance(), 1);
}

TEST_F(Looks, TheModelOfAMagicKeyFollowsNobodyInItsNextUse) {
    // The key gets the model id that pets use. Both then share a pool, and the object of the
    // returned key becomes the body of the next pet.
    LuaMgr::DoString("Rows.GetCommonCfg.t_spirit[7] = {model = " + engine::ToText(int(AT_PET)) + "}");
    int plates = 0;
    CoreEntry::gEventMgr()->AddListener(GE_MAGICKEY_INFO_CREATE, [&](GameEvent, EventArg) { ++plates; });
    Fighter* owner = NewActor();
    owner->ChangeFaBao(7);
    const SceneObject* key = owner->mFaBao.Get();
    Step(1);
    EXPECT_EQ(plates, 1);
    const CActorObject* former = nullptr;
    CoreEntry::gEventMgr()->AddListener(GE_MAGICKEY_INFO_DESTORY, [&](GameEvent, EventArg event) {
        former = event->objParameter.As<CActorObject*>();
    });
    // The event must still name the owner, although the key is being taken off.
    owner->ChangeFaBao(0);
    EXPECT_EQ(former, owner);
    const Fighter* pet = NewActor(AT_PET, {9, 0, 9});
    ASSERT_EQ(pet->object(), key);
    // If the returned object went on following, the pet would be drawn away from its place towards
    // the former owner, and a further name plate might be created.
    Step(2);
    EXPECT_EQ(pet->GetPosition(), Vec3(9, 0, 9));
    EXPECT_EQ(plates, 1);
}

// Most models list no clips in their template: these are separate files in the model's folder.
TEST_F(Looks, ModelsPlayClipsFromTheirFolder) {
    const auto plays = [](const SceneObject* model, const std::string& clip) {
        return model && model->Get<engine::ClipPlayer>()->IsPlaying(clip);
    };
    ShipFile("Model/hero/hero_pvp.sceneobject", R"({"components": [{"class": "ClipPlayer"}]})");
    // The mount and the key use the hero's model here, because clips exist in its folder. The
    // template shipped above has a clip player but names no clips.
    for (const int model : {101, 205}) Row("GetModel", model, engine::Format("skl = '{0}'", kModel));
    Row("GetHorseCfg", 1, "model3 = 101, model0 = 101");
    Fighter* actor = NewActor();
    actor->FuckHorse(1);
    EXPECT_TRUE(plays(actor->mMount.Get(), "stand"));

    actor->ChangeFaBao(5);
    Step();
    EXPECT_TRUE(plays(actor->mFaBao.Get(), "run"));
    Step(2);
    // The key plays run only while it approaches its owner. Afterwards another clip must be
    // playing, so it doesn't freeze.
    EXPECT_FALSE(plays(actor->mFaBao.Get(), "run"));
    EXPECT_TRUE(actor->mFaBao->Get<engine::ClipPlayer>()->IsPlaying());

    SceneObject* parent = engine::NewObject("parent");
    EXPECT_TRUE(plays(CommonTools::LoadModel(205, parent->node(), 1, 0, 0, 0, 0, 0, 0), "stand"));
}

TEST_F(Looks, StatuesShowOneChampionAtATime) {
    ShipFile("Model/hero/hero_pvp.sceneobject", R"({"components": [{"class": "ClipPlayer"}]})");
    Row("GetModel", 205, engine::Format("skl = '{0}'", kModel));
    Row("GetStatusInfoCfg", 1, "nActionId = 'run', nHint = 10");
    auto* statue = engine::NewObject("statue")->Add<StatusObject>();
    statue->Init(1);
    // The sequence shows a champion, none, a champion again and then the same one once more. The
    // statue must have exactly one child each time. With 0 there is still a model that plays the
    // clip, but MdodelGo returns null.
    for (const int model : {205, 0, 205, 205}) {
        statue->ShowModel(model, 0, 0, 0, 0, 0);
        Step();
        ASSERT_EQ(statue->node()->ChildCount(), 1u);
        EXPECT_TRUE(statue->node()->ChildAt(0)->Get<engine::ClipPlayer>()->IsPlaying("run"));
        EXPECT_EQ(statue->MdodelGo() != nullptr, model != 0);
    }
}

// The nodes of the mount have the same names, and the mount stays on the model after the ride.
TEST_F(Looks, WingsAreOnTheBackOfThePlayerAfterARide) {
    // This horse has an E_back of its own below a Bip001, just as the player does.
    Model(101, "horse", R"({"children": [{"name": "Bip001", "children": [{"name": "E_back"}]}]})");
    Fighter* actor = NewActor();
    actor->FuckHorse(1);
    EXPECT_TRUE(actor->GetChildTransform("E_back")->IsBelow(Bones(*actor)));
    // The hidden horse remains below the actor with its E_back. A wing attached there would be
    // inactive, which is why the wing is checked with Active as well as by its place.
    actor->FuckHorse(0);
    actor->ChangeWing(203);
    EXPECT_TRUE(actor->mWing->Active());
    EXPECT_TRUE(actor->mWing->node()->IsBelow(Bones(*actor)));
}

TEST_F(Looks, EachFinishedQuestShowsItsEffect) {
    ShipFile("Effect/ui/uf_wanchengrenwu.sceneobject", "{}");
    CPlayerObject* player = NewMainPlayer();
    for (int quest = 0; quest < 2; ++quest) {
        // The parameter is released at the end of this statement, so the raw pointer is valid only
        // during the call.
        player->OnTaskFinish(EventParameter::Get(6).get());
        EXPECT_TRUE(engine::Find("uf_wanchengrenwu(Clone)")->Active());
        Step(2);
        EXPECT_FALSE(engine::Find("uf_wanchengrenwu(Clone)"));
    }
}

TEST_F(Looks, MarksOfThePlayerDisappearWithIt) {
    const std::vector<std::string> marks{"Effect/scence/uf_zhilingjiantou", "Effect/ui/uf_wanchengrenwu",
                                         CPlayerObject::EqupChangeEffect};
    for (const std::string& mark : marks) ShipFile(mark + ".sceneobject", "{}");
    CPlayerObject* player = NewMainPlayer();
    player->ShowMoveArrow({3, 0, 3});
    player->OnTaskFinish(EventParameter::Get(6).get());
    player->ShowEquipChange();
    // Takes the last part of each path, so "Effect/ui/uf_wanchengrenwu" becomes
    // "uf_wanchengrenwu". An object may carry this name with or without the suffix of a copy, and
    // both count.
    const auto shown = [&] {
        return std::ranges::count_if(marks, [](const std::string& mark) {
            const std::string name = mark.substr(mark.rfind('/') + 1);
            return engine::Find(name) || engine::Find(name + "(Clone)");
        });
    };
    EXPECT_EQ(shown(), 3);
    player->RecycleObj();
    Step();
    // A new main player takes over, so marks that were left on a pooled model would show up again
    // here.
    NewMainPlayer();
    EXPECT_EQ(shown(), 0);
}

TEST_F(Looks, NpcsReuseTheirIconWhenTheyReturn) {
    auto* marks = engine::NewObject("marks")->Add<VRN_NPCHeadMgr>();
    marks->grid = engine::NewObject("grid");
    marks->logoTemplate = engine::NewObject("icon");
    marks->logoTemplate->Add<VRN_NPCHeadIcon>();
    // Monsters get no icon, so the single child counted below belongs to the NPC.
    NewActor(AT_MONSTER);
    CNpcObject* smith = NewActor<CNpcObject>(AT_NPC, {3, 0, 0});
    ASSERT_EQ(marks->grid->node()->ChildCount(), 1u);
    const SceneObject* icon = marks->grid->node()->ChildAt(0)->Owner();
    Step();
    EXPECT_EQ(icon->node()->position(), Vec3(3, 2, 0));
    const std::int64_t id = smith->serverID;
    smith->RecycleObj();
    EXPECT_FALSE(icon->Active());
    // The NPC is set up by hand so that it comes back with the same serverID. Its old icon must be
    // switched on again, without a second one in the grid.
    CoreEntry::gObjPoolMgr()->ObtainObject(AT_NPC, false)->Add<CNpcObject>()->Init(AT_NPC, 1, id, "");
    EXPECT_TRUE(icon->Active());
    EXPECT_EQ(marks->grid->node()->ChildCount(), 1u);
}

}  // namespace
