#include "actor/states/states_story.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "combat/skill_cast_mgr.h"
#include "core/core_entry.h"
#include "core/module_mgr.h"
#include "features/growth/tranform_mgr.h"

namespace {

constexpr const char* kIdle = "idle";

// Returns the clip that a cutscene has requested. Scripts may enter the state without a request.
std::string ClipOf(const StateRequest& request) { return request ? request->animInStory : std::string(); }

void BeginStory(CActorObject* actor, const std::string& clip) {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (dynamic_cast<CPlayerObject*>(actor) && player) {
        CoreEntry::gMorphMgr()->GetOff();
        player->Dismount(true);
    }
    actor->PlayAction(clip);
}

}  // namespace

void VRN_AimingState::OnEnter(CActorObject* actor) { actor->PlayAction(StateParameter::ANI_NAME_STAND); }

bool VRN_AimingState::CanChangeState(const StateRequest& next) {
    return next->state == AS_BEHIT || next->state == AS_ATTACK;
}

void VRN_AimingState::OnExit(const StateRequest&) {
    const auto& casts = VRN_ModuleMgr::MM()->GSkillCastMgr;
    if (CurParam && CurParam->skillID > 0 && casts) casts->HideSkillScope(CurParam->skillID);
}

void StoryStandState::OnEnter(CActorObject* actor) { BeginStory(actor, kIdle); }
void StoryStandState::FrameUpdate() { m_actor->PlayAction(kIdle); }

void StoryPlayAnimState::OnEnter(CActorObject* actor) { BeginStory(actor, ClipOf(CurParam)); }

void StoryPlayAnimLoopState::OnEnter(CActorObject* actor) { BeginStory(actor, ClipOf(CurParam)); }
void StoryPlayAnimLoopState::FrameUpdate() { m_actor->PlayAction(ClipOf(CurParam)); }
