#include "features/growth/magic_key_data_mgr.h"

#include "actor/actor_object.h"
#include "combat/skill_effect_show.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"

void MagicKeyDataMgr::ResisterMsg() {
    CoreEntry::gEventMgr()->AddListener(GE_UseMagicKeySkill, EventMgr::Of(this, &MagicKeyDataMgr::OnUseSkill));
    NOT_BUILT();  // the server's messages about them
}

void MagicKeyDataMgr::OnUseSkill(EventArg event) {
    VRN_SkillEffectShow::CreateMagicKey(event->objParameter.As<CActorObject*>(), event->intParameter);
}
