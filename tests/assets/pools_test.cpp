#include "asset_world.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/resource_manager.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/small_components.h"
#include "engine/interface/canvas_group.h"
#include "engine/interface/rect_node.h"
#include "engine/objects/scene.h"
#include "engine/show/renderer.h"
#include "engine/show/tween.h"
#include "ui/animation/transform_animation.h"
#include "ui/animation/ui_animation.h"
#include "view/effects/particle_scaler.h"
#include "world/preload_pool.h"

using engine::SceneObject;
using engine::Vec3;

// ---- template pools

class TemplatePool : public World {
protected:
    std::shared_ptr<engine::Template> hut = std::make_shared<engine::Template>("Hut");
    void TearDown() override {
        hut.reset();
        World::TearDown();
    }
    int Lines(std::string_view text) {
        return int(
            std::count_if(log.begin(), log.end(), [&](auto& e) { return e.text.find(text) != e.text.npos; }));
    }
};

TEST_F(TemplatePool, GrowsWhenEmptyButNeverBeyondItsIdleMaximum) {
    struct Case {
        int initial, growth, maximum;
        int idleAtFirst, countAtFirst, obtains;
        int idleAfter, countAfter;
    };
    for (const Case& c :
         {Case{3, 1, 2, 2, 3, 3, 0, 4}, Case{1, 5, 20, 1, 1, 2, 4, 6}, Case{0, 5, 0, 0, 0, 2, 0, 10}}) {
        SceneObject* root = engine::NewObject("Root");
        VRN_SceneObjectPool pool(hut, root, c.initial, c.growth, c.maximum);
        EXPECT_EQ(pool.AvailableTemplateCount(), c.idleAtFirst);
        EXPECT_EQ(pool.GetPoolCount(), c.countAtFirst);
        for (int i = 0; i < c.obtains; ++i) {
            SceneObject* made = pool.ObtainTemplateInstance();
            ASSERT_TRUE(made);
            EXPECT_TRUE(made->Active());
            EXPECT_EQ(made->node()->Parent(), root->node());
        }
        EXPECT_EQ(pool.AvailableTemplateCount(), c.idleAfter);
        EXPECT_EQ(pool.GetPoolCount(), c.countAfter);
        EXPECT_EQ(pool.UnrecycledTemplateCount(), c.obtains);
    }
    EXPECT_EQ(
        Lines("VRN_SceneObjectPool<SceneObject> was exhausted, with 1 items not yet recycled.  Allocated 5 more."),
        2);
}

TEST_F(TemplatePool, KeepsReturnedCopiesUpToItsMaximum) {
    VRN_SceneObjectPool pool(hut, nullptr, 1, 1, 1);
    SceneObject *a = pool.ObtainTemplateInstance(), *b = pool.ObtainTemplateInstance();
    pool.RecycleTemplateInstance(a);
    pool.RecycleTemplateInstance(b);
    EXPECT_FALSE(b->Active());
    EXPECT_EQ(pool.AvailableTemplateCount(), 1);
    EXPECT_EQ(pool.ObtainTemplateInstance(), a);
    pool.RecycleTemplateInstance(a);
    pool.RecycleTemplateInstance(b);
    EXPECT_EQ(pool.UnrecycledTemplateCount(), -1);
    EXPECT_EQ(Lines("More items recycled than obtained"), 1);

    engine::DestroyNow(a);
    EXPECT_EQ(pool.ObtainTemplateInstance(), nullptr) << "the idle copy was destroyed elsewhere";
    EXPECT_TRUE(pool.ObtainTemplateInstance());
    EXPECT_THROW(pool.RecycleTemplateInstance(nullptr), std::invalid_argument);
    EXPECT_THROW(VRN_SceneObjectPool(hut, nullptr, 0, 0, 0), std::out_of_range);
    EXPECT_EQ(VRN_SceneObjectPool(nullptr, nullptr, 2).ObtainTemplateInstance(), nullptr);
}

