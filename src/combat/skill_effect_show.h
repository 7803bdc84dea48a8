#pragma once
#include "engine/objects/object.h"

class CActorObject;

// The effect of a magic key's skill, attached to the caster for a while. It appears even when the caster is busy
// with another cast.
class VRN_SkillEffectShow : public engine::Component {
public:
    static void CreateMagicKey(CActorObject* attackObj, int skillID);  // also lets the skill's name fly up
    void Init(CActorObject* attackObj, int skillID);
    void HideSkillScope();
    static void Describe(engine::Class<VRN_SkillEffectShow>& c);
};
