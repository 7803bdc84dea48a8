#include "actor/player_object.h"
#include "actor/state_parameter.h"
#include "engine/objects/class.h"
#include "script/gamedb/skill_desc.h"
#include "world/actor_loader.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"
#include "world/pk_type.h"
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
    auto modes = registry.Begin<PKModeType>("PKModeType");
#define NUMBER(c, name) c.Constant(#name, int(std::remove_reference_t<decltype(c)>::Described::name));
    EACH(NUMBER, modes, PK_MODE_PEACE, PK_MODE_TEAM, PK_MODE_GUILD, PK_MODE_SERVER, PK_MODE_CAMP, PK_MODE_EVIL,
         PK_MODE_ALL, PK_MODE_CUSTOM, PK_MODE_ALLY)
    auto parts = registry.Begin<OtherPlayerInfoType>("OtherPlayerInfoType");
    EACH(NUMBER, parts, INFO_TYPE_BASIC, INFO_TYPE_DETAIL, INFO_TYPE_MOUNT, INFO_TYPE_WUHUN, INFO_TYPE_EQUIP,
         INFO_TYPE_EQUIP_POS, INFO_TYPE_SUPER_HOLE, INFO_TYPE_BODY_TOOL, INFO_TYPE_LZ, INFO_TYPE_SB,
         INFO_TYPE_EQUIP_NEW)
#undef NUMBER
    registry.Add<ActorLoader>();
    registry.Add<ActorObjectMgr>();
    registry.Add<EntityMgr>();
    RegisterThings(registry);
}