TEST_F(TemplatePool, ModelsMoveTheirPartsInEachUse) {
    engine::SceneObject* wing = engine::NewObject("Wing", nullptr, hut->Root()->node());
    wing->Add<engine::TweenPosition>()->to = Vec3(3, 0, 0);
    VRN_SceneObjectPool pool(hut, nullptr);
    for (const double seconds : {2.0, 0.5, 2.0}) {
        SceneObject* model = pool.ObtainTemplateInstance();
        Step(seconds);
        EXPECT_NEAR(model->node()->Child("Wing")->localPosition().x, std::min(seconds, 1.0) * 3, 0.1);
        pool.RecycleTemplateInstance(model);
    }
}

TEST_F(TemplatePool, PartsThatAppearOrVanishDoSoInEachUse) {
    engine::NewObject("Aura", nullptr, hut->Root()->node())->Add<Delay>()->delayTime = 0.5f;
    engine::NewObject("Flash", nullptr, hut->Root()->node())->Add<VRN_AutoRemove>()->Delay = 1;
    VRN_SceneObjectPool pool(hut, nullptr);
    for (const double seconds : {2.0, 0.2, 0.7, 2.0}) {
        SceneObject* model = pool.ObtainTemplateInstance();
        Step(0.1);
        EXPECT_FALSE(model->node()->Child("Aura")->Owner()->Active());
        EXPECT_TRUE(model->node()->Child("Flash"));
        Step(seconds);
        EXPECT_EQ(model->node()->Child("Aura")->Owner()->Active(), seconds > 0.5);
        EXPECT_EQ(model->node()->Child("Flash") == nullptr, seconds > 1);
        pool.RecycleTemplateInstance(model);
        EXPECT_FALSE(model->Active());
        Step(0.2);
    }
}

// ---- the spawn pool and its effects

class SpawnedObjects : public AssetWorld {
protected:
    void SetUp() override {
        AssetWorld::SetUp();
        Ship("Effect/Fire.sceneobject", R"({"name": "fx", "scale": [2, 2, 2]})");
        Ship("Effect/Ice.sceneobject", R"({"name": "fx", "children": [{"name": "Snow"}]})");
    }
    VRN_SceneObjectPoolMgr& Pools() { return *CoreEntry::gGameObjPoolMgr(); }
};

TEST_F(SpawnedObjects, AreResetForTheirNextUse) {
    SceneObject* fire = Pools().Instantiate("Effect/Fire");
    ASSERT_TRUE(fire);
    EXPECT_TRUE(fire->Active());
    EXPECT_EQ(fire->node()->Parent(), nullptr);
    fire->node()->SetParent(engine::NewObject("Hero")->node());
    fire->node()->SetLocalScale(Vec3(7));
    fire->node()->SetPosition(Vec3(1, 2, 3));
    Pools().Destroy(fire);
    EXPECT_FALSE(fire->Active());
    EXPECT_EQ(fire->node()->Parent()->Name(), "GameObjPool");

    EXPECT_EQ(Pools().Instantiate("Effect/Fire"), fire);
    EXPECT_EQ(fire->node()->localScale(), Vec3(2));
    EXPECT_EQ(fire->node()->position(), Vec3(0));
    EXPECT_NE(Pools().Instantiate("Effect/Fire"), fire);

    // The object in the ice template has the same name as the one in the fire template.
    SceneObject* ice = Pools().Instantiate("Effect/Ice");
    EXPECT_TRUE(ice->node()->Child("Snow"));

    SceneObject* menu = engine::NewObject("UIMain");
    ice->node()->SetParent(menu->node());
    Pools().Destroy(ice);
    EXPECT_EQ(ice->node()->Parent(), menu->node());

    EXPECT_EQ(Pools().Instantiate("Effect/Missing"), nullptr);
    Pools().Destroy(menu);
    EXPECT_TRUE(menu->Active()) << "it never came from the pool";
}

TEST_F(SpawnedObjects, AreDestroyedWithTheMapAndTheDungeon) {
    engine::Ref<SceneObject> out = Pools().Instantiate("Effect/Fire");
    Pools().Release();
    EXPECT_FALSE(out);
    out = Pools().Instantiate("Effect/Fire");
    ASSERT_TRUE(out);
    CoreEntry::gEventMgr()->TriggerEvent(GE_BEFORE_LOADSCENE);
    CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_exit);
    EXPECT_FALSE(out);
    EXPECT_TRUE(Pools().Instantiate("Effect/Fire"));
}

