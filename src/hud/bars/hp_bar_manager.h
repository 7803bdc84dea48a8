#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"
#include "ui/panels/ui_root.h"

class CActorObject;

// The bars over the actors' heads.
class HPBarManager : public engine::Single<HPBarManager> {
public:
    engine::Node* HPBarRoot() { return root_.Get(); }
    void RegisterGameEventListener() { NOT_BUILT(); }
    void OnCreatePetTalk(CActorObject* /*pet*/) { NOT_BUILT(); }  // what it says, over its head
    void OnDestroyPetTalk(CActorObject* /*pet*/) { NOT_BUILT(); }

private:
    UiRoot root_{"UI/Templates/HPBar/HPBarRoot"};
};
