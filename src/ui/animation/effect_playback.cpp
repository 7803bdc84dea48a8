#include "ui/animation/effect_playback.h"

#include "actor/actor_object.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"

// ---- UVAnimation

namespace {
constexpr const char *kPlace = "_MainTex_ST", *kColor = "_TintColor";

float Wrapped(float offset) { return offset > 1 ? offset - 1 : offset < -1 ? offset + 1 : offset; }
}  // namespace

void UVAnimation::OnWake() {
    _renderer = Get<engine::Renderer>();
    if (!_renderer) return SetEnabled(false);
    if (_renderer->materials.size() > 1) mat = _renderer->OwnMaterial();
    if (mat && mat->HasProperty(kColor))
        mat->Set(kColor, matDefaultColor);
    else if (!mat && !_renderer->materials.empty())
        _renderer->properties.Set(kColor, matDefaultColor);
}

void UVAnimation::OnBegin() {
    vc = {uvDefaultTiling, uvDefaultOffset};
    if (!_renderer) return;
    _renderer->properties.Set(kPlace, vc);
    if (mat) mat->Set(kPlace, vc);
}

void UVAnimation::OnTick() {
    if (!_renderer || uvOffsetSpeed == engine::Vec2(0)) return;
    const auto seconds = float(pauseTimer ? engine::Clock::Delta() : engine::Clock::UnscaledDelta());
    vc.z = Wrapped(vc.z + uvOffsetSpeed.x * seconds);
    vc.w = Wrapped(vc.w + uvOffsetSpeed.y * seconds);
    if (!mat) return _renderer->properties.Set(kPlace, vc);
    mat->Set(kPlace, vc);
    _renderer->properties.Remove(kPlace);  // it would also place the pictures of the other materials
}

// ---- ParAniPlay

void ParAniPlay::Play(bool looping) {
    constexpr auto kAll = engine::SceneObject::Which::All;
    for (const auto& particles : object()->AllBelow<engine::ParticleSystem>(kAll)) {
        particles->looping = looping;
        particles->Play();
    }
    for (const auto& clips : object()->AllBelow<engine::ClipPlayer>(kAll)) {
        clips->SetWrap(looping ? engine::ClipWrap::Loop : engine::ClipWrap::Once);
        clips->Play();
    }
}

// ---- TrailAnimationCtrl

void TrailAnimationCtrl::OnTick() {
    lastTime += float(engine::Clock::Delta());
    if (lastTime <= gap) return;
    lastTime = 0;
    const auto* actor = animation && node()->Parent() ? object()->GetAbove<CActorObject>() : nullptr;
    if (!actor) return;
    const ACTOR_STATE state = actor->curActorState();
    animation->SetEnabled(state == AS_RUN || state == AS_RUN_ATTACK || state == AS_RUN_TO_ATTACK ||
                          state == AS_RUN_TO_COLLECT);
}

// ---- RendererQueueEdit

void RendererQueueEdit::SetRenderer() {
    auto* renderer = Get<engine::Renderer>();
    for (std::size_t i = 0; renderer && i < renderer->materials.size(); ++i)
        if (const auto material = renderer->OwnMaterial(i)) material->renderQueue = RenderQueue;
}
