#include "actor/kinds/player_object.h"
#include "actor/state_parameter.h"
#include "engine/objects/class.h"
#include "script/gamedb/skill_desc.h"
#include "world/actor_loader.h"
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
#define STATE(name) {#name, name},
#include "actor/actor_states.def"
#undef STATE
                                              });
    auto request = registry.Begin<StateParameter>("StateParameter").Constructor<>();
    MEMBERS(request, Field, state, bParam, IsHitBack, skillID, AttackActor, HitActor, isComposeSkill,
            composeSkillDesc, animInStory, EntityObj);
#define CLIP(with, name) request.Constant(#name, StateParameter::name);
    EACH(CLIP, , ANI_NAME_RUN, ANI_NAME_RUN_ATTACK, ANI_NAME_STAND, ANI_NAME_STAND_ATTACK, ANI_NAME_MOUNT_RUN,
         ANI_NAME_MOUNT_STAND, ANI_NAME_FLY_RUN, ANI_NAME_FLY_STAND, ANI_NAME_MOUNT_BEHIT, ANI_NAME_FLY_BEHIT,
         ANI_NAME_DIE, ANI_SWITCH_LEAVE, ANI_SWITCH_ENTER, ANI_NAME_MOUNT_UP, ANI_NAME_MOUNT_DOWN)
#undef CLIP
    registry.Add<ActorLoader>();
    registry.Add<EntityMgr>();
    RegisterThings(registry);
}
