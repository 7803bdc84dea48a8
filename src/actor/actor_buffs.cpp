#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto CActorObject::GetBuff(std::int64_t buffId) -> std::shared_ptr<Buff> {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetBuffWithCfgId(int configId) -> std::shared_ptr<Buff> {
    NOT_BUILT();
    return {};
}

void CActorObject::Addbuff(const std::shared_ptr<BuffData>& buffdata, CActorObject* target, bool isShowTip) {
    NOT_BUILT();
}

void CActorObject::AddbuffWithTempParameter(const std::shared_ptr<BuffData>& buffdata, CActorObject* target,
                                            int tempParameter, bool isShowTip) {
    NOT_BUILT();
}

void CActorObject::SetFlyText(const std::string& text, int isGood) { NOT_BUILT(); }

void CActorObject::UpdateBuff(const std::shared_ptr<BuffData>& buffdata) { NOT_BUILT(); }

auto CActorObject::RemoveBuff(std::int64_t iBuffId) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::RemoveSpecialTypeBuff(BuffEffectType type, int num) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::RemoveBuff(int iType, int count) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::ReplaceBuffWithType(int iBuffId, CActorObject* giver, int tempParameter) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::ResetBuffState() -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::BuffOnDie() { NOT_BUILT(); }

void CActorObject::BuffOnStealth(bool bStealth) { NOT_BUILT(); }

void CActorObject::ClearBuff() { NOT_BUILT(); }
