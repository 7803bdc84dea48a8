#pragma once
#include "engine/show/curve_animator.h"
#include "engine/show/renderer.h"

// What the templates of effects carry.

// Scrolls a renderer's texture. One that has a single material shares it with others: its own values lie beside
// it.
class UVAnimation : public engine::Component {
public:
    bool pauseTimer = false;  // stands still when the game does
    engine::Vec2 uvDefaultTiling{1}, uvDefaultOffset{0};
    engine::Vec2 uvOffsetSpeed{0};  // a second
    engine::Color matDefaultColor{1, 1, 1, 1};

    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;

    static void Describe(engine::Class<UVAnimation>& c);

private:
    engine::Ref<engine::Renderer> _renderer;
    std::shared_ptr<engine::Material> mat;  // its own, when it has several
    engine::Vec4 vc{1};                     // tiling, then offset
};

// Plays everything below its object once more.
class ParAniPlay : public engine::Component {
public:
    void PlayOnce() { Play(false); }
    void PlayLoop() { Play(true); }

    void OnBegin() override { PlayOnce(); }

    static void Describe(engine::Class<ParAniPlay>& c);

private:
    void Play(bool looping);
};

// Lets an effect move only while the actor that carries it runs.
class TrailAnimationCtrl : public engine::Component {
public:
    float gap = 0.2f;  // seconds between two looks

    void OnBegin() override { animation = Get<engine::CurveAnimator>(); }
    void OnTick() override;

    static void Describe(engine::Class<TrailAnimationCtrl>& c);

private:
    float lastTime = 0;  // since the last one
    engine::Ref<engine::CurveAnimator> animation;
};

class RendererQueueEdit : public engine::Component {
public:
    int RenderQueue = 2200;  // of all its renderer's materials

    void SetRenderer();

    // The pool resets the queues of each effect that it hands out, right after this.
    void OnActivate() override { Call<&RendererQueueEdit::SetRenderer>(0); }

    static void Describe(engine::Class<RendererQueueEdit>& c);
};
