#pragma once
#include "engine/show/curve_animator.h"
#include "engine/show/renderer.h"

// Components that the templates of effects use.

// Scrolls the texture of a renderer. A renderer with a single material shares it with others, so the values are
// set on the renderer; one with several gets a copy of its first material.
class UVAnimation : public engine::Component {
public:
    bool pauseTimer = false;  // follows the game's time, and so stops when the game is paused
    engine::Vec2 uvDefaultTiling{1}, uvDefaultOffset{0};
    engine::Vec2 uvOffsetSpeed{0};  // per second; 1 is the width or height of the texture
    engine::Color matDefaultColor{1, 1, 1, 1};

    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;

    static void Describe(engine::Class<UVAnimation>& c);

private:
    engine::Ref<engine::Renderer> _renderer;
    std::shared_ptr<engine::Material> mat;  // the renderer's own copy; null when it has a single material
    engine::Vec4 vc{1};                     // x, y: tiling; z, w: offset
};

// Plays all particles and clips below its object, once or in a loop.
class ParAniPlay : public engine::Component {
public:
    void PlayOnce() { Play(false); }
    void PlayLoop() { Play(true); }

    void OnBegin() override { PlayOnce(); }

    static void Describe(engine::Class<ParAniPlay>& c);

private:
    void Play(bool looping);
};

// Animates an effect only while the actor that carries it is running.
class TrailAnimationCtrl : public engine::Component {
public:
    float gap = 0.2f;  // seconds between two checks of the actor's state

    void OnBegin() override { animation = Get<engine::CurveAnimator>(); }
    void OnTick() override;

    static void Describe(engine::Class<TrailAnimationCtrl>& c);

private:
    float lastTime = 0;  // seconds since the last check
    engine::Ref<engine::CurveAnimator> animation;
};

class RendererQueueEdit : public engine::Component {
public:
    int RenderQueue = 2200;  // set on all materials of the renderer

    void SetRenderer();

    // Delayed, because the pool resets the render queues of an effect right after activating it.
    void OnActivate() override { Call<&RendererQueueEdit::SetRenderer>(0); }

    static void Describe(engine::Class<RendererQueueEdit>& c);
};
