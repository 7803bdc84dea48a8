#pragma once
#include <vector>

#include "engine/objects/object.h"

// A pooled effect that may follow a target. It returns to its pool after a given time, or when the target that it
// follows is gone.
class VRN_EffectAttachPool : public engine::Component {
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
    static void Describe(engine::Class<VRN_EffectAttachPool>& c);

    engine::Vec3 m_offset{0};  // distance from the target while following it
    bool m_followRotation = true;

private:
    void Start(engine::Node* attachObj, float destoryTime, bool isSyncTransform, bool turn);

    engine::Ref<engine::Node> m_attachObject;
    bool m_isSyncTransform = false;  // follows the target in every frame
};

// Plays a pooled effect at a fixed point, for some seconds or until `DestoryObject` ends it. Returns null when its
// template is missing.
VRN_EffectAttachPool* PlayEffectAt(const std::string& path, engine::Vec3 position, float seconds);

// A pooled effect at a fixed point. It returns to its pool after a given time. If `Init` is called several times,
// the earliest end counts.
class VRN_EffectDestroyPool : public engine::Component {
public:
    void Init(engine::Vec3 pos, float destoryTime);
    void AutoDestory();
    static void Describe(engine::Class<VRN_EffectDestroyPool>& c);
};

// Creates new trails each time the effect is shown, or they would begin where it was hidden.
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
