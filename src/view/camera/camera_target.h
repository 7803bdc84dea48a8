#pragma once
#include "actor/entity.h"

// The node that a camera follows. Models are pooled: it becomes null when the actor returns to its pool, even if
// another actor uses the model at once.
class CameraTarget {
public:
    CameraTarget(engine::Node* node = nullptr) : node_(node), entity_(EntityOf(node)) {}

    engine::Node* Get() const {
        engine::Node* node = node_.Get();
        return node && EntityOf(node) == entity_ && entity_ != CEntity::kGone ? node : nullptr;
    }
    engine::Node* operator->() const {
        return Get() ? node_.Get() : throw engine::NullReference("the camera has no target");
    }
    explicit operator bool() const { return Get() != nullptr; }

private:
    static int EntityOf(const engine::Node* node) {
        const auto* entity = node ? node->Get<CEntity>() : nullptr;
        return entity ? entity->m_nEntity : 0;
    }
    engine::Ref<engine::Node> node_;
    int entity_ = 0;  // the client entity id at the time of the assignment; 0 for a node that isn't an entity
};
