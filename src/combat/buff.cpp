/*
 * Runs a buff on an actor: creates its effect, passes events on to its effects, counts down its
 * time and reports when it can be removed. `OnBuffUpdateAll` drives this by calling `Update`,
 * testing `IsFinished` and handing finished buffs to `ExitBuff`. The end has two parts,
 * `bFinished` and the state of the effects, so an effect may outlast the time of its buff.
 */
#include "combat/buff.h"

#include "actor/actor_object.h"
#include "combat/buff_effects.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "script/config/config_data_mgr.h"

Buff::Buff(const BuffData& buffData, CActorObject* attack, CActorObject* targetObj)
    : mAttack(attack),
      mTarget(targetObj),
      mBuffType(buffData.buffType),
      mBuffId(buffData.BufferInstanceID),
      desc(ConfigDataMgr::Instance()->Skill().GetBuffConfig(buffData.buffType)) {
    // `mLife` keeps the full time and `BuffLife` the time left, both in milliseconds. Without a
    // config entry neither is set here, and `OnEnter` adds no effect.
    if (desc) mLife = BuffLife = buffData.Life;
}

// Loops over a copy, because an effect may end other effects or this buff.
template <class F>
void Buff::Each(F&& fn) {
    for (const auto& effect : std::vector(effects)) fn(*effect);
}

void Buff::AddEffect(int) {
    const auto effect = VRN_BaseBuffEffect::CreateBuffEffect(desc, *this);
    if (!effect) return;
    // The effect joins the list before `OnEnter`, so it can already be removed from there.
    effects.push_back(effect);
    effect->OnEnter();
}

void Buff::RemoveEffect(const std::shared_ptr<VRN_BaseBuffEffect>& effect) {
    // The argument must not refer to an element of `effects`, because erasing changes that element
    // while it is still needed below.
    if (!std::erase(effects, effect)) return;
    effect->OnExit();
    effect->SetFinished();
}

void Buff::OnEnter() {
    if (desc && desc.GetOr<int>("buff_type") != 0) AddEffect(mBuffType);
}

void Buff::Update() {
    // A life of 0 or less means that time never ends the buff.
    if (mLife <= 0) return;
    // Counts whole milliseconds: a frame of 0.0167 seconds takes off 16.
    BuffLife -= engine::TruncToInt(engine::Clock::Delta() * 1000);
    if (BuffLife >= 1) return;
    Each([](VRN_BaseBuffEffect& effect) { effect.OnTimeOut(); });
    bFinished = true;
}

bool Buff::IsFinished() const {
    // With no effects `all_of` is true, so `bFinished` alone decides.
    return bFinished && std::ranges::all_of(effects, [](const auto& effect) { return effect->IsFinished(); });
}

void Buff::OnExit() {
    Each([](VRN_BaseBuffEffect& effect) { effect.OnExit(); });
}
void Buff::OnDie() {
    Each([](VRN_BaseBuffEffect& effect) { effect.OnDie(); });
    bFinished = true;
}
void Buff::OnStealth(bool bStealth) {
    Each([&](VRN_BaseBuffEffect& effect) { effect.OnStealth(bStealth); });
}
void Buff::ReplaceBuff() {
    BuffLife = mLife;
    Each([](VRN_BaseBuffEffect& effect) { effect.ReplaceBuff(); });
}
void Buff::FinishEffect() {
    bFinished = true;
    Each([](VRN_BaseBuffEffect& effect) { effect.SetFinished(); });
}

void Buff::OnBuffUpdateAll(CActorObject* actor) {
    const ActorRef carrier = actor;
    for (const auto& buff : std::vector(actor->GetBufflist())) {
        // The time of a buff stands still while its actor is dead, but the server may end the buff.
        if (!actor->IsDeath()) buff->Update();
        // `Update` may destroy the actor; `carrier` notices this, while the plain pointer `actor`
        // would dangle.
        if (!carrier) return;
        if (buff->IsFinished()) actor->ExitBuff(buff);
    }
}

void Buff::Describe(engine::Class<Buff>& c) {
    c.Name("Buff");
    MEMBERS(c, Field, mAttack, mTarget, mBuffType, mBuffId, mLife, BuffLife, mCount, mParam, bFinished,
            TempParameter, desc);
    // Scripts get a new list of plain pointers, so changing that list does not change the buff.
    c.Property("effects", [](Buff& buff) {
        std::vector<VRN_BaseBuffEffect*> effects;
        for (const auto& effect : buff.effects) effects.push_back(effect.get());
        return effects;
    });
    MEMBERS(c, Method, OnEnter, Update, IsFinished, OnExit, OnDie, OnStealth, ReplaceBuff, SetFinished,
            FinishEffect, AddEffect, Stacking, ResetBuffState);
    c.Method("RemoveEffect", [](Buff& buff, const VRN_BaseBuffEffect& effect) {
        const auto found = std::ranges::find(buff.effects, &effect, &std::shared_ptr<VRN_BaseBuffEffect>::get);
        // Passes a copy of the pointer, which also keeps the effect alive until `RemoveEffect` is
        // done.
        if (found != buff.effects.end()) buff.RemoveEffect(std::shared_ptr(*found));
    });
    // These do nothing, but scripts may call them.
    c.Method("PauseBuff", [](Buff&) {}).Method("ResumeBuff", [](Buff&) {}).Method("Preload", [](Buff&, int) {});
    c.Static("OnBuffUpdateAll", [](CActorObject& actor) { OnBuffUpdateAll(&actor); });
}
