#include "actor/player_object.h"
#include "actor/state_parameter.h"
#include "engine/objects/class.h"
#include "world/actor_loader.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"
#include "world/preload_pool.h"

void MonsterLoaderMgr::Describe(engine::Class<MonsterLoaderMgr>& c) {
    c.Name("MonsterLoaderMgr");
    MEMBERS(c, Field, EnterID);
    MEMBERS(c, Method, InitMonterPool);
}

void RegisterThings(engine::Registry& registry);

void RegisterWorld(engine::Registry& registry) {
    registry.Add<MonsterLoaderMgr>();
    registry.Enum<ACTOR_STATE>("ACTOR_STATE", {
#define STATE(name) {#name, name}
                                                  STATE(AS_NONE),
                                                  STATE(AS_ENTER),
                                                  STATE(AS_STAND),
                                                  STATE(AS_STAND_ATTACK),
                                                  STATE(AS_RUN),
                                                  STATE(AS_RUN_ATTACK),
                                                  STATE(AS_DEATH),
                                                  STATE(AS_ATTACK),
                                                  STATE(AS_BEHIT),
                                                  STATE(AS_DIZZY),
                                                  STATE(AS_LIMIT),
                                                  STATE(AS_SHEEP),
                                                  STATE(AS_RUN_TO_ATTACK),
                                                  STATE(AS_FEAR),
                                                  STATE(AS_AIMING),
                                                  STATE(AS_STONE),
                                                  STATE(AS_COLLECT),
                                                  STATE(AS_STORY_STAND),
                                                  STATE(AS_STORY_PLAY_ANIM),
                                                  STATE(AS_STORY_PLAY_ANIM_LOOP),
                                                  STATE(AS_FIT),
                                                  STATE(AS_RUN_TO_COLLECT),
                                                  STATE(AS_SWITCH_SCENE),
#undef STATE
                                              });
    auto stateParameter = registry.Begin<StateParameter>("StateParameter").Constructor<>();
    MEMBERS(stateParameter, Field, state, EntityObj, skillID);
    registry.Add<ActorLoader>();
    registry.Add<ActorObjectMgr>();
    registry.Add<EntityMgr>();
    RegisterThings(registry);
}