TEST_F(SpawnedObjects, InPanelsOutliveTheMap) {
    SceneObject* panel = engine::NewObject("Bag", std::make_unique<engine::RectNode>(), nullptr);
    panel->Add<engine::Canvas>();
    engine::Ref<SceneObject> entry = Pools().Instantiate("Effect/Ice"), trap = Pools().Instantiate("Effect/Ice");
    entry->node()->SetParent(panel->node());
    Pools().LeaveMap();
    EXPECT_FALSE(trap);
    ASSERT_TRUE(entry);
    EXPECT_TRUE(Pools().Destroy(entry.Get())) << "it still returns to its pool";
}

TEST_F(SpawnedObjects, AreLimitedInNumber) {
    std::vector<SceneObject*> out;
    while (SceneObject* fire = Pools().Instantiate("Effect/Fire")) out.push_back(fire);
    EXPECT_EQ(out.size(), 1500);
    engine::DestroyNow(out[7]);
    EXPECT_TRUE(Pools().Instantiate("Effect/Fire")) << "an instance that was destroyed elsewhere frees its place";
    Pools().Destroy(out[3]);
    EXPECT_FALSE(out[3]->Active()) << "the others still return to the pool";
}

TEST_F(SpawnedObjects, PreferTestEffectsWhenTheseAreSwitchedOn) {
    Ship("Effect/Fire_test.sceneobject", R"({"name": "tried"})");
    EXPECT_EQ(Pools().InstantiateEffect("Effect/Fire")->name, "fx(Clone)");
    CoreEntry::flags.m_bUseExEff = true;
    EXPECT_EQ(Pools().InstantiateEffect("Effect/Fire")->name, "tried(Clone)");
    EXPECT_EQ(Pools().InstantiateEffect("Effect/Ice")->name, "fx(Clone)");
}

TEST_F(SpawnedObjects, FollowTheirTargetAndReturnToThePool) {
    SceneObject* hero = engine::NewObject("Hero");
    hero->node()->SetEulerAngles(Vec3(0, 90, 0));
    SceneObject* fire = Pools().Instantiate("Effect/Fire");
    auto* effect = fire->GetOrAdd<VRN_EffectAttachPool>();
    effect->m_offset = Vec3(0, 1, 0);
    effect->Init(hero->node(), 1, true);
    hero->node()->SetPosition(Vec3(3, 0, 0));
    Step(0.5);
    EXPECT_EQ(fire->node()->position(), Vec3(3, 1, 0));
    EXPECT_NEAR(fire->node()->eulerAngles().y, 90, 0.01);
    hero->node()->SetEulerAngles(Vec3(0, 60, 0));
    for (const bool follows : {true, false}) {
        effect->m_followRotation = follows;
        Step();
        EXPECT_NEAR(fire->node()->eulerAngles().y, 60, 0.01);
        hero->node()->SetEulerAngles(Vec3(0, 30, 0));
    }
    effect->m_followRotation = true;
    // Effects that stay behind point north, or where their target looks.
    effect->Init(hero->node(), 2, false);
    EXPECT_NEAR(engine::Distance(fire->node()->eulerAngles(), Vec3(0)), 0, 0.01);
    effect->InitRemain(hero->node(), 2, false);
    EXPECT_NEAR(fire->node()->eulerAngles().y, 30, 0.01);
    effect->Init(nullptr, 2, false);  // the new delay replaces the old one
    Step(1.5);
    EXPECT_TRUE(fire->Active());
    Step(0.6);
    EXPECT_FALSE(fire->Active());

    // In its next use, the effect neither follows the old target nor ends at the old time.
    ASSERT_EQ(Pools().Instantiate("Effect/Fire"), fire);
    fire->GetOrAdd<VRN_EffectAttachPool>()->Init(hero->node(), 1, true);
    Pools().Destroy(fire);
    ASSERT_EQ(Pools().Instantiate("Effect/Fire"), fire);
    effect = fire->GetOrAdd<VRN_EffectAttachPool>();
    effect->Init(nullptr, VRN_EffectAttachPool::kStays, false);
    Step(2);
    EXPECT_TRUE(fire->Active());
    EXPECT_EQ(fire->node()->position(), Vec3(0));
    effect->DestoryObject();
    EXPECT_FALSE(fire->Active());
}

