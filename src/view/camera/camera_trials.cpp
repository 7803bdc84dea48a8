// Functions for trying out the follow camera on a device. Developers call them by name.
#include "core/core_entry.h"
#include "engine/interface/input.h"
#include "engine/physics/physics.h"
#include "engine/services/device.h"
#include "engine/show/renderer.h"
#include "engine/show/tween.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

using engine::Vec2;

void CameraFollow::testUpDown() {
    const engine::Delegate<void(float)> height(this, &CameraFollow::SetHeight);
    engine::Tween::On(node())->Float(10, 2, 3, height)->Float(2, 10, 3, height);
}

// Looks for scenery straight ahead of the camera and shows its first material as transparent. One
// object at a time is changed, because `ResaveMaterial` has room for a single original.
void CameraFollow::CheckModelTran() {
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    const auto hit =
        engine::Physics::Raycast(node()->position(), camera->node()->forward(), 1000, engine::LayerMask({"tree"}));
    auto* renderer = hit ? hit->object->Get<engine::MeshRenderer>() : nullptr;
    if (renderer && faded_ == renderer) return;
    // The old object must get its material back before `ResaveMaterial` is overwritten below.
    if (faded_) faded_->materials[0] = ResaveMaterial;
    faded_ = nullptr;
    if (!renderer || renderer->materials.empty() || !TransparentMaterial) return;
    faded_ = renderer;
    // Uses a copy, so that setting the texture doesn't change the shared `TransparentMaterial`.
    ResaveMaterial = std::exchange(renderer->materials[0], TransparentMaterial->Copy());
    if (ResaveMaterial) renderer->materials[0]->Set("_MainTex", ResaveMaterial->Get("_MainTex"));
}

// ---- zooming with two fingers

bool CameraFollow::IsPointInAvailableArea(Vec2 point) const {
    return point.x > float(engine::Device().screenWidth / 2);
}

// Returns how far the fingers moved apart since the last call, negative if they moved together.
float CameraFollow::QueryInputChangeScale() {
    struct Move {
        Vec2 at, by;
    };
    std::vector<Move> moves;
    Vec2 center{0};
    int count = 0;
    for (const engine::Touch& touch : engine::Input::Touches()) {
        const bool begins = touch.phase == engine::TouchPhase::Began;
        // A finger counts only if it began in the right half of the screen; afterwards it may move
        // anywhere.
        if (begins ? !IsPointInAvailableArea(touch.position) : !m_lastFingerInfoDict.contains(touch.finger))
            continue;
        center += touch.position;
        ++count;
        // A new finger is entered with its present position, so its first movement is zero.
        Vec2& last = m_lastFingerInfoDict.try_emplace(touch.finger, touch.position).first->second;
        moves.push_back({touch.position, touch.position - std::exchange(last, touch.position)});
        if (IsOver(touch.phase)) m_lastFingerInfoDict.erase(touch.finger);
    }
    float apart = 0;
    for (const Move& move : moves) {
        const Vec2 outwards = move.at - center / float(count);
        // A single finger is itself the center and adds nothing; a zero vector can't be
        // normalized. Fingers at x 1000 and 1200 that moved by -10 and 10 add 10 each, which makes
        // 20 and shortens the distance by 0.2.
        if (outwards != Vec2(0)) apart += glm::dot(move.by, glm::normalize(outwards));
    }
    return apart;
}

void CameraFollow::UpdateInputCameraDistance() {
    const float apart = QueryInputChangeScale();
    if ((apart > 0 && m_distance > m_minDistance) || (apart < 0 && m_distance < m_initDistance))
        m_distance -= apart / 100;
}
