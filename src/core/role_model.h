#pragma once
#include "core/event_mgr.h"

// The state of one feature of the player's role. `mount = RideData();` resets everything in it, while it stays the
// same object for scripts and keeps its listeners.
class RoleModel : public engine::Object {
public:
    RoleModel() = default;
    RoleModel& operator=(const RoleModel&) { return *this; }

protected:
    Listeners events_;
};
