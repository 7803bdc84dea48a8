#pragma once
#include "actor/entity.h"

// Returns the component of an actor, portal, trap or plant on its model. Removes one of another kind, which the
// model's template may have: a monster may look like a player.
template <class T>
T* ActorOn(engine::SceneObject& model) {
    T* actor = model.GetOrAdd<T>();
    for (const auto& entity : model.GetAll<CEntity>())
        if (entity != actor) engine::DestroyNow(entity.Get());
    return actor;
}
