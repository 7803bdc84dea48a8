#pragma once
#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "core/core_entry.h"

// Returns the local player's actor; null while there is none.
inline CPlayerObject* MainPlayer() { return CoreEntry::gActorMgr()->MainPlayer.Get(); }
