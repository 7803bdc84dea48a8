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
    // An instance of the model, made inactive or active as its template is; null when it is missing.
    engine::SceneObject* LoadModelObject(int /*modelID*/, bool /*isUI*/, bool /*isPvp*/) {
        NOT_BUILT();
        return nullptr;
    }
};