// The target's model returns to its pool, and may soon belong to another actor.
TEST_F(SpawnedObjects, EndWithTheTargetThatTheyFollow) {
    SceneObject* hero = engine::NewObject("Hero");
    std::vector<SceneObject*> effects;
    for (const char* path : {"Effect/Fire", "Effect/Ice", "Effect/Fire"}) {
        effects.push_back(Pools().Instantiate(path));
        effects.back()->GetOrAdd<VRN_EffectAttachPool>()->Init(hero->node(), VRN_EffectAttachPool::kStays, true);
    }
    engine::Strip(*hero);
    Step();
    for (const SceneObject* effect : effects) EXPECT_FALSE(effect->Active());
}

TEST_F(SpawnedObjects, ReturnToThePoolAtTheEarliestOfSeveralDelays) {
    SceneObject* fire = Pools().Instantiate("Effect/Fire");
    auto* effect = fire->GetOrAdd<VRN_EffectDestroyPool>();
    effect->Init(Vec3(1, 0, 0), 5);
    Step(1);
    effect->Init(Vec3(2, 0, 0), 10);
    EXPECT_EQ(fire->node()->position(), Vec3(2, 0, 0));
    Step(4.1);
    EXPECT_FALSE(fire->Active());
    ASSERT_EQ(Pools().Instantiate("Effect/Fire"), fire);
    Step(8);
    EXPECT_TRUE(fire->Active());
}

// An effect that appears late does so in each use, also after a use that ended before. So does a part of an
// effect.
TEST_F(SpawnedObjects, BeginAnewInEachUse) {
    Ship("Effect/Late.sceneobject", R"({"components": [{"class": "Delay", "fields": {"delayTime": 0.5}}]})");
    Ship("Effect/Burst.sceneobject", R"({"children": [{"name": "Smoke", "template": "Effect/Late"}]})");
    for (const char* path : {"Effect/Late", "Effect/Burst"})
        for (const double seconds : {1.0, 0.2, 1.0, 0.4, 0.3, 0.6}) {
            SCOPED_TRACE(path + engine::ToText(seconds));
            SceneObject* effect = Pools().Instantiate(path);
            const engine::Node* smoke = effect->node()->Child("Smoke");
            const SceneObject* late = smoke ? smoke->Owner() : effect;
            for (double now = 0.02; now < seconds; now += 0.02) {
                Step();
                if (std::abs(now - 0.5) < 0.03) continue;
                EXPECT_EQ(late->Active(), now > 0.5) << now;
            }
            Pools().Destroy(effect);
            Step(seconds / 4);
            EXPECT_FALSE(effect->Active());
        }
}

TEST_F(SpawnedObjects, GrowAndLastAsLongInEachUse) {
    Ship("Effect/Ring.sceneobject", R"({"components": [{"class": "TweenScale", "fields": {"to": [3, 3, 3]}},
        {"class": "VRN_AutoRemove", "fields": {"Delay": 3}}], "children": [
        {"name": "Flash", "components": [{"class": "VRN_AutoRemove", "fields": {"Delay": 1}}]},
        {"name": "Wave", "components": [{"class": "TweenPosition", "fields": {"to": [3, 0, 0], "delay": 0.6}}]}]})");
    for (const double seconds : {2.0, 0.5, 2.0}) {
        engine::Ref<SceneObject> ring = Pools().Instantiate("Effect/Ring");
        Step(0.5);
        EXPECT_NEAR(ring->node()->localScale().x, 2, 0.1);
        EXPECT_TRUE(ring->node()->Child("Flash")) << "it has removed itself in the last use";
        EXPECT_EQ(ring->node()->Child("Wave")->localPosition(), Vec3(0)) << "it moves later";
        Step(seconds);
        ASSERT_TRUE(ring);
        Pools().Destroy(ring.Get());
    }
}

TEST_F(SpawnedObjects, GetTheirSizeBack) {
    Ship("Effect/Sparks.sceneobject", R"({"components": [{"class": "ParticleSystem"}]})");
    SceneObject* sparks = Pools().Instantiate("Effect/Sparks");
    sparks->Add<VRN_ParticleScaler>()->particleScale = 5;
    Step(0.1);
    EXPECT_EQ(sparks->Get<engine::ParticleSystem>()->startSize, 5);
    Pools().Destroy(sparks);
    ASSERT_EQ(Pools().Instantiate("Effect/Sparks"), sparks);
    Step(0.1);
    EXPECT_EQ(sparks->Get<engine::ParticleSystem>()->startSize, 1);
    EXPECT_EQ(sparks->node()->localScale(), Vec3(1));
}

