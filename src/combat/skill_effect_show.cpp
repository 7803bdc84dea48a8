/*
 * Hangs a magic key's effect on its caster and destroys it after the time given in the skill's
 * action row. `CreateMagicKey` makes the object, adds this component to it and calls `Init`, which
 * sets the timer. For the main player it also fires the event that carries the skill's name,
 * whether or not an effect was made.
 */
#include "combat/skill_effect_show.h"

#include "actor/actor_object.h"
#include "assets/resource_loader.h"
#include "combat/skill_effects.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "script/config/config_data_mgr.h"

void VRN_SkillEffectShow::CreateMagicKey(CActorObject* attackObj, int skillID) {
    if (!attackObj) return;
    const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(skillID);
    if (action && !HidesSkills(*attackObj)) {
        const std::string path = action.GetOr<std::string>("skilleffect");
        if (engine::SceneObject* effect = ResLoader::Make(path, {.parent = attackObj->node()})) {
            // The effect is already a child of the caster, so zero puts it at the caster's own
            // origin.
            effect->node()->SetLocalPosition(engine::Vec3(0));
            effect->node()->SetLocalScale(engine::Vec3(1));
            effect->GetOrAdd<VRN_SkillEffectShow>()->Init(attackObj, skillID);
        } else {
            LogMgr::LogError("找不到attackEfxTemplate：{0}", path);
        }
    }
    if (!attackObj->IsMainPlayer()) return;
    using enum SkillDataConfig::ShowType;
    const LuaTable skill = ConfigDataMgr::Instance()->Skill().GetSkillConfig(skillID);
    if (skill.GetOr<int>("showtype") != kMagicKey) return;
    Fire(GE_FLY_SKILL, [&](EventParameter& p) {
        p.intParameter = kMagicKey;
        p.stringParameter = skill.GetOr<std::string>("name");
    });
}

void VRN_SkillEffectShow::Init(CActorObject*, int skillID) {
    if (const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(skillID))
        RestartCall<&VRN_SkillEffectShow::HideSkillScope>(action.GetOr<float>("skillEfxLength"));
}

// Destroys the whole effect object, and this component with it.
void VRN_SkillEffectShow::HideSkillScope() { engine::Destroy(object()); }
