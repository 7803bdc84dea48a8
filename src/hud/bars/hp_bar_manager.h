#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"

class CActorObject;

// The bars over the actors' heads.
class HPBarManager : public engine::Single<HPBarManager> {
public:
    void RegisterGameEventListener() { NOT_BUILT(); }
    void OnCreatePetTalk(CActorObject* /*pet*/) { NOT_BUILT(); }  // what it says, over its head
    void OnDestroyPetTalk(CActorObject* /*pet*/) { NOT_BUILT(); }
};