TEST_F(SpawnedObjects, AreScaledAndLayeredLikeTheirTemplateInEachUse) {
    Ship("Effect/Storm.sceneobject", R"({"layer": 3, "components": [
        {"class": "VRN_ParticleScaler", "fields": {"particleScale": 2}}, {"class": "ParticleSystem"}],
        "children": [{"name": "Rain", "layer": 3, "tag": "rain"}, {"name": "Wind", "layer": 4,
        "components": [{"class": "VRN_ParticleScaler", "fields": {"particleScale": 3}}]}]})");
    for (int use = 0; use < 3; ++use) {
        SceneObject* storm = Pools().Instantiate("Effect/Storm");
        engine::Node *rain = storm->node()->Child("Rain"), *wind = storm->node()->Child("Wind");
        EXPECT_EQ(rain->Owner()->layer, 3);
        EXPECT_EQ(rain->Owner()->tag, "rain");
        EXPECT_EQ(wind->Owner()->layer, 4);
        Step(0.1);
        EXPECT_EQ(storm->node()->localScale(), Vec3(2));
        EXPECT_EQ(storm->Get<engine::ParticleSystem>()->startSize, 2);
        EXPECT_EQ(wind->localScale(), Vec3(3));

        rain->Owner()->layer = wind->Owner()->layer = 5;  // as in a panel
        rain->Owner()->tag = "hidden";
        rain->SetParent(nullptr);
        rain->SetParent(storm->node());
        Pools().Destroy(storm);
    }
}

// Scripts bind the button of a list's entry once, and keep a reference to its text.
TEST_F(SpawnedObjects, KeepTheirPartsInTheInterface) {
    const char* entry = R"({"name": "fx", "rect": {"size": [90, 30]}, "scale": [2, 2, 2], "children": [
        {"name": "Name", "rect": {}}]})";
    for (const bool isEffect : {false, true}) {
        const std::string path = isEffect ? "effect/ui/Glow" : "UI/Entry";  // paths ignore case
        Ship(path + ".sceneobject", entry);
        SceneObject* first = Pools().Instantiate(path);
        const engine::Ref name = first->node()->Child("Name");
        first->node()->SetParent(engine::NewObject("List")->node());
        first->node()->SetEulerAngles(Vec3(0, 0, 90));
        first->node()->AsRect()->SetSize({90, 60});
        engine::TweenPosition::Begin(first, 1, Vec3(300, 0, 0));
        engine::Tween::On(first->node())->Scale(Vec3(0), 1);
        auto* motion = first->Add<TransformAnimation>();
        motion->SetInitPosition(Vec3(7));
        motion->Play();
        auto* popup = first->Add<UIAnimationPopup>();
        popup->x = engine::Curve({{0, 8}, {9, 8}});
        popup->alpha = engine::Curve({{0, 0}, {9, 1}});
        popup->Play();
        Step();
        CommonTools::RemoveSubChildEx(first);
        EXPECT_FALSE(first->Active());
        ASSERT_EQ(Pools().Instantiate(path), first);
        Step(1.5);
        EXPECT_TRUE(first->Active());
        EXPECT_EQ(first->node()->AsRect()->size(), engine::Vec2(90, 30));
        EXPECT_EQ(first->node()->eulerAngles(), Vec3(0));
        EXPECT_EQ(first->node()->position(), Vec3(0));
        EXPECT_EQ(first->node()->localScale(), Vec3(2));
        EXPECT_EQ(name == nullptr, isEffect) << "effects play from the start";
        const auto* group = first->Get<engine::CanvasGroup>();
        EXPECT_EQ(group ? group->alpha : 1, 1) << "it has faded in";
    }
}

