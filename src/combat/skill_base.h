#pragma once
#include "engine/object.h"
#include "world/state_parameter.h"

class CActorObject;

// One cast of a skill: a pooled object that brings the skill's steps and effects.
class VRN_SkillBase : public engine::Component {
public:
    static void Describe(engine::Class<VRN_SkillBase>& c);
    void Preload(CActorObject* own, int skillID, int transferLv);
    void BreakSkill(const StateParameter& stateParm);  // ends it at once; its object goes back to the pool
};
