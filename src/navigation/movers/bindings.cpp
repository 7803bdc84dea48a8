#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "navigation/movers/follow_player.h"
#include "navigation/movers/map_move.h"
#include "navigation/movers/monster_move.h"
#include "navigation/movers/player_auto_move.h"

// Classes that scenes and templates refer to by name.

void VRN_PlayerMove::Describe(engine::Class<VRN_PlayerMove>& c) {
    c.Name("VRN_PlayerMove").Base<engine::Component>();
}
void PlayerAutoMove::Describe(engine::Class<PlayerAutoMove>& c) {
    c.Name("PlayerAutoMove").Base<VRN_PlayerMove>();
}
void VRN_MonsterMove::Describe(engine::Class<VRN_MonsterMove>& c) {
    c.Name("VRN_MonsterMove").Base<engine::Component>();
}
void VRN_MonsterMoveEx::Describe(engine::Class<VRN_MonsterMoveEx>& c) {
    c.Name("VRN_MonsterMoveEx").Base<engine::Component>();
}
void MapMove::Describe(engine::Class<MapMove>& c) { c.Name("MapMove").Base<engine::Component>(); }

void FollowPlayer::Describe(engine::Class<FollowPlayer>& c) {
    c.Name("FollowPlayer").Base<engine::Component>();
    MEMBERS(c, Template, idle, leisure, run, MaxSquareDistance, MinSquareDistance, ViewSquareDistance);
    MEMBERS(c, Template, DelayTimeRange, UpdatePeriod, fTerrainHight, bCanFollowed, speed);
    MEMBERS(c, Field, Master);
}

void RegisterMovers(engine::Registry& registry) {
    registry.Add<VRN_PlayerMove>();
    registry.Add<PlayerAutoMove>();
    registry.Add<VRN_MonsterMove>();
    registry.Add<VRN_MonsterMoveEx>();
    registry.Add<MapMove>();
    registry.Add<FollowPlayer>();
}