// The script of a hint may show the next one, or leave the dungeon, when the hint ends.
TEST_F(SpawnedObjects, MayShowTheNextOneWhenTheyEnd) {
    struct Hint : engine::Component {
        void OnDeactivate() override {
            if (end) std::exchange(end, nullptr)();
        }
        std::function<void()> end;
    };
    SceneObject* next = nullptr;
    SceneObject* first = Pools().Instantiate("Effect/Ice");
    first->Add<Hint>()->end = [&] { next = Pools().Instantiate("Effect/Ice"); };
    Pools().Destroy(first);
    EXPECT_TRUE(next->node()->Child("Snow"));
    EXPECT_TRUE(next->Active());
    next->Add<Hint>()->end = [&] { CoreEntry::gEventMgr()->TriggerEvent(GE_FuBen_exit); };
    Pools().Destroy(next);
    EXPECT_TRUE(Pools().Instantiate("Effect/Ice")->node()->Child("Snow"));
}

TEST_F(SpawnedObjects, GetNewTrailsForEachUse) {
    Ship("Effect/Trail.sceneobject", R"({"name": "fx", "components": [{"class": "VRN_TrailRenderPool"}],
        "children": [{"name": "Left", "pos": [1, 0, 0]}, {"name": "Right"}]})");
    SceneObject* effect = Pools().Instantiate("Effect/Trail");
    auto trails = [&] {
        std::vector<engine::Ref<engine::Node>> active;
        for (auto& child : effect->node()->Children())
            if (child->Owner()->Active()) active.push_back(child);
        return active;
    };
    auto first = trails();
    ASSERT_EQ(first.size(), 2);
    EXPECT_EQ(first[0]->localPosition(), Vec3(1, 0, 0));
    Pools().Destroy(effect);
    ASSERT_EQ(Pools().Instantiate("Effect/Trail"), effect);
    auto second = trails();
    EXPECT_EQ(second.size(), 2);
    EXPECT_FALSE(first[0]);
    EXPECT_EQ(effect->node()->ChildCount(), 4);
}

// ---- entries of lists

class CellPools : public AssetWorld {
protected:
    void SetUp() override {
        AssetWorld::SetUp();
        Ship("UI/Cell.sceneobject", R"({"name": "Cell", "children": [{"name": "Text"}]})");
    }
    std::size_t Idle(const char* path) { return ResourceManager::Instance()->node()->Child(path)->ChildCount(); }
};

TEST_F(CellPools, KeepOneCellAsTheModelOfNewOnes) {
    ResourceManager& cells = *ResourceManager::Instance();
    EXPECT_EQ(cells.GetObjectFromPool("Cell"), nullptr) << "the pool doesn't exist, and `autoCreate` is 0";
    SceneObject* cell = cells.GetObjectFromPool("Cell", true, 5);
    EXPECT_EQ(cell, nullptr) << "no such template";

    struct Case {
        PoolInflationType type;
        int size, take, left;
    };
    for (const Case& c : {Case{PoolInflationType::INCREMENT, 5, 5, 1}, Case{PoolInflationType::INCREMENT, 5, 9, 1},
                          Case{PoolInflationType::DOUBLE, 4, 4, 1}, Case{PoolInflationType::DOUBLE, 4, 5, 5}}) {
        auto& manager = *engine::NewObject("Cells")->Add<ResourceManager>();
        manager.InitPool("UI/Cell", c.size, c.type);
        std::vector<SceneObject*> out;
        for (int i = 0; i < c.take; ++i) {
            out.push_back(manager.GetObjectFromPool("UI/Cell", i % 2 == 0));
            EXPECT_EQ(out.back()->ActiveSelf(), i % 2 == 0);
            EXPECT_TRUE(out.back()->node()->Child("Text"));
        }
        EXPECT_EQ(std::set<SceneObject*>(out.begin(), out.end()).size(), out.size());
        int idle = 0;
        for (auto& po : manager.object()->AllBelow<PoolObject>(SceneObject::Which::All)) idle += po->isPooled;
        EXPECT_EQ(idle, c.left);
    }
}

