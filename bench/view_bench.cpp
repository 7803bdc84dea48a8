// What a frame costs of cameras and fingers: the camera, shaken and with scenery in its way, under 10 µs.
#include <benchmark/benchmark.h>

#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "kit/client.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_shake.h"

namespace {

struct Scene : Client {
    Scene() { SetUp(); }
    ~Scene() override { TearDown(); }
    void TestBody() override {}
    using Client::ShipFile;
};

void FollowThePlayer(benchmark::State& state) {
    Scene scene;
    scene.ShipFile("Scene/Camera/CameraShakeCurve.sceneobject",
                   R"({"components": [{"class": "VRN_CameraShakeCurve", "fields": {
                       "m_AnimationCurve": [[0, 0], [1e9, 1]]}}]})");
    engine::SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    engine::SceneObject* player = engine::NewObject("player");
    camera->Add<CameraFollow>()->jumpToTarget(player->node());
    for (int i = 0; i < 500; ++i) {
        engine::SceneObject* tree = engine::NewObject("tree");
        tree->layer = engine::LayerOf("tree");
        tree->node()->SetPosition({float(i % 25) * 4, 3, float(i / 25) * 4});
        tree->Add<engine::MeshRenderer>();
        tree->Add<engine::BoxCollider>();
    }
    engine::Frame(0.02);
    if (state.range(0)) camera->Add<VRN_CameraShake>()->ShakeStart();
    for (auto _ : state) {
        player->node()->Translate({0.01f, 0, 0});
        engine::Frame(0.02);
    }
}
BENCHMARK(FollowThePlayer)->Arg(0)->Arg(1);

}  // namespace
