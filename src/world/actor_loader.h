#pragma once
#include "engine/log.h"
#include "engine/object.h"

// Makes actors from the server's records, `CoreEntry::gSceneLoader()`.
class ActorLoader : public engine::Component {
public:
    int GetWeaponModelID(int /*fashion*/, int /*magicweapon*/, int /*equip*/, int /*job*/) {
        NOT_BUILT();
        return 0;
    }
    // A new instance of the model, or the template itself; null when it is missing.
    engine::SceneObject* LoadModelObject(int /*modelID*/, bool /*isTemplate*/, bool /*isUI*/, bool /*isPvp*/) {
        NOT_BUILT();
        return nullptr;
    }
};
