#pragma once
#include "engine/object.h"

class CPlayerObject;

// All actors of the scene, `CoreEntry::gActorMgr()`.
class ActorObjectMgr : public engine::Component {
public:
    engine::Ref<CPlayerObject> MainPlayer;
};
