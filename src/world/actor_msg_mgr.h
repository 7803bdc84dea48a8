#pragma once
#include "engine/object.h"

// Turns the server's enter and leave messages into scene objects, `CoreEntry::gSceneObjMgr()`.
class VRN_ActorMsgMgr : public engine::Component {};
