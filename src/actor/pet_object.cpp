/*
 * The functions consist of NOT_BUILT(), and the only one with a result then returns null. Masters,
 * speeds and attributes passed in are not stored here.
 */
#include "actor/pet_object.h"
#include "engine/log.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CPetObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                      bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void CPetObject::OnTick() { NOT_BUILT(); }

void CPetObject::OnRemove() { NOT_BUILT(); }

void CPetObject::NavigateTo(engine::Vec3 pos) { NOT_BUILT(); }

void CPetObject::HideSelf() { NOT_BUILT(); }

void CPetObject::ShowSelf() { NOT_BUILT(); }

void CPetObject::RecycleObj() { NOT_BUILT(); }

void CPetObject::UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) { NOT_BUILT(); }

void CPetObject::UpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs) { NOT_BUILT(); }

void CPetObject::SetMaster(CActorObject* master) { NOT_BUILT(); }

// A plain 0 fits this overload and the one with a pointer equally well, so such a call doesn't
// compile. Pass `nullptr` or a value of the exact type.
void CPetObject::SetMaster(std::int64_t ownerID) { NOT_BUILT(); }

void CPetObject::InitSpeed(float speed) { NOT_BUILT(); }

void CPetObject::InitPetAgent() { NOT_BUILT(); }

auto CPetObject::PetAgent() -> engine::Component* {
    NOT_BUILT();
    return {};
}

void CPetObject::SetNavGate(bool value) { NOT_BUILT(); }
