#pragma once
#include <functional>

#include "actor/actor_ref.h"
#include "engine/objects/object.h"
#include "engine/show/curve.h"
#include "engine/show/renderer.h"

class CurveShake;
class VRN_ICameraBase;

// Nodes of a model to which effects are attached. Each node is named like its enumerator.
enum class AttachPoint : int {
    E_None,
    E_Foot_L,
    E_Foot_R,
    E_Hand_L,
    E_Hand_R,
    E_Hand_R01,
    E_Hand_R02,
    E_head,
    E_Shoulder_L,
    E_Shoulder_R,
    E_back,
    E_Spine,
    E_top,
    E_Hand_L01,
    E_Hand_L02,
    E_head01,
};
const char* NameOf(AttachPoint point);

class LentParts;

// A part of an effect that belongs to one attach point of a model. When it is placed in a scene below a model, it
// follows that point. Casts and states place the parts of their effects themselves.
class VRN_EffectPointAttach : public engine::Component {
public:
    AttachPoint m_attachPointEnum = AttachPoint::E_None;
    engine::Ref<LentParts> lentBy;  // set once the part has been attached to a model
    void Init(bool setEffectEditor) { m_isEffectEditor = setEffectEditor; }
    void OnBegin() override;
    void OnLateTick() override;
    static void Describe(engine::Class<VRN_EffectPointAttach>& c);

private:
    bool m_isEffectEditor = true;
    engine::Ref<engine::Node> m_aimPoint;
};

// Makes `part` a child of `point`, exactly at its place.
void PutOn(engine::Node& part, engine::Node& point);

// Parts of a pooled effect that are attached to an actor. They end with the effect. When the actor leaves first,
// they return to the effect, which plays on.
class LentParts : public engine::Component {
public:
    // Attaches each part whose point the actor has, by calling `place` with the part and the point.
    using Place = std::function<void(engine::Node& part, engine::Node& point)>;
    static void Lend(engine::SceneObject& effect, CActorObject& actor, const Place& place = &PutOn);
    static void TakeBack(engine::SceneObject* effect);  // does nothing when the effect has lent no parts
    static void TakeBackFrom(engine::SceneObject& model);

    void TakeBack();
    void OnRemove() override;

private:
    struct Part {
        engine::Ref<engine::Node> part, home;
        engine::Vec3 position, scale;
        engine::Quat rotation;
    };
    std::vector<Part> parts_;
};

// Sets the speed of all curves of an effect and returns how many seconds they take; 0 when there are none.
float CurveLength(engine::SceneObject& effect, float speed = 1);

// Places an effect at a node, or lets it follow the node, and destroys it after a while.
class VRN_EffectAttach : public engine::Component {
public:
    void Init(engine::Node* attachObj, float destoryTime, bool isSyncTransform);
    void DetachObject() { m_attachObject = nullptr; }
    void DestoryObject() { engine::Destroy(object()); }
    void AutoDestoryObject();
    void OnLateTick() override;

private:
    engine::Ref<engine::Node> m_attachObject;
    bool m_isSyncTransform = false;
};

// Places an effect at a position and destroys it after a while.
class EffectDestroy : public engine::Component {
public:
    static EffectDestroy* AttachGo(engine::SceneObject& go) { return go.GetOrAdd<EffectDestroy>(); }
    void Init(engine::Vec3 position, float destoryTime);
    void AutoDestory();
};

// After-images of a model: snapshots of its latest poses, the older the fainter.
class VRN_EffectRemains : public engine::Component {
public:
    int frameCount = 3;
    void OnBegin() override;
    void OnTick() override;
    void OnDeactivate() override { HideImages(); }
    void ReCreateImageNodes();
    static void Describe(engine::Class<VRN_EffectRemains>& c);

private:
    struct VRN_ImageNode {
        engine::Ref<engine::SceneObject> go;
        engine::Ref<engine::MeshRenderer> meshRenderer;
        int tick = 0;
    };
    void Advance(VRN_ImageNode& image);
    void HideImages();
    std::vector<VRN_ImageNode> imageNodes;
    engine::Ref<engine::SkinnedRenderer> skinnedMeshRenderer;
};

// A zone whose effect plays while the local player stands in it.
class VRN_ExplosionNode : public engine::Component {
public:
    using Enter = std::function<void(int index, float duration)>;
    using Exit = std::function<void(int index)>;
    engine::Ref<engine::SceneObject> mEffectGo;
    void Init(int index, Enter enterCallback, Exit exitCallback);
    static bool IsPositiveCollider(engine::Collider* collider);
    void OnTouchEnter(engine::Collider* other) override;
    void OnTouchExit(engine::Collider* other) override;
    void OnTick() override;
    void OnDeactivate() override { Leave(); }  // an inactive zone doesn't notice when the player leaves
    static void Describe(engine::Class<VRN_ExplosionNode>& c);

private:
    void Leave();

    bool isInside_ = false;
    ActorRef player_;  // the body that has entered last
    int mIndex = 0;
    Enter mEnterCallback;
    Exit mExitCallback;
    float mDuration = 0;
};

// Shakes the camera for as long as the local player stands in one of its zones.
class VRN_ExplosionMgr : public engine::Component {
public:
    static constexpr int Order = -50;  // ticks after the camera mode, before labels are placed over the picture
    engine::Curve mAniCurve;           // the camera's height over time, in seconds
    float Delay = 0.3f;
    void OnWake() override;
    void OnDeactivate() override;
    void OnLateTick() override;
    void EnterNode(int index, float time);
    void ExitNode(int index);
    void DoShake();
    void EndShake() { shake_ = nullptr; }
    static void Describe(engine::Class<VRN_ExplosionMgr>& c);

private:
    engine::Ref<VRN_ICameraBase> mCameraBase;
    std::shared_ptr<CurveShake> shake_;
    // The zones in which the player stands, with the seconds from one shake to the next. The last entered counts.
    std::vector<std::pair<int, float>> entered_;
};
