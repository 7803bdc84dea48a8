/*
 * Builds the scene that interface tests share: a camera, a root with a canvas and a raycaster, and
 * a screen on which one canvas unit covers two pixels. SetUp extends the world's own SetUp, and
 * Element hangs images below the root or below one another. Touch and Tap feed input in pixels and
 * run a frame, so a test can check the result at once.
 */
#pragma once
#include "engine/interface/input.h"
#include "engine/interface/widgets.h"
#include "engine/services/device.h"
#include "kit/world.h"

// A screen of 1000 x 500 pixels, shown by a canvas of 500 x 250 units before a camera.
template <class World>
struct OnStage : World {
    void SetUp() override {
        World::SetUp();
        engine::Device().nativeWidth = 1000, engine::Device().nativeHeight = 500;
        engine::Device().SetScreenSize(1000, 500);
        camera = engine::NewObject("camera")->Add<engine::Camera>();
        camera->node()->SetPosition({0, 50, 0});
        root = engine::NewObject("root", std::make_unique<engine::RectNode>());
        canvas = root->Add<engine::Canvas>();
        canvas->SetReferenceSize({500, 250});
        canvas->SetCamera(camera);
        root->Add<engine::Raycaster>();
    }
    // Device and input are global, so they are reset for the next test, but not before the world
    // has been taken down.
    void TearDown() override {
        World::TearDown();
        engine::Device() = {};
        engine::Input::Reset();
    }

    // An image in the middle of its parent, moved by `at`.
    static engine::SceneObject* Element(const char* name, engine::SceneObject* parent, engine::Vec2 size,
                                        engine::Vec2 at = engine::Vec2(0)) {
        engine::SceneObject* object =
            engine::NewObject(name, std::make_unique<engine::RectNode>(), parent->node());
        object->layer = engine::LayerOf("UI");
        object->node()->AsRect()->SetSize(size);
        object->node()->AsRect()->SetAnchoredPosition(at);
        object->Add<engine::Image>();
        return object;
    }

    void Touch(engine::TouchPhase phase, engine::Vec2 position, int finger = 0) {
        engine::Input::FeedTouch(finger, phase, position);
        this->Step();
    }
    // Began and Ended fall into two frames, because Touch steps after each.
    void Tap(engine::Vec2 position) {
        Touch(engine::TouchPhase::Began, position);
        Touch(engine::TouchPhase::Ended, position);
    }

    engine::Camera* camera;
    engine::Canvas* canvas;
    engine::SceneObject* root;
};
using Stage = OnStage<World>;
