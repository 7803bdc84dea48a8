#pragma once
#include <vector>

#include "assets/pools/spawn_pool.h"

// A pooled effect that may follow a target. It returns to its pool after a given time.
class VRN_EffectAttachPool : public engine::Component, public PooledPart {
public:
    // As `destoryTime`: the effect stays until its owner returns it to the pool.
    static constexpr float kStays = 100000;

    // Moves the effect to `attachObj` (if it isn't null), and returns it to its pool after `destoryTime` seconds.
    // Calling it again replaces the earlier delay.
    void Init(engine::Node* attachObj, float destoryTime, bool isSyncTransform);
    // Like `Init`, but always takes the target's rotation, too.
    void InitRemain(engine::Node* attachObj, float destoryTime, bool isSyncTransform);
    void DetachObject() { m_attachObject = nullptr; }
    void DestoryObject();
    void AutoDestoryObject();

    void OnLateTick() override;
    void OnGivenBack() override;
    static void Describe(engine::Class<VRN_EffectAttachPool>& c);

    engine::Vec3 m_offset{0};  // distance from the target while following it
    bool m_followRotation = true;
    int Uses() const { return uses_; }  // changes when the effect returns to its pool

private:
    void Start(engine::Node* attachObj, float destoryTime, bool isSyncTransform, bool turn);

    engine::Ref<engine::Node> m_attachObject;
    bool m_isSyncTransform = false;  // follows the target in every frame
    int uses_ = 0;
};

// Refers to a pooled effect. Becomes null when the effect returns to its pool, which may happen at any time.
class PlayingEffect {
public:
    PlayingEffect() = default;
    PlayingEffect(VRN_EffectAttachPool* effect) : effect_(effect), use_(effect ? effect->Uses() : 0) {}
    VRN_EffectAttachPool* Get() const {
        VRN_EffectAttachPool* effect = effect_.Get();
        return effect && effect->Uses() == use_ ? effect : nullptr;
    }
    VRN_EffectAttachPool* operator->() const { return Get(); }
    explicit operator bool() const { return Get() != nullptr; }

private:
    engine::Ref<VRN_EffectAttachPool> effect_;
    int use_ = 0;
};

// Plays a pooled effect at a fixed point, for some seconds or until `DestoryObject` ends it. Returns null when its
// template is missing.
PlayingEffect PlayEffectAt(const std::string& path, engine::Vec3 position, float seconds);

// A component of objects that effects follow. `End` returns these effects to their pool when the object itself is
// recycled, because its model may then belong to another actor.
class FollowingEffects : public engine::Component {
public:
    void Add(VRN_EffectAttachPool* effect);
    static void End(engine::SceneObject& followed);

private:
    std::vector<PlayingEffect> effects_;
};

// A pooled effect at a fixed point. It returns to its pool after a given time. If `Init` is called several times,
// the earliest end counts.
class VRN_EffectDestroyPool : public engine::Component, public PooledPart {
public:
    void Init(engine::Vec3 pos, float destoryTime);
    void AutoDestory();
    void OnGivenBack() override { CancelCalls(); }
    static void Describe(engine::Class<VRN_EffectDestroyPool>& c);
};

// Creates new trails each time a pooled effect is used, or they would begin with the points of the last use.
class VRN_TrailRenderPool : public engine::Component {
public:
    void OnWake() override;
    void OnActivate() override;
    static void Describe(engine::Class<VRN_TrailRenderPool>& c);

private:
    // The template's children, which stay inactive and are only copied.
    std::vector<engine::Ref<engine::Node>> tranOld;
    std::vector<engine::Ref<engine::SceneObject>> tranNew;  // the active copies of `tranOld`
};