TEST_F(CellPools, TakeBackOnlyTheirOwnCells) {
    ResourceManager& cells = *ResourceManager::Instance();
    SceneObject* cell = cells.GetObjectFromPool("UI/Cell", true, 1);
    SceneObject* list = engine::NewObject("List");
    cell->node()->SetParent(list->node());
    cells.ReturnTransformToPool(cell->node());
    EXPECT_FALSE(cell->Active());
    EXPECT_EQ(cell->node()->Parent()->Name(), "UI/CellPool");
    cells.ReturnObjectToPool(cell);  // returning it twice changes nothing
    cells.ReturnObjectToPool(list);
    cells.ReturnTransformToPool(list->node());
    EXPECT_FALSE(list->Active()) << "hidden, although it isn't from a pool";
    EXPECT_EQ(cells.GetObjectFromPool("UI/Cell"), cell);
    EXPECT_NE(cells.GetObjectFromPool("UI/Cell"), cell);

    engine::RegisterScene("Next map", [] {});
    engine::LoadScene("Next map");
    Step();
    EXPECT_EQ(ResourceManager::Instance(), &cells) << "panels keep their cells when the map changes";
}

// ---- preloaded models

class PreloadPools : public AssetWorld {};

TEST_F(PreloadPools, LendPortalsAndTakeThemBack) {
    auto& pools = *engine::NewObject("Pools")->Add<VRN_PreloadPoolManager>();
    const int id = VRN_PreloadPoolManager::PortalPoolId;
    EXPECT_EQ(pools.ObtainObject(id, false), nullptr);
    pools.PushPortalToPool(1);
    pools.PushPortalToPool(2);
    engine::Ref<SceneObject> portal = pools.ObtainObject(id, false);
    ASSERT_TRUE(portal);
    portal->node()->SetParent(engine::NewObject("Gate")->node());
    pools.VRN_RecycleObject(id, portal.Get(), false);
    engine::DestroyNow(engine::Find("Gate"));
    ASSERT_EQ(pools.ObtainObject(id, false), portal.Get());
    pools.VRN_RecycleObject(id, portal.Get(), true);  // there is no such pool, so the object is destroyed
    Step();
    EXPECT_FALSE(portal);
}

TEST_F(PreloadPools, HaveASecondPoolOfEachModelForFightsBetweenPlayers) {
    Ship("Lua/main.lua", R"(ConfigData = {
        RoleConfig = {GetModel = function(id) return ({[7] = {skl = "Model/Wolf_01"}, [8] = {skl = "Gone"}})[id] end},
        LoginConfig = {GetMapCfg = function(id) return {monsterType = 1} end}})");
    Ship("Lua/Dispose.lua", "");
    Ship("Model/Wolf_01.sceneobject", R"({"name": "Wolf"})");
    Ship("Model/Wolf_pvp_01.sceneobject", R"({"name": "Simple wolf"})");
    auto& pools = *engine::NewObject("Pools")->Add<VRN_PreloadPoolManager>();
    for (int id : {7, 8, 9})
        for (bool isPKShow : {false, true}) pools.PushToPool(id, 1, isPKShow);
    SceneObject* wolf = pools.ObtainObject(7, false);
    ASSERT_TRUE(wolf);
    EXPECT_EQ(wolf->name, "Wolf(Clone)");
    EXPECT_EQ(pools.ObtainObject(7, true)->name, "Simple wolf(Clone)");
    EXPECT_EQ(pools.ObtainObject(8, false), nullptr) << "no such template";
    EXPECT_EQ(pools.ObtainObject(9, false), nullptr) << "no such model";

    pools.PushToPool(7, 5, false);  // changes nothing: the pool exists, and `wolf` belongs to it
    pools.VRN_RecycleObject(7, wolf, false);
    EXPECT_EQ(pools.ObtainObject(7, false), wolf);

    const engine::Ref<SceneObject> second = pools.ObtainObject(7, false);
    for (SceneObject* model : {wolf, second.Get(), wolf}) pools.VRN_RecycleObject(7, model, false);
    Step();
    EXPECT_FALSE(second) << "the pool keeps only one unused model";

    CoreEntry::gMonsterPoolMgr()->EnterID = 31;
    pools.initObjectPool();
    EXPECT_EQ(pools.ObtainObject(7, false), wolf) << "the next map has the same scene";
    EXPECT_EQ(CoreEntry::gMonsterPoolMgr()->EnterID, -1);
    engine::DestroyNow(pools.ObjectPoolRoot());
    EXPECT_EQ(pools.ObtainObject(7, false), nullptr) << "the models were deleted with the last scene";
}
