/*
 * Decides whether a caster's skill effects are hidden, places pooled effects in the world and
 * plays skill sounds. `PlaceActionEffect` takes an effect from the pool, gives it its lifetime,
 * and then either hangs it on an actor or leaves it at a fixed point, as the action row says. The
 * sound functions replace a running sound only when there is a new one to play.
 */
#include "combat/skill_effects.h"

#include "actor/base_tool.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/core_entry.h"
#include "navigation/maps/map_mgr.h"
#include "sound/sound_mgr.h"

bool HidesSkills(const CActorObject& caster) {
    // A pet without a master is hidden as well. Casters that are neither pets nor other players
    // get past both casts and are shown.
    if (const auto* pet = dynamic_cast<const CPetObject*>(&caster))
        return !pet->Master() || !pet->Master()->IsMainPlayer();
    const auto* other = dynamic_cast<const VRN_COtherPlayer*>(&caster);
    return other && MapMgr::Instance()->IsPKShow() && !other->IsShowSkill();
}

VRN_EffectAttachPool* PlaceActionEffect(const std::string& path, CActorObject& caster, CActorObject* target,
                                        const LuaTable& action, const char* boneKey, float seconds,
                                        engine::Vec3 point) {
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!made) return nullptr;
    auto* effect = made->GetOrAdd<VRN_EffectAttachPool>();
    effect->Init(caster.node(), seconds, false);
    engine::Node& place = *made->node();
    if (action.GetOr<bool>("isBind")) {
        const bool atTarget = target && action.GetOr<int>("skillEfxPos") != 0;
        engine::SceneObject* owner = (atTarget ? target : &caster)->object();
        const std::string bone = action.GetOr<std::string>(boneKey);
        engine::Node* found = bone.empty() ? nullptr : VRN_BaseTool::FindChildTransform(owner, bone);
        // Falls back to the actor's root node when the row names no bone or the model lacks it, so
        // the effect still follows the actor.
        place.SetParent(found ? found : owner->node());
        place.SetLocalPosition(engine::Vec3(0));
    } else {
        place.SetPosition(point);
    }
    // Scale and rotation are set after the parent, since local values count from the parent. With
    // `resetRotation` a bound effect takes its parent's direction; otherwise it faces as the
    // caster does.
    place.SetLocalScale(engine::Vec3(1));
    if (action.GetOr<bool>("resetRotation"))
        place.SetLocalRotation({1, 0, 0, 0});
    else
        place.SetRotation(caster.node()->rotation());
    return effect;
}

void PlaySkillSounds(CActorObject& caster, int sound, int voice) {
    if (const std::string file = SoundMgr::GetAudioPath(sound); !file.empty()) {
        caster.StopSound();
        caster.PlaySound(file);
    }
    if (const std::string file = SoundMgr::GetAudioPath(voice); !file.empty()) {
        caster.StopSound2();
        caster.PlaySound2(file);
    }
}

void PlaySkillSounds(CActorObject& caster, const LuaTable& skill) {
    PlaySkillSounds(caster, skill.GetOr<int>("sound_id"), skill.GetOr<int>("talk_sound_id"));
}
