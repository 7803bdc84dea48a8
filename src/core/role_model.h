#pragma once
#include "core/event_mgr.h"

// The state of one feature of the player's role. `mount = RideData();` resets everything in it, while it stays the
// same object for scripts and keeps its listeners. A member that stores the address of its model, for example in a
// lambda, would get that of the temporary object: it needs an assignment of its own, like `Leftovers`.
class RoleModel : public engine::Object {
public:
    RoleModel() = default;
    RoleModel& operator=(const RoleModel&) { return *this; }  // keeps `events_`

protected:
    Listeners events_;
};
