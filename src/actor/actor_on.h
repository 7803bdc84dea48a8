#pragma once
#include "actor/entity.h"

// Returns the actor component of a pooled model. The model still has the component of its last use, which is
// reused if `reuse` is set and it has the right class, and removed otherwise.
template <class T>
T* ActorOn(engine::SceneObject& model, bool reuse = true) {
    T* same = reuse ? model.Get<T>() : nullptr;
    for (const auto& entity : model.GetAll<CEntity>())
        if (entity != same) engine::DestroyNow(entity.Get());
    return same ? same : model.Add<T>();
}
