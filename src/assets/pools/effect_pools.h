#pragma once
#include <vector>

#include "assets/pools/spawn_pool.h"

// An effect that may follow a target and goes back to the pool after a while.
class VRN_EffectAttachPool : public engine::Component, public PooledPart {
public:
    static constexpr float kStays = 100000;  // the owner gives it back

    // With a target, the effect is put there. Replaces the delay of an earlier call.
    void Init(engine::Node* attachObj, float destoryTime, bool isSyncTransform);
    void InitRemain(engine::Node* attachObj, float destoryTime,
                    bool isSyncTransform);  // also turned like the target
    void DetachObject() { m_attachObject = nullptr; }
    void DestoryObject();
    void AutoDestoryObject();

    void OnLateTick() override;
    void OnGivenBack() override;
    static void Describe(engine::Class<VRN_EffectAttachPool>& c);

    engine::Vec3 m_offset{0};  // from the target, while following
    bool m_followRotation = true;
    int Uses() const { return uses_; }  // changes when it goes back

private:
    void Start(engine::Node* attachObj, float destoryTime, bool isSyncTransform, bool turn);

    engine::Ref<engine::Node> m_attachObject;
    bool m_isSyncTransform = false;  // follows the target in every frame
    int uses_ = 0;
};

// An effect that may go back to the pool by itself: from then on there is none.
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

// Beside what effects follow: they end with its life, for a pooled model comes back as somebody else.
class FollowingEffects : public engine::Component {
public:
    void Add(VRN_EffectAttachPool* effect);
    static void End(engine::SceneObject& followed);

private:
    std::vector<PlayingEffect> effects_;
};

// An effect placed at a point, which goes back to the pool after a while. The first delay counts.
class VRN_EffectDestroyPool : public engine::Component, public PooledPart {
public:
    void Init(engine::Vec3 pos, float destoryTime);
    void AutoDestory();
    void OnGivenBack() override { CancelCalls(); }
    static void Describe(engine::Class<VRN_EffectDestroyPool>& c);
};

// Makes an effect's trails anew for each use, so that none begins with the last one's history.
class VRN_TrailRenderPool : public engine::Component {
public:
    void OnWake() override;
    void OnActivate() override;
    static void Describe(engine::Class<VRN_TrailRenderPool>& c);

private:
    std::vector<engine::Ref<engine::Node>> tranOld;         // the template's children: inactive models
    std::vector<engine::Ref<engine::SceneObject>> tranNew;  // their copies at work
};
