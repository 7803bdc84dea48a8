#include "combat/buff.h"

#include "actor/actor_object.h"
#include "engine/class.h"
#include "engine/log.h"
#include "script/config/config_data_mgr.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

Buff::Buff(const BuffData& buffData, CActorObject* attack, CActorObject* targetObj)
    : mAttack(attack),
      mTarget(targetObj),
      mBuffType(buffData.buffType),
      mBuffId(buffData.BufferInstanceID),
      desc(ConfigDataMgr::Instance()->Skill().GetBuffConfig(buffData.buffType)) {
    if (desc) mLife = BuffLife = buffData.Life;
}

void Buff::OnEnter() { NOT_BUILT(); }

void Buff::Update() { NOT_BUILT(); }

bool Buff::IsFinished() const { return bFinished; }

void Buff::OnExit() { NOT_BUILT(); }

void Buff::OnDie() { bFinished = true; }

void Buff::OnStealth(bool bStealth) { NOT_BUILT(); }

void Buff::ReplaceBuff() { BuffLife = mLife; }

void Buff::SetFinished() { bFinished = true; }

void Buff::FinishEffect() { NOT_BUILT(); }

void Buff::AddEffect(int buffEffectId) { NOT_BUILT(); }

void Buff::RemoveEffect(const std::shared_ptr<VRN_BaseBuffEffect>& effect) { NOT_BUILT(); }

void Buff::OnBuffUpdateAll(CActorObject* actor) { NOT_BUILT(); }

void Buff::Describe(engine::Class<Buff>& c) { c.Name("Buff"); }
