#pragma once
#include "actor/entity.h"

// What a camera looks at. Models are pooled: one that has gone back isn't there any more, whatever it shows next.
class CameraTarget {
public:
    CameraTarget(engine::Node* node = nullptr) : node_(node), entity_(EntityOf(node)) {}

    engine::Node* Get() const {
        engine::Node* node = node_.Get();
        return node && EntityOf(node) == entity_ && entity_ != CEntity::kGone ? node : nullptr;
    }
    engine::Node* operator->() const {
        return Get() ? node_.Get() : throw engine::NullReference("nobody is there");
    }
    explicit operator bool() const { return Get() != nullptr; }

private:
    static int EntityOf(const engine::Node* node) {
        const auto* entity = node ? node->Get<CEntity>() : nullptr;
        return entity ? entity->m_nEntity : 0;
    }
    engine::Ref<engine::Node> node_;
    int entity_ = 0;  // its client entity id then
};
