/*
 * The functions consist of NOT_BUILT(), followed by a null pointer where a result is due. They
 * read no argument and touch no member themselves, so the order of calls makes no difference to
 * the code written here.
 */
#include "actor/npc_object.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CNpcObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                      bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void CNpcObject::OnActivate() { NOT_BUILT(); }

void CNpcObject::OnTick() { NOT_BUILT(); }

void CNpcObject::OnRemove() { NOT_BUILT(); }

void CNpcObject::NavigateTo(engine::Vec3 pos) { NOT_BUILT(); }

void CNpcObject::ForceToRevive() { NOT_BUILT(); }

void CNpcObject::RecycleObj() { NOT_BUILT(); }

void CNpcObject::setAutoMove() { NOT_BUILT(); }

void CNpcObject::InitAutoMove() { NOT_BUILT(); }

void CNpcObject::UpdateSelectTarget() { NOT_BUILT(); }

// The result is null for any `nSkillID`, so callers need a branch for having no target.
auto CNpcObject::GetSelTarget(int nSkillID) -> CActorObject* {
    NOT_BUILT();
    return {};
}

void CNpcObject::AutoCancelTarget() { NOT_BUILT(); }

void CNpcObject::DoRevive() { NOT_BUILT(); }

void CNpcObject::SetNavGate(bool value) { NOT_BUILT(); }

auto CNpcObject::PlayerAgent() -> engine::Component* {
    NOT_BUILT();
    return {};
}
