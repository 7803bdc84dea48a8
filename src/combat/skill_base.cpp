#include "combat/skill_base.h"

#include "assets/pools/scene_object_pool_mgr.h"
#include "core/core_entry.h"
#include "engine/log.h"

void VRN_SkillBase::Preload(CActorObject*, int, int) { NOT_BUILT(); }

void VRN_SkillBase::BreakSkill(const StateParameter&) { CoreEntry::gGameObjPoolMgr()->Destroy(object()); }
