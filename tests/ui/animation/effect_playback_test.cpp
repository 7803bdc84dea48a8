#include "ui/animation/effect_playback.h"

#include "core/render_queue_util.h"
#include "engine/show/clip_player.h"
#include "kit/actors.h"

using engine::Color;
using engine::SceneObject;
using engine::Vec4;

namespace {

struct EffectPlayback : Actors {
    static engine::Renderer* NewRenderer(int materials) {
        auto* renderer = engine::NewObject("effect")->Add<engine::MeshRenderer>();
        for (int i = 0; i < materials; ++i) renderer->materials.push_back(std::make_shared<engine::Material>());
        return renderer;
    }
};

TEST_F(EffectPlayback, TexturesScroll) {
    auto* one = NewRenderer(1);
    const auto shared = one->materials[0];
    one->object()->SetActive(false);
    auto* scroll = one->object()->Add<UVAnimation>();
    scroll->uvOffsetSpeed = {0.5f, -0.5f};
    scroll->uvDefaultTiling = {2, 3};
    scroll->matDefaultColor = {1, 0, 0, 1};
    one->object()->SetActive(true);
    Step(3);
    const Vec4 place = one->properties.GetVector("_MainTex_ST");
    EXPECT_EQ(place.x, 2);
    EXPECT_EQ(place.y, 3);
    EXPECT_NEAR(place.z, 0.5, 0.001);  // 1.5, wrapped at 1
    EXPECT_NEAR(place.w, -0.5, 0.001);
    EXPECT_EQ(one->properties.GetColor("_TintColor"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(one->materials[0], shared);
    EXPECT_TRUE(shared->All().empty());

    engine::Clock::SetScale(0);
    Step(0.2);
    EXPECT_NEAR(one->properties.GetVector("_MainTex_ST").z, 0.6, 0.001);
    scroll->pauseTimer = true;
    Step(0.2);
    EXPECT_NEAR(one->properties.GetVector("_MainTex_ST").z, 0.6, 0.001);
    engine::Clock::SetScale(1);

    auto* two = NewRenderer(2);
    const auto first = two->materials[0];
    first->Set("_TintColor", Color{});
    two->object()->Add<UVAnimation>()->uvOffsetSpeed = {1, 0};
    Step(0.5);
    EXPECT_FALSE(first->Has("_MainTex_ST"));
    EXPECT_NEAR(two->OwnMaterial()->GetVector("_MainTex_ST").z, 0.5, 0.001);
    EXPECT_FALSE(two->properties.Has("_MainTex_ST")) << "the second picture would move, too";
    EXPECT_EQ(two->OwnMaterial()->GetColor("_TintColor"), (Color{1, 1, 1, 1}));
    EXPECT_FALSE(engine::NewObject("bare")->Add<UVAnimation>()->enabled());
}

TEST_F(EffectPlayback, ParticlesAndClipsPlayOnceOrInALoop) {
    SceneObject* effect = engine::NewObject("effect");
    SceneObject* part = engine::NewObject("part", effect->node());
    part->SetActive(false);
    auto* particles = part->Add<engine::ParticleSystem>();
    auto* clips = effect->Add<engine::ClipPlayer>();
    clips->defaultClip = std::make_shared<engine::Clip>();
    clips->Add(clips->defaultClip, "turn");
    auto* play = effect->Add<ParAniPlay>();
    Step();
    EXPECT_FALSE(particles->looping);
    EXPECT_TRUE(particles->IsPlaying());
    EXPECT_TRUE(clips->IsPlaying());
    Step(1.1);
    EXPECT_FALSE(clips->IsPlaying());
    play->PlayLoop();
    Step(3);
    EXPECT_TRUE(particles->looping);
    EXPECT_TRUE(clips->IsPlaying());
}

TEST_F(EffectPlayback, TrailsMoveWhileTheirActorRuns) {
    CPlayerObject* player = NewMainPlayer();
    SceneObject* trail = engine::NewObject("trail", player->node());
    auto* curves = trail->Add<engine::CurveAnimator>();
    trail->Add<TrailAnimationCtrl>();
    Step(0.3);
    EXPECT_FALSE(curves->enabled());
    player->RequestChangeState(AS_RUN);
    ASSERT_EQ(player->curActorState(), AS_RUN);
    Step(0.3);
    EXPECT_TRUE(curves->enabled());
    trail->node()->SetParent(nullptr);
    player->RequestChangeState(AS_STAND);
    Step(0.3);
    EXPECT_TRUE(curves->enabled()) << "no actor carries the trail any more";
}

TEST_F(EffectPlayback, AllMaterialsGetTheSameRenderQueue) {
    auto* renderer = NewRenderer(2);
    const auto shared = renderer->materials[1];
    renderer->object()->Add<RendererQueueEdit>()->RenderQueue = 3000;
    for (int use = 0; use < 2; ++use) {
        renderer->object()->SetActive(true);
        VRN_RenderQueueUtil::ChangeAllChild(-1, renderer->node());  // as the pool does for each effect
        Step();
        EXPECT_EQ(renderer->OwnMaterial(0)->renderQueue, 3000);
        EXPECT_EQ(renderer->OwnMaterial(1)->renderQueue, 3000);
        renderer->object()->SetActive(false);
    }
    EXPECT_EQ(shared->renderQueue, -1);
}

}  // namespace
