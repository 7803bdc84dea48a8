#pragma once
#include <array>

#include "combat/combat_records.h"
#include "lua/lua_handle.h"

class VRN_BaseBuffEffect;

// One buff on one actor. Its configuration row names its effects. The actor's list keeps it until it is finished.
class Buff : public engine::Shared {
public:
    Buff(const BuffData& buffData, CActorObject* attack, CActorObject* targetObj);

    ActorRef mAttack;   // the actor that has the buff, despite the name
    ActorRef mTarget;   // the actor that counts as the giver of its effects
    int mBuffType = 0;  // the id of its row
    std::int64_t mBuffId = 0;
    int mLife = 0;     // milliseconds; 0: until it is removed
    int BuffLife = 0;  // milliseconds left
    bool bFinished = false;
    int TempParameter = 0;
    // `mCount` and `mParam` are never set here: they exist for the scripts.
    int mCount = 0;
    std::array<int, 3> mParam{};
    std::vector<std::shared_ptr<VRN_BaseBuffEffect>> effects;
    LuaTable desc;

    void OnEnter();
    void Update();
    bool IsFinished() const;
    void OnExit();
    void OnDie();
    void OnStealth(bool bStealth);
    void ReplaceBuff();  // restarts the buff's time
    void SetFinished() { bFinished = true; }
    void FinishEffect();
    void AddEffect(int buffEffectId);
    void RemoveEffect(const std::shared_ptr<VRN_BaseBuffEffect>& effect);
    template <class T>
    T* GetBuffEffect() const {
        for (const auto& effect : effects)
            if (auto* found = dynamic_cast<T*>(effect.get())) return found;
        return nullptr;
    }
    void Stacking() {}
    bool ResetBuffState() { return false; }

    static void OnBuffUpdateAll(CActorObject* actor);  // called each frame while the actor is alive
    static void Describe(engine::Class<Buff>& c);

private:
    template <class F>
    void Each(F&& fn);
};
