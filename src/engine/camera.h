#pragma once
#include "engine/object.h"

namespace engine {

class Camera : public Component {
public:
    // The first enabled one on an active object tagged "MainCamera".
    static Camera* Main() {
        for (const Ref<SceneObject>& object : FindAllTagged("MainCamera"))
            if (Camera* camera = object->Get<Camera>(); camera && camera->enabled()) return camera;
        return nullptr;
    }
};

}  // namespace engine
