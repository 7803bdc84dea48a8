#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "navigation/movers/follow_player.h"

void FollowPlayer::Describe(engine::Class<FollowPlayer>& c) {
    c.Name("FollowPlayer").Base<engine::Component>();
    MEMBERS(c, Template, idle, leisure, run, MaxSquareDistance, MinSquareDistance, ViewSquareDistance);
    MEMBERS(c, Template, DelayTimeRange, UpdatePeriod, fTerrainHight, bCanFollowed, speed);
    MEMBERS(c, Field, Master);
}

void RegisterFollowers(engine::Registry& registry) { registry.Add<FollowPlayer>(); }
