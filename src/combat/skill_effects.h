#pragma once
#include <string>

#include "engine/services/math.h"

class CActorObject;
class LuaTable;
class VRN_EffectAttachPool;

// True for the pets of others, and for other players whose skills the display limit hides.
bool HidesSkills(const CActorObject& caster);
// Creates a pooled effect and places it as the skill's action row says: on a bone of the caster or of the
// target, which may be null, or at `point`. Null when its template is missing.
VRN_EffectAttachPool* PlaceActionEffect(const std::string& path, CActorObject& caster, CActorObject* target,
                                        const LuaTable& action, const char* boneKey, float seconds,
                                        engine::Vec3 point);
// Plays the sounds that a skill's row names, an effect and a voice. Where it names none, the current sound goes
// on.
void PlaySkillSounds(CActorObject& caster, const LuaTable& skill);
void PlaySkillSounds(CActorObject& caster, int sound, int voice);
