#pragma once
#include "actor/actor_object.h"

enum NPC_Type : int { NT_NONE = 0, NT_NORMAL = 1, NT_ACTIVITY = 12 };

class CNpcObject : public CActorObject {
public:
    int m_loadIndex = 0;

    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void OnTick() override;
    using CActorObject::Recover;
    void Recover() override {}
    void NavigateTo(engine::Vec3 pos) override;
    float GetColliderRadius() override { return 0.5f; }
    void ForceToRevive() override;

    NPC_Type NPCType() const { return m_Type; }
    void setAutoMove();
    void InitAutoMove();
    void UpdateSelectTarget();
    using CActorObject::GetSelTarget;
    CActorObject* GetSelTarget(int nSkillID);
    using CActorObject::AutoSelTarget;
    CActorObject* AutoSelTarget(int /*nSkillID*/) { return nullptr; }
    void AutoCancelTarget();
    bool NeedAIMode() { return false; }
    engine::Component* PlayerAgent();

    static void Describe(engine::Class<CNpcObject>& c);

private:
    NPC_Type m_Type = NT_NONE;
    bool m_bWalked = false;  // in the frame before
};
