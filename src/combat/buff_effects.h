#pragma once
#include "combat/buff.h"
#include "core/event_parameter.h"

class VRN_EffectDestroyPool;

// An effect of a buff on its actor. Every kind shows a visual effect; most also change the actor.
class VRN_BaseBuffEffect : public engine::Object {
public:
    // Creates the kind that the row's "action_type" names; null when there is no such kind or actor.
    static std::shared_ptr<VRN_BaseBuffEffect> CreateBuffEffect(const LuaTable& desc, Buff& buff);

    virtual void Init() {}
    virtual void OnEnter();
    virtual void OnExit();
    void OnDie() { bFinished = true; }
    virtual void ReplaceBuff();  // called when the buff's time restarts
    void OnStealth(bool bStealth);
    void OnTimeOut() { bFinished = true; }
    void SetFinished() { bFinished = true; }
    bool IsFinished() const { return bFinished; }

protected:
    // What the kind does to its actor, besides the visual effect. Several buffs of one kind may overlap: `Begin`
    // is called for each of them, and `End` when none is left.
    virtual void Begin() {}
    virtual void End() {}
    virtual float Left() const;  // milliseconds

    void ShowEffect();
    void GiveBack();                                  // ends the visual effect, or leaves it to an equal buff
    float Longest() const;                            // milliseconds until the last effect of this kind ends
    std::vector<VRN_BaseBuffEffect*> Others() const;  // of this kind, from the actor's other buffs
    float Param(const char* name) const;

    Buff* ownerBuff = nullptr;  // the buff that owns this effect
    ActorRef owner, giver;
    LuaTable effectDesc;
    engine::Ref<engine::SceneObject> boneEffect;

private:
    std::vector<VRN_BaseBuffEffect*> Sharing() const;
    bool bFinished = false;
};
