#include "actor/player_object.h"
#include "engine/log.h"
#include "engine/physics.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CPlayerObject::SelectTarget(CActorObject* selObject) { NOT_BUILT(); }

void CPlayerObject::OnSelectTarget(CActorObject* oldobj, CActorObject* newobj) { NOT_BUILT(); }

void CPlayerObject::UpdateSelectTarget() { NOT_BUILT(); }

auto CPlayerObject::GetNearestActor(const std::vector<engine::Ref<CActorObject>>& objList, float& dis, bool direct,
                                    int mid) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto CPlayerObject::FindTarget(float dis, int mid) -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto CPlayerObject::AutoSelTarget(float fSelectDist) -> CActorObject* {
    NOT_BUILT();
    return {};
}

void CPlayerObject::AutoCancelTarget() { NOT_BUILT(); }

auto CPlayerObject::CheckSkillTarget() -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto CPlayerObject::GetSelTarget() -> CActorObject* {
    NOT_BUILT();
    return {};
}

auto CPlayerObject::IsCanAttack(CActorObject* obj) -> bool {
    NOT_BUILT();
    return {};
}

void CPlayerObject::ReBindSkill() { NOT_BUILT(); }

void CPlayerObject::RebindSkillButton() { NOT_BUILT(); }
