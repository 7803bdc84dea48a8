// Normal attacks, and the locks that keep the player's input from an actor.
#include "actor/actor_object.h"
#include "combat/combat_records.h"
#include "core/log_mgr.h"
#include "engine/services/math.h"
#include "features/model.h"

// ---- the chain of normal attacks

int CActorObject::SwitchNormalAttack(int index) {
    constexpr int kFirst = 3000001, kCount = 3;
    return index >= 0 && index < kCount ? kFirst + index : 0;
}

int CActorObject::GetNormalAttack() { return SwitchNormalAttack(engine::Random::Int(0, normaAttackNum)); }

int CActorObject::GetNextNormalAttack(int& currentIndex) {
    if (normaAttackNum < 1) return 0;
    AddTo(currentIndex, 1);
    if (currentIndex >= normaAttackNum) currentIndex %= normaAttackNum;
    return SwitchNormalAttack(currentIndex);
}

// ---- limits that scripts add

void CActorObject::AddLimitParam(const std::shared_ptr<VRN_LimitParam>& v) {
    if (std::find(actorLimitList.begin(), actorLimitList.end(), v) != actorLimitList.end()) return;
    actorLimitList.push_back(v);
    LogMgr::LogWarning("actorLimitList size:{0}", actorLimitList.size());
}
void CActorObject::RemoveLimiParam(std::shared_ptr<VRN_LimitParam> v) { std::erase(actorLimitList, v); }

std::shared_ptr<VRN_LimitParam> CActorObject::ForbidToUseSkill() {
    auto tag = std::make_shared<VRN_LimitParam>();
    tag->iState = int(limitType::Skill);
    AddLimitParam(tag);
    return tag;
}
void CActorObject::AllowToUseSkill(std::shared_ptr<VRN_LimitParam> tag) { RemoveLimiParam(std::move(tag)); }

// ---- locks against the player's input

void CActorObject::ReqirueCanNotBeControlledByInput() { ++CanNotBeControlledByInputCounter; }
void CActorObject::ReleaseCanNotBeControlledByInput() {
    CanNotBeControlledByInputCounter = std::max(CanNotBeControlledByInputCounter - 1, 0);
}

// Blocks moving by joystick while the button of the normal attack is pressed, for one second at most.
void CActorObject::ReqirueCanNotBeControlledByInputFromNormalAttack() {
    CanBeControlledByInputFromNormalAttack = false;
    RestartCall<&CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack>(1);
}
void CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack() {
    CancelCalls<&CActorObject::ReleaseCanNotBeControlledByInputFromNormalAttack>();
    CanBeControlledByInputFromNormalAttack = true;
}
