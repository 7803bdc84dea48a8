#pragma once
#include "combat/buff.h"
#include "core/event_parameter.h"

class VRN_EffectDestroyPool;

// What a buff does to its actor. Every kind shows an effect; most also put the actor under some control.
class VRN_BaseBuffEffect : public engine::Object {
public:
    // By the row's "action_type"; none for a number that has no effect.
    static std::shared_ptr<VRN_BaseBuffEffect> CreateBuffEffect(const LuaTable& desc, Buff& buff);

    virtual void Init() {}
    virtual void OnEnter();
    virtual void OnExit() { GiveBack(); }
    virtual void OnDie() { bFinished = true; }
    virtual void ReplaceBuff() {}  // the buff begins anew
    void OnStealth(bool bStealth);
    void OnTimeOut() { bFinished = true; }
    void SetFinished() { bFinished = true; }
    bool IsFinished() const { return bFinished; }

protected:
    void ShowEffect();
    void GiveBack();
    float Param(const char* name) const;

    Buff* ownerBuff = nullptr;  // owns this
    ActorRef owner, giver;
    LuaTable effectDesc;
    engine::Ref<engine::SceneObject> boneEffect;

private:
    bool bFinished = false;
};
