#pragma once
#include <string>

#include "engine/services/math.h"

class CActorObject;
class LuaTable;
class VRN_EffectAttachPool;

// A pooled effect as the row of a skill's action places it: on a bone of the caster or of its target, or at a
// point. None when its template is missing.
VRN_EffectAttachPool* PlaceActionEffect(const std::string& path, CActorObject& caster, const LuaTable& action,
                                        const char* boneKey, float seconds, engine::Vec3 point);
// The sounds that a skill's row names, body and voice; silence doesn't end what is heard.
void PlaySkillSounds(CActorObject& caster, const LuaTable& skill);
void PlaySkillSounds(CActorObject& caster, int sound, int voice);
