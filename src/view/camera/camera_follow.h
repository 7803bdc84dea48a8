#pragma once
#include "engine/objects/object.h"
#include "engine/services/log.h"

// Keeps its object at a distance from another one.
class CameraLock : public engine::Component {
public:
    void OnTick() override {
        if (m_TargetObj)
            node()->SetPosition(m_TargetObj->node()->position() +
                                engine::Vec3(m_fXOffset, m_fYOffset, m_fZOffset));
    }

    engine::Ref<engine::SceneObject> m_TargetObj;
    float m_fXOffset = 0, m_fYOffset = 2, m_fZOffset = 1;

    static void Describe(engine::Class<CameraLock>& c);
};

// The main camera while it follows the player.
class CameraFollow : public engine::Component {
public:
    void OnBegin() override { NOT_BUILT(); }
    void SetTarget(engine::Node* target) { m_target = target; }
    void jumpToTarget(engine::Node* target) {  // at once, without a glide
        m_target = target;
        if (target) mLastCameraPosition = target->position();
    }

    engine::Ref<engine::Node> m_target;
    engine::Vec3 mLastCameraPosition{0};  // where it looks
    float m_distance = 5;
    float m_rotationAngle = 50;  // about the upright, in degrees

    static void Describe(engine::Class<CameraFollow>& c);
};
